// Tests the HTTP transport over real sockets, from the request to the response callback in the frame loop.
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <netinet/in.h>

#include <random>
#include <thread>

#include "engine/Director.h"
#include "engine/SystemLog.h"
#include "net/http/Connection.h"
#include "net/http/Pool.h"
#include "support/Sandbox.h"
#include "utility/Nodes.h"

namespace {

using namespace qorv::net::http;
using support::waitUntilIdle;
using testing::ElementsAre;
using testing::HasSubstr;

Pool& pool() { return qorv::utility::Singleton<Pool>::instance(); }

/// A port that refuses connections. No other process can use the port while this object exists.
class ClosedPort {
public:
    // Binding to port 0 lets the kernel pick a free port. The socket is bound but not put into the
    // listening state here, so the port stays reserved while connection attempts to it are
    // refused.
    ClosedPort() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        EXPECT_EQ(::bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        // The chosen port is known only after `bind`, so it is read back and converted from
        // network byte order for the URL.
        socklen_t size = sizeof address;
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
    }
    ~ClosedPort() { ::close(socket_); }
    std::string url;

protected:
    // Default member initializers run before the constructor body, so the socket already exists
    // when the body binds it. It is protected so that `SilentPort` can turn the same bound socket
    // into a listening one.
    const int socket_ = ::socket(AF_INET, SOCK_STREAM, 0);
};

/// A port that accepts connections, but never responds.
struct SilentPort : ClosedPort {
    // The kernel completes incoming connections for a listening socket by itself. Clients
    // therefore connect successfully although nothing calls `accept`, and then wait for bytes that
    // don't come.
    SilentPort() { ::listen(socket_, 16); }
};

class Transport : public testing::Test {
protected:
    // The member initializer has already created the connection when this body runs. The module is
    // set up before `init()` is called on it.
    Transport() {
        initHttpModule();
        connection->init();
    }

    /// Sends a request. After the next `waitUntilIdle()`, its response is the last element of `responses`.
    RequestPtr send(const std::string& url, const std::string& body = "", long resumeOffset = 0) {
        RequestPtr request = pool().createRequest(url, 0);
        // Only a non-empty body turns the request into a POST. Tests that need a POST but don't
        // care about its content pass "x".
        if (!body.empty()) request->method = Request::kPost;
        request->body = body;
        request->resumeOffset = resumeOffset;
        // The callback copies the fields it needs, so tests can inspect them after the response
        // object is gone. It captures the fixture, which must still exist whenever a response is
        // delivered.
        request->responseCallback = [this](const ResponsePtr& response) {
            responses.push_back({response->result, response->status, response->body});
        };
        connection->addRequest(request);
        return request;
    }

    struct ReceivedResponse {
        int result;
        int status;
        std::string body;
        // Lets `ElementsAre` and `EXPECT_EQ` compare result, status and body in one step.
        bool operator==(const ReceivedResponse&) const = default;
    };

