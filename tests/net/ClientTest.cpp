// Tests the order, errors and signatures of server calls.
#include "Contract/Game/UserData/HeroEquipInput.pb.h"
#include "Contract/Game/UserData/HeroEquipOutput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeOutput.pb.h"
#include "Contract/System/Package/VersionCheckOutput.pb.h"
#include "Entity/Common/SignMessage.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "Entity/System/Passport/GameServerSequence.pb.h"
#include "Entity/System/Passport/UserAccount.pb.h"
#include "analytics/Record.h"
#include "engine/Clock.h"
#include "engine/Director.h"
#include "global_data/AccountManager.h"
#include "net/Client.h"
#include "net/ContractId.h"
#include "net/PlayerVersion.h"
#include "net/UrlManager.h"
#include "net/builder/SignMessageBuilder.h"
#include "net/contract/Heroes.h"
#include "net/contract/Player.h"
#include "net/contract/Server.h"
#include "net/contract/System.h"
#include "sandbox/Operations.h"
#include "support/Phone.h"
#include "utility/Localization.h"
#include "utility/Session.h"

namespace {

using namespace qorv::net::remote_api;
using contract::game::user_data::HeroEquip;
using contract::game::user_data::SkillUpgrade;
using qorv::net::Client;
using qorv::pb::contract::game::user_data::HeroEquipInput;
using qorv::pb::contract::game::user_data::HeroEquipOutput;
using qorv::pb::entity::common::SignMessage;
using support::server;
using support::waitUntilIdle;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

constexpr const char* kEquip = "UserData/HeroEquip";

using NetClient = Phone;

TEST_F(NetClient, SendsServerCallsOneAtATime) {
    std::vector<unsigned> finishedHeroIds;
    const auto invokeEquip = [&](unsigned heroId, std::function<void()> afterwards = nullptr) {
        Client::instance()->invoke(std::make_shared<HeroEquip>(
            [&finishedHeroIds, heroId, afterwards](const Contract& call) {
                EXPECT_EQ(static_cast<const HeroEquip&>(call).input<HeroEquipInput>().data().hero_id(), heroId);
                EXPECT_EQ(server().countRequests(kEquip),
                          finishedHeroIds.size() + 1);  // the next call must wait for this callback
                finishedHeroIds.push_back(heroId);
                if (afterwards) afterwards();
            },
            heroId, 1, false));
    };
    invokeEquip(1, [&] { invokeEquip(4); });
    invokeEquip(2);
    invokeEquip(3);
    waitUntilIdle();
    EXPECT_THAT(finishedHeroIds, ElementsAre(1, 2, 3, 4));
}

// A background sync can deliver a request's changes before the response to the request arrives. The client must not
// apply them twice.
TEST_F(NetClient, AppliesEachChangeOnce) {
    using qorv::pb::entity::game::event_data::EventList;
    HeroEquip call(nullptr, 1, 1, false);
    const auto countChangesInResponse = [&call](const char* playerVersionHeader, bool hasSessionEnded = false) {
        call.createRequest();
        if (hasSessionEnded) qorv::utility::Session::begin();
        HeroEquipOutput output;
        output.mutable_events()->add_events()->set_event(EventList::DIFF_DATA);
        sandbox::fillRequiredFields(output);
        const auto response = std::make_shared<qorv::net::http::Response>();
        response->status = 200;
        response->result = 0;
        response->body = qorv::pb::serialize(output);
        response->playerVersion = playerVersionHeader;
        EXPECT_TRUE(call.handleResponse(response));
        return call.events().events_size();
    };
    EXPECT_EQ(countChangesInResponse("7 1 3"), 1);
    EXPECT_EQ(countChangesInResponse("7 2 3"), 0);
    EXPECT_EQ(countChangesInResponse("7 2 4"), 1);
    // This response belongs to the previous session, so the client must ignore its changes. "0 0" tells the server that
    // the client has no data yet.
    countChangesInResponse("7 4 5", true);
    EXPECT_EQ(qorv::net::PlayerVersion::instance().requestHeader(), "0 0");
}

TEST_F(NetClient, RequiresLoginIfChangesAreMissing) {
    const auto callRequiresLogin = [] {
        Client::instance()->invoke(std::make_shared<contract::game::user_data::FormationRefresh>(nullptr));
        waitUntilIdle();
        return qorv::global_data::AccountManager::instance().reloginRequired_;
    };
    EXPECT_FALSE(callRequiresLogin());
    EXPECT_FALSE(callRequiresLogin());
    server().updateTestPlayer([](sandbox::PlayerState& state) { state.set_version(state.version() + 1); });
    EXPECT_TRUE(callRequiresLogin());
}

TEST_F(NetClient, DeletedReceiverDoesNotBlockNextCall) {
    struct Scene : engine::Object {
        void handle(const Contract&) { ADD_FAILURE() << "the callback of a deleted scene must not be called"; }
    };
    auto* scene = new Scene;
    server().holdRequests(kEquip);
    Client::instance()->invoke(std::make_shared<HeroEquip>(engine::bindWeak(scene, &Scene::handle), 1, 1, false));
    scene->release();
    server().releaseRequests(kEquip);
    bool hasNextCallFinished = false;
    Client::instance()->invoke(
        std::make_shared<HeroEquip>([&](const Contract&) { hasNextCallFinished = true; }, 2, 1, false));
    waitUntilIdle();
    EXPECT_TRUE(hasNextCallFinished);
}

TEST_F(NetClient, ReportsErrorKindOfFailedCalls) {
    const struct Row {
        const char* name;
        std::function<void()> prepareServer;
        Error::Kind kind;
        int code;
        const char* title;
        const char* message;
    } rows[] = {
        {"success", [] {}, Error::kNoError, 0, "UNKNOWN_ERROR", ""},
        {"refusal", [] { server().setNextError(kEquip, 7, "太重", "strength"); }, Error::kContactError, 7,
         "CONTRACT_ERROR", "太重"},
        {"server error", [] { server().setNextResponseBytes(kEquip, "oops", 500); }, Error::kCommunicateFailed, 0,
         "COMM_FAILED", "COMM_ERR_MSG"},
        {"connection closed", [] { server().cutNextResponse(kEquip); }, Error::kCommunicateFailed, 0, "COMM_FAILED",
         "COMM_ERR_MSG"},
        {"invalid message", [] { server().setNextResponseBytes(kEquip, "\xff\xff"); }, Error::kParseFailed, 0,
         "COMM_FAILED", "COMM_ERR_MSG"},
        {"empty response", [] { server().setNextResponseBytes(kEquip, ""); }, Error::kParseFailed, 0, "COMM_FAILED",
         "COMM_ERR_MSG"},
        {"success again", [] {}, Error::kNoError, 0, "UNKNOWN_ERROR", ""},
    };
    server().setHandler<HeroEquipInput, HeroEquipOutput>(kEquip, [](auto&&...) {});
    const auto localizedText = [](const char* key) { return qorv::utility::localizedString(key); };
    int callbackCount = 0;
    const auto call =
        std::make_shared<HeroEquip>([&](const Contract&) { ++callbackCount; }, 1, 2, true);  // reused for all rows
    for (const Row& row : rows) {
        SCOPED_TRACE(row.name);
        row.prepareServer();
        Client::instance()->invoke(call);
        waitUntilIdle();
        EXPECT_EQ(call->error().kind(), row.kind);
        EXPECT_EQ(call->error().code(), row.code);
        EXPECT_EQ(call->error().title(), localizedText(row.title));
        EXPECT_EQ(call->error().message(), row.kind == Error::kNoError ? "" : localizedText(row.message));
    }
    EXPECT_EQ(callbackCount, 7);
    EXPECT_EQ(server().countRequests(kEquip), 7u);  // no call was sent twice
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("Contact error: 7, message:太重 comment:strength")));
    EXPECT_THAT(analytics::calls(), Contains("onEvent 接口调用(failed) 原因=太重 接口=UserData/HeroEquip"));
    EXPECT_THAT(analytics::calls(), Not(Contains(HasSubstr("successed"))));
}

