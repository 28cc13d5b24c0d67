#include "sandbox/Server.h"

#include <google/protobuf/unknown_field_set.h>
#include <httplib.h>

#include <condition_variable>
#include <cstdio>
#include <deque>
#include <thread>

#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/Operations.h"
#include "sandbox/Payments.h"
#include "sandbox/SavedWorld.h"
#include "sandbox/Signature.h"

namespace sandbox {

using google::protobuf::MessageLite;
using qorv::pb::entity::common::Token;
using qorv::pb::entity::game::event_data::EventList;

namespace {

constexpr const char* kHost = "127.0.0.1";
constexpr const char* kContentType = "application/octet-stream";

/// In a request, this header contains the player's ID and the version of the player data that the client has. In a
/// response, it contains the player's ID, and the versions before and after the changes in the response.
constexpr const char* kVersionHeader = "Player-Version";

std::optional<unsigned> clientVersion(const std::string& header, const Player* player) {
    unsigned playerId = 0, version = 0;
    if (std::sscanf(header.c_str(), "%u %u", &playerId, &version) != 2) return std::nullopt;
    return player && playerId == player->status().player_id() ? version : 0;
}

/// Function that creates a response defined by a test. It runs when the request arrives, because the response can
/// depend on the request.
using Script = std::function<void(const Operation&, const Call&, httplib::Response&)>;

void send(httplib::Response& response, const MessageLite& output) {
    response.set_content(qorv::pb::serialize(output), kContentType);
}

/// Sends an error response. The result is field 1 in all output messages, so this code works for every message type.
/// Other required fields are set to default values.
void sendRefusal(const Operation& operation, httplib::Response& response, int code, const std::string& text,
                 const std::string& comment) {
    qorv::pb::entity::common::ContactMessage contact;
    contact.set_code(code);
    contact.set_text(text);
    contact.set_comment(comment);
    google::protobuf::UnknownFieldSet fields;
    fields.AddLengthDelimited(1, qorv::pb::serialize(contact));
    std::string bytes;
    fields.SerializeToString(&bytes);
    const auto output = operation.makeOutput();
    output->ParsePartialFromString(bytes);
    if (auto* const events = code == kBadToken ? eventsOf(*output) : nullptr)
        events->add_events()->set_event(EventList::RELOGIN);  // without this event, the client wouldn't log in again
    fillRequiredFields(*output);
    send(response, *output);
}

Token tokenIn(const std::string& body) {
    Token token;
    token.ParsePartialFromString(fieldBytes(body, 2));
    return token;
}

void breakOff(httplib::Response& response) {
    response.set_content_provider(100, kContentType, [](std::size_t, std::size_t, httplib::DataSink& sink) {
        sink.write("half", 4);
        return false;
    });
}

}  // namespace

struct Server::State {
    explicit State(const std::string& savedWorld) : savedWorld(savedWorld) {}

    httplib::Server http;
    int port = 0;
    std::thread listener;

    mutable std::mutex mutex;  // protects all members below
    std::unique_ptr<World> world;
    SavedWorld savedWorld;
    std::vector<Call> calls;
    std::map<std::string, std::deque<Script>> scripts;
    std::set<std::string> held;
    std::condition_variable release;

