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
    std::vector<unsigned> told;
    const auto add = [&](unsigned hero, std::function<void()> then = nullptr) {
        Client::instance()->invoke(std::make_shared<HeroEquip>(
            [&told, hero, then](const Contract& call) {
                EXPECT_EQ(static_cast<const HeroEquip&>(call).input<HeroEquipInput>().data().hero_id(), hero);
                EXPECT_EQ(server().countRequests(kEquip),
                          told.size() + 1);  // the next call must wait for this callback
                told.push_back(hero);
                if (then) then();
            },
            hero, 1, false));
    };
    add(1, [&] { add(4); });
    add(2);
    add(3);
    waitUntilIdle();
    EXPECT_THAT(told, ElementsAre(1, 2, 3, 4));
}

// A background sync can deliver a request's changes before the response to the request arrives. The client must not
// apply them twice.
TEST_F(NetClient, AppliesEachChangeOnce) {
    using qorv::pb::entity::game::event_data::EventList;
    HeroEquip call(nullptr, 1, 1, false);
    const auto changesIn = [&call](const char* versions, bool hasSessionEnded = false) {
        call.createRequest();
        if (hasSessionEnded) qorv::utility::Session::begin();
        HeroEquipOutput output;
        output.mutable_events()->add_events()->set_event(EventList::DIFF_DATA);
        sandbox::fillRequiredFields(output);
        const auto response = std::make_shared<qorv::net::http::Response>();
        response->status = 200;
        response->result = 0;
        response->body = qorv::pb::serialize(output);
        response->playerVersion = versions;
        EXPECT_TRUE(call.handleResponse(response));
        return call.events().events_size();
    };
    EXPECT_EQ(changesIn("7 1 3"), 1);
    EXPECT_EQ(changesIn("7 2 3"), 0);
    EXPECT_EQ(changesIn("7 2 4"), 1);
    // The client ignores changes that arrive for the previous session, so the next response must contain them again.
    changesIn("7 4 5", true);
    EXPECT_EQ(qorv::net::PlayerVersion::instance().held(), "7 4");
}

// The server doesn't keep changes that it has already sent to another device. This device can't catch up, so it must
// log in again.
TEST_F(NetClient, RequiresLoginAfterUseOfAnotherDevice) {
    const auto needsLogin = [] {
        Client::instance()->invoke(std::make_shared<contract::game::user_data::FormationRefresh>(nullptr));
        waitUntilIdle();
        return qorv::global_data::AccountManager::instance().reloginRequired_;
    };
    EXPECT_FALSE(needsLogin());
    EXPECT_FALSE(needsLogin());
    server().changePlayer([](sandbox::PlayerState& state) { state.set_version(state.version() + 1); });
    EXPECT_TRUE(needsLogin());
}

TEST_F(NetClient, DeletedReceiverDoesNotBlockNextCall) {
    struct Scene : engine::Object {
        void handle(const Contract&) { ADD_FAILURE() << "the callback of a deleted scene must not be called"; }
    };
    auto* scene = new Scene;
    server().holdResponses(kEquip);
    Client::instance()->invoke(std::make_shared<HeroEquip>(engine::bindWeak(scene, &Scene::handle), 1, 1, false));
    scene->release();
    server().releaseResponses(kEquip);
    bool isTold = false;
    Client::instance()->invoke(std::make_shared<HeroEquip>([&](const Contract&) { isTold = true; }, 2, 1, false));
    waitUntilIdle();
    EXPECT_TRUE(isTold);
}

