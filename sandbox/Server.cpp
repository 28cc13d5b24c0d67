#include "sandbox/Server.h"

#include <google/protobuf/unknown_field_set.h>
#include <httplib.h>

#include <algorithm>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <thread>

#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/LostResponses.h"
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
constexpr const char* kTestUser = "tester";  // user name of the test player's account

/// In a request, this header contains the player's ID and the version of the player data that the client has. In a
/// response, it contains the player's ID, and the versions before and after the changes in the response.
constexpr const char* kVersionHeader = "Player-Version";

/// Parses a request's `Player-Version` header. Returns the value for `CallContext::clientDataVersion`. `player` is null
/// if the account has no player on this server.
std::optional<unsigned> parseClientDataVersion(const std::string& header, const Player* player) {
    unsigned playerId = 0, version = 0;
    const bool isComplete = std::sscanf(header.c_str(), "%u %u", &playerId, &version) == 2;
    if (!isComplete) return std::nullopt;
    const bool isForThisPlayer = player && playerId == player->status().player_id();
    return isForThisPlayer ? version : 0;
}

/// Function that creates a response defined by a test. It runs when the request arrives, because the response can
/// depend on the request.
using ScriptedResponse = std::function<void(const Operation&, const Request&, httplib::Response&)>;

void sendMessage(httplib::Response& response, const MessageLite& output) {
    response.set_content(qorv::pb::serialize(output), kContentType);
}

/// Sends an error response. The result (`contact`) is field 1 in all output messages, so this code works for every
/// message type. Other required fields are set to default values. The client shows `text` to the player, and
/// writes `comment` to its log.
void sendError(const Operation& operation, httplib::Response& response, int code, const std::string& text,
               const std::string& comment) {
    constexpr int kResultField = 1;
    qorv::pb::entity::common::ContactMessage result;
    result.set_code(code);
    result.set_text(text);
    result.set_comment(comment);
    // Serialize a message that consists of this field only, and parse it as the operation's output.
    google::protobuf::UnknownFieldSet outputFields;
    outputFields.AddLengthDelimited(kResultField, qorv::pb::serialize(result));
    std::string outputBytes;
    outputFields.SerializeToString(&outputBytes);
    const auto output = operation.createOutput();
    output->ParsePartialFromString(outputBytes);
    if (auto* const events = code == kBadToken ? eventsOf(*output) : nullptr)
        events->add_events()->set_event(EventList::RELOGIN);  // makes the client log in again
    fillRequiredFields(*output);
    sendMessage(response, *output);
}

Token parseToken(const std::string& requestBody) {
    constexpr int kTokenField = 2;
    Token token;
    token.ParsePartialFromString(fieldBytes(requestBody, kTokenField));
    return token;
}

/// Makes the HTTP library send only the first bytes of a response, and then close the connection.
void sendIncompleteResponse(httplib::Response& response) {
    constexpr std::size_t kContentLength = 100;
    response.set_content_provider(kContentLength, kContentType, [](std::size_t, std::size_t, httplib::DataSink& sink) {
        constexpr bool kCloseConnection = false;  // `true` would continue the response
        sink.write("half", 4);
        return kCloseConnection;
    });
}

/// Responds to a file download. `file` is null if the file doesn't exist.
void sendFile(const httplib::Request& request, httplib::Response& response, const std::string* file) {
    const bool isRangeRequest = !request.ranges.empty();
    if (!file) {
        response.status = 404;
        // Send no text for range requests: the HTTP library would apply the range to it and replace the status with
        // 416.
        if (!isRangeRequest) response.set_content("No such file", "text/plain");
    } else if (isRangeRequest && request.ranges[0].first >= ssize_t(file->size())) {
        response.status = 416;  // the client already has the whole file
    } else {
        response.set_content(*file, kContentType);
    }
}

}  // namespace

struct Server::State {
    explicit State(const std::string& savedWorldPath) : savedWorld(savedWorldPath) {}

    httplib::Server http;
    int port = 0;
    std::thread listener;

    mutable std::mutex mutex;  // protects all members below
    std::unique_ptr<World> world;
    SavedWorld savedWorld;
    std::vector<Request> requests;
    std::map<std::string, std::deque<ScriptedResponse>> scriptedResponses;
    std::set<std::string> heldPaths;  // requests to these paths wait until a test releases them
    std::condition_variable pathReleased;

    std::string address(const std::string& path) const {
        return std::string("http://") + kHost + ":" + std::to_string(port) + path;
    }
    bool bind(int requestedPort);
    void addHttpHandlers();
    void handleHttpRequest(const httplib::Request& httpRequest, httplib::Response& response);
    /// Handles the request normally, ignoring the responses defined by tests.
    void respond(const Operation& operation, const Request& request, httplib::Response& response);
    void addScriptedResponse(const std::string& path, ScriptedResponse script) {
        const std::lock_guard lock(mutex);
        scriptedResponses[path].push_back(std::move(script));
    }
};

