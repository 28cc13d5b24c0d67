// Stores which actions the player has performed at least once, for each account and server. Currently unused.
#pragma once
#include <string>

namespace qorv::utility {

class ConfigFile;

class UiOperationLog {
public:
    enum Event {
        kCampaign,
        kLevel,
        kDrawCard,
        kDeployIdleHero,
        kEquipHero,
        kEnterLevelGiftScene,
        kEnhanceEquipment,
        kEnterSkillListScene,
        kEnterArena,
        kTrainHero,
        kSynthetizeSkill,
        kEnterSoulstarScene,
        kEnterBloodBattle,
        kEnterStyxFerry,
        kEnterGoldenApple,
    };
    enum HeroEvent {
        kEnterHeroList,
        kHeroToEquipmentList,
        kInheritHero,
        kFormationFromHeroList,
        kEnterSoulList,
        kSummonHero,
        kSurmountHero,
    };
    enum EquipmentEvent {
        kEnterEquipmentList,
        kEnterWeapons,
        kEnterArmors,
        kEnterAccessories,
        kRefineEquipment,
        kFormationFromEquipmentList,
        kEnterSellEquipment,
        kSellEquipment,
    };
    enum SkillEvent { kEnterSkillList, kFormationFromSkillList, kAddMaterial, kSynthetize };
    enum GalleryEvent {
        kEnterGallery,
        kShowHeroDetail,
        kEnterEquipmentCatalog,
        kShowEquipmentDetail,
        kEnterSkillCatalog,
        kShowSkillDetail,
    };
    enum FriendEvent {
        kEnterFriends,
        kSendMessage,
        kViewFormation,
        kRemoveFriend,
        kAddFriend,
        kRequestFriend,
        kInputSearch,
        kSearchFriend,
        kEnterEnemies,
        kChallengeFriend,
    };
    enum MessageEvent { kEnterMessages, kRevenge, kEnterRewards, kPickUpReward, kEnterFriendMessages, kReplyMessage };
    enum ActivityEvent { kEnterOpenBoxScene };

    template <class E>
    bool clicked(E event) {
        return isDone(keyOf(event));
    }
    /// Marks the event as done and saves the file immediately.
    template <class E>
    void click(E event) {
        markAsDone(keyOf(event));
    }

private:
    static const char* keyOf(Event event);
    static const char* keyOf(HeroEvent event);
    static const char* keyOf(EquipmentEvent event);
    static const char* keyOf(SkillEvent event);
    static const char* keyOf(GalleryEvent event);
    static const char* keyOf(FriendEvent event);
    static const char* keyOf(MessageEvent event);
    static const char* keyOf(ActivityEvent event);
    ConfigFile& configFile();
    bool isDone(const char* key);
    void markAsDone(const char* key);
    std::string configPath_;  // set on first use
};

}  // namespace qorv::utility