// The client can't parse a refusal that lacks a required payload, so the servers always have to send the payload.
TEST_F(NetClient, RefusalWithoutPayloadCannotBeParsed) {
    qorv::pb::contract::game::user_data::SkillUpgradeOutput outputWithoutPayload;
    outputWithoutPayload.mutable_contact()->set_code(7);
    outputWithoutPayload.mutable_contact()->set_text("");
    outputWithoutPayload.mutable_contact()->set_comment("");
    server().setNextResponseBytes("UserData/SkillUpgrade", outputWithoutPayload.SerializePartialAsString());
    server().setNextError("UserData/SkillUpgrade", 7, "no");
    for (const auto kind : {Error::kParseFailed, Error::kContactError}) {
        const auto call = std::make_shared<SkillUpgrade>(nullptr, 1, std::vector<std::uint32_t>{2});
        Client::instance()->invoke(call);
        waitUntilIdle();
        EXPECT_EQ(call->error().kind(), kind);
    }
}

TEST_F(NetClient, LoginProvidesAccountTokenAndServers) {
    qorv::pb::entity::common::Token& currentToken = qorv::global_data::AccountManager::instance().token_;
    const auto login = std::make_shared<contract::system::passport::Login>(nullptr, "tester", "secret");
    Client::instance()->invoke(login);
    waitUntilIdle();
    EXPECT_EQ(login->userAccount().user_name(), "tester");
    EXPECT_NE(login->token().token(), currentToken.token());
    EXPECT_GT(login->allServers().servers_size(), 2);
    EXPECT_EQ(login->currentServer().servers(0).unique_id(), 1u);
    EXPECT_EQ(login->recentServers().servers_size(), 2);

    const auto unknownLogin = std::make_shared<contract::system::passport::Login>(nullptr, "nobody", "secret");
    Client::instance()->invoke(unknownLogin);
    waitUntilIdle();
    EXPECT_EQ(unknownLogin->error().code(), 101);
}

