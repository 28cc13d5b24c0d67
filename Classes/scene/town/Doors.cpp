// Handles the town's buttons, most of which open another scene.
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "campaign_data/CampaignData.h"
#include "panel/FeatureCheck.h"
#include "scene/town/TownScene.h"

namespace qorv::scene::town {

using namespace pb::entity::game::event_data;
using control::PlayerInformationBar;

// Marks targets that are never locked. `openTarget` skips the check for them.
constexpr Feature kNoFeature = Feature(0);

/// The scene that a button opens. During some tutorials, the button opens a variant of the scene that continues the
/// tutorial.
struct Scene::ButtonTarget {
    struct Tutorial {
        int townStep;  // step of the town tutorial during which the button opens this variant
        // A plain function pointer, so a lambda used here can't capture anything. Arguments such
        // as `kHeroes` have to be fixed inside the lambda.
        void (*openScene)();
    };
    int button;
    void (*openScene)();
    Feature feature = kNoFeature;           // the feature that must be unlocked first, if any
    // Matters only while one of `tutorials` is active. At other times the lock applies as usual.
    bool opensTutorialWhileLocked = false;  // true if the feature is only unlocked after the tutorial
    std::vector<Tutorial> tutorials = {};
};

// Looks for an active tutorial first, because it decides both whether the lock counts and which
// scene opens. At step 21, the formation button opens its placement tutorial even if `FORMATION`
// is locked. At step 41, the equipment button still needs `EQUIPMENT` to be unlocked, because its
// target doesn't set `opensTutorialWhileLocked`.
void Scene::openTarget(const ButtonTarget& target) {
    const auto isActive = [this](const ButtonTarget::Tutorial& tutorial) {
        return tutorial.townStep == tutorial_.step();
    };
    // Takes the first match, so a target should list each step only once.
    const auto activeTutorial = std::find_if(target.tutorials.begin(), target.tutorials.end(), isActive);
    const bool hasActiveTutorial = activeTutorial != target.tutorials.end();
    const bool ignoresLock = hasActiveTutorial && target.opensTutorialWhileLocked;
    if (target.feature != kNoFeature && !ignoresLock) {
        const bool isUnlocked = panel::checkFeatureUnlocked(*this, target.feature);  // shows a message if it is locked
        if (!isUnlocked) return;
    }
    if (hasActiveTutorial)
        activeTutorial->openScene();
    else
        target.openScene();
}

// The table is built on the first call and then kept. An entry is selected by its position, not by
// its `button` field, so a new button must be inserted at the place that matches its ID.
void Scene::onNavigateButtonClicked(int button) {
    // In the order of `NavigateButtonId`.
    static const ButtonTarget kTargets[] = {
        {.button = kFormationButton,
         .openScene = routes::toFormation,
         .feature = FORMATION,
         .opensTutorialWhileLocked = true,
         .tutorials = {{21, routes::toFormationPlacementTutorial},
                       {9, routes::toFormationEquipmentTutorial},
                       {36, routes::toFormationSkillTutorial}}},
        {.button = kHeroButton,
         .openScene = [] { routes::toHeroes(kHeroes); },
         .tutorials = {{57, routes::toHeroesTutorial}}},
        {.button = kEquipmentButton,
         .openScene = routes::toEquipment,
         .feature = EQUIPMENT,
         .tutorials = {{41, routes::toEquipmentTutorial}}},
        {.button = kSkillButton,
         .openScene = routes::toSkills,
         .feature = SKILL,
         .tutorials = {{44, routes::toSkillsTutorial}}},
        {.button = kStorageButton,
         .openScene = routes::toBackpack,
         .feature = PACK,
         .opensTutorialWhileLocked = true,
         .tutorials = {{21, routes::toBackpackTutorial}}},
        {.button = kSoulStarButton,
         .openScene = routes::toSoulStars,
         .feature = SOUL_STAR,
         .tutorials = {{47, routes::toSoulStarsTutorial}}},
        {.button = kGalleryButton, .openScene = routes::toGallery},
        {.button = kFriendButton, .openScene = routes::toFriends},
        {.button = kSettingButton, .openScene = routes::toSettings},
    };
    // There is no range check, so `button` must be one of the nine IDs in the table.
    openTarget(kTargets[button]);
}

void Scene::onWorldMapButtonClicked(int button) {
    static const ButtonTarget kArenaTarget{.button = kArenaButton,
                                           .openScene = routes::toArena,
                                           .feature = ARENA,
                                           .tutorials = {{52, routes::toArenaTutorial}}};
    // Has no `feature`, so this button works from the start. Only step 29 changes which scene it
    // opens.
    static const ButtonTarget kActivityTarget{.button = kActivityButton,
                                              .openScene = routes::toActivities,
                                              .tutorials = {{29, routes::toActivitiesTutorial}}};
    // Any button other than these two opens the battle selection.
    if (button == kArenaButton) return openTarget(kArenaTarget);
    if (button == kActivityButton) return openTarget(kActivityTarget);
    // Read before the panel opens, so that the decision rests on the step at the moment of the
    // tap. Step 2 is shown only after the panel has been added, because it needs the panel's
    // button to point at.
    const bool isFirstBattleTutorial = tutorial_.step() == 1;
    showBattleSelectPanel();
    if (isFirstBattleTutorial) tutorial_.showStep(2);  // points at the campaign's button in the popup
}

void Scene::onUiButtonClicked(int button) {
    // The shop has no lock. The lambdas pass `Ident::kTown` to both variants, which a bare
    // function pointer without parameters couldn't do.
    static const ButtonTarget kShopTarget{.button = kShop,
                                          .openScene = [] { routes::toShop(Ident::kTown); },
                                          .tutorials = {{17, [] { routes::toShopTutorial(Ident::kTown); }}}};
    switch (button) {
        case kShop:
            return openTarget(kShopTarget);
        case kMail:
            return routes::toMailbox();
        case kDailyQuest:
            // Clear the badge, because the player is about to see the rewards.
            mainUi_->refreshRewardButtonForNumber(0);
            return routes::toDailyQuests();
        case kNews:
            return newsController_.requestNews();
        case kOnlineReward:
            return takeOnlineReward();
        case kChat:
            return playDemoBattle();  // despite its name, the chat button starts a demo battle
        case kBack:
            return goBack();
        // Unknown buttons are ignored.
        default:
            return;
    }
}

void Scene::onStatusBarButtonClicked(int button) {
    // The check for a parent makes a second tap harmless while the popup is already open, since a
    // node can't be added to two places.
    const auto openPopup = [this](engine::Node* popup) {
        if (!popup->parent()) addChild(popup);
    };
    if (button == PlayerInformationBar::kInformation) openPopup(playerStatusPanel_.get());
    if (button == PlayerInformationBar::kDiamond) routes::pushChargeScene();
    if (button == PlayerInformationBar::kVip) routes::showVipPopup();
    if (button == PlayerInformationBar::kCoin) openPopup(moneyExchangePanel_.get());
}

// --- Battle selection

void Scene::showBattleSelectPanel() {
    // Creates the panel on first use and keeps it, so later calls only attach it again.
    // `onBattleSelected` receives the player's choice.
    if (!battleSelectPanel_) createPopup(battleSelectPanel_, &Scene::onBattleSelected, "battle select panel");
    // The panel is still null here if it couldn't be created, and it has a parent if it is already
    // open. In both cases nothing is added.
    const bool canOpen = battleSelectPanel_ && !battleSelectPanel_->parent();
    if (canOpen) addChild(battleSelectPanel_.get());
}

void Scene::onBattleSelected(int reason) {
    using namespace panel::battle_select;
    // The tutorial is asked first and can take over the choice. If it returns true, none of the
    // normal routes below may run, or a second destination would open as well.
    const bool isHandledByTutorial = tutorial_.continueAfterBattleSelect(reason);
    if (isHandledByTutorial) return;
    if (reason == kCampaign) return routes::toCampaign(campaign_data::kMainCampaign);
    if (reason == kBloodBattle) return routes::toBloodBattle();
    // Reached for any reason other than the campaign and the blood battle, so a new kind of battle
    // needs its own check above.
    startMissions();
}

}  // namespace qorv::scene::town
