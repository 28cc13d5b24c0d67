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
struct ButtonRef {
    enum Location { kNone, kButtonBar, kWorldMap, kShop, kBattleSelectPopup } location = kNone;
    int id = 0;  // ID within this location, such as a `NavigateButtonId`
};

/// A tutorial and its trigger. The trigger is an event in a server response, an unlocked feature, or the `ViewOption`
/// with which the town opens after a battle.
struct TutorialTrigger {
    int triggerValue;          // an `EventList_Event`, a `Feature` or a `ViewOption`
    int battleSelectStep;      // first step, shown in the battle selection popup, or `kNoStep`
    ButtonRef unlockedButton;  // button that is unlocked before the next step, or `kNoButton`
    int step;                  // next step, or `kNoStep` to go straight to the second campaign battle
};

namespace {

struct Step {
    using ShowMethod = void (Guide::*)(Guide::Controls);
    int number;
    ShowMethod showMethod;
    std::vector<ButtonRef> buttons;  // the buttons that the step points at
};

constexpr int kNoStep = 0;
constexpr int kSelectCampaignStep = 2;
constexpr int kSelectBloodBattleStep = 50;

constexpr ButtonRef kNoButton{};
constexpr ButtonRef barButton(int id) { return {ButtonRef::kButtonBar, id}; }
constexpr ButtonRef mapButton(int id) { return {ButtonRef::kWorldMap, id}; }
constexpr ButtonRef popupButton(panel::battle_select::CloseReason reason) {
    return {ButtonRef::kBattleSelectPopup, reason};
}
constexpr ButtonRef kBloodBattleButton = popupButton(panel::battle_select::kBloodBattle);

template <class Ui>
constexpr Step::ShowMethod kShow = &Guide::show<Ui>;

const Step kSteps[] = {
    {1, kShow<TutorialUi_step1>, {mapButton(kCampaignButton)}},
    {kSelectCampaignStep, kShow<TutorialUi_step2>, {popupButton(panel::battle_select::kCampaign)}},
    {8, kShow<TutorialUi_step8>, {popupButton(panel::battle_select::kExit)}},
    {9, kShow<TutorialUi_step9>, {barButton(kFormationButton)}},
    {17, kShow<TutorialUi_step17>, {{ButtonRef::kShop, 0}}},
    {21, kShow<TutorialUi_step21>, {barButton(kFormationButton), barButton(kStorageButton)}},
    {28, kShow<TutorialUi_step28>, {popupButton(panel::battle_select::kExit)}},
    {29, kShow<TutorialUi_step29>, {mapButton(kActivityButton)}},
    {35, kShow<TutorialUi_step35>, {popupButton(panel::battle_select::kExit)}},
    {36, kShow<TutorialUi_step36>, {barButton(kFormationButton)}},
    {41, kShow<TutorialUi_step41>, {barButton(kEquipmentButton)}},
    {44, kShow<TutorialUi_step44>, {barButton(kSkillButton)}},
    {47, kShow<TutorialUi_step47>, {barButton(kSoulStarButton)}},
    {kSelectBloodBattleStep, kShow<TutorialUi_step50>, {kBloodBattleButton}},
    {52, kShow<TutorialUi_step52>, {mapButton(kArenaButton)}},
    {57, kShow<TutorialUi_step57>, {barButton(kHeroButton)}},
};

constexpr TutorialTrigger kEventTriggers[] = {
    {EventList_Event_FIRST_TIME_CHALLENGE_FIRST_LEVEL, kNoStep, kNoButton, 1},
    {EventList_Event_FIRST_TIME_DRAW_HERO, kNoStep, kNoButton, 17},
    {EventList_Event_FIRST_TIME_SET_FORMATION, kNoStep, kNoButton, 21},
    {EventList_Event_FIRST_TIME_EQUIP_HERO, kNoStep, kNoButton, 9},
    {EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL, kNoStep, kNoButton, kNoStep},
    {EventList_Event_FIRST_TIME_OPEN_STORAGE, kNoStep, kNoButton, 29},
};
constexpr TutorialTrigger kFeatureTriggers[] = {
    {SKILL, kNoStep, barButton(kSkillButton), 36},
    {BLOOD_BATTLE, kNoStep, kBloodBattleButton, kSelectBloodBattleStep},
    {ARENA, kNoStep, mapButton(kArenaButton), 52},
    {HERO_DEVELOP, kNoStep, kNoButton, 57},
    {EQUIPMENT_UPGRADE, kNoStep, barButton(kEquipmentButton), 41},
    {SKILL_UPGRADE, kNoStep, barButton(kSkillButton), 44},
    {SOUL_STAR, kNoStep, barButton(kSoulStarButton), 47},
};
constexpr TutorialTrigger kViewOptionTriggers[] = {
    {int(ViewOption::kEquipHero), 8, barButton(kEquipmentButton), 9},
    {int(ViewOption::kOpenStorage), 28, kNoButton, 29},
    {int(ViewOption::kEquipSkill), 35, barButton(kSkillButton), 36},
    {int(ViewOption::kBloodBattle), kNoStep, kBloodBattleButton, kSelectBloodBattleStep},
    {int(ViewOption::kEquipmentUpgrade), kNoStep, barButton(kEquipmentButton), 41},
    {int(ViewOption::kSkillUpgrade), kNoStep, barButton(kSkillButton), 44},
    {int(ViewOption::kSoulStar), kNoStep, barButton(kSoulStarButton), 47},
    {int(ViewOption::kArena), kNoStep, mapButton(kArenaButton), 52},
};

/// Returns a pointer to the first row whose member `keyMember` has the value `key`, or null if there is none.
template <class Rows>
auto findRow(const Rows& rows, int key, auto keyMember) {
    const auto it =
        std::find_if(std::begin(rows), std::end(rows), [&](const auto& row) { return row.*keyMember == key; });
    return it == std::end(rows) ? nullptr : &*it;
}

/// Returns null if the entry doesn't trigger a tutorial.
const TutorialTrigger* findTrigger(const mission::Entry& entry) {
    const TutorialTrigger* trigger = nullptr;
    if (entry.kind == mission::Entry::kEnterTutorial) {
        const int event = int(static_cast<const mission::EnterTutorial&>(entry).payload);
        trigger = findRow(kEventTriggers, event, &TutorialTrigger::triggerValue);
        if (!trigger) LOG_INFO("Unknown tutorial:%d", event);
    }
    if (entry.kind == mission::Entry::kEnableFeature) {
        const int feature = static_cast<const mission::EnableFeature&>(entry).payload;
        trigger = findRow(kFeatureTriggers, feature, &TutorialTrigger::triggerValue);
        if (!trigger) LOG_INFO("Unknown feature:%d", feature);
    }
    return trigger;
}

}  // namespace

