#pragma once
#include <string>

namespace qorv::net::remote_api {

/// How a server call ended, and what to tell the player of it.
class Error {
public:
    enum Kind {
        kNoError,
        kCommunicateFailed,  // no answer, or none that counts
        kParseFailed,        // not the answer that was expected
        kContactError,       // the server refuses
    };

    Kind kind() const { return kind_; }
    /// The server's reason; 0 when it has not refused.
    int code() const { return code_; }
    const std::string& comment() const { return comment_; }  // for the log
    const std::string& text() const { return text_; }        // for the player

    // In the player's language.
    std::string title() const;
    std::string message() const;

    void set(Kind kind);
    void setContactError(int code, const std::string& comment, const std::string& text);

private:
    Kind kind_ = kNoError;
    int code_ = 0;
    std::string comment_;
    std::string text_;
};

}  // namespace qorv::net::remote_api
