// Tests the handling of lost responses. A repeated request must be carried out only once, and the client must receive
// the changes that it missed.
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "campaign_data/CampaignData.h"
#include "mission/MissionFlow.h"
#include "sandbox/Growth.h"
#include "sandbox/Levels.h"
#include "support/ClientData.h"
#include "support/Phone.h"
#include "support/World.h"

using namespace sandbox;
using namespace qorv::pb::entity::game::campaign_data;
namespace common = qorv::pb::entity::common;
using google::protobuf::Message;
using qorv::campaign_data::CampaignData;
using qorv::pb::contract::game::server::GameEnterOutput;
using qorv::pb::entity::game::event_data::EventList;
using qorv::pb::entity::game::user_data::Item;
using qorv::user_data::PlayerData;

namespace {

constexpr const char *kEnter = "game/Enter", *kSync = "UserData/DataSync", *kExchange = "UserData/GoldExchange";
constexpr const char *kDraw = "UserData/HeroDrawNew", *kKing = "data { type: KING }";
constexpr std::int64_t kDay = 24 * 60 * 60;

class LostResponse : public Phone {
protected:
    LostResponse() {
        world.now = [this] { return now; };
        world.rollPercent = [] { return 10.0f; };
        state = &world.addPlayer(account, 1, 1001, "Ajax");
        state->set_day(calendarDay(now));
        state->mutable_player()->mutable_status()->set_level(20);
    }
    std::unique_ptr<Message> call(const std::string& path, const std::string& text = "", const std::string& key = "") {
        return sendRequest({world, 1, &account, state, state->mutable_player(), key, version}, path, text);
    }
    void setItemCount(unsigned itemClassId, unsigned count) {
        ASSERT_TRUE(removeItems(*state->mutable_player(), itemClassId, countItems(state->player(), itemClassId)));
        giveItems(*state->mutable_player(), itemClassId, count);
    }
    /// Applies the latest response to the client's data.
    void applyToClient(Message& response) {
        version = state->version();
        if (const auto* const enterOutput = dynamic_cast<const GameEnterOutput*>(&response))
            loadIntoClient(enterOutput->player());
        qorv::mission::MissionFlow::instance().putMissionsWithEventList(*eventsOf(response), false);
    }
    static void loadIntoClient(const Player& player) {
        PlayerData::instance().setPlayer(player);
        CampaignData::put(player.campaign());
    }
    /// Checks that the client's data equals the data that it would load at the next login.
    void expectClientInSync() {
        const std::string clientData = describeClientData();
        fillRequiredFields(*state);
        loadIntoClient(state->player());
        EXPECT_EQ(clientData, describeClientData());
    }

