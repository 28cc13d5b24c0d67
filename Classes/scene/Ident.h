#pragma once

namespace qorv::scene {

/// Identifies a scene. Some scenes also receive the value of the previous scene, to return there when they close.
enum class Ident : int {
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
    kActivityBattleFirst,  // the four battles of activities; only used as a scene to return to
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
    kLogo,  // also used by the opening scene
};

}  // namespace qorv::scene
