#pragma once

namespace qorv::scene {

/// Identifies a scene. Some scenes are also passed the ID of the previous scene, so that they can return to it.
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
    // Range of IDs for the four activities (limited-time events) that have battles. Only used to return to the right
    // activity after a battle.
    kActivityBattleFirst,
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
    kLogo,  // also identifies the opening scene
};

}  // namespace qorv::scene