/// Binds the server to `requestedPort`. If this is 0, uses the port of the last run, or any free port if that one is
/// taken.
bool Server::State::bind(int requestedPort) {
    // By default, the HTTP library allows two servers to share a port. These options prevent that.
    http.set_socket_options([](socket_t socket) {
        const int enabled = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &enabled, sizeof enabled);
    });
    const int preferredPort = requestedPort != 0 ? requestedPort : int(world->state.port());
    const bool isBound = preferredPort != 0 && http.bind_to_port(kHost, preferredPort);
    if (isBound)
        port = preferredPort;
    else if (requestedPort == 0)
        port = http.bind_to_any_port(kHost);
    else
        port = -1;
    if (port <= 0) return false;
    world->state.set_port(unsigned(port));
    savedWorld.save(world->state);
    return true;
}

void Server::State::handleHttpRequest(const httplib::Request& httpRequest, httplib::Response& response) {
    const Request request{.server = httpRequest.matches[1],
                          .path = httpRequest.matches[2],
                          .contentType = httpRequest.get_header_value("Content-Type"),
                          .body = httpRequest.body,
                          .idempotencyKey = httpRequest.get_header_value("Idempotency-Key"),
                          .isCancellation = httpRequest.has_header("Request-Cancelled"),
                          .playerVersion = httpRequest.get_header_value(kVersionHeader)};
    const Operation* operation = findOperation(request.path);
    std::unique_lock lock(mutex);
    requests.push_back(request);
    pathReleased.wait(lock, [&] { return !heldPaths.contains(request.path); });
    if (!operation) std::fprintf(stderr, "sandbox/Operations.cpp has no row for \"%s\".\n", request.path.c_str());
    const bool isForGateway = request.server == "gateway";
    if (!operation || operation->isGatewayOperation() != isForGateway) {
        response.status = 404;
        return response.set_content("No such operation: " + request.path, "text/plain");
    }
    auto& nextResponses = scriptedResponses[request.path];
    if (nextResponses.empty()) return respond(*operation, request, response);
    const ScriptedResponse scriptedResponse = std::move(nextResponses.front());
    nextResponses.pop_front();
    scriptedResponse(*operation, request, response);
}

void Server::State::respond(const Operation& operation, const Request& request, httplib::Response& response) {
    if (!isSignatureValid(request.path, request.body))
        return sendError(operation, response, kBadSignature, world->localize("签名错误。 || Invalid signature."),
                         "signature");

    const bool needsToken = !operation.isGatewayOperation() || request.path == "Passport/BindUser";
    CallContext context{*world};
    if (needsToken) context.account = world->findAccountByToken(parseToken(request.body));
    if (needsToken && !context.account)
        return sendError(operation, response, kBadToken, world->localize("登录已过期。 || Your login has expired."),
                         "token");
    if (!operation.isGatewayOperation()) {
        const char* const serverNumber = request.server.c_str() + 1;  // skips the "s" in names such as "s1"
        context.serverId = unsigned(std::atoi(serverNumber));
        context.playerState = World::findPlayer(*context.account, context.serverId);
        context.player = context.playerState ? context.playerState->mutable_player() : nullptr;
    }

    const auto input = operation.createInput();
    if (!qorv::pb::parse(request.body, *input)) {
        response.status = 400;
        return response.set_content("Incomplete: " + input->InitializationErrorString(), "text/plain");
    }
    context.idempotencyKey = request.idempotencyKey;
    context.clientDataVersion = parseClientDataVersion(request.playerVersion, context.player);
    if (request.isCancellation) cancelRequest(context);
    if (isRequestCancelled(context)) {
        savedWorld.save(world->state);
        response.status = 410;  // "Gone": confirms that the request will never be carried out
        return;
    }
    const auto output = operation.createOutput();
    world->handleRequest(request.path, context, *input, *output);
    savedWorld.save(world->state);
    fillRequiredFields(*output);
    sendMessage(response, *output);
    const auto [oldVersion, newVersion] = context.playerVersions;
    if (newVersion == 0) return;  // this type of response can't contain changes
    response.set_header(kVersionHeader, std::to_string(context.player->status().player_id()) + ' ' +
                                            std::to_string(oldVersion) + ' ' + std::to_string(newVersion));
}

void Server::State::addHttpHandlers() {
    http.Get("/files/(.+)", [this](const httplib::Request& httpRequest, httplib::Response& response) {
        const std::lock_guard lock(mutex);
        sendFile(httpRequest, response, world->findFile(httpRequest.matches[1]));
    });
    http.Post("/(gateway|s[0-9]+)/(.+)", [this](const httplib::Request& httpRequest, httplib::Response& response) {
        handleHttpRequest(httpRequest, response);
    });
    http.Post("/channel/payment", [this](const httplib::Request& httpRequest, httplib::Response& response) {
        const std::lock_guard lock(mutex);
        const bool isValid = handlePaymentNotification(*world, httpRequest.body);
        response.status = isValid ? 200 : 400;
        savedWorld.save(world->state);
    });
}

