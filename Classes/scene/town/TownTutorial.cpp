#include "scene/town/TownTutorial.h"

#include <algorithm>

#include "Entity/Game/EventData/EventList.pb.h"
#include "Routes.h"
#include "campaign_data/CampaignData.h"
#include "engine/Action.h"
#include "panel/tutorial/Guide.h"
#include "scene/town/TownScene.h"

namespace qorv::scene::town {

using namespace panel::tutorial;
using namespace pb::entity::game::event_data;
using control::NavigateButton;

/// A button in the town, or in the battle selection popup.
struct Door {
    enum Place { kNowhere, kBar, kMap, kShop, kBattleChoice } place = kNowhere;
    int id = 0;
};

/// A tutorial and its trigger. The trigger is an event, an unlocked feature, or the `ViewOption` with which the town
/// opens after a battle.
struct TutorialTrigger {
    int value;
    int choiceStep;  // step to show first, in the battle selection popup; 0 if there is none
    Door unlocks;    // button that is unlocked before the next step
    int step;
};

namespace {

struct Step {
    using Show = void (Guide::*)(Guide::Controls);
    int number;
    Show show;
    std::vector<Door> doors;
};

constexpr Door kNone{};
constexpr Door bar(int id) { return {Door::kBar, id}; }
constexpr Door map(int id) { return {Door::kMap, id}; }
constexpr Door choice(panel::battle_select::CloseReason reason) { return {Door::kBattleChoice, reason}; }
constexpr Door kBloodBattleChoice = choice(panel::battle_select::kBloodBattle);

template <class Ui>
constexpr Step::Show kShow = &Guide::show<Ui>;

const Step kSteps[] = {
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

constexpr TutorialTrigger kEvents[] = {
    {EventList_Event_FIRST_TIME_CHALLENGE_FIRST_LEVEL, 0, kNone, 1},
    {EventList_Event_FIRST_TIME_DRAW_HERO, 0, kNone, 17},
    {EventList_Event_FIRST_TIME_SET_FORMATION, 0, kNone, 21},
    {EventList_Event_FIRST_TIME_EQUIP_HERO, 0, kNone, 9},
    {EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL, 0, kNone, 0},
    {EventList_Event_FIRST_TIME_OPEN_STORAGE, 0, kNone, 29},
};
constexpr TutorialTrigger kFeatures[] = {
    {SKILL, 0, bar(kSkillButton), 36},
    {BLOOD_BATTLE, 0, kBloodBattleChoice, 50},
    {ARENA, 0, map(kArenaDoor), 52},
    {HERO_DEVELOP, 0, kNone, 57},
    {EQUIPMENT_UPGRADE, 0, bar(kEquipmentButton), 41},
    {SKILL_UPGRADE, 0, bar(kSkillButton), 44},
    {SOUL_STAR, 0, bar(kSoulStarButton), 47},
};
constexpr TutorialTrigger kOptions[] = {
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

const TutorialTrigger* lessonFor(const mission::Entry& entry) {
    const TutorialTrigger* trigger = nullptr;
    if (entry.kind == mission::Entry::kEnterTutorial) {
        const int event = int(static_cast<const mission::EnterTutorial&>(entry).payload);
        trigger = find(kEvents, event, &TutorialTrigger::value);
        if (!trigger) LOG_INFO("Unknown tutorial:%d", event);
    }
    if (entry.kind == mission::Entry::kEnableFeature) {
        const int feature = static_cast<const mission::EnableFeature&>(entry).payload;
        trigger = find(kFeatures, feature, &TutorialTrigger::value);
        if (!trigger) LOG_INFO("Unknown feature:%d", feature);
    }
    return trigger;
}

}  // namespace

// --- Triggers

bool TownTutorial::prepare(ViewOption option) { return prepare(find(kOptions, int(option), &TutorialTrigger::value)); }

bool TownTutorial::prepare(const mission::Entry& entry) {
    if (!prepare(lessonFor(entry))) return false;
    entry_ = &entry;
    return true;
}

/// Shows the tutorial's button as locked, although its feature is already unlocked. The tutorial can then unlock the
/// button with an animation.
bool TownTutorial::prepare(const TutorialTrigger* trigger) {
    if (!trigger) return false;
    trigger_ = trigger;
    if (auto* const door = dynamic_cast<NavigateButton*>(nodeOf(trigger->unlocks)))
        door->setMode(NavigateButton::kLocked);
    return true;
}

bool TownTutorial::begin(const mission::Entry& entry) {
    if (&entry != entry_) return false;
    entry_ = nullptr;  // a new entry could be allocated at the same address
    town_->endMissions();
    begin();
    return true;
}

// --- Steps

void TownTutorial::begin() {
    if (trigger_->choiceStep || trigger_->unlocks.place == Door::kBattleChoice) town_->showBattleSelectPanel();
    trigger_->choiceStep ? showStep(trigger_->choiceStep) : unlockThenShowStep();
}

void TownTutorial::unlockThenShowStep() {
    auto* const door = dynamic_cast<NavigateButton*>(nodeOf(trigger_->unlocks));
    if (!door) return showStep(trigger_->step);
    town_->blockTouches(true);
    door->unlock([this] {
        town_->blockTouches(false);
        showStep(trigger_->step);
    });
}

void TownTutorial::showStep(int number) {
    step_ = number;
    if (number == 0) return goToSecondBattle();
    const Step& step = *find(kSteps, number, &Step::number);
    const auto doors = [this, &step] {
        std::vector<engine::Node*> nodes;
        for (const Door& door : step.doors) nodes.push_back(nodeOf(door));
        return nodes;
    };
    (Guide::of(town_).*step.show)(doors);
}

void TownTutorial::goToSecondBattle() {
    constexpr float kPause = 1;
    town_->blockTouches(true);
    town_->runAction(engine::callAfter(kPause, [this] {
        town_->blockTouches(false);
        routes::toSecondBattleGuided(campaign_data::kMainCampaign);
    }));
}

int TownTutorial::step() const { return Guide::of(town_).isBusy() ? step_ : 0; }

/// Continues the tutorial after the battle selection popup closes. What happens next depends on the step that the popup
/// showed.
bool TownTutorial::goOnAfterChoice(int reason) {
    const Step* const step = find(kSteps, step_, &Step::number);
    if (!step || step->doors.front().place != Door::kBattleChoice) return false;
    step_ = 0;
    if (step->number == 2) return routes::toFirstBattleGuided(campaign_data::kMainCampaign), true;
    if (step->number == 50) return routes::toBloodBattleGuided(), true;
    if (reason != panel::battle_select::kExit) return false;
    unlockThenShowStep();
    return true;
}

engine::Node* TownTutorial::nodeOf(const Door& door) const {
    const MainUi& ui = *town_->mainUi_;
    switch (door.place) {
        case Door::kBar:
            return ui.navigateButtonBar()->button(door.id);
        case Door::kMap:
            return ui.worldMap()->button(door.id);
        case Door::kShop:
            return ui.shopButton();
        case Door::kBattleChoice:
            return town_->battleSelectPanel_ ? town_->battleSelectPanel_->view()->choice(door.id) : nullptr;
        default:
            return nullptr;
    }
}

}  // namespace qorv::scene::town
