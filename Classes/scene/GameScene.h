// The base of the game's scenes.
#pragma once
#include "engine/Director.h"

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
    Ident ident_;
    bool announcementBarShown_;

private:
    void addAnnouncementBar();
    void removeAnnouncementBar();
};

}  // namespace qorv::scene
