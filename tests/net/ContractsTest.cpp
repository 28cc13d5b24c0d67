// Tests that the server receives the correct value of each field, for every server call ("contract").
#include <google/protobuf/message.h>

#include <set>

#include "Contract/Game/UserData/PlayerDeleteInput.pb.h"
#include "Contract/Game/UserData/PlayerDeleteOutput.pb.h"
#include "Contract/System/Passport/BindUserInput.pb.h"
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "Entity/Game/MessageData/Message.pb.h"
#include "Entity/Game/UserData/HeroDevelopData.pb.h"
#include "Entity/Game/UserData/HeroExpItemUseData.pb.h"
#include "global_data/AccountManager.h"
#include "net/Client.h"
#include "net/ContractId.h"
#include "net/UrlManager.h"
#include "net/contract/Activity.h"
#include "net/contract/Battle.h"
#include "net/contract/Friendship.h"
#include "net/contract/Heroes.h"
#include "net/contract/Items.h"
#include "net/contract/Player.h"
#include "net/contract/Server.h"
#include "net/contract/Shop.h"
#include "net/contract/System.h"
#include "sandbox/Operations.h"
#include "support/Phone.h"
#include "user_data/HeroData.h"

namespace {

using namespace qorv::net::remote_api;
using namespace contract::system::package;
using namespace contract::system::passport;
using namespace contract::game::activity;
using namespace contract::game::battle_data;
using namespace contract::game::campaign_data;
using namespace contract::game::conditional_campaign;
using namespace contract::game::friendship;
using namespace contract::game::market;
using namespace contract::game::promotion;
using namespace contract::game::server;
using namespace contract::game::shop_data;
using namespace contract::game::user_data;
using qorv::pb::entity::game::message_data::Message;

struct Case {
    std::shared_ptr<Contract> contract;
    const char* path;
    std::string expectedInput;                  // without its signature and token
    std::function<void()> callGetters = [] {};  // calls the contract's getters for the response
};

template <class Call, class... Arguments>
std::shared_ptr<Call> call(Arguments&&... arguments) {
    return std::make_shared<Call>(nullptr, std::forward<Arguments>(arguments)...);
}

/// Returns a case that also calls `getters`, the contract's functions that return parts of the response.
template <class Call, class... Getters>
Case reading(std::shared_ptr<Call> contract, const char* path, const std::string& expectedInput, Getters... getters) {
    return {contract, path, expectedInput, [=] { (void((contract.get()->*getters)()), ...); }};
}

std::string data(const std::string& fields) { return "data { " + fields + " }"; }

const std::string kClient =
    R"(client { app_version { major: 1 minor: 2 revision: 3 } content_version { language: "zh" serial_no: 0 } )"
    R"(os_family: OS_ANDROID resource_description: "resource_android_x" locale_language: "zh" system_name: "Android" )"
    R"(device_model: "Phone 1" resolution { size_in_point { width: 480 height: 320 } )"
    R"(size_in_pixel { width: 0 height: 0 } } source: "unknown" channel_id: 7 package_type: COMPLETE })";
const std::string kActivities =
    "activities: 95001 activities: 95002 activities: 95003 activities: 95004 activities: 95005 activities: 95009 "
    "activities: 95011 activities: 95012 activities: 95013 activities: 95021 activities: 95022 activities: 95023";

std::vector<Case> cases(Message& mail, Message& dynamicMail) {
    auto proposal = std::make_shared<qorv::pb::entity::game::user_data::HeroDevelopOutputData>();
    sandbox::fillRequiredFields(*proposal->add_modifier_changes());
    proposal->mutable_modifier_changes(0)->set_type(qorv::pb::entity::common::SPEED);
    qorv::pb::entity::game::user_data::HeroExpItemUseRecord experienceBooks;
    experienceBooks.set_item_class_no(11);
    experienceBooks.set_count(12);
    experienceBooks.set_hero_id(13);
    const std::vector<unsigned> itemIds = {13, 11, 12};

    return {
        reading(call<VersionCheck>(), "Package/VersionCheck", kClient, &VersionCheck::clientUpdateInfo,
                &VersionCheck::hasUpdate),
        reading(
            call<Retrieve>(), "Passport/Retrieve",
            data(kClient + R"( device { idents { ident_type: DEVICE_ID ident: "ECA848425C5FE9F5D4F0FEE453DAE372" } )"
                           R"(encrypted: true } channel_id: 7 channel_user_id: "" channel_token: "")"),
            &Retrieve::userAccount, &Retrieve::token, &Retrieve::allServers, &Retrieve::currentServer,
            &Retrieve::recentServers),
        reading(call<Login>(" tester ", "\tsecret "), "Passport/Login",
                R"(user { user_id: "" password: "secret" user_name: "tester" channel_id: 7 channel_user_id: "" )"
                R"(channel_token: "" mobile: "" })",
                &Login::userAccount, &Login::token, &Login::allServers, &Login::currentServer, &Login::recentServers),
        reading(call<BindUser>("tester", "secret", "123"), "Passport/BindUser",
                R"(user { user_id: "" password: "secret" user_name: "tester" channel_id: 7 channel_user_id: "" )"
                R"(channel_token: "" mobile: "123" })",
                &BindUser::userAccount, &BindUser::token),

        reading(call<GameEnter>(1), "game/Enter", data("server_id: 1 major: 1 minor: 2 revision: 3"),
                &GameEnter::player, &GameEnter::configs),
        reading(call<BarPolicy>(), "UserData/BarPolicy", "", &BarPolicy::result),
        reading(call<GetNewsboard>(), "Config/GetNewsboard", "", &GetNewsboard::result),

        reading(call<Battle>(11, true), "Battle/fight", data("enemy_player_id: 11 use_diamond: true"), &Battle::replay),
        reading(call<Fight>(), "Fighting/fight", data("enemy_player_id: 13 use_diamond: false"), &Fight::replay),
        reading(call<LevelChallenge>(11, false), "Battle/LevelChallenge", data("level_class_id: 11 use_diamond: false"),
                &LevelChallenge::replay, &LevelChallenge::lotteryItems, &LevelChallenge::lotteryBatchNo),
        reading(call<ArenaRank>(), "Battle/ArenaRank", "", &ArenaRank::topTen, &ArenaRank::rank, &ArenaRank::bestRank,
                &ArenaRank::market),
        reading(call<FormationInspect>(11, 12), "UserData/FormationInspect", data("player_id: 11 server_id: 12"),
                &FormationInspect::player),
        reading(call<LevelBonusDraw>("batch"), "Battle/LevelBonusDraw", data(R"(batch_no: "batch")"),
                &LevelBonusDraw::looted),
        reading(call<LevelClear>(11, 12, true), "Battle/LevelClear",
                data("level_class_id: 11 count: 12 use_diamond: true"), &LevelClear::result),
        {call<LevelReset>(11), "Battle/LevelReset", data("level_class_id: 11")},
        reading(call<RandomPlayerNamesGet>(), "Config/RandomPlayerNamesGet", "",
                &RandomPlayerNamesGet::playerNameSequence),
        reading(call<CampaignGet>(11), "Game/CampaignGet", data("campaign_id: 11"), &CampaignGet::campaign),

        reading(call<PlayerCreate>(11, "name"), "UserData/PlayerCreate",
                data(R"(hero_class_id: 11 player_name: "name")"), &PlayerCreate::success),
        {call<PlayerFormationSet>(itemIds), "UserData/PlayerFormationSet",
         "current_formation { queue: 13 queue: 11 queue: 12 }"},
        {call<HeroSwitch>(11, 12), "UserData/HeroSwitch", data("selected_hero_id: 11 position: 12")},
        {call<HeroEquip>(11, 12, true), "UserData/HeroEquip", data("hero_id: 11 equipment_id: 12 is_undress: true")},
        reading(call<HeroInherit>(11, 12, 13), "UserData/HeroInherit",
                data("source_hero_id: 11 dest_hero_id: 12 item_class_id: 13"), &HeroInherit::result),
        reading(call<HeroSummon>(11), "UserData/HeroSummon", data("hero_class_id: 11"), &HeroSummon::summonedHeroId),
        reading(call<HeroSurmount>(11), "UserData/HeroSurmount", data("hero_id: 11"), &HeroSurmount::result),
        reading(call<HeroDraw>(4), "UserData/HeroDrawNew", data("type: TEN"), &HeroDraw::result,
                &HeroDraw::barPolicyData),
        reading(call<EquipmentRefine>(11, 12), "UserData/EquipmentRefine", data("equipment_id: 11 applied_points: 12"),
                &EquipmentRefine::result),
        reading(call<EquipmentSell>(itemIds), "UserData/EquipmentSell",
                data("equipment_ids: 13 equipment_ids: 11 equipment_ids: 12"), &EquipmentSell::result),
        reading(call<EquipmentUpgrade>(11), "UserData/EquipmentUpgrade", "equipment_info { equipment_id: 11 }",
                &EquipmentUpgrade::result, &EquipmentUpgrade::cooldownData),
        {call<SkillEquip>(11, 12, qorv::kSecondSlot, false), "UserData/SkillEquip",
         data("hero_id: 11 skill_id: 12 skill_Index: SecondSkill is_undress: false")},
        reading(
            call<SkillUpgrade>(11, itemIds), "UserData/SkillUpgrade",
            "skill_info { skill_id: 11 consumable_skill_ids: 13 consumable_skill_ids: 11 consumable_skill_ids: 12 }",
            &SkillUpgrade::result),
        {call<SoulStarUpgrade>(qorv::pb::entity::common::ATTACK, std::map<unsigned, unsigned>{{12, 1}, {11, 1}},
                               std::map<unsigned, unsigned>{{22, 2}, {21, 1}}),
         "UserData/SoulStarUpgrade",
         data("soul_type: ATTACK consumed_hero_ids: 11 consumed_hero_ids: 12 "
              "consumed_souls { hero_class_id: 21 quantity: 1 } consumed_souls { hero_class_id: 22 quantity: 2 }")},
        {call<PlayerDelete>(), "UserData/PlayerDelete", ""},
        reading(call<PackageOpen>(11), "UserData/PackageOpen", data("misc_class_id: 11"), &PackageOpen::result),
        {call<PackageOpen>(mail), "UserData/PackageOpen", data("misc_class_id: 9")},
        {call<PackageOpen>(dynamicMail), "UserData/PackageOpen", data("misc_class_id: 7")},
        reading(call<HeroDevelop>(11, 2), "UserData/HeroDevelop", data("hero_id: 11 develop_type: COMMON_TEN"),
                &HeroDevelop::result),
        {call<HeroDevelopConfirm>(11, proposal), "UserData/HeroDevelopConfirm",
         data("hero_id: 11 modifier_changes { " + proposal->modifier_changes(0).ShortDebugString() + " }")},
        reading(call<Archive>(), "UserData/Archive", "", &Archive::result),
        reading(call<ItemUse>(11, 12), "UserData/ItemUse", data("item_class_no: 11 count: 12"), &ItemUse::result),
        reading(call<ItemSell>(11, 12), "UserData/ItemSell", data("item_class_id: 11 item_count: 12"),
                &ItemSell::result),
        {call<HeroExpItemUse>(std::vector{experienceBooks}), "UserData/HeroExpItemUse",
         data("records { item_class_no: 11 count: 12 hero_id: 13 }")},
        reading(call<DataSync>(), "UserData/DataSync", data(kActivities), &DataSync::result),
        reading(call<MessageGet>(), "UserData/MessageGet", data("last_message_id: 0"), &MessageGet::messages),
        {call<MessageSend>(11, "hello"), "UserData/MessageSend", data(R"(to_player_id: 11 content: "hello")")},
        reading(call<Redeem>(11), "UserData/Redeem", data("redeem_class_id: 11"), &Redeem::result),
        reading(call<OnlineRewardGet>(11), "UserData/OnlineRewardGet", data("order_no: 11"), &OnlineRewardGet::result,
                &OnlineRewardGet::loots, &OnlineRewardGet::nextReward),
        {call<Feedback>("Feedback", "text"), "UserData/Feedback", data(R"(title: "Feedback" content: "text")")},
        reading(call<HeroGet>(11), "UserData/HeroGet", data("hero_id: 11"), &HeroGet::hero),
        {call<FormationRefresh>(), "UserData/FormationRefresh", ""},
        reading(call<DailyTask>(), "UserData/DailyTask", "", &DailyTask::data),
        reading(call<DailyTaskBonusGet>(11), "UserData/DailyTaskBonusGet", data("active_point: 11"),
                &DailyTaskBonusGet::data),
        reading(call<DrawCardUse>(11), "UserData/DrawCardUseNew", data("misc_class_id: 11"), &DrawCardUse::data),
        reading(call<EquipmentUpgradeCooldown>(), "UserData/ForgeCooldown", "",
                &EquipmentUpgradeCooldown::cooldownData),
        reading(call<EquipmentUpgradeStatusGet>(), "UserData/ForgeStatusGet", "",
                &EquipmentUpgradeStatusGet::cooldownData),
        reading(call<GoldExchange>(), "UserData/GoldExchange", data("times: 1"), &GoldExchange::result),
        reading(call<SkillSynthesis>(11), "UserData/SkillSynthesis", "skill_info { skill_class_id: 11 }",
                &SkillSynthesis::result),
        reading(call<EquipmentSynthesis>(11), "UserData/EquipmentSynthesis",
                "equipment_info { equipment_class_id: 11 }", &EquipmentSynthesis::result),

        {call<Purchase>(11, 12, false), "UserData/Purchase",
         data("item_class_id: 11 count: 12 instant_consume: false")},
        reading(call<ChargeOptions>(), "Payment/ChargeOptions", data("channel_id: 7"), &ChargeOptions::result),
        reading(call<CreateOrder>(11), "Payment/CreateOrderPb", data("pay_id: 11"), &CreateOrder::orderNo,
                &CreateOrder::isOrderCreated),

        reading(call<FellowList>(), "Friendship/FellowList", "", &FellowList::fellows, &FellowList::enemies),
        reading(call<FriendFind>(""), "Friendship/Find", data(R"(criteria: "")"), &FriendFind::candidates),
        {call<Establish>(mail, true), "Friendship/Establish", data("friendship_id: 9 agree: true")},
        {call<contract::game::friendship::Request>(11), "Friendship/FriendRequest", data("player_id: 11")},
        {call<Remove>(11), "Friendship/Remove", data("friendship_id: 11")},

        reading(call<ActivityRefresh>(), "Activity/ActivityRefresh", data(kActivities + " channel_id: 7"),
                &ActivityRefresh::result),
        reading(call<HolyWineDrink>(), "Activity/HolyWineDrink", "", &HolyWineDrink::result),
        reading(call<SoulSacrifice>(), "Activity/SoulSacrifice", "", &SoulSacrifice::result),
        reading(call<CardLottery>(), "Activity/CardLottery", "", &CardLottery::result),
        reading(call<BloodBattleEnter>(), "BloodBattle/Enter", "", &BloodBattleEnter::bloodBattleData),
        reading(call<BloodBattleFight>(0), "BloodBattle/Fight", data("difficulty: HARD"),
                &BloodBattleFight::bloodBattleData, &BloodBattleFight::replay),
        reading(call<BloodBattleAdditionChoose>(2), "BloodBattle/AdditionChoose", data("choose_position: RIGHT"),
                &BloodBattleAdditionChoose::bloodBattleData),
        reading(call<BloodBattleDailyRank>(), "BloodBattle/DailyRank", "",
                &BloodBattleDailyRank::rankDataRepeatedField),
        reading(call<GoldenApple>(std::vector{std::pair(11u, 12u), std::pair(11u, 12u)}, 85001), "Activity/GoldenApple",
                data("souls { soul_class_no: 11 soul_count: 12 } souls { soul_class_no: 11 soul_count: 12 } "
                     "golden_apple_count: 0 option: Hera"),
                &GoldenApple::goldenAppleActivity),
        {call<GoldenApple>(5u, 85002), "Activity/GoldenApple", data("golden_apple_count: 5 option: Athena")},
        reading(call<GoldenAppleLottery>(85003), "Activity/GoldenAppleLottery", data("option: Aphrodite"),
                &GoldenAppleLottery::goldenAppleActivity, &GoldenAppleLottery::loots),
        reading(call<GoldenAppleRank>(true), "Activity/GoldenAppleRank", data("is_last_week: true"),
                &GoldenAppleRank::result),
        reading(call<StyxEnter>(), "StyxFerry/Enter", "", &StyxEnter::result),
        reading(call<StyxFerry>(), "StyxFerry/Ferry", "", &StyxFerry::result),
        reading(call<StyxRob>(11), "StyxFerry/Rob", data("target_id: 11"), &StyxRob::result, &StyxRob::replay),
        reading(call<StyxTreasureBoxGain>(), "StyxFerry/BoxGain", "", &StyxTreasureBoxGain::result),
        reading(call<StyxTreasureBoxList>(), "StyxFerry/BoxList", data("is_manual: false"),
                &StyxTreasureBoxList::treasureBoxes),
        reading(call<StyxReach>(), "StyxFerry/Reach", "", &StyxReach::result),
        reading(call<StyxTreasureBoxOpen>(), "StyxFerry/BoxOpen", "", &StyxTreasureBoxOpen::looteds),
        reading(call<MonthlyCardUse>(), "UserData/MonthlyCardUse", data("channel_id: 7"), &MonthlyCardUse::result),

        reading(call<CodeRedeem>("code"), "Promotion/CodeRedeem", data(R"(code: "code")"), &CodeRedeem::result),
        reading(call<MarketInfo>(95011), "Market/MarketInfo", data("activity_id: 95011"), &MarketInfo::result),
        reading(call<MarketPurchase>(2, 11), "Market/MarketPurchase", data("market_type: BlackMarket product_id: 11"),
                &MarketPurchase::result),
        reading(call<MarketReset>(1), "Market/MarketReset", data("market_type: NormalMarket"), &MarketReset::result),
        reading(call<CampaignInfo>(11), "ConditionalCampaign/Info", data("activity_id: 11"), &CampaignInfo::result,
                &CampaignInfo::information, &CampaignInfo::campaign, &CampaignInfo::market,
                &CampaignInfo::playerRanking, &CampaignInfo::heroRanking, &CampaignInfo::rule),
        reading(call<CampaignChallenge>(11), "ConditionalCampaign/Challenge", data("level_class_id: 11"),
                &CampaignChallenge::replay, &CampaignChallenge::lotteryItems, &CampaignChallenge::lotteryBatchNo),
        reading(call<CampaignClear>(11), "ConditionalCampaign/Clear", data("level_class_id: 11 count: 1"),
                &CampaignClear::result),
    };
}

/// Returns the received message as text, without its signature and token.
std::string textOf(const sandbox::Request& request) {
    const auto input = sandbox::findOperation(request.path)->createInput();
    EXPECT_TRUE(qorv::pb::parse(request.body, *input)) << request.path;
    if (const auto* binding = dynamic_cast<const qorv::pb::contract::system::passport::BindUserInput*>(input.get()))
        return "user { " + binding->user().ShortDebugString() + " }";
    auto& message = dynamic_cast<google::protobuf::Message&>(*input);
    for (const char* name : {"sign", "token"})
        if (const auto* field = message.GetDescriptor()->FindFieldByName(name))
            message.GetReflection()->ClearField(&message, field);
    return message.ShortDebugString();
}

using Contracts = Phone;

TEST_F(Contracts, EveryServerCallSendsExpectedFields) {
    Message mail;
    mail.set_type(qorv::pb::entity::game::message_data::PLAIN_TEXT);
    mail.set_message_id(7);
    mail.set_unknown_id(9);
    Message dynamicMail = mail;
    dynamicMail.set_type(qorv::pb::entity::game::message_data::DELIVER_ITEM_DYNAMIC);

    // Make the server ignore `PlayerDelete`, because the calls after it need the player.
    using qorv::pb::contract::game::user_data::PlayerDeleteInput;
    using qorv::pb::contract::game::user_data::PlayerDeleteOutput;
    support::server().setHandler<PlayerDeleteInput, PlayerDeleteOutput>("UserData/PlayerDelete",
                                                                        [](auto&, auto&, auto&) {});

    std::set<int> testedIds{kStyxFerryRank};  // this call has its own test below
    for (const Case& testCase : cases(mail, dynamicMail)) {
        SCOPED_TRACE(testCase.path);
        // Some of the calls log in, which invalidates the previous token.
        qorv::global_data::AccountManager::instance().token_ = support::server().logInTestPlayer();
        qorv::net::Client::instance()->invoke(testCase.contract);
        support::waitUntilIdle();
        // The server may refuse the call because of the player's state. Any other refusal, for example because of a
        // wrong signature, means that the client has a bug.
        const Error& error = testCase.contract->error();
        EXPECT_TRUE(error.kind() == Error::kNoError || error.code() == sandbox::kInvalidRequest) << error.message();
        const sandbox::Request receivedRequest = support::server().requests().back();
        EXPECT_EQ(receivedRequest.path, testCase.path);
        ASSERT_TRUE(sandbox::findOperation(receivedRequest.path)) << "this call is missing from sandbox/Operations.cpp";
        EXPECT_EQ(receivedRequest.server, testCase.contract->id() < kGameEnter ? "gateway" : "s1");
        EXPECT_EQ(textOf(receivedRequest), testCase.expectedInput);
        testCase.callGetters();
        testCase.contract->events();
        testedIds.insert(testCase.contract->id());
    }
    for (int id = kFirstContract; id <= kLastContract; ++id)
        EXPECT_TRUE(testedIds.contains(id))
            << UrlManager::contractNameForContract(ContractId(id)) << " is not tested: add a row to cases()";
}

// The client never sets `data`, a required field of this request. No screen sends the request, so only check that it
// fails without crashing the client.
TEST_F(Contracts, IncompleteRequestFailsWithoutCrash) {
    const auto rank = call<StyxFerryRank>();
    qorv::net::Client::instance()->invoke(rank);
    support::waitUntilIdle();
    EXPECT_EQ(support::server().countRequests("StyxFerry/Rank"), 1u);
    EXPECT_EQ(rank->error().kind(), Error::kCommunicateFailed);
}

}  // namespace