// --- Triggers

bool TownTutorial::prepare(ViewOption option) {
    return prepare(findRow(kViewOptionTriggers, int(option), &TutorialTrigger::triggerValue));
}

bool TownTutorial::prepare(const mission::Entry& entry) {
    const bool hasTutorial = prepare(findTrigger(entry));
    if (!hasTutorial) return false;
    triggerEntry_ = &entry;
    return true;
}

/// Shows the tutorial's button as locked even though its feature is already unlocked, so that the tutorial can unlock
/// the button with an animation.
bool TownTutorial::prepare(const TutorialTrigger* trigger) {
    if (!trigger) return false;
    trigger_ = trigger;
    if (auto* const button = dynamic_cast<NavigateButton*>(findButtonNode(trigger->unlockedButton)))
        button->setMode(NavigateButton::kLocked);
    return true;
}

bool TownTutorial::begin(const mission::Entry& entry) {
    if (&entry != triggerEntry_) return false;
    triggerEntry_ = nullptr;    // avoids a false match with a new entry at the same address
    townScene_->endMissions();  // the remaining entries stay in the queue for the next scene
    begin();
    return true;
}

// --- Steps

/// Shows the tutorial's first step, which may be in the battle selection popup.
void TownTutorial::begin() {
    const bool hasBattleSelectStep = trigger_->battleSelectStep != kNoStep;
    const bool unlocksButtonInPopup = trigger_->unlockedButton.location == ButtonRef::kBattleSelectPopup;
    if (hasBattleSelectStep || unlocksButtonInPopup) townScene_->showBattleSelectPanel();
    if (hasBattleSelectStep)
        showStep(trigger_->battleSelectStep);
    else
        unlockThenShowStep();
}

void TownTutorial::unlockThenShowStep() {
    auto* const button = dynamic_cast<NavigateButton*>(findButtonNode(trigger_->unlockedButton));
    if (!button) return showStep(trigger_->step);
    townScene_->setTouchesBlocked(true);
    button->unlock([this] {
        townScene_->setTouchesBlocked(false);
        showStep(trigger_->step);
    });
}

void TownTutorial::showStep(int number) {
    step_ = number;
    if (number == kNoStep) return goToSecondBattle();  // this tutorial has no steps in the town
    const Step& step = *findRow(kSteps, number, &Step::number);
    // The guide calls this function every frame, because the buttons may not be visible yet.
    const auto findButtons = [this, &step] {
        std::vector<engine::Node*> nodes;
        for (const ButtonRef& button : step.buttons) nodes.push_back(findButtonNode(button));
        return nodes;
    };
    Guide& guide = Guide::of(townScene_);
    (guide.*step.showMethod)(findButtons);
}

void TownTutorial::goToSecondBattle() {
    constexpr float kPauseSeconds = 1;
    townScene_->setTouchesBlocked(true);
    townScene_->runAction(engine::callAfter(kPauseSeconds, [this] {
        townScene_->setTouchesBlocked(false);
        routes::toSecondBattleTutorial(campaign_data::kMainCampaign);
    }));
}

int TownTutorial::step() const { return Guide::of(townScene_).hasStep() ? step_ : kNoStep; }

/// Continues the tutorial after the battle selection popup closes. What happens next depends on the step that the popup
/// showed.
bool TownTutorial::continueAfterBattleSelect(int reason) {
    const Step* const step = findRow(kSteps, step_, &Step::number);
    const bool isStepInPopup = step && step->buttons.front().location == ButtonRef::kBattleSelectPopup;
    if (!isStepInPopup) return false;
    step_ = kNoStep;
    if (step->number == kSelectCampaignStep) {
        routes::toFirstBattleTutorial(campaign_data::kMainCampaign);
        return true;
    }
    if (step->number == kSelectBloodBattleStep) {
        routes::toBloodBattleTutorial();
        return true;
    }
    if (reason != panel::battle_select::kExit) return false;
    unlockThenShowStep();
    return true;
}

engine::Node* TownTutorial::findButtonNode(const ButtonRef& button) const {
    const MainUi& ui = *townScene_->mainUi_;
    switch (button.location) {
        case ButtonRef::kButtonBar:
            return ui.navigateButtonBar()->button(button.id);
        case ButtonRef::kWorldMap:
            return ui.worldMap()->button(button.id);
        case ButtonRef::kShop:
            return ui.shopButton();
        case ButtonRef::kBattleSelectPopup:
            return townScene_->battleSelectPanel_ ? townScene_->battleSelectPanel_->view()->buttonForReason(button.id)
                                                  : nullptr;
        default:
            return nullptr;
    }
}

}  // namespace qorv::scene::town