TEST_F(NetClient, ReportsErrorKindOfFailedCalls) {
    const struct Row {
        const char* name;
        std::function<void()> prepare;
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
    const auto text = [](const char* key) { return qorv::utility::localizedString(key); };
    int told = 0;
    const auto call = std::make_shared<HeroEquip>([&](const Contract&) { ++told; }, 1, 2, true);  // reused for all rows
    for (const Row& row : rows) {
        SCOPED_TRACE(row.name);
        row.prepare();
        Client::instance()->invoke(call);
        waitUntilIdle();
        EXPECT_EQ(call->error().kind(), row.kind);
        EXPECT_EQ(call->error().code(), row.code);
        EXPECT_EQ(call->error().title(), text(row.title));
        EXPECT_EQ(call->error().message(), row.kind == Error::kNoError ? "" : text(row.message));
    }
    EXPECT_EQ(told, 7);
    EXPECT_EQ(server().countRequests(kEquip), 7u);  // no call was sent twice
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("Contact error: 7, message:太重 comment:strength")));
    EXPECT_THAT(analytics::calls(), Contains("onEvent 接口调用(failed) 原因=太重 接口=UserData/HeroEquip"));
    EXPECT_THAT(analytics::calls(), Not(Contains(HasSubstr("successed"))));
}

// The client can't parse a refusal that lacks a required payload, so the servers always have to send the payload.
TEST_F(NetClient, RefusalWithoutPayloadCannotBeParsed) {
    qorv::pb::contract::game::user_data::SkillUpgradeOutput bare;
    bare.mutable_contact()->set_code(7);
    bare.mutable_contact()->set_text("");
    bare.mutable_contact()->set_comment("");
    server().setNextResponseBytes("UserData/SkillUpgrade", bare.SerializePartialAsString());
    server().setNextError("UserData/SkillUpgrade", 7, "no");
    for (const auto kind : {Error::kParseFailed, Error::kContactError}) {
        const auto call = std::make_shared<SkillUpgrade>(nullptr, 1, std::vector<std::uint32_t>{2});
        Client::instance()->invoke(call);
        waitUntilIdle();
        EXPECT_EQ(call->error().kind(), kind);
    }
}

TEST_F(NetClient, LoginProvidesAccountTokenAndServers) {
    qorv::pb::entity::common::Token& token = qorv::global_data::AccountManager::instance().token_;
    const auto login = std::make_shared<contract::system::passport::Login>(nullptr, "tester", "secret");
    Client::instance()->invoke(login);
    waitUntilIdle();
    EXPECT_EQ(login->userAccount().user_name(), "tester");
    EXPECT_NE(login->token().token(), token.token());
    EXPECT_GT(login->allServers().servers_size(), 2);
    EXPECT_EQ(login->currentServer().servers(0).unique_id(), 1u);
    EXPECT_EQ(login->recentServers().servers_size(), 2);

    const auto unknown = std::make_shared<contract::system::passport::Login>(nullptr, "nobody", "secret");
    Client::instance()->invoke(unknown);
    waitUntilIdle();
    EXPECT_EQ(unknown->error().code(), 101);
}

TEST_F(NetClient, NewPlayerCanBeCreatedAndEnterGame) {
    using namespace contract::game;
    const auto run = [](const auto& call) {
        Client::instance()->invoke(call);
        waitUntilIdle();
        EXPECT_EQ(call->error().kind(), Error::kNoError) << call->error().message();
        return call;
    };
    auto& token = qorv::global_data::AccountManager::instance().token_;
    const auto first = run(std::make_shared<contract::system::passport::Retrieve>(nullptr));
    token = first->token();
    EXPECT_FALSE(first->allServers().servers(0).has_summary());

    const auto taken = run(std::make_shared<user_data::PlayerCreate>(nullptr, 3, "阿喀琉斯"));
    EXPECT_FALSE(taken->success());
    const auto created = run(std::make_shared<user_data::PlayerCreate>(nullptr, 3, "帕里斯"));
    EXPECT_TRUE(created->success());
    const auto entered = run(std::make_shared<server::GameEnter>(nullptr, 1));
    EXPECT_EQ(entered->player().status().name(), "帕里斯");
    EXPECT_EQ(entered->player().storage().storage_hero().heroes(0).hero_class_id(), 3u);

    const auto again = run(std::make_shared<contract::system::passport::Retrieve>(nullptr));  // from the same device
    EXPECT_EQ(again->userAccount().user_id(), first->userAccount().user_id());
    EXPECT_EQ(again->currentServer().servers(0).summary().name(), "帕里斯");
}

