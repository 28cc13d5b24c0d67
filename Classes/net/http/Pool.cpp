#include "net/http/Pool.h"

#include "protobuf/Messages.h"
#include "utility/Logger.h"

namespace qorv::net::http {

Request::Request() { TRACE_CONSTRUCTION(); }
Request::~Request() { TRACE_DESTRUCTION(); }

void Request::reset() {
    url.clear();
    method = kGet;
    tag = 0;
    body.clear();
    headers.clear();
    resumeOffset = 0;
    timeoutSeconds = 0;
    responseCallback = nullptr;
    dataSink = nullptr;
    progressCallback = nullptr;
    isCancelled_ = false;
}

void Request::cancel() {
    responseCallback = nullptr;  // cleared first: once the flag is set, the worker may recycle the request
    isCancelled_ = true;
}

Response::Response() { TRACE_CONSTRUCTION(); }
Response::~Response() { TRACE_DESTRUCTION(); }

void Response::reset() {
    utility::Singleton<Pool>::instance().free(std::move(request));
    wasRequestSent = false;
    status = -1;
    result = kNoTransfer;
    body.clear();
    playerVersion.clear();
}

bool Response::parseResponseData(google::protobuf::MessageLite& message) const { return pb::parse(body, message); }

RequestPtr Pool::createRequest(const std::string& url, int tag) {
    RequestPtr request = requestPool_.take();
    // Reset the request again: a late `cancel` may have marked it as cancelled after it was returned to the pool.
    request->reset();
    request->url = url;
    request->tag = tag;
    return request;
}

ResponsePtr Pool::createResponse(RequestPtr request) {
    ResponsePtr response = responsePool_.take();
    response->request = std::move(request);
    return response;
}

}  // namespace qorv::net::http
