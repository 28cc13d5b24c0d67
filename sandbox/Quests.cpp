// Daily quests. The player's requests, such as battles and purchases, count towards them. Completed quests award
// points, and players with enough points can open treasure chests.
#include "Contract/Game/UserData/DailyTaskBonusGetInput.pb.h"
#include "Contract/Game/UserData/DailyTaskBonusGetOutput.pb.h"
#include "Contract/Game/UserData/DailyTaskInput.pb.h"
#include "Contract/Game/UserData/DailyTaskOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;

namespace {

/// Maps the path of a request to the quests that it counts towards. The quest numbers are defined in the daily quest
/// table.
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

/// Returns the player's progress in today's quests.
DailyQuests& todaysQuests(const CallContext& context) {
    DailyQuests& quests = *context.playerState->mutable_quests();
    const unsigned today = calendarDay(context.world.now());
    if (quests.day() != today) quests.Clear();
    quests.set_day(today);
    return quests;
}

/// Whether the player has opened the treasure chest that requires this number of points.
bool isChestOpened(const DailyQuests& quests, unsigned requiredPoints) {
    const auto& openedChests = quests.opened_boxes();
    return std::find(openedChests.begin(), openedChests.end(), requiredPoints) != openedChests.end();
}

/// Returns the player's progress in each quest, the points earned, and the state of the treasure chests.
DailyTaskOutputData createQuestOverview(const CallContext& context) {
    const Tables& tables = context.world.tables;
    const DailyQuests& quests = todaysQuests(context);
    DailyTaskOutputData overview;
    unsigned points = 0;
    for (const DailyTaskItem& row : tables.get<DailyTaskItem::All>().daily_task_items()) {
        DailyTaskItem& quest = *overview.add_daily_task_items();
        quest = row;
        const auto progress = quests.progress().find(row.task_no());
        if (progress != quests.progress().end())
            quest.set_complete_times(std::min(progress->second, row.target_times()));
        const bool isCompleted = quest.complete_times() == row.target_times();
        quest.set_is_archived(isCompleted);
        if (isCompleted) points += row.active_point();
    }
    overview.set_total_active_point(points);
    for (const DailyTaskBonus& row : tables.get<DailyTaskBonus::All>().bonus_list()) {
        DailyTaskBonus& chest = *overview.add_bonus_details();
        chest = row;
        chest.set_has_archived(row.active_point() <= points);
        chest.set_has_got(isChestOpened(quests, row.active_point()));
    }
    return overview;
}

/// Updates the number of treasure chests that the player can open. The town screen displays this number.
void updateOpenableChestCount(const CallContext& context) {
    const auto chests = createQuestOverview(context).bonus_details();
    const auto canOpen = [](const DailyTaskBonus& chest) { return chest.has_archived() && !chest.has_got(); };
    const auto openableCount = std::count_if(chests.begin(), chests.end(), canOpen);
    context.playerState->set_daily_task_bonus_count(unsigned(openableCount));
}

void openChest(CallContext& context, const DailyTaskBonusGetInput& input, DailyTaskBonusGetOutput& output) {
    const auto chests = createQuestOverview(context).bonus_details();
    const DailyTaskBonus* const chest = find(chests, &DailyTaskBonus::active_point, input.data().active_point());
    const bool hasEnoughPoints = chest && chest->has_archived();
    if (!hasEnoughPoints)
        return context.fail(output, kInvalidRequest, "活跃度不足 || You need more points for this chest");
    DailyTaskBonus& openedChest = *output.mutable_data()->add_bonus_details();
    openedChest = *chest;
    openedChest.set_has_got(true);
    const bool wasOpened = chest->has_got();
    if (wasOpened) return;  // the client also sends this request if the player taps an opened chest
    for (const auto& reward : chest->bonus_items())
        *output.mutable_data()->add_bonus_items() = giveReward(*context.player, context.world.tables, reward);
    todaysQuests(context).add_opened_boxes(chest->active_point());
    updateOpenableChestCount(context);
}

}  // namespace

void countQuestProgress(const CallContext& context, const std::string& path) {
    const auto [begin, end] = kQuestsByPath.equal_range(path);
    if (!context.playerState || begin == end) return;
    auto& progress = *todaysQuests(context).mutable_progress();
    for (auto it = begin; it != end; ++it) {
        const unsigned questNumber = it->second;
        ++progress[questNumber];
    }
    updateOpenableChestCount(context);
}

void registerQuestsHandlers(World& world) {
    world.registerPlayerHandler<DailyTaskInput, DailyTaskOutput>(
        "UserData/DailyTask",
        [](CallContext& context, auto&, auto& output) { *output.mutable_data() = createQuestOverview(context); });
    world.registerPlayerHandler<DailyTaskBonusGetInput, DailyTaskBonusGetOutput>("UserData/DailyTaskBonusGet",
                                                                                 openChest);
}

}  // namespace sandbox
