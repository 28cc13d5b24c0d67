// An answer was lost, and the player has tried again: what the servers did, and whether his client is in step with it.
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "campaign_data/CampaignData.h"
#include "mission/MissionFlow.h"
#include "sandbox/Growth.h"
#include "sandbox/Levels.h"
#include "support/Held.h"
#include "support/Phone.h"
#include "support/World.h"

using namespace sandbox;
using namespace qorv::pb::entity::game::campaign_data;
namespace common = qorv::pb::entity::common;
using google::protobuf::Message;
using qorv::campaign_data::CampaignData;
using qorv::pb::contract::game::server::GameEnterOutput;
using qorv::pb::entity::game::common::Diff;
using qorv::pb::entity::game::event_data::EventList;
using qorv::pb::entity::game::user_data::Item;
using qorv::user_data::PlayerData;

namespace {

constexpr const char *kEnter = "game/Enter", *kSync = "UserData/DataSync", *kExchange = "UserData/GoldExchange";
constexpr const char *kDraw = "UserData/HeroDrawNew", *kKing = "data { type: KING }";
constexpr std::int64_t kDay = 24 * 60 * 60;

class LostAnswers : public Phone {
protected:
    LostAnswers() {
        world.now = [this] { return now; };
        world.luck = [] { return 10.0f; };
        state = &world.addPlayer(account, 1, 1001, "Ajax");
        state->set_day(dayOf(now));
        state->mutable_player()->mutable_status()->set_level(20);
    }
    std::unique_ptr<Message> call(const std::string& path, const std::string& text = "") {
        return ask({world, 1, &account, state, state->mutable_player()}, path, text);
    }
    void have(unsigned itemClassId, unsigned count) {
        ASSERT_TRUE(takeItems(*state->mutable_player(), itemClassId, countItems(state->player(), itemClassId)));
        giveItems(*state->mutable_player(), itemClassId, count);
    }
    static void take(Message& answer) {
        if (const auto* const entered = dynamic_cast<const GameEnterOutput*>(&answer)) know(entered->player());
        qorv::mission::MissionFlow::instance().putMissionsWithEventList(*eventsOf(answer), false);
    }
    static void know(const Player& player) {
        PlayerData::instance().setPlayer(player);
        CampaignData::put(player.campaign());
    }
    /// What the client holds must be what it would hold after a login.
    void expectInStep() {
        const std::string here = held();
        complete(*state);
        know(state->player());
        EXPECT_EQ(here, held());
    }

