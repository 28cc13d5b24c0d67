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
    ClosedPort() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        EXPECT_EQ(::bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        socklen_t size = sizeof address;
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
    }
    ~ClosedPort() { ::close(socket_); }
    std::string url;

protected:
    const int socket_ = ::socket(AF_INET, SOCK_STREAM, 0);
};

/// A port that accepts connections, but never responds.
struct SilentPort : ClosedPort {
    SilentPort() { ::listen(socket_, 16); }
};

class Transport : public testing::Test {
protected:
    Transport() {
        initHttpModule();
        connection->init();
    }

    /// Sends a request. After the next `waitUntilIdle()`, its response is the last element of `answers`.
    RequestPtr send(const std::string& url, const std::string& body = "", long resumeOffset = 0) {
        RequestPtr request = pool().createRequest(url, 0);
        if (!body.empty()) request->method = Request::kPost;
        request->body = body;
        request->resumeOffset = resumeOffset;
        request->responseCallback = [this](const ResponsePtr& response) {
            answers.push_back({response->result, response->status, response->body});
        };
        connection->addRequest(request);
        return request;
    }

    struct Answer {
        int result;
        int status;
        std::string body;
        bool operator==(const Answer&) const = default;
    };

    sandbox::Server server;
    qorv::Owned<Connection> connection{new Connection};
    std::vector<Answer> answers;
};

TEST_F(Transport, TransfersBinaryDataUnchanged) {
    const std::string body("a\0b\xff", 4);
    server.setNextResponseBytes("game/Enter", std::string("\0!", 2));
    send(server.gameServerAddress(1) + "game/Enter", body);
    waitUntilIdle();
    EXPECT_THAT(answers, ElementsAre(Answer{0, 200, std::string("\0!", 2)}));
    ASSERT_EQ(server.requests().size(), 1u);
    EXPECT_EQ(server.requests()[0].body, body);
    EXPECT_EQ(server.requests()[0].contentType, "application/octet-stream");
}

TEST_F(Transport, ReportsErrorForEachFailedTransfer) {
    const ClosedPort nobody;
    server.cutNextResponse("game/Enter");
    send(server.gatewayAddress() + "nowhere", "x");
    send(nobody.url);
    send(server.gameServerAddress(1) + "game/Enter", "x");
    send("file:///etc/hostname");
    send("", "x");
    waitUntilIdle();
    ASSERT_EQ(answers.size(), 5u);
    EXPECT_EQ(answers[0].result, 0);
    EXPECT_EQ(answers[0].status, 404);
    for (std::size_t i = 1; i < answers.size(); ++i) {
        EXPECT_NE(answers[i].result, 0) << i;
        EXPECT_EQ(answers[i].status, -1) << i;
    }
    EXPECT_EQ(answers[3].body, "");
}

TEST_F(Transport, RejectsOversizedResponse) {
    server.setNextResponseBytes("game/Enter", std::string(17 << 20, 'x'));
    send(server.gameServerAddress(1) + "game/Enter", "x");
    waitUntilIdle();
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_NE(answers[0].result, 0);
}

TEST_F(Transport, TimesOutOnSilentServer) {
    Connection::s_readTimeout = 1;
    const SilentPort silent;
    send(silent.url);
    waitUntilIdle();
    EXPECT_THAT(answers, ElementsAre(Answer{28, -1, ""}));
}

TEST_F(Transport, BypassesProxyForLocalAddresses) {
    const ClosedPort proxy;
    setenv("http_proxy", proxy.url.c_str(), 1);
    const std::string url = server.addFile("a", "a");
    constexpr std::string_view kHost = "127.0.0.1";
    struct Case {
        const char* host;
        const char* exceptions;
        int status;
    };
    // 0.0.0.0 also reaches this machine but isn't treated as a local address, so it serves as a remote host here.
    for (const Case& one : std::initializer_list<Case>{
             {"127.0.0.1", "", 200}, {"LocalHost", "", 200}, {"0.0.0.0", "", -1}, {"0.0.0.0", "0.0.0.0", 200}}) {
        setenv("no_proxy", one.exceptions, 1);
        send(std::string(url).replace(url.find(kHost), kHost.size(), one.host));
        waitUntilIdle();
        EXPECT_EQ(answers.back().status, one.status) << one.host << ", no_proxy=" << one.exceptions;
    }
}

TEST_F(Transport, ResumesPartialDownload) {
    std::string file(5000, 'x');
    for (std::size_t i = 0; i < file.size(); ++i) file[i] = char('a' + i % 26);
    const std::string url = server.addFile("client.apk", file);

    const auto stored = std::make_shared<std::string>(file.substr(0, 1000));
    const auto progress = std::make_shared<float>(0);
    for (const auto& [address, offset] : {std::pair(url + "x", 0), std::pair(url, 1000)}) {
        const RequestPtr request = pool().createRequest(address, 0);
        request->resumeOffset = offset;
        request->dataSink = [stored](const char* bytes, std::size_t size) { stored->append(bytes, size); };
        request->progressCallback = [progress](float total, float) { *progress = total; };
        request->responseCallback = [this](const ResponsePtr& response) {
            answers.push_back({response->result, response->status, response->body});
        };
        connection->addRequest(request);
        waitUntilIdle();
    }
    EXPECT_EQ(answers[0], (Answer{0, 404, "No such file"}));
    EXPECT_EQ(answers[1], (Answer{0, 206, ""}));
    EXPECT_EQ(*stored, file) << "the error page must not be added to the file";
    EXPECT_EQ(*progress, 4000);
    send(url, "", long(file.size()));
    waitUntilIdle();
    EXPECT_EQ(answers[2].status, 416);
    EXPECT_THAT(engine::systemLogLines(), testing::Contains(HasSubstr("从 1000 字节开始续传")));
}

