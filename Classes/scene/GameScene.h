// The base of the game's scenes.
#pragma once
#include "engine/Director.h"
#include "utility/Logger.h"
#include "utility/Nodes.h"

namespace qorv::scene {

/// Tells what it is, and carries the one bar of world news from scene to scene.
class GameScene : public engine::Scene {
public:
    enum Ident : int {
        kEquipmentManage = 1,
        kEquipmentSelect,
        kEquipmentSell,
        kSkillManage,
        kSkillSelect,
        kHeroManage,
        kHeroSelect,
        kTapHero,
        kBackpack,
        kCampaign,
        kBloodBattle,
        kBloodChallenge,
        kBloodResult,
        kBloodImprove,
        kBloodRanking,
        kInherit,
        kPotionSelect,
        kEnhance,
        kCharge,
        kArena,
        kTrain,
        kSoulStarUpgrade,
        kGallery,
        kRewardList,
        kCreatePlayer,
        kSetting,
        kSynthetize,
        kMessage,
        kBattle,
        kBattleResult,
        kRefine,
        kSoulStar,
        kActivity,
        kActivityBattleFirst,  // the four battles of activities, only as what to return to
        kActivityBattleLast = 37,
        kLoading,
        kTitle,
        kTown,
        kShop,
        kFriendship,
        kAddFriend,
        kFormationPreview,
        kFormation,
        kDeploy,
        kSurmount,
        kDailyQuest,
        kLogo,  // and the opening
    };

    explicit GameScene(Ident ident, bool announcementBarShown = true)
        : ident_(ident), announcementBarShown_(announcementBarShown) {}

    Ident ident() const { return ident_; }
    void showAnnouncementBar(bool shown);
    /// Where the player logs in again.
    static void gotoMainMenuScene();

    void onEnter() override;
    void onExit() override;

protected:
    /// For the constructor of every scene that replaces another.
    static void releaseUnusedPictures();
    /// Makes a popup that the scene keeps, and shows when it is needed. False, with a line in the log, when it cannot
    /// be made.
    template <class Panel, class Scene>
    bool makePopup(Owned<Panel>& popup, void (Scene::*closed)(int reason), const char* name) {
        popup = uniqued_from_object(createNode<Panel>());
        if (popup)
            popup->closedCallback = [this, closed](int reason) { (static_cast<Scene*>(this)->*closed)(reason); };
        else
            LOG_ERROR("can't create the %s", name);
        return popup != nullptr;
    }

    Ident ident_;
    bool announcementBarShown_;

private:
    void addAnnouncementBar();
    void removeAnnouncementBar();
};

}  // namespace qorv::scene