    std::int64_t now = 1'700'000'000;
    sandbox::World world{[](unsigned) { return ""; }, "en"};
    Account& account = world.addAccount("", "");
    PlayerState* state;
};

// --- Every call that changes the player

/// The same call again is the same one, or the next action; or that one is not possible.
enum Next { kOnce, kTwice, kRefused };
struct Case {
    const char *path, *input;
    Next next;
    std::function<void()> prepare = [] {};
};

/// A player who has some of everything. Heroes 1 to 3 fight, 4 to 6 wait, and a victory brings a new level.
class EveryCall : public LostAnswers {
protected:
    EveryCall() {
        Player& player = *state->mutable_player();
        for (const unsigned heroClassId : {1002, 1003, 1004, 1005}) giveHero(player, world.tables, heroClassId);
        for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
            raiseHero(hero, world.tables, 60);
        giveHero(player, world.tables, 1007);
        player.mutable_formation()->mutable_queue()->Clear();
        for (const unsigned heroId : {1, 2, 3, 0, 0, 0, 0, 0}) player.mutable_formation()->add_queue(heroId);
        for (const auto& item : world.tables.get<Item::All>().items())
            if (item.item_class_id() < 18000) have(item.item_class_id(), 1000);
        have(kCoin, 1'000'000);
        have(kDiamond, 100'000);
        for (unsigned heroClassId = 1001; heroClassId <= 1012; ++heroClassId) giveSouls(player, heroClassId, 200);
        for (unsigned equipmentClassId = 2001; equipmentClassId <= 2013; ++equipmentClassId) {
            giveFragments(player, equipmentClassId, 60);
            giveEquipment(player, world.tables, equipmentClassId);  // 1 to 13
        }
        for (unsigned skillClassId = 4005; skillClassId <= 4013; ++skillClassId) {
            giveSkill(player, world.tables, skillClassId);
            give(player, world.tables, thing(common::SKILL_FRAGMENT, skillClassId, 30));
        }
        for (auto& fragment : *player.mutable_storage()->mutable_storage_skill_fragment()->mutable_skill_fragments())
            fragment.set_section(0);  // as it is told
        status().set_level(59);
        status().set_experience_to_levelup(5900);
        status().set_experience(5899);
        call("Game/CampaignGet", "data { campaign_id: 20001 }");
    }
    void forEach(const std::function<void(const Case&)>& play) {
        const PlayerState rich = *state;
        for (const Case& each : cases()) {
            SCOPED_TRACE(std::string(each.path) + ' ' + each.input);
            *state = rich;
            each.prepare();
            complete(*state);
            know(state->player());
            play(each);
        }
    }

    std::vector<Case> cases();

    // What must be there before.
    Player::Status& status() { return *state->mutable_player()->mutable_status(); }
    static common::Looted thing(common::LootedType type, unsigned classId, unsigned count) {
        common::Looted made;
        made.set_looted_type(type);
        made.set_item_class_id(classId);
        made.set_quantity(count);
        return made;
    }
    Level& level(unsigned levelClassId) {
        return *findLevel(*state->mutable_player(), world.tables, levelClassId).level;
    }
    /// This level and all that follow, with their chapters.
    void close(unsigned levelClassId) {
        for (Chapter& chapter : *state->mutable_player()->mutable_campaign()->mutable_chapters()) {
            eraseIf(*chapter.mutable_levels(), [&](const Level& one) {
                return one.level_class_id() >= levelClassId && one.level_class_id() != 21014;
            });
            if (chapter.levels().empty()) chapter.set_state(Chapter::LOCKED);
        }
    }
    void offerCards() {
        state->mutable_draw()->set_batch_no("b");
        *state->mutable_draw()->add_cards() = thing(common::EQUIPMENT, 2003, 1);
        *state->mutable_draw()->add_cards() = thing(common::HERO, 1010, 1);
        *state->mutable_draw()->add_cards() = thing(common::SKILL, 4009, 1);
    }
    /// By hero 1; and he does not feel yet that they are better now.
    void wearAndEnhance(const std::vector<unsigned>& equipmentIds) {
        for (const unsigned id : equipmentIds) {
            call("UserData/HeroEquip", "data { hero_id: 1 equipment_id: " + std::to_string(id) + " }");
            call("UserData/EquipmentUpgrade", "equipment_info { equipment_id: " + std::to_string(id) + " }");
        }
    }
    void heatForge(int seconds) {
        state->mutable_forge()->set_cools_until(now + seconds);
        state->mutable_forge()->set_is_overheating(seconds >= 600);
    }
    void doQuests() {
        state->mutable_quests()->set_day(dayOf(now));
        for (unsigned quest = 1; quest <= 15; ++quest) (*state->mutable_quests()->mutable_done())[quest] = 99;
    }
    void befriend(unsigned goddess) {
        Favour& favour = *state->add_favours();
        favour.set_option(goddess);
        favour.set_gifts(1);
    }
    void landFerry(unsigned load) {
        state->mutable_ferry()->set_load(load);
        state->mutable_ferry()->set_lands_at(1);
    }
    void climbBloodBattle(unsigned level) {
        call("BloodBattle/Enter");
        state->mutable_blood_battle()->mutable_status()->set_current_level(level);
        state->mutable_blood_battle()->mutable_status()->set_max_reached_level(level);
    }
    void lookAtTrial(unsigned tries, unsigned rating = 0) {
        call("ConditionalCampaign/Info", "data { activity_id: 95021 }");
        status().set_conditional_campaign_challenge_times_left(tries);
        state->mutable_trials(0)->mutable_progress()->mutable_chapters(0)->mutable_levels(0)->set_rating(rating);
    }
};

std::vector<Case> EveryCall::cases() {
    return {
        {kEnter, "", kOnce},
        {kEnter, "", kOnce, [&] { wearAndEnhance({1}); }},
        {"Battle/fight", "data { enemy_player_id: 12 }", kTwice},
        {"Battle/fight", "data { enemy_player_id: 12 }", kRefused, [&] { status().set_morale(1); }},
        {"Battle/fight", "data { enemy_player_id: 12 use_diamond: true }", kTwice, [&] { status().set_morale(0); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21003 }", kTwice},
        {"Battle/LevelChallenge", "data { level_class_id: 21005 }", kRefused, [&] { level(21005).set_times(2); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21005 use_diamond: true }", kTwice,
         [&] { level(21005).set_times(3); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21012 }", kTwice, [&] { close(21013); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21009 }", kTwice, [&] { close(21010); }},
        {"Battle/LevelChallenge", "data { level_class_id: 21014 }", kTwice},
        {"Battle/LevelBonusDraw", "data { batch_no: 'b' }", kTwice, [&] { offerCards(); }},
        {"Battle/LevelClear", "data { level_class_id: 21003 count: 3 }", kTwice, [&] { level(21003).set_rating(3); }},
        {"Battle/LevelClear", "data { level_class_id: 21003 count: 10 }", kOnce, [&] { level(21003).set_rating(3); }},
        {"Battle/LevelReset", "data { level_class_id: 21005 }", kOnce, [&] { level(21005).set_times(3); }},
        {"Battle/ArenaRank", "", kOnce},
        {"UserData/PlayerFormationSet", "current_formation { queue: [3, 1, 2] }", kOnce},
        {"UserData/HeroSwitch", "data { selected_hero_id: 4 position: 3 }", kOnce},
        {"UserData/HeroSwitch", "data { selected_hero_id: 4 position: 0 }", kOnce},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 6 }", kOnce},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 8 }", kOnce,
         [&] {
             wearAndEnhance({6, 7});
         }},
        {"UserData/HeroEquip", "data { hero_id: 2 equipment_id: 7 }", kOnce,
         [&] {
             wearAndEnhance({6, 7, 8});
         }},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 6 is_undress: true }", kOnce,
         [&] { wearAndEnhance({6}); }},
        {"UserData/HeroInherit", "data { source_hero_id: 4 dest_hero_id: 6 item_class_id: 17003 }", kOnce},
        {"UserData/HeroSummon", "data { hero_class_id: 1008 }", kOnce},
        {"UserData/HeroSurmount", "data { hero_id: 1 }", kTwice},
        {kDraw, "data { type: NEWBIE }", kOnce},
        {kDraw, "data { type: WARRIOR }", kTwice},
        {kDraw, kKing, kOnce, [&] { have(kDiamond, 0); }},
        {kDraw, "data { type: TEN }", kTwice},
        {kDraw, "data { type: TEN }", kOnce, [&] { have(kDiamond, 2520); }},
        {"UserData/EquipmentRefine", "data { equipment_id: 6 applied_points: 25 }", kOnce,
         [&] { wearAndEnhance({6}); }},
        {"UserData/EquipmentSell", "data { equipment_ids: [1, 2] }", kOnce},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 1 }", kTwice},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 1 }", kRefused, [&] { heatForge(599); }},
        {"UserData/EquipmentUpgrade", "equipment_info { equipment_id: 6 }", kTwice, [&] { wearAndEnhance({6}); }},
        {"UserData/ForgeCooldown", "", kOnce, [&] { heatForge(600); }},
        {"UserData/FormationRefresh", "", kOnce, [&] { wearAndEnhance({1}); }},
        {"UserData/SkillEquip", "data { hero_id: 1 skill_id: 12 skill_Index: SecondSkill }", kOnce},
        {"UserData/SkillUpgrade", "skill_info { skill_id: 8 consumable_skill_ids: [1, 2] }", kOnce},
        {"UserData/SoulStarUpgrade", "data { soul_type: HEALTH consumed_hero_ids: 4 }", kOnce},
        {"UserData/SoulStarUpgrade", "data { soul_type: ATTACK consumed_souls { hero_class_id: 1008 quantity: 50 } }",
         kTwice},
        {"UserData/PackageOpen", "data { misc_class_id: 5 }", kOnce},
        {"UserData/PackageOpen", "data { misc_class_id: 17046 }", kTwice},
        {"UserData/PackageOpen", "data { misc_class_id: 17046 }", kOnce, [&] { have(17046, 1); }},
        {"UserData/HeroDevelop", "data { hero_id: 1 develop_type: COMMON_ONE }", kTwice},
        {"UserData/HeroDevelop", "data { hero_id: 1 develop_type: COMMON_ONE }", kOnce, [&] { have(kTrainPotion, 5); }},
        {"UserData/HeroDevelopConfirm", "data { hero_id: 1 }", kOnce,
         [&] { call("UserData/HeroDevelop", "data { hero_id: 1 develop_type: ELABORATE_TEN }"); }},
        {"UserData/ItemUse", "data { item_class_no: 17007 count: 1 }", kTwice},
        {"UserData/ItemUse", "data { item_class_no: 17008 count: 2 }", kRefused},
        {"UserData/ItemUse", "data { item_class_no: 17009 count: 1 }", kTwice},
        {"UserData/ItemUse", "data { item_class_no: 17014 count: 10 }", kTwice},
        {"UserData/ItemUse", "data { item_class_no: 17014 count: 1 }", kRefused, [&] { have(17010, 1); }},
        {"UserData/ItemSell", "data { item_class_id: 17010 item_count: 3 }", kTwice},
        {"UserData/ItemSell", "data { item_class_id: 2002 item_count: 60 }", kOnce},
        {"UserData/HeroExpItemUse", "data { records { item_class_no: 17051 count: 2 hero_id: 6 } }", kTwice},
        {"UserData/OnlineRewardGet", "data { order_no: 1 }", kOnce,
         [&] { state->mutable_online_reward()->set_ready_at(1); }},
        {"UserData/DailyTaskBonusGet", "data { active_point: 100 }", kOnce, [&] { doQuests(); }},
        {"UserData/DrawCardUseNew", "data { misc_class_id: 17043 }", kTwice},
        {"UserData/DrawCardUseNew", "data { misc_class_id: 17043 }", kOnce, [&] { have(17043, 1); }},
        {kExchange, "data { times: 1 }", kOnce},
        {kExchange, "data { times: 5 }", kOnce, [&] { status().set_gold_exchange_times(4); }},
        {"UserData/SkillSynthesis", "skill_info { skill_class_id: 4006 }", kTwice},
        {"UserData/EquipmentSynthesis", "equipment_info { equipment_class_id: 2006 }", kOnce},
        {"UserData/Purchase", "data { item_class_id: 17003 count: 2 instant_consume: false }", kTwice},
        {"UserData/Purchase", "data { item_class_id: 17007 count: 1 instant_consume: true }", kTwice},
        {"UserData/Purchase", "data { item_class_id: 17045 count: 1 instant_consume: false }", kRefused},
        {"UserData/MonthlyCardUse", "", kOnce, [&] { state->set_monthly_card_until(now + 10 * kDay); }},
        {"Promotion/CodeRedeem", "data { code: 'OLYMPUS' }", kTwice},
        {"Activity/HolyWineDrink", "", kOnce},
        {"Activity/SoulSacrifice", "", kTwice},
        {"Activity/SoulSacrifice", "", kTwice, [&] { call("Activity/SoulSacrifice"); }},
        {"Activity/CardLottery", "", kTwice, [&] { state->mutable_lottery()->set_day(dayOf(now)); }},
        {"Activity/GoldenApple", "data { option: Aphrodite golden_apple_count: 10 }", kTwice},
        {"Activity/GoldenApple",
         "data { option: Hera golden_apple_count: 0 souls { soul_class_no: 1008 soul_count: 20 } }", kTwice},
        {"Activity/GoldenAppleLottery", "data { option: Hera }", kOnce, [&] { befriend(85001); }},
        {"BloodBattle/Fight", "data { difficulty: EASY }", kOnce, [&] { climbBloodBattle(5); }},
        {"StyxFerry/BoxGain", "", kTwice, [&] { state->mutable_ferry()->set_draws_of_box(5); }},
        {"StyxFerry/Reach", "", kOnce, [&] { call("StyxFerry/Ferry"); }},
        {"StyxFerry/BoxOpen", "", kOnce, [&] { landFerry(1); }},
        {"StyxFerry/BoxOpen", "", kOnce, [&] { landFerry(3); }},
        {"StyxFerry/Rob", "data { target_id: 150 }", kTwice},
        {"Market/MarketPurchase", "data { market_type: NormalMarket product_id: 3 }", kOnce},
        {"Market/MarketPurchase", "data { market_type: NormalMarket product_id: 4 }", kOnce},
        {"Market/MarketPurchase", "data { market_type: NormalMarket product_id: 6 }", kOnce},
        {"Market/MarketPurchase", "data { market_type: BlackMarket product_id: 1 }", kOnce},
        {"Market/MarketReset", "data { market_type: NormalMarket }", kTwice},
        {"ConditionalCampaign/Challenge", "data { level_class_id: 22001 }", kTwice, [&] { lookAtTrial(3); }},
        {"ConditionalCampaign/Challenge", "data { level_class_id: 22001 }", kOnce, [&] { lookAtTrial(1); }},
        {"ConditionalCampaign/Clear", "data { level_class_id: 22001 }", kTwice, [&] { lookAtTrial(3, 3); }},
    };
}

