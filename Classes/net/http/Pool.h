#pragma once
#include "net/ObjectPool.h"
#include "net/http/Request.h"
#include "utility/Singleton.h"

namespace qorv::net::http {

/// Recycles requests and responses to avoid memory allocations. Thread-safe.
class Pool {
public:
    /// Returns a GET request. To send a POST request, change its `method`.
    RequestPtr createRequest(const std::string& url, int tag);
    ResponsePtr createResponse(RequestPtr request);
    void free(RequestPtr request) { requestPool_.free(std::move(request)); }
    void free(ResponsePtr response) { responsePool_.free(std::move(response)); }

    std::size_t idleRequestCount() const { return requestPool_.idleCount(); }

private:
    ObjectPool<Request> requestPool_;
    ObjectPool<Response> responsePool_;
};

}  // namespace qorv::net::http

namespace qorv::utility {
/// Never destroyed, because worker threads may still use the pool while the process exits.
template <>
inline net::http::Pool& Singleton<net::http::Pool>::instance() {
    static auto& pool = *new net::http::Pool;
    return pool;
}
}  // namespace qorv::utility
