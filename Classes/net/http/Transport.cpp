#include "net/http/Transport.h"

#include <arpa/inet.h>

#include <memory>

#include "net/http/Pool.h"
#include "utility/Logger.h"

namespace qorv::net::http {
namespace {

constexpr long kLowSpeedLimit = 1;  // bytes per second; a slower transfer is aborted after `kLowSpeedTime`
constexpr long kLowSpeedTime = 30;  // seconds
/// Maximum size of a response that is kept in memory, in bytes. Real responses are much smaller: the limit prevents a
/// faulty server from exhausting the device's memory.
constexpr std::size_t kLargestBody = 16 << 20;

struct Exchange {
    CURL* handle;
    Response& response;
};

// Stores received data. Returns the number of bytes stored; libcurl aborts the transfer if some are missing.
std::size_t writeData(const char* bytes, std::size_t size, std::size_t count, Exchange* exchange) {
    const Request& request = *exchange->response.request;
    if (request.isCancelled()) return 0;
    long status = 0;
    curl_easy_getinfo(exchange->handle, CURLINFO_RESPONSE_CODE, &status);
    std::string& body = exchange->response.body;
    // The sink must only receive the requested file, not the body of an error response.
    if (request.dataSink && status >= 200 && status < 300)
        request.dataSink(bytes, size * count);
    else if (body.size() + size * count <= kLargestBody)
        body.append(bytes, size * count);
    else
        return 0;
    return size * count;
}

// Reports the progress. libcurl aborts the transfer if the result isn't 0.
int progressFunction(const Request* request, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    if (request->isCancelled()) return 1;
    if (total != 0 && request->progressCallback) request->progressCallback(float(total), float(received));
    return 0;
}

struct Free {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    void operator()(CURLU* url) const { curl_url_cleanup(url); }
    void operator()(char* text) const { curl_free(text); }
};
using Headers = std::unique_ptr<curl_slist, Free>;

/// Returns whether the URL refers to this machine.
bool isLoopback(const std::string& url) {
    const std::unique_ptr<CURLU, Free> parts(curl_url());
    char* found = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_GUESS_SCHEME) != CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK)
        return false;
    const std::unique_ptr<char, Free> host(found);
    in_addr address{};
    return curl_strequal(found, "localhost") || curl_strequal(found, "[::1]") ||
           (inet_pton(AF_INET, found, &address) == 1 && ntohl(address.s_addr) >> 24 == IN_LOOPBACKNET);
}

}  // namespace

Connection::Transport::Transport() : multi_(curl_multi_init()), handle_(curl_easy_init()) {}

Connection::Transport::~Transport() {
    curl_easy_cleanup(handle_);
    curl_multi_cleanup(multi_);
}

ResponsePtr Connection::Transport::doRequest(RequestPtr owned) const {
    ResponsePtr response = utility::Singleton<Pool>::instance().createResponse(std::move(owned));
    const Request& request = *response->request;
    if (!handle_ || !multi_) return response;

    Exchange exchange{handle_, *response};
    Headers headers;
    curl_easy_reset(handle_);
    curl_easy_setopt(handle_, CURLOPT_TIMEOUT, long(s_readTimeout));
    curl_easy_setopt(handle_, CURLOPT_CONNECTTIMEOUT, long(s_connectTimeout));
    curl_easy_setopt(handle_, CURLOPT_URL, request.url.c_str());
    // A proxy set in the environment can't reach servers on this machine, so bypass it for them. CURLOPT_NOPROXY would
    // also do that, but it would replace the user's own list of exceptions.
    if (isLoopback(request.url)) curl_easy_setopt(handle_, CURLOPT_PROXY, "");
    curl_easy_setopt(handle_, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle_, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle_, CURLOPT_WRITEFUNCTION, writeData);
    curl_easy_setopt(handle_, CURLOPT_WRITEDATA, &exchange);
    curl_easy_setopt(handle_, CURLOPT_XFERINFOFUNCTION, progressFunction);
    curl_easy_setopt(handle_, CURLOPT_XFERINFODATA, &request);
    curl_easy_setopt(handle_, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(handle_, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle_, CURLOPT_LOW_SPEED_LIMIT, kLowSpeedLimit);
    curl_easy_setopt(handle_, CURLOPT_LOW_SPEED_TIME, kLowSpeedTime);
    // Always use a new connection. A reused one may be dead because the device was asleep or has switched networks.
    // libcurl would then resend the request automatically, and the server might process it twice.
    curl_easy_setopt(handle_, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(handle_, CURLOPT_FORBID_REUSE, 1L);
    curl_easy_setopt(handle_, CURLOPT_QUICK_EXIT, 1L);  // don't wait for a hanging DNS lookup after the timeout
    if (request.resumeOffset != 0) {
        curl_easy_setopt(handle_, CURLOPT_RESUME_FROM_LARGE, curl_off_t(request.resumeOffset));
        LOG_INFO("从 %ld 字节开始续传", request.resumeOffset);
    }
    if (request.method == Request::kPost) {
        headers.reset(curl_slist_append(nullptr, "Content-Type: application/octet-stream"));
        for (const std::string& header : request.headers) curl_slist_append(headers.get(), header.c_str());
        curl_easy_setopt(handle_, CURLOPT_HTTPHEADER, headers.get());
        curl_easy_setopt(handle_, CURLOPT_POST, 1L);
        curl_easy_setopt(handle_, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        curl_easy_setopt(handle_, CURLOPT_POSTFIELDS, request.body.data());
    }

    response->result = perform(handle_);
    if (response->result == CURLE_OK) {
        long status = -1;
        curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
        response->status = int(status);
        curl_header* version = nullptr;
        if (curl_easy_header(handle_, "Player-Version", 0, CURLH_HEADER, -1, &version) == CURLHE_OK)
            response->playerVersion = version->value;
    }
    LOG_INFO("HTTP Finished with code %d HTTP_Code:%d URL:%s", response->result, response->status, request.url.c_str());
    return response;
}

// Like `curl_easy_perform`, but `wake` can interrupt it. Otherwise a cancelled transfer would block its connection for
// up to a second.
CURLcode Connection::Transport::perform(CURL* handle) const {
    if (curl_multi_add_handle(multi_, handle) != CURLM_OK) return CURLE_FAILED_INIT;
    CURLcode result = CURLE_FAILED_INIT;
    int running = 1;
    while (curl_multi_perform(multi_, &running) == CURLM_OK && running > 0) {
        if (curl_multi_poll(multi_, nullptr, 0, 1000, nullptr) != CURLM_OK) break;
    }
    int waiting = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi_, &waiting))
        if (message->msg == CURLMSG_DONE) result = message->data.result;
    curl_multi_remove_handle(multi_, handle);
    return result;
}

}  // namespace qorv::net::http