    std::int64_t now = 1'700'000'000;
    sandbox::World world{[](unsigned) { return ""; }, "en"};
    Account& account = world.addAccount("", "");
    PlayerState* state;
    unsigned version = 1;  // version of the player data that the client has
};

// --- Requests that change the player's data

struct RequestCase {
    const char *path, *input;
    std::function<void()> prepare = [] {};
};

/// Fixture with a player who owns some of everything. Heroes 1 to 3 are in the formation, heroes 4 to 6 aren't. The
/// player levels up after a single victory.
class EveryCall : public LostResponse {
protected:
    EveryCall() {
        Player& player = *state->mutable_player();
        for (const unsigned heroClassId : {1002, 1003, 1004, 1005}) giveHero(player, world.tables, heroClassId);
        for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
            levelUpHero(hero, world.tables, 60);
        giveHero(player, world.tables, 1007);
        player.mutable_formation()->mutable_queue()->Clear();
        for (const unsigned heroId : {1, 2, 3, 0, 0, 0, 0, 0}) player.mutable_formation()->add_queue(heroId);
        for (const auto& item : world.tables.get<Item::All>().items())
            if (item.item_class_id() < 18000) setItemCount(item.item_class_id(), 1000);
        setItemCount(kCoin, 1'000'000);
        setItemCount(kDiamond, 100'000);
        for (unsigned heroClassId = 1001; heroClassId <= 1012; ++heroClassId) giveSouls(player, heroClassId, 200);
        for (unsigned equipmentClassId = 2001; equipmentClassId <= 2013; ++equipmentClassId) {
            giveEquipmentFragments(player, equipmentClassId, 60);
            giveEquipment(player, world.tables, equipmentClassId);  // creates the equipment IDs 1 to 13
        }
        for (unsigned skillClassId = 4005; skillClassId <= 4013; ++skillClassId) {
            giveSkill(player, world.tables, skillClassId);
            giveReward(player, world.tables, createReward(common::SKILL_FRAGMENT, skillClassId, 30));
        }
        // Set `section` to its default value explicitly, as the server's responses do. Otherwise, comparing the
        // client's data with the server's would report a difference.
        for (auto& fragment : *player.mutable_storage()->mutable_storage_skill_fragment()->mutable_skill_fragments())
            fragment.set_section(0);
        status().set_level(59);
        status().set_experience_to_levelup(5900);
        status().set_experience(5899);
        call("Game/CampaignGet", "data { campaign_id: 20001 }");
    }
    void forEach(const std::function<void(const RequestCase&)>& runCase) {
        const PlayerState initialState = *state;
        for (const RequestCase& testCase : cases()) {
            SCOPED_TRACE(std::string(testCase.path) + ' ' + testCase.input);
            *state = initialState;
            testCase.prepare();
            fillRequiredFields(*state);
            state->clear_older_states();
            version = state->version();
            loadIntoClient(state->player());
            runCase(testCase);
        }
    }

    std::vector<RequestCase> cases();

    // Functions that prepare the player's state for a case.
    Player::Status& status() { return *state->mutable_player()->mutable_status(); }
    Level& level(unsigned levelClassId) {
        return *findLevel(*state->mutable_player(), world.tables, levelClassId).level;
    }
    /// Locks this stage (level) and all later ones, and the chapters that have no unlocked stage left.
    void lockFrom(unsigned levelClassId) {
        for (Chapter& chapter : *state->mutable_player()->mutable_campaign()->mutable_chapters()) {
            eraseIf(*chapter.mutable_levels(), [&](const Level& level) {
                return level.level_class_id() >= levelClassId && level.level_class_id() != 21014;
            });
            if (chapter.levels().empty()) chapter.set_state(Chapter::LOCKED);
        }
    }
    void offerCards() {
        state->mutable_reward_cards()->set_batch_no("b");
        *state->mutable_reward_cards()->add_cards() = createReward(common::EQUIPMENT, 2003, 1);
        *state->mutable_reward_cards()->add_cards() = createReward(common::HERO, 1010, 1);
        *state->mutable_reward_cards()->add_cards() = createReward(common::SKILL, 4009, 1);
    }
    /// Equips hero 1 with these pieces and upgrades them. The upgrades aren't added to the hero's attributes until the
    /// client refreshes the formation.
    void equipAndUpgrade(const std::vector<unsigned>& equipmentIds) {
        for (const unsigned id : equipmentIds) {
            call("UserData/HeroEquip", "data { hero_id: 1 equipment_id: " + std::to_string(id) + " }");
            call("UserData/EquipmentUpgrade", "equipment_info { equipment_id: " + std::to_string(id) + " }");
        }
    }
    void offerTraining(const std::string& changes) {
        support::parseText("hero_id: 1 result { potential_to: 5 " + changes + " }", *state->mutable_training());
    }
    void heatForge(int seconds) {
        state->mutable_forge()->set_cools_until(now + seconds);
        state->mutable_forge()->set_is_overheating(seconds >= 600);
    }
    void doQuests() {
        state->mutable_quests()->set_day(calendarDay(now));
        for (unsigned quest = 1; quest <= 15; ++quest) (*state->mutable_quests()->mutable_progress())[quest] = 99;
    }
    void addGift(unsigned goddess) {
        GoddessFavour& favour = *state->add_favours();
        favour.set_option(goddess);
        favour.set_gifts(1);
    }
    void finishJourney(unsigned cargoNumber) {
        state->mutable_ferry()->set_cargo_number(cargoNumber);
        state->mutable_ferry()->set_arrives_at(1);
    }
    void enterBloodBattle(unsigned level) {
        call("BloodBattle/Enter");
        state->mutable_blood_battle()->mutable_status()->set_current_level(level);
        state->mutable_blood_battle()->mutable_status()->set_max_reached_level(level);
    }
    void enterTrial(unsigned attempts, unsigned rating = 0) {
        call("ConditionalCampaign/Info", "data { activity_id: 95021 }");
        status().set_conditional_campaign_challenge_times_left(attempts);
        state->mutable_trial_progress(0)->mutable_campaign()->mutable_chapters(0)->mutable_levels(0)->set_rating(
            rating);
    }
};

std::vector<RequestCase> EveryCall::cases() {
    return {
        {kEnter, ""},
        {kEnter, "", [&] { equipAndUpgrade({1}); }},
        {"Battle/fight", "data { enemy_player_id: 12 }"},
        {"Battle/fight", "data { enemy_player_id: 12 }", [&] { status().set_morale(1); }},
        {"Battle/fight", "data { enemy_player_id: 12 use_diamond: true }", [&] { status().set_morale(0); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21003 }"},
        {"Battle/LevelChallenge", "data { level_class_id: 21005 }", [&] { level(21005).set_times(2); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21005 use_diamond: true }",
         [&] { level(21005).set_times(3); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21012 }", [&] { lockFrom(21013); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21009 }", [&] { lockFrom(21010); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21014 }"},
        {"Battle/LevelBonusDraw", "data { batch_no: 'b' }", [&] { offerCards(); }},
        {"Battle/LevelClear", "data { level_class_id: 21003 count: 3 }", [&] { level(21003).set_rating(3); }},
        {"Battle/LevelClear", "data { level_class_id: 21003 count: 10 }", [&] { level(21003).set_rating(3); }},
        {"Battle/LevelReset", "data { level_class_id: 21005 }", [&] { level(21005).set_times(3); }},
        {"Battle/ArenaRank", ""},
        {"UserData/PlayerFormationSet", "current_formation { queue: [3, 1, 2] }"},
        {"UserData/HeroSwitch", "data { selected_hero_id: 4 position: 3 }"},
        {"UserData/HeroSwitch", "data { selected_hero_id: 4 position: 0 }"},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 6 }"},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 8 }",
         [&] {
             equipAndUpgrade({6, 7});
         }},
        {"UserData/HeroEquip", "data { hero_id: 2 equipment_id: 7 }",
         [&] {
             equipAndUpgrade({6, 7, 8});
         }},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 6 is_undress: true }", [&] { equipAndUpgrade({6}); }},
        {"UserData/HeroInherit", "data { source_hero_id: 4 dest_hero_id: 6 item_class_id: 17003 }"},
        {"UserData/HeroSummon", "data { hero_class_id: 1008 }"},
        {"UserData/HeroSurmount", "data { hero_id: 1 }"},
        {kDraw, "data { type: NEWBIE }"},
        {kDraw, "data { type: WARRIOR }"},
        {kDraw, kKing, [&] { setItemCount(kDiamond, 0); }},
        {kDraw, "data { type: TEN }"},
        {kDraw, "data { type: TEN }", [&] { setItemCount(kDiamond, 2520); }},
        {"UserData/EquipmentRefine", "data { equipment_id: 6 applied_points: 25 }", [&] { equipAndUpgrade({6}); }},
        {"UserData/EquipmentSell", "data { equipment_ids: [1, 2] }"},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 1 }"},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 1 }", [&] { heatForge(599); }},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 6 }", [&] { equipAndUpgrade({6}); }},
        {"UserData/ForgeCooldown", "", [&] { heatForge(600); }},
        {"UserData/FormationRefresh", "", [&] { equipAndUpgrade({1}); }},
        {"UserData/SkillEquip", "data { hero_id: 1 skill_id: 12 skill_Index: SecondSkill }"},
        {"UserData/SkillUpgrade", "skill_info { skill_id: 8 consumable_skill_ids: [1, 2] }"},
        {"UserData/SoulStarUpgrade", "data { soul_type: HEALTH consumed_hero_ids: 4 }"},
        {"UserData/SoulStarUpgrade", "data { soul_type: ATTACK consumed_souls { hero_class_id: 1008 quantity: 50 } }"},
        {"UserData/PackageOpen", "data { misc_class_id: 5 }"},
        {"UserData/PackageOpen", "data { misc_class_id: 17046 }"},
        {"UserData/PackageOpen", "data { misc_class_id: 17046 }", [&] { setItemCount(17046, 1); }},
        {"UserData/HeroDevelop", "data { hero_id: 1 develop_type: COMMON_ONE }"},
        {"UserData/HeroDevelop", "data { hero_id: 1 develop_type: COMMON_ONE }",
         [&] { setItemCount(kTrainPotion, 5); }},
        {"UserData/HeroDevelopConfirm",
         "data { hero_id: 1 modifier_changes { type: ATTACK from_value: 1 to_value: 4 delta_value: 3 } }",
         [&] { offerTraining("modifier_changes { type: ATTACK from_value: 1 to_value: 4 delta_value: 3 }"); }},
        {"UserData/ItemUse", "data { item_class_no: 17007 count: 1 }"},
        {"UserData/ItemUse", "data { item_class_no: 17008 count: 2 }"},
        {"UserData/ItemUse", "data { item_class_no: 17009 count: 1 }"},
        {"UserData/ItemUse", "data { item_class_no: 17014 count: 10 }"},
        {"UserData/ItemUse", "data { item_class_no: 17014 count: 1 }", [&] { setItemCount(17010, 1); }},
        {"UserData/ItemSell", "data { item_class_id: 17010 item_count: 3 }"},
        {"UserData/ItemSell", "data { item_class_id: 2002 item_count: 60 }"},
        {"UserData/HeroExpItemUse", "data { records { item_class_no: 17051 count: 2 hero_id: 6 } }"},
        {"UserData/OnlineRewardGet", "data { order_no: 1 }", [&] { state->mutable_online_reward()->set_ready_at(1); }},
        {"UserData/DailyTaskBonusGet", "data { active_point: 100 }", [&] { doQuests(); }},
        {"UserData/DrawCardUseNew", "data { misc_class_id: 17043 }"},
        {"UserData/DrawCardUseNew", "data { misc_class_id: 17043 }", [&] { setItemCount(17043, 1); }},
        {kExchange, "data { times: 1 }"},
        {kExchange, "data { times: 5 }", [&] { status().set_gold_exchange_times(4); }},
        {"UserData/SkillSynthesis", "skill_info { skill_class_id: 4006 }"},
        {"UserData/EquipmentSynthesis", "equipment_info { equipment_class_id: 2006 }"},
        {"UserData/Purchase", "data { item_class_id: 17003 count: 2 instant_consume: false }"},
        {"UserData/Purchase", "data { item_class_id: 17007 count: 1 instant_consume: true }"},
        {"UserData/Purchase", "data { item_class_id: 17045 count: 1 instant_consume: false }"},
        {"UserData/MonthlyCardUse", "", [&] { state->set_monthly_card_until(now + 10 * kDay); }},
        {"Promotion/CodeRedeem", "data { code: 'OLYMPUS' }"},
        {"Activity/HolyWineDrink", ""},
        {"Activity/SoulSacrifice", ""},
        {"Activity/SoulSacrifice", "", [&] { call("Activity/SoulSacrifice"); }},
        {"Activity/CardLottery", "", [&] { state->mutable_lottery()->set_day(calendarDay(now)); }},
        {"Activity/GoldenApple", "data { option: Aphrodite golden_apple_count: 10 }"},
        {"Activity/GoldenApple",
         "data { option: Hera golden_apple_count: 0 souls { soul_class_no: 1008 soul_count: 20 } }"},
        {"Activity/GoldenAppleLottery", "data { option: Hera }", [&] { addGift(85001); }},
        {"BloodBattle/Fight", "data { difficulty: EASY }", [&] { enterBloodBattle(5); }},
        {"StyxFerry/BoxGain", "", [&] { state->mutable_ferry()->set_cargo_replacements(5); }},
        {"StyxFerry/Reach", "", [&] { call("StyxFerry/Ferry"); }},
        {"StyxFerry/BoxOpen", "", [&] { finishJourney(1); }},
        {"StyxFerry/BoxOpen", "", [&] { finishJourney(3); }},
        {"StyxFerry/Rob", "data { target_id: 150 }"},
        {"Market/MarketPurchase", "data { market_type: NormalMarket product_id: 3 }"},
        {"Market/MarketPurchase", "data { market_type: NormalMarket product_id: 4 }"},
        {"Market/MarketPurchase", "data { market_type: NormalMarket product_id: 6 }"},
        {"Market/MarketPurchase", "data { market_type: BlackMarket product_id: 1 }"},
        {"Market/MarketReset", "data { market_type: NormalMarket }"},
        {"ConditionalCampaign/Challenge", "data { level_class_id: 22001 }", [&] { enterTrial(3); }},
        {"ConditionalCampaign/Challenge", "data { level_class_id: 22001 }", [&] { enterTrial(1); }},
        {"ConditionalCampaign/Clear", "data { level_class_id: 22001 }", [&] { enterTrial(3, 3); }},
    };
}

