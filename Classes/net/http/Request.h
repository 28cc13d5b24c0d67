#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::net::http {

class Request;
class Response;
using RequestPtr = std::shared_ptr<Request>;
using ResponsePtr = std::shared_ptr<Response>;

/// An HTTP request. Its owner sets the members and passes the request to a connection. After that, only `cancel` may
/// change it, because the worker thread reads it without a lock.
class Request {
public:
    enum Method { kGet, kPost };

    Request();
    virtual ~Request();
    void reset();
    /// Main thread only. Aborts a running transfer. The response callback won't be called.
    void cancel();
    bool isCancelled() const { return isCancelled_; }

    std::string url;
    int method = kGet;
    int tag = 0;                       // for use by the owner
    std::string body;                  // only used by POST
    std::vector<std::string> headers;  // additional headers for a POST request, as "Name: value"
    long resumeOffset = 0;             // number of bytes already downloaded, to resume a download
    long timeoutSeconds = 0;           // 0 means `Connection::s_readTimeout`
    std::function<void(const ResponsePtr&)> responseCallback;

    // These functions run on the worker thread and may be destroyed there, so they must not capture engine objects.

    /// Receives the body of a successful response (2xx) in chunks. If set, that body isn't stored in the response.
    std::function<void(const char* bytes, std::size_t size)> dataSink;
    std::function<void(float total, float received)> progressCallback;

private:
    std::atomic<bool> isCancelled_ = false;
};

class Response {
public:
    static constexpr int kNoTransfer = 89;  // value of `result` if there was no transfer

    Response();
    virtual ~Response();
    /// Returns the request to the pool and clears all members. The body keeps its capacity for the next response.
    void reset();
    /// Returns whether the server responded with a success status (2xx).
    bool isSuccess() const { return result == 0 && status >= 200 && status < 300; }
    bool parseResponseData(google::protobuf::MessageLite& message) const;

    RequestPtr request;
    bool wasRequestSent = false;  // also true if the request was only partly sent
    int status = -1;              // HTTP status; -1 if the transfer failed
    int result = kNoTransfer;     // libcurl error code; 0 if there was a response, even with an HTTP error
    std::string body;
    std::string playerVersion;  // value of the header "Player-Version"
};

}  // namespace qorv::net::http
