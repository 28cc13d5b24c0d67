#pragma once
#include <curl/curl.h>

#include "net/http/Connection.h"

namespace qorv::net::http {

/// The transfer library, as one worker uses it. Everything but `wake` belongs to that thread.
class Connection::Transport {
public:
    Transport();
    ~Transport();
    /// Returns when the exchange has ended, well or not.
    ResponsePtr doRequest(RequestPtr request) const;
    /// Lets a transfer under way look at once whether it is cancelled. Any thread may call.
    void wake() const { curl_multi_wakeup(multi_); }

private:
    CURLcode perform(CURL* handle) const;

    CURLM* multi_;
    CURL* handle_;  // kept, since it remembers addresses and TLS sessions
};

}  // namespace qorv::net::http
