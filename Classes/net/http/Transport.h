#pragma once
#include <curl/curl.h>

#include "net/http/Connection.h"

namespace qorv::net::http {

/// Wrapper around libcurl for one worker thread. Only `wake` may be called by other threads.
class Connection::Transport {
public:
    Transport();
    ~Transport();
    /// Runs a transfer, and blocks until it has ended.
    ResponsePtr doRequest(RequestPtr requestPtr) const;
    /// Makes a running transfer check immediately whether it has been cancelled. Thread-safe.
    void wake() const { curl_multi_wakeup(multiHandle_); }

private:
    CURLcode perform(CURL* easyHandle) const;

    CURLM* multiHandle_;
    CURL* easyHandle_;  // reused, because it caches host addresses and TLS sessions
};

}  // namespace qorv::net::http
