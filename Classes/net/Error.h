#pragma once
#include <string>

namespace qorv::net::remote_api {

/// The result of a server call, and the message that the player sees if the call failed.
class Error {
public:
    enum Kind {
        kNoError,
        kCommunicateFailed,  // no response, or one with an HTTP error status
        kParseFailed,        // the response isn't a valid message
        kContactError,       // the server rejected the request
    };

    Kind kind() const { return kind_; }
    /// The server's error code, or 0 if the server didn't reject the request.
    int code() const { return code_; }
    const std::string& comment() const { return comment_; }  // for the log
    const std::string& text() const { return text_; }        // shown to the player

    // The localized title and text of the error message box.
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