TEST_F(NetClient, BuildsUrlsFromServerAddresses) {
    auto& manager = *UrlManager::instance();
    const auto url = [&] { return contract::system::package::VersionCheck(nullptr).url(); };

    java->remove(kUtility, "getGatewayServerUrl");
    EXPECT_EQ(url(), "");  // without the gateway's address, the call can't be sent
    const auto lost = std::make_shared<contract::system::package::VersionCheck>(nullptr);
    Client::instance()->invoke(lost);
    waitUntilIdle();
    EXPECT_EQ(lost->error().kind(), Error::kCommunicateFailed);

    tell("getGatewayServerUrl", "");
    EXPECT_FALSE(manager.init());
    tell("getGatewayServerUrl", "http://gateway");
    EXPECT_EQ(url(), "http://gateway/Package/VersionCheck");

    manager.setGameServerAddress("http://one/");
    EXPECT_EQ(HeroEquip(nullptr, 1, 1, true).url(), "http://one/UserData/HeroEquip");
    manager.setGameServerAddress("http://two");
    EXPECT_EQ(HeroEquip(nullptr, 1, 1, true).url(), "http://two/UserData/HeroEquip");
    EXPECT_EQ(UrlManager::contractNameForContract(ContractId(kLastContract + 1)), "");
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("Can't find url for contract:")));
}

// The sandbox verifies the digest of each signature. This case checks the parts that depend on the clock and on random
// numbers.
TEST_F(NetClient, AlternatesSignatureMethods) {
    std::tm time{};
    time.tm_year = 115;
    time.tm_mday = 3;
    time.tm_hour = 9;
    time.tm_min = 5;
    time.tm_sec = 7;
    time.tm_isdst = -1;
    engine::setWallClock([at = std::mktime(&time)] { return std::chrono::system_clock::from_time_t(at); });
    engine::setRandomSource([] { return 7L; });
    SignMessage sign;
    for (const auto method : {SignMessage::REVERSE, SignMessage::NORMAL, SignMessage::REVERSE}) {
        builder::entity::common::SignMessageBuilder::instance().output(&sign);
        EXPECT_EQ(sign.method(), method);
        EXPECT_EQ(sign.date().ShortDebugString(), "year: 2015 month: 1 day: 3 hour: 9 minute: 5 second: 7");
        EXPECT_EQ(sign.key_index(), 3);
        EXPECT_EQ(sign.key_ident(), 1);
        EXPECT_THAT(sign.sign(), testing::MatchesRegex("[0-9A-F]{32}"));
    }
}

TEST_F(NetClient, KeepsIdentifiersOutOfTheLog) {
    write("package/config.json", R"({"net": {"encrypte_device_ident": false}})");
    tell("getImsi", "imsi-4712");
    qorv::global_data::AccountManager::instance().password_ = "pass-4713";
    Client::instance()->invoke(std::make_shared<contract::system::passport::Retrieve>(nullptr));
    Client::instance()->invoke(std::make_shared<contract::system::passport::Login>(nullptr, nullptr, nullptr));
    waitUntilIdle();
    const auto calls = server().requests();
    EXPECT_THAT(calls[0].body, HasSubstr("device-4711"));
    EXPECT_THAT(calls[0].body, HasSubstr("imsi-4712"));
    EXPECT_THAT(calls[1].body, HasSubstr("pass-4713"));
    for (const auto secret : {"device-4711", "imsi-4712", "pass-4713"})
        EXPECT_THAT(engine::systemLogLines(), Not(Contains(HasSubstr(secret))));
}

}  // namespace