TEST_F(EveryCall, LeavesTheClientInStepWhenItsAnswerWasLost) {
    forEach([this](const Case& each) {
        const std::string before = state->player().ShortDebugString();
        EXPECT_EQ(codeOf(*call(each.path, each.input)), 0);
        const std::string after = state->player().ShortDebugString();
        EXPECT_NE(after, before);
        now += 5;
        take(*call(kSync));
        call("Game/CampaignGet", "data { campaign_id: 20001 }");  // some look first what the next try costs
        const auto next = call(each.path, each.input);
        EXPECT_EQ(codeOf(*next) != 0, each.next == kRefused);
        EXPECT_EQ(state->player().ShortDebugString() != after, each.next == kTwice);
        take(*next);
        expectInStep();
    });
}

// What is told once more counts once.
TEST_F(EveryCall, LeavesTheClientInStepWhenNoAnswerWasLost) {
    forEach([this](const Case& each) {
        for (const auto& [path, input] : {std::pair(each.path, each.input), {each.path, each.input}, {kEnter, ""}}) {
            take(*call(path, input));
            expectInStep();
        }
    });
}

// He has as many sweep tokens as when he asked first, but had more in between.
TEST_F(EveryCall, TellsAlsoWhatIsAgainAsItWas) {
    constexpr unsigned kTokens = 17042;
    const auto sweep = [this] { return call("Battle/LevelClear", "data { level_class_id: 21003 count: 2 }"); };
    for (const bool isLost : {false, true}) {
        SCOPED_TRACE(isLost);
        level(21003).set_rating(3);
        level(21003).set_times(0);
        know(state->player());
        take(*sweep());
        take(*call("UserData/Purchase", "data { item_class_id: 17042 count: 4 instant_consume: false }"));
        const auto answer = sweep();
        level(21003).set_times(100);
        take(isLost ? *sweep() : *answer);
        EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kTokens), countItems(state->player(), kTokens));
    }
}