TEST_F(NetClient, NewPlayerCanBeCreatedAndEnterGame) {
    using namespace contract::game;
    const auto invokeSuccessfully = [](const auto& call) {
        Client::instance()->invoke(call);
        waitUntilIdle();
        EXPECT_EQ(call->error().kind(), Error::kNoError) << call->error().message();
        return call;
    };
    auto& token = qorv::global_data::AccountManager::instance().token_;
    const auto firstLogin = invokeSuccessfully(std::make_shared<contract::system::passport::Retrieve>(nullptr));
    token = firstLogin->token();
    EXPECT_FALSE(firstLogin->allServers().servers(0).has_summary());

    const auto creationWithUsedName =
        invokeSuccessfully(std::make_shared<user_data::PlayerCreate>(nullptr, 3, "阿喀琉斯"));
    EXPECT_FALSE(creationWithUsedName->success());
    const auto creation = invokeSuccessfully(std::make_shared<user_data::PlayerCreate>(nullptr, 3, "帕里斯"));
    EXPECT_TRUE(creation->success());
    const auto entry = invokeSuccessfully(std::make_shared<server::GameEnter>(nullptr, 1));
    EXPECT_EQ(entry->player().status().name(), "帕里斯");
    EXPECT_EQ(entry->player().storage().storage_hero().heroes(0).hero_class_id(), 3u);

    const auto secondLogin =
        invokeSuccessfully(std::make_shared<contract::system::passport::Retrieve>(nullptr));  // same device and account
    EXPECT_EQ(secondLogin->userAccount().user_id(), firstLogin->userAccount().user_id());
    EXPECT_EQ(secondLogin->currentServer().servers(0).summary().name(), "帕里斯");
}

