#include "net/http/Transport.h"

#include <arpa/inet.h>

#include <memory>

#include "net/http/Pool.h"
#include "utility/Logger.h"

namespace qorv::net::http {
namespace {

constexpr long kMinBytesPerSecond = 1;  // a slower transfer is aborted after `kMaxSlowSeconds`
constexpr long kMaxSlowSeconds = 30;
/// Maximum size of a response that is kept in memory, in bytes. Real responses are much smaller: the limit prevents a
/// faulty server from exhausting the device's memory.
constexpr std::size_t kMaxBodySize = 16 << 20;

struct Transfer {
    CURL* easyHandle;
    Response& response;
};

// Stores received data. Returns the number of bytes stored; libcurl aborts the transfer if this is less than the size
// of the data.
std::size_t writeData(const char* bytes, std::size_t itemSize, std::size_t itemCount, Transfer* transfer) {
    const std::size_t size = itemSize * itemCount;
    const Request& request = *transfer->response.request;
    if (request.isCancelled()) return 0;
    long status = 0;
    curl_easy_getinfo(transfer->easyHandle, CURLINFO_RESPONSE_CODE, &status);
    const bool isSuccess = status >= 200 && status < 300;
    std::string& body = transfer->response.body;
    // The sink must only receive the requested file, not the body of an error response.
    if (request.dataSink && isSuccess)
        request.dataSink(bytes, size);
    else if (body.size() + size <= kMaxBodySize)
        body.append(bytes, size);
    else
        return 0;
    return size;
}

// Reports the progress. libcurl aborts the transfer if the result isn't 0.
int progressFunction(const Request* request, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    if (request->isCancelled()) return 1;
    if (total != 0 && request->progressCallback) request->progressCallback(float(total), float(received));
    return 0;
}

struct CurlDeleter {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    void operator()(CURLU* url) const { curl_url_cleanup(url); }
    void operator()(char* text) const { curl_free(text); }
};
using HeaderList = std::unique_ptr<curl_slist, CurlDeleter>;

/// Returns whether the URL refers to this machine.
bool isLoopback(const std::string& url) {
    const std::unique_ptr<CURLU, CurlDeleter> parsedUrl(curl_url());
    char* host = nullptr;
    if (curl_url_set(parsedUrl.get(), CURLUPART_URL, url.c_str(), CURLU_GUESS_SCHEME) != CURLUE_OK ||
        curl_url_get(parsedUrl.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK)
        return false;
    const std::unique_ptr<char, CurlDeleter> hostOwner(host);
    if (curl_strequal(host, "localhost") || curl_strequal(host, "[::1]")) return true;
    in_addr address{};
    const bool isIpv4 = inet_pton(AF_INET, host, &address) == 1;
    return isIpv4 && ntohl(address.s_addr) >> 24 == IN_LOOPBACKNET;
}

}  // namespace

Connection::Transport::Transport() : multiHandle_(curl_multi_init()), easyHandle_(curl_easy_init()) {}

Connection::Transport::~Transport() {
    curl_easy_cleanup(easyHandle_);
    curl_multi_cleanup(multiHandle_);
}

ResponsePtr Connection::Transport::doRequest(RequestPtr requestPtr) const {
    ResponsePtr response = utility::Singleton<Pool>::instance().createResponse(std::move(requestPtr));
    const Request& request = *response->request;
    if (!easyHandle_ || !multiHandle_) return response;

    Transfer transfer{easyHandle_, *response};
    HeaderList headers;
    curl_easy_reset(easyHandle_);
    curl_easy_setopt(easyHandle_, CURLOPT_TIMEOUT,
                     request.timeoutSeconds != 0 ? request.timeoutSeconds : long(s_readTimeout));
    curl_easy_setopt(easyHandle_, CURLOPT_CONNECTTIMEOUT, long(s_connectTimeout));
    curl_easy_setopt(easyHandle_, CURLOPT_URL, request.url.c_str());
    // A proxy set in the environment can't reach servers on this machine, so bypass it for them. CURLOPT_NOPROXY would
    // also do that, but it would replace the user's own list of exceptions.
    if (isLoopback(request.url)) curl_easy_setopt(easyHandle_, CURLOPT_PROXY, "");
    curl_easy_setopt(easyHandle_, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easyHandle_, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easyHandle_, CURLOPT_WRITEFUNCTION, writeData);
    curl_easy_setopt(easyHandle_, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(easyHandle_, CURLOPT_XFERINFOFUNCTION, progressFunction);
    curl_easy_setopt(easyHandle_, CURLOPT_XFERINFODATA, &request);
    curl_easy_setopt(easyHandle_, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easyHandle_, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easyHandle_, CURLOPT_LOW_SPEED_LIMIT, kMinBytesPerSecond);
    curl_easy_setopt(easyHandle_, CURLOPT_LOW_SPEED_TIME, kMaxSlowSeconds);
    // Always use a new connection. A reused one may be dead because the device was asleep or has switched networks.
    // libcurl would then resend the request automatically, and the server might process it twice.
    curl_easy_setopt(easyHandle_, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(easyHandle_, CURLOPT_FORBID_REUSE, 1L);
    curl_easy_setopt(easyHandle_, CURLOPT_QUICK_EXIT, 1L);  // don't wait for a hanging DNS lookup after the timeout
    if (request.resumeOffset != 0) {
        curl_easy_setopt(easyHandle_, CURLOPT_RESUME_FROM_LARGE, curl_off_t(request.resumeOffset));
        LOG_INFO("从 %ld 字节开始续传", request.resumeOffset);
    }
    if (request.method == Request::kPost) {
        headers.reset(curl_slist_append(nullptr, "Content-Type: application/octet-stream"));
        for (const std::string& header : request.headers) curl_slist_append(headers.get(), header.c_str());
        curl_easy_setopt(easyHandle_, CURLOPT_HTTPHEADER, headers.get());
        curl_easy_setopt(easyHandle_, CURLOPT_POST, 1L);
        curl_easy_setopt(easyHandle_, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        curl_easy_setopt(easyHandle_, CURLOPT_POSTFIELDS, request.body.data());
    }

    response->result = perform(easyHandle_);
    long requestSize = 0;
    curl_easy_getinfo(easyHandle_, CURLINFO_REQUEST_SIZE, &requestSize);
    response->wasRequestSent = requestSize > 0;
    if (response->result == CURLE_OK) {
        long status = -1;
        curl_easy_getinfo(easyHandle_, CURLINFO_RESPONSE_CODE, &status);
        response->status = int(status);
        curl_header* versionHeader = nullptr;
        if (curl_easy_header(easyHandle_, "Player-Version", 0, CURLH_HEADER, -1, &versionHeader) == CURLHE_OK)
            response->playerVersion = versionHeader->value;
    }
    LOG_INFO("HTTP Finished with code %d HTTP_Code:%d URL:%s", response->result, response->status, request.url.c_str());
    return response;
}

// Like `curl_easy_perform`, but `wake` can interrupt it, so that a cancelled transfer doesn't block its connection for
// up to a second.
CURLcode Connection::Transport::perform(CURL* easyHandle) const {
    if (curl_multi_add_handle(multiHandle_, easyHandle) != CURLM_OK) return CURLE_FAILED_INIT;
    CURLcode result = CURLE_FAILED_INIT;
    int runningTransfers = 1;
    while (curl_multi_perform(multiHandle_, &runningTransfers) == CURLM_OK && runningTransfers > 0) {
        if (curl_multi_poll(multiHandle_, nullptr, 0, 1000, nullptr) != CURLM_OK) break;
    }
    int remainingMessages = 0;
    while (const CURLMsg* message = curl_multi_info_read(multiHandle_, &remainingMessages))
        if (message->msg == CURLMSG_DONE) result = message->data.result;
    curl_multi_remove_handle(multiHandle_, easyHandle);
    return result;
}

}  // namespace qorv::net::http
