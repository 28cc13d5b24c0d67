#pragma once

namespace qorv::scene {

/// What a scene is, also for those that lead back to where the player came from.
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

}  // namespace qorv::scene