TEST_F(NetClient, BuildsUrlsFromServerAddresses) {
    auto& urlManager = *UrlManager::instance();
    const auto versionCheckUrl = [&] { return contract::system::package::VersionCheck(nullptr).url(); };

    java->remove(kUtilityClass, "getGatewayServerUrl");
    EXPECT_EQ(versionCheckUrl(), "");  // without the gateway's address, the call can't be sent
    const auto versionCheck = std::make_shared<contract::system::package::VersionCheck>(nullptr);
    Client::instance()->invoke(versionCheck);
    waitUntilIdle();
    EXPECT_EQ(versionCheck->error().kind(), Error::kCommunicateFailed);

    setJavaResult("getGatewayServerUrl", "");
    EXPECT_FALSE(urlManager.init());
    setJavaResult("getGatewayServerUrl", "http://gateway");
    EXPECT_EQ(versionCheckUrl(), "http://gateway/Package/VersionCheck");

    urlManager.setGameServerAddress("http://one/");
    EXPECT_EQ(HeroEquip(nullptr, 1, 1, true).url(), "http://one/UserData/HeroEquip");
    urlManager.setGameServerAddress("http://two");
    EXPECT_EQ(HeroEquip(nullptr, 1, 1, true).url(), "http://two/UserData/HeroEquip");
    EXPECT_EQ(UrlManager::contractNameForContract(ContractId(kLastContract + 1)), "");
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("Can't find url for contract:")));
}

// The sandbox verifies the digest of each signature. This case checks the parts that depend on the clock and on random
// numbers.
TEST_F(NetClient, AlternatesSignatureMethods) {
    std::tm signatureTime{};
    signatureTime.tm_year = 115;
    signatureTime.tm_mday = 3;
    signatureTime.tm_hour = 9;
    signatureTime.tm_min = 5;
    signatureTime.tm_sec = 7;
    signatureTime.tm_isdst = -1;
    engine::setWallClock(
        [seconds = std::mktime(&signatureTime)] { return std::chrono::system_clock::from_time_t(seconds); });
    engine::setRandomSource([] { return 7L; });
    SignMessage signature;
    for (const auto method : {SignMessage::REVERSE, SignMessage::NORMAL, SignMessage::REVERSE}) {
        builder::entity::common::SignMessageBuilder::instance().output(&signature);
        EXPECT_EQ(signature.method(), method);
        EXPECT_EQ(signature.date().ShortDebugString(), "year: 2015 month: 1 day: 3 hour: 9 minute: 5 second: 7");
        EXPECT_EQ(signature.key_index(), 3);
        EXPECT_EQ(signature.key_ident(), 1);
        EXPECT_THAT(signature.sign(), testing::MatchesRegex("[0-9A-F]{32}"));
    }
}

TEST_F(NetClient, KeepsIdentifiersOutOfTheLog) {
    write("package/config.json", R"({"net": {"encrypte_device_ident": false}})");
    setJavaResult("getImsi", "imsi-4712");
    qorv::global_data::AccountManager::instance().password_ = "pass-4713";
    Client::instance()->invoke(std::make_shared<contract::system::passport::Retrieve>(nullptr));
    Client::instance()->invoke(std::make_shared<contract::system::passport::Login>(nullptr, nullptr, nullptr));
    waitUntilIdle();
    const auto requests = server().requests();
    EXPECT_THAT(requests[0].body, HasSubstr("device-4711"));
    EXPECT_THAT(requests[0].body, HasSubstr("imsi-4712"));
    EXPECT_THAT(requests[1].body, HasSubstr("pass-4713"));
    for (const auto secret : {"device-4711", "imsi-4712", "pass-4713"})
        EXPECT_THAT(engine::systemLogLines(), Not(Contains(HasSubstr(secret))));
}

}  // namespace
