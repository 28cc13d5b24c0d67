#include "scene/town/Lessons.h"

#include <algorithm>

#include "Entity/Game/EventData/EventList.pb.h"
#include "panel/battle_select/BattleSelectPanel.h"
#include "scene/town/NavigateButtonBar.h"
#include "scene/town/WorldMap.h"

namespace qorv::scene::town {

using namespace panel::tutorial;
using namespace pb::entity::game::event_data;

namespace {

constexpr Door kNone{};
constexpr Door bar(int id) { return {Door::kBar, id}; }
constexpr Door map(int id) { return {Door::kMap, id}; }
constexpr Door choice(panel::battle_select::CloseReason reason) { return {Door::kBattleChoice, reason}; }
constexpr Door kBloodBattleChoice = choice(panel::battle_select::kBloodBattle);

template <class Ui>
constexpr Step::Show kShow = &Guide::show<Ui>;

const Step kSteps[] = {
    {0, nullptr, {}},  // no step: straight to the second battle
    {1, kShow<TutorialUi_step1>, {map(kCampaignDoor)}},
    {2, kShow<TutorialUi_step2>, {choice(panel::battle_select::kCampaign)}},
    {8, kShow<TutorialUi_step8>, {choice(panel::battle_select::kExit)}},
    {9, kShow<TutorialUi_step9>, {bar(kFormationButton)}},
    {17, kShow<TutorialUi_step17>, {{Door::kShop, 0}}},
    {21, kShow<TutorialUi_step21>, {bar(kFormationButton), bar(kStorageButton)}},
    {28, kShow<TutorialUi_step28>, {choice(panel::battle_select::kExit)}},
    {29, kShow<TutorialUi_step29>, {map(kActivityDoor)}},
    {35, kShow<TutorialUi_step35>, {choice(panel::battle_select::kExit)}},
    {36, kShow<TutorialUi_step36>, {bar(kFormationButton)}},
    {41, kShow<TutorialUi_step41>, {bar(kEquipmentButton)}},
    {44, kShow<TutorialUi_step44>, {bar(kSkillButton)}},
    {47, kShow<TutorialUi_step47>, {bar(kSoulStarButton)}},
    {50, kShow<TutorialUi_step50>, {kBloodBattleChoice}},
    {52, kShow<TutorialUi_step52>, {map(kArenaDoor)}},
    {57, kShow<TutorialUi_step57>, {bar(kHeroButton)}},
};

constexpr Lesson kEvents[] = {
    {EventList_Event_FIRST_TIME_CHALLENGE_FIRST_LEVEL, 0, kNone, 1},
    {EventList_Event_FIRST_TIME_DRAW_HERO, 0, kNone, 17},
    {EventList_Event_FIRST_TIME_SET_FORMATION, 0, kNone, 21},
    {EventList_Event_FIRST_TIME_EQUIP_HERO, 0, kNone, 9},
    {EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL, 0, kNone, 0},
    {EventList_Event_FIRST_TIME_OPEN_STORAGE, 0, kNone, 29},
};
constexpr Lesson kFeatures[] = {
    {SKILL, 0, bar(kSkillButton), 36},
    {BLOOD_BATTLE, 0, kBloodBattleChoice, 50},
    {ARENA, 0, map(kArenaDoor), 52},
    {HERO_DEVELOP, 0, kNone, 57},
    {EQUIPMENT_UPGRADE, 0, bar(kEquipmentButton), 41},
    {SKILL_UPGRADE, 0, bar(kSkillButton), 44},
    {SOUL_STAR, 0, bar(kSoulStarButton), 47},
};
constexpr Lesson kOptions[] = {
    {int(ViewOption::kEquipHero), 8, bar(kEquipmentButton), 9},
    {int(ViewOption::kOpenStorage), 28, kNone, 29},
    {int(ViewOption::kEquipSkill), 35, bar(kSkillButton), 36},
    {int(ViewOption::kBloodBattle), 0, kBloodBattleChoice, 50},
    {int(ViewOption::kEquipmentUpgrade), 0, bar(kEquipmentButton), 41},
    {int(ViewOption::kSkillUpgrade), 0, bar(kSkillButton), 44},
    {int(ViewOption::kSoulStar), 0, bar(kSoulStarButton), 47},
    {int(ViewOption::kArena), 0, map(kArenaDoor), 52},
};

template <class Rows>
auto find(const Rows& rows, int key, auto field) {
    const auto row = std::find_if(std::begin(rows), std::end(rows), [&](const auto& one) { return one.*field == key; });
    return row == std::end(rows) ? nullptr : &*row;
}

}  // namespace

const Step* stepForNumber(int number) { return find(kSteps, number, &Step::number); }
const Lesson* lessonForEvent(std::uint32_t event) { return find(kEvents, int(event), &Lesson::value); }
const Lesson* lessonForFeature(int feature) { return find(kFeatures, feature, &Lesson::value); }
const Lesson* lessonForOption(ViewOption option) { return find(kOptions, int(option), &Lesson::value); }

const Lesson* lessonForEntry(const mission::Entry& entry) {
    const Lesson* lesson = nullptr;
    if (entry.kind == mission::Entry::kEnterTutorial) {
        const std::uint32_t event = static_cast<const mission::EnterTutorial&>(entry).payload;
        lesson = lessonForEvent(event);
        if (!lesson) LOG_INFO("Unknown tutorial:%d", int(event));
    }
    if (entry.kind == mission::Entry::kEnableFeature) {
        const int feature = static_cast<const mission::EnableFeature&>(entry).payload;
        lesson = lessonForFeature(feature);
        if (!lesson) LOG_INFO("Unknown feature:%d", feature);
    }
    return lesson;
}

}  // namespace qorv::scene::town