// --- After other things

// He has drawn a hero before, and bought something since: only that answer was lost.
TEST_F(LostAnswers, MakeNoOldDrawANewOne) {
    have(kDiamond, 600);
    call(kDraw, kKing);  // the free one
    EXPECT_EQ(codeOf(*call(kDraw, kKing)), 0);
    call("UserData/Purchase", "data { item_class_id: 17007 count: 2 instant_consume: false }");
    const auto refused = call(kDraw, kKing);
    EXPECT_NE(codeOf(*refused), 0);
    take(*refused);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kDiamond), countItems(state->player(), kDiamond));
}

// He does something else, and tries again later on.
TEST_F(LostAnswers, AreToldWithWhatHeHasByNow) {
    const struct {
        const char *path, *input, *otherPath, *otherInput;
    } cases[] = {
        {"UserData/EquipmentSell", "data { equipment_ids: 1 }", kExchange, "data { times: 1 }"},
        {"UserData/HeroEquip", "data { hero_id: 1 equipment_id: 4 }", "UserData/EquipmentUpgrade",
         "equipment_info { equipment_id: 2 }"},
        {"UserData/HeroSummon", "data { hero_class_id: 1006 }", "Promotion/CodeRedeem", "data { code: 'OLYMPUS' }"},
    };
    have(kDiamond, 600);
    have(kCoin, 100'000);
    for (const unsigned equipmentClassId : {2001, 2006, 2007, 2008})
        giveEquipment(*state->mutable_player(), world.tables, equipmentClassId);
    for (const int equipmentId : {2, 3})
        call("UserData/HeroEquip", "data { hero_id: 1 equipment_id: " + std::to_string(equipmentId) + " }");
    giveSouls(*state->mutable_player(), 1006, 100);
    for (const auto& [path, input, otherPath, otherInput] : cases) {
        SCOPED_TRACE(path);
        complete(*state);
        know(state->player());
        call(path, input);
        take(*call(otherPath, otherInput));
        const auto answer = call(path, input);
        EXPECT_EQ(codeOf(*answer), 0);
        take(*answer);
        expectInStep();
    }
}

// --- Around midnight

TEST_F(LostAnswers, TellANewDayOnceMore) {
    call("Game/CampaignGet", "data { campaign_id: 20001 }");
    state->mutable_player()->mutable_campaign()->mutable_chapters(0)->mutable_levels(0)->set_times(3);
    state->mutable_player()->mutable_status()->set_gold_exchange_times(2);
    complete(*state);
    know(state->player());
    now += kDay;
    call(kSync);
    const auto next = call(kSync);
    for (const auto& event : eventsOf(*next)->events())
        EXPECT_TRUE(event.diff().type() == Diff::PLAYER_STATUS || event.diff().type() == Diff::PLAYER_LEVEL)
            << "what he has, another answer may tell better";
    take(*next);
    expectInStep();
    EXPECT_TRUE(eventsOf(*call(kSync))->events().empty());
}

TEST_F(LostAnswers, MakeNobodyPayTwiceForAnExchange) {
    const struct {
        const char* what;
        unsigned number, syncs, paid;
    } cases[] = {{"the client counts by the day before", 1, 0, 10},
                 {"the sync may have been missed", 1, 1, 10},
                 {"the client knows the new day, and exchanges once more", 1, 2, 20},
                 {"it would have begun with 1", 2, 2, 10}};
    for (const auto& [what, number, syncs, paid] : cases) {
        SCOPED_TRACE(what);
        now += kDay;
        call(kEnter);
        for (unsigned before = 1; before < number; ++before)
            call(kExchange, "data { times: " + std::to_string(before) + " }");
        have(kDiamond, 100);
        complete(*state);
        know(state->player());
        const std::string input = "data { times: " + std::to_string(number) + " }";
        call(kExchange, input);
        now += kDay;
        for (unsigned sync = 0; sync < syncs; ++sync) take(*call(kSync));
        take(*call(kExchange, input));
        EXPECT_EQ(countItems(state->player(), kDiamond), 100 - paid);
        expectInStep();
    }
}

// --- In the background

// He has exchanged diamonds for coins, whose answer has overtaken the second one about his top-up.
TEST_F(LostAnswers, TellOfATopUpAloneWhatItHasBrought) {
    const std::string ask = "data { sync_type_list: ORDER_INFO order_info_list { order_id: 'a' } }";
    ASSERT_TRUE(hearOfPayment(world, "order_id: 'a' state: PAID pay_id: 2007"));
    complete(*state);
    know(state->player());
    call(kSync, ask);
    const auto late = call(kSync, ask);
    take(*call(kExchange, "data { times: 1 }"));
    take(*late);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kCoin), countItems(state->player(), kCoin));
    take(*call(kSync, ask));
    expectInStep();
}

