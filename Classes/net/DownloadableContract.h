#pragma once
#include "net/Contract.h"
#include "net/ContractId.h"
#include "net/http/Pool.h"

namespace qorv::net::remote_api {

/// Downloads a file that contains one protobuf message, from any URL. Sends a plain GET request, without a token or a
/// signature. Fails if the transfer fails or if the file isn't a valid message.
template <class Message>
class DownloadableContract : public Contract {
public:
    DownloadableContract(Callback callback, const std::string& url)
        : Contract(kDownload, std::move(callback)), url_(url) {}

    std::string url() const override { return url_; }
    std::string name() const override { return "DownloadableContract"; }
    const Message& result() const { return static_cast<const Message&>(*resultMessage_); }
    http::RequestPtr createRequest() override {
        return utility::Singleton<http::Pool>::instance().createRequest(url_, id());
    }

protected:
    void initResultMessage() override { resultMessage_ = std::make_unique<Message>(); }
    void checkResultMessage() override {}

private:
    const std::string url_;
};

}  // namespace qorv::net::remote_api
