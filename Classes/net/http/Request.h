// One HTTP exchange: what is asked, and what came back.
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

/// Its owner fills it and hands it to a connection. From then on only `cancel` may change it: the worker reads it
/// without a lock.
class Request {
public:
    enum Method { kGet, kPost };

    Request();
    virtual ~Request();
    void reset();
    /// Main thread only. No response callback runs afterwards, and a transfer under way is given up.
    void cancel();
    bool isCancelled() const { return cancelled_; }

    std::string url;
    int method = kGet;
    int tag = 0;                       // the owner's own
    std::string body;                  // of a POST
    std::vector<std::string> headers;  // in addition, as "Name: value"
    long resumeOffset = 0;             // bytes that are already here
    std::function<void(const ResponsePtr&)> responseCallback;

    // These run on the worker thread, and may end there: let them hold no engine object.
    /// Takes the body of a good answer (2xx) piece by piece, in place of the response.
    std::function<void(const char* bytes, std::size_t size)> dataSink;
    std::function<void(float total, float received)> progressCallback;

private:
    std::atomic<bool> cancelled_ = false;
};

class Response {
public:
    static constexpr int kNoTransfer = 89;  // no result of the transfer library

    Response();
    virtual ~Response();
    /// Gives its request back to the pool. The body keeps its memory for the next answer.
    void reset();
    /// Whether the server has answered, and with a success (2xx).
    bool isGood() const { return result == 0 && status >= 200 && status < 300; }
    bool parseResponseData(google::protobuf::MessageLite& message) const;

    RequestPtr request;
    int status = -1;           // of HTTP, once a transfer has succeeded
    int result = kNoTransfer;  // 0: the server has answered, whatever it said
    std::string body;
    std::string playerVersion;  // the header "Player-Version"
};

}  // namespace qorv::net::http
