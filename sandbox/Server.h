#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "protobuf/Messages.h"
#include "sandbox/World.h"

namespace sandbox {

/// A request that the server has received.
struct Request {
    std::string server;  // "gateway", or a game server such as "s1"
    std::string path;
    std::string contentType;
    std::string body;
    std::string idempotencyKey;
    bool isCancellation;  // whether the client asks to cancel an earlier request with the same key
    std::string playerVersion;
};

struct Options {
    int port = 0;                      // 0 selects the port of the last run, or any free port
    std::string language = "zh";       // language of names and texts: "zh" or "en"
    std::string savedWorldPath = {};   // file that stores the servers' state between runs; if empty, nothing is saved
    int loginDuration = 24 * 60 * 60;  // seconds until a login token expires
};

/// A local gateway and its game servers, reachable over HTTP.
///
/// The server checks the signature and the token of each request, then calls the operation's handler in `World`.
/// Operations without a handler succeed, with default values in all required fields. Tests can override the next
/// responses to a request. Thread-safe.
class Server {
public:
    explicit Server(const Options& options = {});
    ~Server();

    int port() const;
    std::string gatewayAddress() const;
    std::string gameServerAddress(unsigned serverId) const;

    // These functions define the response to the next request to a path. If they are called several times, the
    // responses are queued.

    /// Responds with this message. Missing required fields are set to default values.
    void setNextResponse(const std::string& path, const google::protobuf::MessageLite& output);
    void setNextError(const std::string& path, int code, const std::string& text, const std::string& comment = "");
    /// Responds with these bytes, which don't have to be a valid message.
    void setNextResponseBytes(const std::string& path, const std::string& body, int status = 200);
    /// Closes the connection in the middle of the response, without handling the request.
    void cutNextResponse(const std::string& path);
    /// Handles the request normally, but closes the connection in the middle of the response.
    void loseNextResponse(const std::string& path);

    /// Delays the handling of all requests to this path until `releaseRequests()` is called.
    void holdRequests(const std::string& path);
    void releaseRequests(const std::string& path);
    /// Handles the first request to this path again, as if a duplicate of it had been delayed in the network. Discards
    /// the response.
    void repeatFirstRequest(const std::string& path);

    /// Replaces the handler of this operation. Handlers run one at a time.
    template <class Input, class Output>
    void setHandler(const std::string& path, std::function<void(CallContext&, const Input&, Output&)> handler) {
        updateWorld([&](World& world) { world.registerHandler<Input, Output>(path, std::move(handler)); });
    }

    /// Calls the function, which can read and change the server's `World`. No requests are handled during the call.
    void updateWorld(const std::function<void(World&)>& function);
    /// Returns a login token for the test player, so that a test can skip the login. Creates the player on the first
    /// two servers if necessary.
    qorv::pb::entity::common::Token logInTestPlayer();
    /// Calls the function, which can read and change the test player's state on the first server.
    void updateTestPlayer(const std::function<void(PlayerState&)>& function);

    /// Adds a file that clients can download. Returns its URL. Range requests are supported.
    std::string addFile(const std::string& name, const std::string& bytes);

    /// Returns the requests that the server has received, in order.
    std::vector<Request> requests() const;
    std::size_t countRequests(const std::string& path) const;
    /// Returns the last request to this path, or an empty message if there was none.
    template <class Input>
    Input lastRequest(const std::string& path) const {
        Input input;
        for (const Request& request : requests())
            if (request.path == path) qorv::pb::parse(request.body, input);
        return input;
    }

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace sandbox