    std::string address(const std::string& path) const {
        return std::string("http://") + kHost + ":" + std::to_string(port) + path;
    }
    bool bind(int chosen);
    void serve(const httplib::Request& request, httplib::Response& response);
    void answer(const Operation& operation, const Call& call, httplib::Response& response);
    void addScript(const std::string& path, Script script) {
        const std::lock_guard lock(mutex);
        scripts[path].push_back(std::move(script));
    }
};

/// Binds the port `chosen`. If it is 0, binds the port of the last run, or any free port if that one is in use.
bool Server::State::bind(int chosen) {
    // By default, the HTTP library allows two servers to share a port. These options prevent that.
    http.set_socket_options([](socket_t socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    const int wanted = chosen != 0 ? chosen : int(world->state.port());
    if (wanted != 0 && http.bind_to_port(kHost, wanted))
        port = wanted;
    else
        port = chosen != 0 ? -1 : http.bind_to_any_port(kHost);
    if (port <= 0) return false;
    world->state.set_port(unsigned(port));
    savedWorld.save(world->state);
    return true;
}

void Server::State::serve(const httplib::Request& request, httplib::Response& response) {
    const Call call{request.matches[1],
                    request.matches[2],
                    request.get_header_value("Content-Type"),
                    request.body,
                    request.get_header_value("Idempotency-Key"),
                    request.get_header_value(kVersionHeader)};
    const Operation* operation = findOperation(call.path);
    std::unique_lock lock(mutex);
    calls.push_back(call);
    release.wait(lock, [&] { return !held.contains(call.path); });
    if (!operation) std::fprintf(stderr, "sandbox/Operations.cpp has no row for \"%s\".\n", call.path.c_str());
    if (!operation || operation->isOfGateway() != (call.server == "gateway")) {
        response.status = 404;
        return response.set_content("No such operation: " + call.path, "text/plain");
    }
    auto& planned = scripts[call.path];
    if (planned.empty()) return answer(*operation, call, response);
    const Script script = std::move(planned.front());
    planned.pop_front();
    script(*operation, call, response);
}

void Server::State::answer(const Operation& operation, const Call& call, httplib::Response& response) {
    if (!isSignatureValid(call.path, call.body))
        return sendRefusal(operation, response, kBadSignature, world->text("签名错误。 || Invalid signature."),
                           "signature");

    const bool needsToken = !operation.isOfGateway() || call.path == "Passport/BindUser";
    CallContext context{*world};
    if (needsToken) context.account = world->accountOf(tokenIn(call.body));
    if (needsToken && !context.account)
        return sendRefusal(operation, response, kBadToken, world->text("登录已过期。 || Your login has expired."),
                           "token");
    if (!operation.isOfGateway()) {
        context.serverId = unsigned(std::atoi(call.server.c_str() + 1));
        context.state = World::findPlayer(*context.account, context.serverId);
        context.player = context.state ? context.state->mutable_player() : nullptr;
    }

    const auto input = operation.makeInput();
    if (!qorv::pb::parse(call.body, *input)) {
        response.status = 400;
        return response.set_content("Incomplete: " + input->InitializationErrorString(), "text/plain");
    }
    context.idempotencyKey = call.idempotencyKey;
    context.clientVersion = clientVersion(call.playerVersion, context.player);
    const auto output = operation.makeOutput();
    world->run(call.path, context, *input, *output);
    savedWorld.save(world->state);
    fillRequiredFields(*output);
    send(response, *output);
    if (const auto& [from, to] = context.versions; to != 0)
        response.set_header(kVersionHeader, std::to_string(context.player->status().player_id()) + ' ' +
                                                std::to_string(from) + ' ' + std::to_string(to));
}

Server::Server(const Options& options) : state_(std::make_unique<State>(options.savedWorld)) {
    State& state = *state_;
    state.world = std::make_unique<World>([this](unsigned id) { return gameServerAddress(id); }, options.language);
    state.world->loginLasts = options.loginLasts;
    state.world->addressOfFile = [&state](const std::string& name) { return state.address("/files/" + name); };
    state.savedWorld.load(state.world->state);
    state.http.set_tcp_nodelay(true);
    state.http.Get("/files/(.+)", [&state](const httplib::Request& request, httplib::Response& response) {
        const std::lock_guard lock(state.mutex);
        const std::string* const file = state.world->findFile(request.matches[1]);
        if (!file) {
            response.status = 404;
            // Send no text for range requests: the HTTP library would apply the range to it and replace the status with
            // 416.
            if (request.ranges.empty()) response.set_content("No such file", "text/plain");
        } else if (!request.ranges.empty() && request.ranges[0].first >= ssize_t(file->size())) {
            response.status = 416;  // the client already has the whole file
        } else {
            response.set_content(*file, kContentType);
        }
    });
    state.http.Post("/(gateway|s[0-9]+)/(.+)", [&state](const httplib::Request& request, httplib::Response& response) {
        state.serve(request, response);
    });
    state.http.Post("/channel/payment", [this](const httplib::Request& request, httplib::Response& response) {
        change([&](World& world) { response.status = handlePaymentNotification(world, request.body) ? 200 : 400; });
    });
    if (!state.bind(options.port)) return;
    state.listener = std::thread([&state] { state.http.listen_after_bind(); });
    while (!state.http.is_running()) std::this_thread::yield();  // until then, `stop()` has no effect
}

Server::~Server() {
    {
        const std::lock_guard lock(state_->mutex);
        state_->held.clear();
    }
    state_->release.notify_all();
    state_->http.stop();
    if (state_->listener.joinable()) state_->listener.join();
}

int Server::port() const { return state_->port; }

std::string Server::gatewayAddress() const { return state_->address("/gateway/"); }

std::string Server::gameServerAddress(unsigned serverId) const {
    return state_->address("/s" + std::to_string(serverId) + "/");
}

void Server::answer(const std::string& path, const MessageLite& output) {
    const std::shared_ptr<MessageLite> whole(output.New());
    whole->CheckTypeAndMergeFrom(output);
    fillRequiredFields(*whole);
    answerBytes(path, qorv::pb::serialize(*whole));
}

void Server::refuse(const std::string& path, int code, const std::string& text, const std::string& comment) {
    state_->addScript(path, [=](const Operation& operation, const Call&, httplib::Response& response) {
        sendRefusal(operation, response, code, text, comment);
    });
}

void Server::answerBytes(const std::string& path, const std::string& body, int status) {
    state_->addScript(path, [=](const Operation&, const Call&, httplib::Response& response) {
        response.status = status;
        response.set_content(body, kContentType);
    });
}

void Server::cut(const std::string& path) {
    state_->addScript(path, [](const Operation&, const Call&, httplib::Response& response) { breakOff(response); });
}

void Server::loseAnswer(const std::string& path) {
    state_->addScript(path, [this](const Operation& operation, const Call& call, httplib::Response& response) {
        state_->answer(operation, call, response);
        response = {};
        breakOff(response);
    });
}

void Server::hold(const std::string& path) {
    const std::lock_guard lock(state_->mutex);
    state_->held.insert(path);
}

void Server::release(const std::string& path) {
    {
        const std::lock_guard lock(state_->mutex);
        state_->held.erase(path);
    }
    state_->release.notify_all();
}

void Server::change(const std::function<void(World&)>& function) {
    const std::lock_guard lock(state_->mutex);
    function(*state_->world);
    state_->savedWorld.save(state_->world->state);
}

Token Server::signIn() {
    Token token;
    change([&](World& world) {
        Account* account = world.findAccount("tester");
        if (!account) {
            account = &world.addAccount("tester", "secret");
            for (const unsigned serverId : {2, 1}) world.addPlayer(*account, serverId, 1001, "阿喀琉斯");
        }
        token = world.makeToken(*account);
    });
    return token;
}

void Server::changePlayer(const std::function<void(PlayerState&)>& function) {
    change([&](World& world) { function(*world.findPlayer(*world.findAccount("tester"), 1)); });
}

std::string Server::addFile(const std::string& name, const std::string& bytes) {
    const std::lock_guard lock(state_->mutex);
    state_->world->files[name] = bytes;
    return state_->world->addressOfFile(name);
}

std::vector<Call> Server::calls() const {
    const std::lock_guard lock(state_->mutex);
    return state_->calls;
}

std::size_t Server::count(const std::string& path) const {
    const std::lock_guard lock(state_->mutex);
    return std::size_t(
        std::count_if(state_->calls.begin(), state_->calls.end(), [&](const Call& call) { return call.path == path; }));
}

}  // namespace sandbox
