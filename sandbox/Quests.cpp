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
const std::multimap<std::string, unsigned> kDeeds = {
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

DailyQuests& questsOfToday(const CallContext& context) {
    DailyQuests& quests = *context.state->mutable_quests();
    const unsigned today = dayOf(context.world.now());
    if (quests.day() != today) quests.Clear();
    quests.set_day(today);
    return quests;
}

bool isOpened(const DailyQuests& quests, unsigned points) {
    const auto& opened = quests.opened_boxes();
    return std::find(opened.begin(), opened.end(), points) != opened.end();
}

/// Returns the player's progress in each quest, the points earned, and the state of the treasure chests.
DailyTaskOutputData progress(const CallContext& context) {
    const DailyQuests& quests = questsOfToday(context);
    DailyTaskOutputData result;
    unsigned points = 0;
    for (const DailyTaskItem& quest : context.world.tables.get<DailyTaskItem::All>().daily_task_items()) {
        DailyTaskItem& told = *result.add_daily_task_items();
        told = quest;
        const auto done = quests.done().find(quest.task_no());
        if (done != quests.done().end()) told.set_complete_times(std::min(done->second, quest.target_times()));
        told.set_is_archived(told.complete_times() == quest.target_times());
        if (told.is_archived()) points += quest.active_point();
    }
    result.set_total_active_point(points);
    for (const DailyTaskBonus& box : context.world.tables.get<DailyTaskBonus::All>().bonus_list()) {
        DailyTaskBonus& told = *result.add_bonus_details();
        told = box;
        told.set_has_archived(box.active_point() <= points);
        told.set_has_got(isOpened(quests, box.active_point()));
    }
    return result;
}

/// Updates the number of treasure chests that the player can open. The town screen displays this number.
void countReadyBoxes(const CallContext& context) {
    const auto boxes = progress(context).bonus_details();
    context.state->set_daily_task_bonus_count(unsigned(std::count_if(
        boxes.begin(), boxes.end(), [](const DailyTaskBonus& box) { return box.has_archived() && !box.has_got(); })));
}

void openBox(CallContext& context, const DailyTaskBonusGetInput& input, DailyTaskBonusGetOutput& output) {
    const auto boxes = progress(context).bonus_details();
    const DailyTaskBonus* const box = find(boxes, &DailyTaskBonus::active_point, input.data().active_point());
    if (!box || !box->has_archived())
        return context.refuse(output, kNotPossible, "活跃度不足 || You need more points for this chest");
    DailyTaskBonus& told = *output.mutable_data()->add_bonus_details();
    told = *box;
    told.set_has_got(true);
    if (box->has_got()) return;
    for (const auto& reward : box->bonus_items())
        *output.mutable_data()->add_bonus_items() = give(*context.player, context.world.tables, reward);
    questsOfToday(context).add_opened_boxes(box->active_point());
    countReadyBoxes(context);
}

}  // namespace

void countForQuests(const CallContext& context, const std::string& path) {
    const auto [first, last] = kDeeds.equal_range(path);
    if (!context.state || first == last) return;
    for (auto quest = first; quest != last; ++quest) ++(*questsOfToday(context).mutable_done())[quest->second];
    countReadyBoxes(context);
}

void addQuests(World& world) {
    world.handleForPlayer<DailyTaskInput, DailyTaskOutput>(
        "UserData/DailyTask",
        [](CallContext& context, auto&, auto& output) { *output.mutable_data() = progress(context); });
    world.handleForPlayer<DailyTaskBonusGetInput, DailyTaskBonusGetOutput>("UserData/DailyTaskBonusGet", openBox);
}

}  // namespace sandbox