TEST_F(EveryCall, RetryReturnsStoredResponseWithoutFurtherEffect) {
    forEach([this](const RequestCase& testCase) {
        if (std::string(testCase.path) == kEnter) return;
        const auto first = call(testCase.path, testCase.input, "key");
        EXPECT_EQ(resultCodeOf(*first), 0);
        const std::string newPlayerData = state->player().ShortDebugString();
        now += 5;
        const auto second = call(testCase.path, testCase.input, "key");
        EXPECT_EQ(state->player().ShortDebugString(), newPlayerData);
        applyToClient(*second);
        expectClientInSync();
        for (Message* const response : {first.get(), second.get()}) eventsOf(*response)->Clear();
        EXPECT_EQ(first->ShortDebugString(), second->ShortDebugString());
        account.clear_responses();
    });
}

TEST_F(EveryCall, NextResponseDeliversMissedChanges) {
    forEach([this](const RequestCase& testCase) {
        for (int request = 0; request < 2; ++request) call(testCase.path, testCase.input);
        call(kSync);
        applyToClient(*call(kSync));
        expectClientInSync();
        EXPECT_TRUE(eventsOf(*call(kSync))->events().empty());
    });
}

// Each response also repeats earlier changes, in case the client missed them. If the client has already applied them,
// they must have no effect.
TEST_F(EveryCall, RepeatedChangesKeepClientInSync) {
    forEach([this](const RequestCase& testCase) {
        for (const auto& [path, input] :
             {std::pair(testCase.path, testCase.input), {testCase.path, testCase.input}, {kEnter, ""}}) {
            applyToClient(*call(path, input));
            expectClientInSync();
        }
    });
}

