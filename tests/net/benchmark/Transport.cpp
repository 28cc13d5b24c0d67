// Measures the transport's overhead per request, compared with direct use of libcurl.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include "engine/Scheduler.h"
#include "net/http/Connection.h"
#include "net/http/Pool.h"
#include "sandbox/Server.h"
#include "utility/Nodes.h"

namespace {

using namespace qorv::net::http;

// The server is created on the first call and never deleted, so it and the returned reference stay
// valid for both benchmarks.
const std::string& url() {
    static auto& server = *new sandbox::Server;
    static const std::string address = server.addFile("answer", std::string(500, 'x'));
    return address;
}

// A write callback for libcurl, which may call it several times per response. It must return the
// number of bytes taken, as any other number aborts the transfer.
std::size_t append(const char* bytes, std::size_t size, std::size_t count, std::string* body) {
    body->append(bytes, size * count);
    return size * count;
}

void plainLibrary(benchmark::State& state) {
    initHttpModule();
    CURL* handle = curl_easy_init();
    for (auto _ : state) {
        std::string body;
        curl_easy_setopt(handle, CURLOPT_URL, url().c_str());
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, append);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, &body);
        // Together with the next option, this opens a new connection in each iteration although
        // the handle is reused.
        curl_easy_setopt(handle, CURLOPT_FRESH_CONNECT, 1L);
        curl_easy_setopt(handle, CURLOPT_FORBID_REUSE, 1L);
        curl_easy_perform(handle);
        if (body.size() != 500) state.SkipWithError("no answer");
    }
    curl_easy_cleanup(handle);
}

/// Measures the time from sending a request to its response callback, with no delay between frames.
void transport(benchmark::State& state) {
    initHttpModule();
    const qorv::Owned<Connection> connection(new Connection);
    connection->init();
    for (auto _ : state) {
        // The callback sets this local by reference, so the iteration must not end before the
        // response has arrived.
        bool hasResponse = false;
        const RequestPtr request = qorv::utility::Singleton<Pool>::instance().createRequest(url(), 0);
        request->responseCallback = [&](const ResponsePtr& response) { hasResponse = response->body.size() == 500; };
        connection->addRequest(request);
        while (!hasResponse) engine::Scheduler::instance().advance(0, 0);
    }
}

// Wall-clock time is used because waiting for the network doesn't count as CPU time. Both
// benchmarks use the same counts, so their results can be compared.
BENCHMARK(plainLibrary)->UseRealTime()->Iterations(3000)->Repetitions(3);
BENCHMARK(transport)->UseRealTime()->Iterations(3000)->Repetitions(3);

}  // namespace