// The sync that has credited the first one was missed, and the next one credits another.
TEST_F(LostAnswers, TellOfTwoTopUpsWhatBothHaveBrought) {
    ASSERT_TRUE(hearOfPayment(world, "order_id: 'a' state: PAID pay_id: 2003"));
    ASSERT_TRUE(hearOfPayment(world, "order_id: 'b' state: PAID pay_id: 2007"));
    complete(*state);
    know(state->player());
    call(kSync, "data { sync_type_list: ORDER_INFO order_info_list { order_id: 'a' } }");
    take(*call(kSync,
               "data { sync_type_list: ORDER_INFO order_info_list { order_id: 'a' } order_info_list { order_id: "
               "'b' } }"));
    expectInStep();
}

// The next one would cost more, so the client does not repeat it.
TEST_F(LostAnswers, AreToldToWhoeverLooksFirst) {
    for (const unsigned heroClassId : {1002, 1003}) giveHero(*state->mutable_player(), world.tables, heroClassId);
    call("Game/CampaignGet", "data { campaign_id: 20001 }");
    const LevelPlace level = findLevel(*state->mutable_player(), world.tables, 21005);
    ASSERT_TRUE(level);
    level.level->set_times(level.row->challenge_threshold());
    const struct {
        const char *path, *input, *look, *lookInput;
    } cases[] = {{"Battle/LevelChallenge", "data { level_class_id: 21005 use_diamond: true }", "Game/CampaignGet",
                  "data { campaign_id: 20001 }"},
                 {kDraw, "data { type: WARRIOR }", "UserData/BarPolicy", ""}};
    for (const auto& [path, input, look, lookInput] : cases) {
        SCOPED_TRACE(path);
        have(kDiamond, 100);
        complete(*state);
        know(state->player());
        EXPECT_EQ(codeOf(*call(path, input)), 0);
        call(look, lookInput);
        take(*call("UserData/Purchase", "data { item_class_id: 17007 count: 1 instant_consume: false }"));
        call(kSync);
        take(*call(kSync));
        expectInStep();
        EXPECT_TRUE(eventsOf(*call(kSync))->events().empty()) << "another answer may tell it better by now";
    }
}

// Of the day's reward, which he has from the first try on.
TEST_F(LostAnswers, ShowTheCalendarUntilThePlayerIsInTheTown) {
    const auto isShown = [this] {
        const auto answer = call(kEnter);
        const auto& events = eventsOf(*answer)->events();
        return std::any_of(events.begin(), events.end(),
                           [](const auto& event) { return event.event() == EventList::LOGIN_REWARD; });
    };
    EXPECT_TRUE(isShown());
    const unsigned coins = countItems(state->player(), kCoin);
    EXPECT_TRUE(isShown());
    call(kSync);
    EXPECT_FALSE(isShown());
    EXPECT_EQ(countItems(state->player(), kCoin), coins);
}

}  // namespace