Server::Server(const Options& options) : state_(std::make_unique<State>(options.savedWorldPath)) {
    State& state = *state_;
    state.world =
        std::make_unique<World>([this](unsigned serverId) { return gameServerAddress(serverId); }, options.language);
    state.world->loginDuration = options.loginDuration;
    state.world->getFileUrl = [&state](const std::string& name) { return state.address("/files/" + name); };
    state.savedWorld.load(state.world->state);
    state.http.set_tcp_nodelay(true);
    state.addHttpHandlers();
    const bool isBound = state.bind(options.port);
    if (!isBound) return;  // the port is in use; `port()` returns -1
    state.listener = std::thread([&state] { state.http.listen_after_bind(); });
    // Wait until the server is running, because `stop()` has no effect before that.
    while (!state.http.is_running()) std::this_thread::yield();
}

Server::~Server() {
    {
        // Release the held requests. They block the HTTP library's threads, so `join()` would wait for them forever.
        const std::lock_guard lock(state_->mutex);
        state_->heldPaths.clear();
    }
    state_->pathReleased.notify_all();
    state_->http.stop();
    if (state_->listener.joinable()) state_->listener.join();
}

int Server::port() const { return state_->port; }

std::string Server::gatewayAddress() const { return state_->address("/gateway/"); }

std::string Server::gameServerAddress(unsigned serverId) const {
    return state_->address("/s" + std::to_string(serverId) + "/");
}

void Server::setNextResponse(const std::string& path, const MessageLite& output) {
    const std::unique_ptr<MessageLite> completeOutput(output.New());
    completeOutput->CheckTypeAndMergeFrom(output);
    fillRequiredFields(*completeOutput);
    setNextResponseBytes(path, qorv::pb::serialize(*completeOutput));
}

void Server::setNextError(const std::string& path, int code, const std::string& text, const std::string& comment) {
    state_->addScriptedResponse(path, [=](const Operation& operation, const Request&, httplib::Response& response) {
        sendError(operation, response, code, text, comment);
    });
}

void Server::setNextResponseBytes(const std::string& path, const std::string& body, int status) {
    state_->addScriptedResponse(path, [=](const Operation&, const Request&, httplib::Response& response) {
        response.status = status;
        response.set_content(body, kContentType);
    });
}

void Server::cutNextResponse(const std::string& path) {
    state_->addScriptedResponse(
        path, [](const Operation&, const Request&, httplib::Response& response) { sendIncompleteResponse(response); });
}

void Server::loseNextResponse(const std::string& path) {
    state_->addScriptedResponse(
        path, [this](const Operation& operation, const Request& request, httplib::Response& response) {
            state_->respond(operation, request, response);
            response = {};  // discards the response, but not the changes that the request has made
            sendIncompleteResponse(response);
        });
}

void Server::holdRequests(const std::string& path) {
    const std::lock_guard lock(state_->mutex);
    state_->heldPaths.insert(path);
}

void Server::releaseRequests(const std::string& path) {
    {
        const std::lock_guard lock(state_->mutex);
        state_->heldPaths.erase(path);
    }
    state_->pathReleased.notify_all();
}

void Server::repeatFirstRequest(const std::string& path) {
    const std::lock_guard lock(state_->mutex);
    const auto request = std::ranges::find(state_->requests, path, &Request::path);
    if (request == state_->requests.end()) return;
    httplib::Response response;
    state_->respond(*findOperation(path), *request, response);
}

void Server::updateWorld(const std::function<void(World&)>& function) {
    const std::lock_guard lock(state_->mutex);
    function(*state_->world);
    state_->savedWorld.save(state_->world->state);
}

Token Server::logInTestPlayer() {
    constexpr unsigned kHeroClassId = 1001;
    Token token;
    updateWorld([&](World& world) {
        Account* account = world.findAccount(kTestUser);
        if (!account) {
            account = &world.addAccount(kTestUser, "secret");
            // Add the player on server 1 last, so that the account remembers server 1 as its most recent server.
            for (const unsigned serverId : {2, 1}) world.addPlayer(*account, serverId, kHeroClassId, "阿喀琉斯");
        }
        token = world.createToken(*account);
    });
    return token;
}

void Server::updateTestPlayer(const std::function<void(PlayerState&)>& function) {
    constexpr unsigned kServerId = 1;
    updateWorld([&](World& world) { function(*world.findPlayer(*world.findAccount(kTestUser), kServerId)); });
}

std::string Server::addFile(const std::string& name, const std::string& bytes) {
    const std::lock_guard lock(state_->mutex);
    state_->world->files[name] = bytes;
    return state_->world->getFileUrl(name);
}

std::vector<Request> Server::requests() const {
    const std::lock_guard lock(state_->mutex);
    return state_->requests;
}

std::size_t Server::countRequests(const std::string& path) const {
    const std::lock_guard lock(state_->mutex);
    return std::size_t(std::count_if(state_->requests.begin(), state_->requests.end(),
                                     [&](const Request& request) { return request.path == path; }));
}

}  // namespace sandbox
