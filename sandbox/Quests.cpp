// Daily quests. The player's normal requests count towards them. Completed quests award points, and players with enough
// points can open treasure chests.
#include "Contract/Game/UserData/DailyTaskBonusGetInput.pb.h"
#include "Contract/Game/UserData/DailyTaskBonusGetOutput.pb.h"
#include "Contract/Game/UserData/DailyTaskInput.pb.h"
#include "Contract/Game/UserData/DailyTaskOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;

namespace {

/// Maps the path of a request to the quest that it counts towards. The game's tables define the quest numbers.
const std::multimap<std::string, unsigned> kQuestsByPath = {
    {"game/Enter", 1},
    {"UserData/OnlineRewardGet", 2},
    {"UserData/GoldExchange", 3},
    {"UserData/MessageSend", 4},
    {"Battle/LevelChallenge", 5},
    {"Battle/fight", 6},
    {"BloodBattle/Fight", 7},
    {"UserData/EquipmentUpgrade", 8},
    {"UserData/SkillUpgrade", 9},
    {"UserData/HeroDrawNew", 10},
    {"UserData/DrawCardUseNew", 10},
    {"UserData/SoulStarUpgrade", 11},
    {"Activity/HolyWineDrink", 12},
    {"UserData/Purchase", 13},
    {"UserData/ItemUse", 14},
    {"UserData/DrawCardUseNew", 14},
    {"UserData/HeroExpItemUse", 14},
    {"Activity/CardLottery", 15},
};

DailyQuests& todaysQuests(const CallContext& context) {
    DailyQuests& quests = *context.playerState->mutable_quests();
    const unsigned today = calendarDay(context.world.now());
    if (quests.day() != today) quests.Clear();
    quests.set_day(today);
    return quests;
}

bool isBoxOpened(const DailyQuests& quests, unsigned points) {
    const auto& openedBoxes = quests.opened_boxes();
    return std::find(openedBoxes.begin(), openedBoxes.end(), points) != openedBoxes.end();
}

/// Returns the player's progress in each quest, the points earned, and the state of the treasure chests.
DailyTaskOutputData questProgress(const CallContext& context) {
    const DailyQuests& quests = todaysQuests(context);
    DailyTaskOutputData result;
    unsigned points = 0;
    for (const DailyTaskItem& quest : context.world.tables.get<DailyTaskItem::All>().daily_task_items()) {
        DailyTaskItem& questOutput = *result.add_daily_task_items();
        questOutput = quest;
        const auto count = quests.progress().find(quest.task_no());
        if (count != quests.progress().end())
            questOutput.set_complete_times(std::min(count->second, quest.target_times()));
        questOutput.set_is_archived(questOutput.complete_times() == quest.target_times());
        if (questOutput.is_archived()) points += quest.active_point();
    }
    result.set_total_active_point(points);
    for (const DailyTaskBonus& box : context.world.tables.get<DailyTaskBonus::All>().bonus_list()) {
        DailyTaskBonus& bonus = *result.add_bonus_details();
        bonus = box;
        bonus.set_has_archived(box.active_point() <= points);
        bonus.set_has_got(isBoxOpened(quests, box.active_point()));
    }
    return result;
}

/// Updates the number of treasure chests that the player can open. The town screen displays this number.
void updateOpenableBoxCount(const CallContext& context) {
    const auto boxes = questProgress(context).bonus_details();
    context.playerState->set_daily_task_bonus_count(unsigned(std::count_if(
        boxes.begin(), boxes.end(), [](const DailyTaskBonus& box) { return box.has_archived() && !box.has_got(); })));
}

void openBox(CallContext& context, const DailyTaskBonusGetInput& input, DailyTaskBonusGetOutput& output) {
    const auto boxes = questProgress(context).bonus_details();
    const DailyTaskBonus* const box = find(boxes, &DailyTaskBonus::active_point, input.data().active_point());
    if (!box || !box->has_archived())
        return context.fail(output, kInvalidRequest, "活跃度不足 || You need more points for this chest");
    DailyTaskBonus& openedBox = *output.mutable_data()->add_bonus_details();
    openedBox = *box;
    openedBox.set_has_got(true);
    if (box->has_got()) return;
    for (const auto& reward : box->bonus_items())
        *output.mutable_data()->add_bonus_items() = giveReward(*context.player, context.world.tables, reward);
    todaysQuests(context).add_opened_boxes(box->active_point());
    updateOpenableBoxCount(context);
}

}  // namespace

void countQuestProgress(const CallContext& context, const std::string& path) {
    const auto [first, last] = kQuestsByPath.equal_range(path);
    if (!context.playerState || first == last) return;
    for (auto quest = first; quest != last; ++quest) ++(*todaysQuests(context).mutable_progress())[quest->second];
    updateOpenableBoxCount(context);
}

void registerQuestsHandlers(World& world) {
    world.registerPlayerHandler<DailyTaskInput, DailyTaskOutput>(
        "UserData/DailyTask",
        [](CallContext& context, auto&, auto& output) { *output.mutable_data() = questProgress(context); });
    world.registerPlayerHandler<DailyTaskBonusGetInput, DailyTaskBonusGetOutput>("UserData/DailyTaskBonusGet", openBox);
}

}  // namespace sandbox
