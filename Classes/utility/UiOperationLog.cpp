#include "utility/UiOperationLog.h"

#include <algorithm>

#include "global_data/AccountManager.h"
#include "utility/ConfigFile.h"
#include "utility/IoKit.h"

namespace qorv::utility {
namespace {

// These keys are stored in files. They must not change, not even to correct spelling mistakes.
constexpr const char* kEventKeys[] = {"Event/campaign",           "Event/level",
                                      "Event/draw_card",          "Event/deploy_idle_hero",
                                      "Event/equip_hero",         "Event/enter_level_gift_scene",
                                      "Event/enhance_equipment",  "Event/enter_skill_list_scene",
                                      "Event/enter_arena",        "Event/train_hero",
                                      "Event/synthetize_skill",   "Event/enter_soulstar_scene",
                                      "Event/enter_blood_battle", "Event/enter_styx_ferry",
                                      "Event/enter_golden_apple"};
constexpr const char* kHeroEventKeys[] = {"HeroEvent/enter_hero_list_scene", "HeroEvent/enter_equipment_list_scene",
                                          "HeroEvent/inherit_hero",          "HeroEvent/goto_formation_from_hero_list",
                                          "HeroEvent/enter_soul_list_scene", "HeroEvent/summon_hero",
                                          "HeroEvent/surmount_hero"};
constexpr const char* kEquipmentEventKeys[] = {
    "EquipmentEvent/enter_equipment_list_scene", "EquipmentEvent/enter_weapon_catalog",
    "EquipmentEvent/enter_armor_catalog",        "EquipmentEvent/enter_accessory_catalog",
    "EquipmentEvent/refine_equipment",           "EquipmentEvent/goto_formation_from_equipment_list",
    "EquipmentEvent/enter_sell_equipment_scene", "EquipmentEvent/sell_equipment"};
constexpr const char* kSkillEventKeys[] = {"SkillEvent/enter_skill_list_scene",
                                           "SkillEvent/goto_formation_from_skill_list",
                                           "SkillEvent/add_synthetize_meterial", "SkillEvent/synthetize_skill"};
constexpr const char* kGalleryEventKeys[] = {
    "GalleryEvent/enter_gallery_scene",     "GalleryEvent/show_hero_detail_panel",
    "GalleryEvent/enter_equipment_catalog", "GalleryEvent/show_equipment_detail_panel",
    "GalleryEvent/enter_skill_catalog",     "GalleryEvent/show_skill_detail_panel"};
constexpr const char* kFriendEventKeys[] = {"FriendEvent/enter_friend_scene",
                                            "FriendEvent/send_message",
                                            "FriendEvent/view_formation",
                                            "FriendEvent/remove_friend",
                                            "FriendEvent/add_friend",
                                            "FriendEvent/request_friend",
                                            "FriendEvent/input_something_for_search",
                                            "FriendEvent/search_friend",
                                            "FriendEvent/enter_enemy_catalog",
                                            "FriendEvent/challenge_friend"};
constexpr const char* kMessageEventKeys[] = {"MessageEvent/enter_message_scene",          "MessageEvent/revenage",
                                             "MessageEvent/enter_reward_catalog",         "MessageEvent/pick_up_reward",
                                             "MessageEvent/enter_friend_message_catalog", "MessageEvent/reply_message"};

}  // namespace

const char* UiOperationLog::keyOf(Event event) { return kEventKeys[event]; }
const char* UiOperationLog::keyOf(HeroEvent event) { return kHeroEventKeys[event]; }
const char* UiOperationLog::keyOf(EquipmentEvent event) { return kEquipmentEventKeys[event]; }
const char* UiOperationLog::keyOf(SkillEvent event) { return kSkillEventKeys[event]; }
const char* UiOperationLog::keyOf(GalleryEvent event) { return kGalleryEventKeys[event]; }
const char* UiOperationLog::keyOf(FriendEvent event) { return kFriendEventKeys[event]; }
const char* UiOperationLog::keyOf(MessageEvent event) { return kMessageEventKeys[event]; }
const char* UiOperationLog::keyOf(ActivityEvent) { return "ActivityEvent/enter_open_box_scene"; }

ConfigFile& UiOperationLog::configFile() {
    if (configPath_.empty()) {
        const auto& account = global_data::AccountManager::instance();
        // The user ID comes from the server and becomes part of a file name, so path separators must be replaced.
        std::string userId = account.userId_;
        std::replace_if(
            userId.begin(), userId.end(), [](char c) { return c == '/' || c == '\\' || c == '\0'; }, '_');
        if (userId.starts_with('.')) userId[0] = '_';
        configPath_ = IoKit::makeFullPath(std::to_string(account.serverId_) + "-" + userId + ".ui_log", kWritablePath);
    }
    return *ConfigFile::create(configPath_);
}

bool UiOperationLog::isDone(const char* key) { return configFile().value(key, 0) == 1; }

void UiOperationLog::markAsDone(const char* key) {
    if (isDone(key)) return;
    configFile().setValue(key, 1);
    configFile().save();
}

}  // namespace qorv::utility