TEST_F(Transport, DeliversOneResponsePerFrame) {
    for (const char* answer : {"1", "2", "3"}) {
        server.setNextResponseBytes("game/Enter", answer);
        send(server.gameServerAddress(1) + "game/Enter", "x");
    }
    ASSERT_TRUE(support::repeatUntil(std::this_thread::yield, [&] { return server.countRequests("game/Enter") == 3; }));
    // The third response may not have arrived yet. In this case, some frames deliver nothing.
    const auto step = [&] {
        const std::size_t before = answers.size();
        engine::Director::instance().step(0);
        EXPECT_LE(answers.size() - before, 1u);
    };
    EXPECT_TRUE(support::repeatUntil(step, [&] { return answers.size() >= 3; }));
    EXPECT_THAT(answers, ElementsAre(Answer{0, 200, "1"}, Answer{0, 200, "2"}, Answer{0, 200, "3"}));
}

TEST_F(Transport, CancelledRequestsGetNoResponse) {
    const SilentPort silent;
    const std::string url = server.gameServerAddress(1) + "game/Enter";
    const RequestPtr running = send(silent.url);
    const RequestPtr waiting = send(url, "cancelled");
    send(url, "kept");
    // Wait until the first request is probably running. The case passes either way.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    connection->cancelRequest(waiting);
    connection->cancelRequest(running);
    connection->cancelRequest(running);
    waitUntilIdle();  // must return immediately, not after the timeout
    EXPECT_EQ(answers.size(), 1u);
    ASSERT_EQ(server.requests().size(), 1u);
    EXPECT_EQ(server.requests()[0].body, "kept");
}

TEST_F(Transport, DeletingConnectionCancelsItsRequests) {
    const SilentPort silent;
    send(silent.url);
    send(server.gameServerAddress(1) + "game/Enter", "never sent");
    connection = nullptr;
    waitUntilIdle();
    EXPECT_TRUE(answers.empty());
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(Transport, ConnectionCanBeDeletedInCallback) {
    const RequestPtr request = pool().createRequest(server.addFile("a", "a"), 0);
    bool isTold = false;
    request->responseCallback = [&](const ResponsePtr& response) {
        connection = nullptr;
        isTold = response->body == "a";
    };
    connection->addRequest(request);
    waitUntilIdle();
    EXPECT_TRUE(isTold);
}

TEST_F(Transport, DeliversNoResponsesAfterCleanup) {
    const SilentPort silent;
    send(silent.url);
    cleanupHttpModule();
    send(silent.url);
    waitUntilIdle();
    EXPECT_TRUE(answers.empty());
}

TEST(Pool, ReusesUpToSixteenUnreferencedRequests) {
    std::vector<RequestPtr> requests;
    for (int i = 0; i < 17; ++i) requests.push_back(pool().createRequest("", i));
    for (const RequestPtr& request : requests) pool().free(request);
    EXPECT_EQ(pool().idleRequests(), 16u);
    pool().free(requests[15]);
    EXPECT_THAT(engine::systemLogLines(), testing::Contains(HasSubstr("ObjectPool.h function:free")));
    EXPECT_EQ(pool().idleRequests(), 16u);

    requests[15]->cancel();  // a late `cancel()` must not affect the next user of this pooled request
    const RequestPtr next = pool().createRequest("next", 1);
    EXPECT_NE(next, requests[15]);
    EXPECT_FALSE(next->isCancelled());

    const Request* last = nullptr;
    {
        const RequestPtr request = pool().createRequest("", 0);
        last = request.get();
        pool().free(request);
    }
    EXPECT_EQ(pool().createRequest("", 0).get(), last);
}

// When built with the thread sanitizer, this case also detects data races.
TEST_F(Transport, SurvivesRandomRequestsAndCancellations) {
    const std::string url = server.addFile("file", std::string(20000, 'x'));
    std::mt19937 random(7);
    std::vector<qorv::Owned<Connection>> connections(4);
    std::vector<std::pair<Connection*, RequestPtr>> sent;
    int told = 0;
    for (int i = 0; i < 3000; ++i) {
        auto& owner = connections[random() % connections.size()];
        if (!owner) {
            owner.reset(new Connection);
            owner->init();
        }
        const RequestPtr request = pool().createRequest(url, 0);
        const auto received = std::make_shared<std::size_t>(0);
        if (i % 2) request->dataSink = [received](const char*, std::size_t size) { *received += size; };
        request->progressCallback = [received](float, float) {};
        request->responseCallback = [&told](const ResponsePtr&) { ++told; };
        owner->addRequest(request);
        sent.emplace_back(owner.get(), request);

        if (random() % 3 == 0) {
            const auto& [connection, any] = sent[sent.size() - 1 - random() % std::min<std::size_t>(sent.size(), 8)];
            connection->cancelRequest(any);
        }
        if (random() % 50 == 0) {
            std::erase_if(sent, [&](const auto& one) { return one.first == owner.get(); });
            owner = nullptr;
        }
        if (random() % 2) engine::Director::instance().step(0);
        if (i % 100 == 99) waitUntilIdle();
    }
    waitUntilIdle();
    EXPECT_GT(told, 500);
}

}  // namespace
