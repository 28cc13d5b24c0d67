// A gateway and its game servers on this machine, over real HTTP, on a port that the system chooses.
#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "protobuf/Messages.h"
#include "sandbox/World.h"

namespace sandbox {

/// A call as it came in.
struct Call {
    std::string server;  // "gateway", or "s" and the game server's number
    std::string path;
    std::string contentType;
    std::string body;
    std::string idempotencyKey;
    std::string playerVersion;
};

struct Options {
    int port = 0;                   // 0: the system chooses one
    std::string language = "zh";    // of the names and texts; or "en"
    std::string savedWorld = {};    // the file that keeps the world for the next run; empty: nothing is kept
    int loginLasts = 24 * 60 * 60;  // seconds
};

/// Checks the signature and the token of every call, then answers it: from the world where that knows the operation,
/// else with a success whose required fields are set. A test can say what the next call of a path gets instead.
/// Any thread may use it.
class Server {
public:
    explicit Server(const Options& options = {});
    ~Server();

    int port() const;
    std::string gatewayAddress() const;
    std::string gameServerAddress(unsigned serverId) const;

    // What the next call of the path gets; further ones wait for the calls after it.

    /// Required fields may be left out.
    void answer(const std::string& path, const google::protobuf::MessageLite& output);
    void refuse(const std::string& path, int code, const std::string& text, const std::string& comment = "");
    /// Whatever the bytes are.
    void answerBytes(const std::string& path, const std::string& body, int status = 200);
    /// The connection breaks off in the middle of the answer.
    void cut(const std::string& path);
    /// The call is carried out, but its answer breaks off.
    void loseAnswer(const std::string& path);

    /// Calls of the path wait for their answer until it is let go.
    void hold(const std::string& path);
    void letGo(const std::string& path);

    /// Answers every call of the path from now on. Handlers run one at a time.
    template <class Input, class Output>
    void handle(const std::string& path, std::function<void(Session&, const Input&, Output&)> handler) {
        change([&](World& world) { world.handle<Input, Output>(path, std::move(handler)); });
    }

    /// Looks into the world, or changes it, between two calls.
    void change(const std::function<void(World&)>& function);
    /// The token of a player on the first two servers, for those who skip the login.
    qorv::pb::entity::common::Token signIn();
    /// Looks at that player on the first server, or changes it, between two calls.
    void changePlayer(const std::function<void(PlayerState&)>& function);

    /// A file to download, also in ranges. Its address.
    std::string addFile(const std::string& name, const std::string& bytes);

    // What it was asked, in order.
    std::vector<Call> calls() const;
    std::size_t count(const std::string& path) const;
    /// The last call of the path; empty when there was none.
    template <class Input>
    Input last(const std::string& path) const {
        Input input;
        for (const Call& call : calls())
            if (call.path == path) qorv::pb::parse(call.body, input);
        return input;
    }

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace sandbox