TEST_F(LostResponse, DeliversRepeatedMessageOnce) {
    PlayerState& recipient = world.addPlayer(world.addAccount("", ""), 1, 1001, "Dido");
    const std::string id = std::to_string(recipient.player().status().player_id());
    const int oldMailCount = recipient.mails_size();
    for (int attempt = 0; attempt < 2; ++attempt)
        call("UserData/MessageSend", "data { to_player_id: " + id + " content: 'Hi' }", "key");
    EXPECT_EQ(recipient.mails_size(), oldMailCount + 1);
}

// Players receive the login reward the first time they enter the game on a day. If this response is lost, the next one
// must contain the reward calendar again, but the player must not receive the reward twice.
TEST_F(LostResponse, RepeatedLoginShowsRewardButGrantsItOnce) {
    const auto isRewardShown = [this] {
        const auto response = call(kEnter);
        const auto& events = eventsOf(*response)->events();
        return std::any_of(events.begin(), events.end(),
                           [](const auto& event) { return event.event() == EventList::LOGIN_REWARD; });
    };
    EXPECT_TRUE(isRewardShown());
    const unsigned coins = countItems(state->player(), kCoin);
    EXPECT_TRUE(isRewardShown());
    call(kSync);
    EXPECT_FALSE(isRewardShown());
    EXPECT_EQ(countItems(state->player(), kCoin), coins);
}

}  // namespace
