// Handles the town's buttons, most of which open another scene.
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "campaign_data/CampaignData.h"
#include "panel/OpenFeature.h"
#include "scene/town/TownScene.h"

namespace qorv::scene::town {

using namespace pb::entity::game::event_data;
using control::PlayerInformationBar;

/// Describes which scene a button opens. During a tutorial step that is listed in `guided`, the button opens the scene
/// with its tutorial instead. If `guidedFirst` is true, this works even while the feature is locked, because the
/// feature is only unlocked after the tutorial.
struct Scene::ButtonTarget {
    struct Guided {
        int step;
        void (*open)();
    };
    int button;
    void (*open)();
    Feature feature = Feature(0);  // 0 if the button is never locked
    bool guidedFirst = false;
    std::vector<Guided> guided = {};
};

namespace {
const auto shop = [] { routes::toShop(Ident::kTown); };
const auto shopGuided = [] { routes::toShopGuided(Ident::kTown); };
}  // namespace

void Scene::open(const ButtonTarget& target) {
    const auto guided = std::find_if(target.guided.begin(), target.guided.end(),
                                     [this](const ButtonTarget::Guided& one) { return one.step == tutorial_.step(); });
    const bool isGuided = guided != target.guided.end();
    if (target.feature && !(isGuided && target.guidedFirst) && !panel::isFeatureOpen(*this, target.feature)) return;
    (isGuided ? guided->open : target.open)();
}

void Scene::onNavigateButtonClicked(int button) {
    static const ButtonTarget kButtons[] = {
        {kFormationButton,
         routes::toFormation,
         FORMATION,
         true,
         {{21, routes::toFormationToPlaceHeroes}, {9, routes::toFormationToEquip}, {36, routes::toFormationToLearn}}},
        {kHeroButton, [] { routes::toHeroes(kHeroes); }, {}, {}, {{57, routes::toHeroesGuided}}},
        {kEquipmentButton, routes::toEquipment, EQUIPMENT, false, {{41, routes::toEquipmentGuided}}},
        {kSkillButton, routes::toSkills, SKILL, false, {{44, routes::toSkillsGuided}}},
        {kStorageButton, routes::toBackpack, PACK, true, {{21, routes::toBackpackGuided}}},
        {kSoulStarButton, routes::toSoulStars, SOUL_STAR, false, {{47, routes::toSoulStarsGuided}}},
        {kGalleryButton, routes::toGallery},
        {kFriendButton, routes::toFriends},
        {kSettingButton, routes::toSettings},
    };
    open(kButtons[button]);
}

void Scene::onWorldMapButtonClicked(int button) {
    static const ButtonTarget kArenaButton{kArenaDoor, routes::toArena, ARENA, false, {{52, routes::toArenaGuided}}};
    static const ButtonTarget kActivityButton{
        kActivityDoor, routes::toActivities, {}, {}, {{29, routes::toActivitiesGuided}}};
    if (button == kArenaDoor) return open(kArenaButton);
    if (button == kActivityDoor) return open(kActivityButton);
    const bool firstBattle = tutorial_.step() == 1;
    showBattleSelectPanel();
    if (firstBattle) tutorial_.showStep(2);
}

void Scene::onUiButtonClicked(int button) {
    static const ButtonTarget kShopButton{kShop, shop, {}, {}, {{17, shopGuided}}};
    switch (button) {
        case kShop:
            return open(kShopButton);
        case kMail:
            return routes::toMailbox();
        case kDailyQuest:
            mainUi_->refreshRewardButtonForNumber(0);
            return routes::toDailyQuests();
        case kNews:
            return news_.ask();
        case kOnlineReward:
            return takeOnlineReward();
        case kChat:
            return fightDemo();
        case kBack:
            return goBack();
        default:
            return;
    }
}

void Scene::onStatusBarButtonClicked(int button) {
    const auto show = [this](engine::Node* popup) {
        if (!popup->parent()) addChild(popup);
    };
    if (button == PlayerInformationBar::kInformation) show(playerStatusPanel_.get());
    if (button == PlayerInformationBar::kDiamond) routes::pushCharge();
    if (button == PlayerInformationBar::kVip) routes::showVip();
    if (button == PlayerInformationBar::kCoin) show(moneyExchangePanel_.get());
}

// --- Battle selection

void Scene::showBattleSelectPanel() {
    if (!battleSelectPanel_ && !makePopup(battleSelectPanel_, &Scene::onBattleSelected, "battle select panel")) return;
    if (!battleSelectPanel_->parent()) addChild(battleSelectPanel_.get());
}

void Scene::onBattleSelected(int reason) {
    using namespace panel::battle_select;
    if (tutorial_.goOnAfterChoice(reason)) return;
    if (reason == kCampaign) return routes::toCampaign(campaign_data::kMainCampaign);
    if (reason == kBloodBattle) return routes::toBloodBattle();
    startMissions();
}

}  // namespace qorv::scene::town