    // Members are destroyed in reverse order, so the connection goes away before the server it
    // talks to.
    sandbox::Server server;
    // Held by an owning pointer so that a test can delete the connection early by assigning null.
    qorv::Owned<Connection> connection{new Connection};
    std::vector<ReceivedResponse> responses;
};

TEST_F(Transport, TransfersBinaryDataUnchanged) {
    // The explicit length keeps all four bytes: 'a', NUL, 'b' and 0xff. Without it, the string
    // would end at the NUL and the test would miss truncation.
    const std::string body("a\0b\xff", 4);
    server.setNextResponseBytes("game/Enter", std::string("\0!", 2));
    send(server.gameServerAddress(1) + "game/Enter", body);
    waitUntilIdle();
    EXPECT_THAT(responses, ElementsAre(ReceivedResponse{0, 200, std::string("\0!", 2)}));
    // An assertion rather than an expectation, because the next lines index into the list.
    ASSERT_EQ(server.requests().size(), 1u);
    EXPECT_EQ(server.requests()[0].body, body);
    EXPECT_EQ(server.requests()[0].contentType, "application/octet-stream");
}

// Sends five requests before waiting, then checks the responses by index, so it also relies on
// responses arriving in the order of sending.
TEST_F(Transport, ReportsErrorForEachFailedTransfer) {
    const ClosedPort closedPort;
    server.cutNextResponse("game/Enter");
    // The server answers this one with a 404 page. That is a completed transfer, so its result is
    // 0, unlike the four requests after it.
    send(server.gatewayAddress() + "nowhere", "x");
    send(closedPort.url);
    send(server.gameServerAddress(1) + "game/Enter", "x");
    send("file:///etc/hostname");
    send("", "x");
    waitUntilIdle();
    ASSERT_EQ(responses.size(), 5u);
    EXPECT_EQ(responses[0].result, 0);
    EXPECT_EQ(responses[0].status, 404);
    // Starts at 1 to skip the 404. The others got no usable HTTP answer, which shows as a non-zero
    // result together with status -1.
    for (std::size_t i = 1; i < responses.size(); ++i) {
        EXPECT_NE(responses[i].result, 0) << i;
        EXPECT_EQ(responses[i].status, -1) << i;
    }
    // Index 3 is the `file:` URL. The empty body shows that no content of the local file reached
    // the caller.
    EXPECT_EQ(responses[3].body, "");
}

TEST_F(Transport, RejectsOversizedResponse) {
    // 17 << 20 is 17,825,792 bytes, or 17 MiB. The test shows that a body of this size is refused,
    // not where exactly the limit lies.
    server.setNextResponseBytes("game/Enter", std::string(17 << 20, 'x'));
    send(server.gameServerAddress(1) + "game/Enter", "x");
    waitUntilIdle();
    ASSERT_EQ(responses.size(), 1u);
    EXPECT_NE(responses[0].result, 0);
}

TEST_F(Transport, TimesOutOnSilentServer) {
    // The timeout is a static member shared by all connections, so it is set before the request is
    // sent.
    Connection::s_readTimeout = 1;
    const SilentPort silentPort;
    send(silentPort.url);
    waitUntilIdle();
    // 28 is the value of libcurl's `CURLE_OPERATION_TIMEDOUT`. Status -1 shows that no HTTP status
    // was received.
    EXPECT_THAT(responses, ElementsAre(ReceivedResponse{28, -1, ""}));
}

TEST_F(Transport, BypassesProxyForLocalAddresses) {
    // The proxy refuses connections, so a request that goes through it fails with status -1. A
    // status of 200 therefore proves that the proxy was bypassed.
    const ClosedPort proxy;
    setenv("http_proxy", proxy.url.c_str(), 1);
    const std::string url = server.addFile("a", "a");
    constexpr std::string_view kHost = "127.0.0.1";
    struct Case {
        const char* host;
        const char* proxyExceptions;
        int expectedStatus;
    };
    // 0.0.0.0 also reaches this machine but isn't treated as a local address, so it serves as a remote host here.
    for (const Case& testCase : std::initializer_list<Case>{
             {"127.0.0.1", "", 200}, {"LocalHost", "", 200}, {"0.0.0.0", "", -1}, {"0.0.0.0", "0.0.0.0", 200}}) {
        setenv("no_proxy", testCase.proxyExceptions, 1);
        // Works on a copy, so each row starts from the unchanged URL. Only the host differs; port
        // and path still lead to the same file. "LocalHost" checks that letter case doesn't
        // matter.
        send(std::string(url).replace(url.find(kHost), kHost.size(), testCase.host));
        waitUntilIdle();
        // Responses pile up over the rows, so the last one belongs to the current row.
        EXPECT_EQ(responses.back().status, testCase.expectedStatus)
            << testCase.host << ", no_proxy=" << testCase.proxyExceptions;
    }
}

TEST_F(Transport, ResumesPartialDownload) {
    std::string file(5000, 'x');
    // The content depends on the position, so misplaced bytes are noticed. Byte 1000 is 'm' (1000
    // % 26 = 12), so a download that wrongly restarts at 'a' can't match.
    for (std::size_t i = 0; i < file.size(); ++i) file[i] = char('a' + i % 26);
    const std::string url = server.addFile("client.apk", file);

    // Shared ownership keeps the buffer and the progress value alive for as long as a callback
    // refers to them.
    const auto storedFile = std::make_shared<std::string>(file.substr(0, 1000));
    const auto totalProgress = std::make_shared<float>(0);
    // The first URL names a file that doesn't exist, the second resumes the real one after the
    // 1000 bytes already stored. Both use the same buffer, so an error page passed to the sink
    // would spoil the final comparison.
    for (const auto& [fileUrl, offset] : {std::pair(url + "x", 0), std::pair(url, 1000)}) {
        const RequestPtr request = pool().createRequest(fileUrl, 0);
        request->resumeOffset = offset;
        request->dataSink = [storedFile](const char* bytes, std::size_t size) { storedFile->append(bytes, size); };
        request->progressCallback = [totalProgress](float total, float) { *totalProgress = total; };
        request->responseCallback = [this](const ResponsePtr& response) {
            responses.push_back({response->result, response->status, response->body});
        };
        connection->addRequest(request);
        waitUntilIdle();
    }
    EXPECT_EQ(responses[0], (ReceivedResponse{0, 404, "No such file"}));
    // With a data sink, the bytes of a successful download go to the sink and the response body
    // stays empty. The 404 above still carries its text in the body.
    EXPECT_EQ(responses[1], (ReceivedResponse{0, 206, ""}));
    EXPECT_EQ(*storedFile, file) << "the error page must not be added to the file";
    // The reported total covers only the part still to be transferred: 5000 - 1000 = 4000.
    EXPECT_EQ(*totalProgress, 4000);
    // Resuming at offset 5000 of a 5000-byte file leaves nothing to request, which the server
    // answers with 416, "Range Not Satisfiable".
    send(url, "", long(file.size()));
    waitUntilIdle();
    EXPECT_EQ(responses[2].status, 416);
    // The expected log text says that the download resumes from byte 1000.
    EXPECT_THAT(engine::systemLogLines(), testing::Contains(HasSubstr("从 1000 字节开始续传")));
}

TEST_F(Transport, DeliversOneResponsePerFrame) {
    for (const char* body : {"1", "2", "3"}) {
        server.setNextResponseBytes("game/Enter", body);
        send(server.gameServerAddress(1) + "game/Enter", "x");
    }
    // Waits by yielding instead of running frames, so responses can pile up first. Otherwise they
    // might arrive one per frame by chance.
    ASSERT_TRUE(support::repeatUntil(std::this_thread::yield, [&] { return server.countRequests("game/Enter") == 3; }));
    // A frame may deliver one response at most, or none if the third response hasn't arrived yet.
    const auto stepOneFrame = [&] {
        const std::size_t oldResponseCount = responses.size();
        engine::Director::instance().step(0);
        EXPECT_LE(responses.size() - oldResponseCount, 1u);
    };
    EXPECT_TRUE(support::repeatUntil(stepOneFrame, [&] { return responses.size() >= 3; }));
    // Also checks that the order of sending is kept.
    EXPECT_THAT(responses, ElementsAre(ReceivedResponse{0, 200, "1"}, ReceivedResponse{0, 200, "2"},
                                       ReceivedResponse{0, 200, "3"}));
}

TEST_F(Transport, CancelledRequestsGetNoResponse) {
    const SilentPort silentPort;
    const std::string url = server.gameServerAddress(1) + "game/Enter";
    // This request can't finish by itself, so the requests sent after it wait behind it until it
    // is cancelled.
    const RequestPtr runningRequest = send(silentPort.url);
    const RequestPtr waitingRequest = send(url, "cancelled");
    send(url, "kept");
    // Give the first request time to start. The test also passes if it hasn't started yet.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    connection->cancelRequest(waitingRequest);
    connection->cancelRequest(runningRequest);
    // Cancelling the same request a second time must have no further effect.
    connection->cancelRequest(runningRequest);
    waitUntilIdle();  // must return immediately, although `silentPort` never responds
    EXPECT_EQ(responses.size(), 1u);
    ASSERT_EQ(server.requests().size(), 1u);
    // The server saw only "kept", so the cancelled waiting request was dropped before being sent,
    // not merely silenced.
    EXPECT_EQ(server.requests()[0].body, "kept");
}

TEST_F(Transport, DeletingConnectionCancelsItsRequests) {
    const SilentPort silentPort;
    send(silentPort.url);
    send(server.gameServerAddress(1) + "game/Enter", "never sent");
    // Deletes the connection while one request can't finish and another is still queued. Neither
    // may call back, and the queued one must not reach the server.
    connection = nullptr;
    waitUntilIdle();
    EXPECT_TRUE(responses.empty());
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(Transport, ConnectionCanBeDeletedInCallback) {
    const RequestPtr request = pool().createRequest(server.addFile("a", "a"), 0);
    bool hasResponse = false;
    // The callback deletes the connection that is delivering the response and reads the response
    // only afterwards. The response must therefore outlive its connection.
    request->responseCallback = [&](const ResponsePtr& response) {
        connection = nullptr;
        hasResponse = response->body == "a";
    };
    connection->addRequest(request);
    waitUntilIdle();
    EXPECT_TRUE(hasResponse);
}

TEST_F(Transport, DeliversNoResponsesAfterCleanup) {
    const SilentPort silentPort;
    send(silentPort.url);
    // Covers both sides of the cleanup: one request is outstanding when it happens, and another is
    // sent after it. Neither may reach its callback.
    cleanupHttpModule();
    send(silentPort.url);
    waitUntilIdle();
    EXPECT_TRUE(responses.empty());
}

TEST(Pool, ReusesUpToSixteenUnreferencedRequests) {
    std::vector<RequestPtr> requests;
    // Creates one request more than the pool keeps. The vector holds a reference to each, so they
    // stay referenced even after being freed.
    for (int i = 0; i < 17; ++i) requests.push_back(pool().createRequest("", i));
    for (const RequestPtr& request : requests) pool().free(request);
    EXPECT_EQ(pool().idleRequestCount(), 16u);
    // Frees a request for the second time. The pool must log this and leave its idle count at 16,
    // because a duplicate entry could hand one object to two users.
    pool().free(requests[15]);
    EXPECT_THAT(engine::systemLogLines(), testing::Contains(HasSubstr("ObjectPool.h function:free")));
    EXPECT_EQ(pool().idleRequestCount(), 16u);

    requests[15]->cancel();  // a late `cancel()` must not affect the next user of this pooled request
    const RequestPtr nextRequest = pool().createRequest("next", 1);
    // `requests` still refers to the freed object, so the pool must not hand it out again.
    EXPECT_NE(nextRequest, requests[15]);
    EXPECT_FALSE(nextRequest->isCancelled());

    const Request* lastFreedRequest = nullptr;
    {
        const RequestPtr request = pool().createRequest("", 0);
        // The raw pointer holds no reference and serves only to compare addresses. After the block
        // ends, no reference from this test remains, so the pool may reuse the object.
        lastFreedRequest = request.get();
        pool().free(request);
    }
    EXPECT_EQ(pool().createRequest("", 0).get(), lastFreedRequest);
}

// When built with the thread sanitizer, this case also detects data races.
TEST_F(Transport, SurvivesRandomRequestsAndCancellations) {
    const std::string url = server.addFile("file", std::string(20000, 'x'));
    // The fixed seed repeats the same sequence of random choices in each run. Thread timing can
    // still differ.
    std::mt19937 random(7);
    // The four slots start empty and are filled on first use, and again after a random deletion
    // below.
    std::vector<qorv::Owned<Connection>> connections(4);
    // The plain connection pointers don't keep connections alive, so entries must be removed
    // before their connection is deleted.
    std::vector<std::pair<Connection*, RequestPtr>> sentRequests;
    int responseCount = 0;
    for (int i = 0; i < 3000; ++i) {
        auto& connection = connections[random() % connections.size()];
        if (!connection) {
            connection.reset(new Connection);
            connection->init();
        }
        const RequestPtr request = pool().createRequest(url, 0);
        // Each request gets its own counter, kept alive by its callbacks after this iteration
        // ends. Only odd iterations set a sink, so both ways of receiving a body are exercised.
        const auto receivedBytes = std::make_shared<std::size_t>(0);
        if (i % 2) request->dataSink = [receivedBytes](const char*, std::size_t size) { *receivedBytes += size; };
        request->progressCallback = [receivedBytes](float, float) {};
        request->responseCallback = [&responseCount](const ResponsePtr&) { ++responseCount; };
        connection->addRequest(request);
        sentRequests.emplace_back(connection.get(), request);

        if (random() % 3 == 0) {
            // Picks one of the eight newest requests, or of all if there are fewer. With 20
            // entries the index is 12 to 19. The list can't be empty, since a request was just
            // added. The request may belong to another connection, so its own one is used to
            // cancel it.
            const auto& [requestConnection, cancelledRequest] =
                sentRequests[sentRequests.size() - 1 - random() % std::min<std::size_t>(sentRequests.size(), 8)];
            requestConnection->cancelRequest(cancelledRequest);
        }
        if (random() % 50 == 0) {
            // Must come before the deletion, or a later cancellation could call a deleted
            // connection.
            std::erase_if(sentRequests, [&](const auto& sentRequest) { return sentRequest.first == connection.get(); });
            connection = nullptr;
        }
        if (random() % 2) engine::Director::instance().step(0);
        if (i % 100 == 99) waitUntilIdle();
    }
    waitUntilIdle();
    // Cancellations and deletions make the exact count vary with timing. The lower bound only
    // ensures that a good share of requests really completed.
    EXPECT_GT(responseCount, 500);
}

}  // namespace
