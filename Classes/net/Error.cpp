#include "net/Error.h"

#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::net::remote_api {

std::string Error::title() const {
    switch (kind_) {
        case kCommunicateFailed:
        case kParseFailed:
            return utility::localizedString("COMM_FAILED");
        case kContactError:
            return utility::localizedString("CONTRACT_ERROR");
        default:
            return utility::localizedString("UNKNOWN_ERROR");
    }
}

std::string Error::message() const {
    switch (kind_) {
        case kCommunicateFailed:
        case kParseFailed:
            return utility::localizedString("COMM_ERR_MSG");
        case kContactError:
            return text_;
        default:
            return "";
    }
}

void Error::set(Kind kind) {
    *this = Error();
    kind_ = kind;
}

void Error::setContactError(int code, const std::string& comment, const std::string& text) {
    if (code == 0) LOG_FAILED_ASSERTION();  // 0 means that the server has accepted the request
    kind_ = kContactError;
    code_ = code;
    comment_ = comment;
    text_ = text;
}

}  // namespace qorv::net::remote_api
