#include "sandbox/Tables.h"

#include <cstdio>
#include <fstream>

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "protobuf/Messages.h"

namespace sandbox {
namespace {

/// Maps the message type of each table to the table's file. Paths are relative to the language's folder.
const std::map<std::string, const char*> kFiles = {
    {"config.ConfigMisc", "configuration/game_config"},
    {"config.PlayerLevelPackages", "information/item/player_level_packages"},
    {"user_data.DefaultHeroConfig", "configuration/initial_heroes"},
    {"campaign_data.Campaign.All", "information/campaign/all_campaigns"},
    {"user_data.EquipmentRefine.All", "information/equipment/all_equipment_refines"},
    {"user_data.Equipment.All", "information/equipment/all_equipments"},
    {"user_data.EquipmentUpgradeConsumption.All", "information/equipment/equipment_upgrade_consumption"},
    {"user_data.HeroAffection.All", "information/hero/all_affections"},
    {"user_data.HeroUpgrade.All", "information/hero/all_hero_growth_experience"},
    {"user_data.Hero.All", "information/hero/all_heroes"},
    {"campaign_data.Monster.All", "information/hero/all_monsters"},
    {"user_data.HeroSurmount.All", "information/hero/hero_surmount_potential_growth"},
    {"user_data.DailyTaskBonus.All", "information/item/daily_task_bonus_list"},
    {"user_data.DailyTaskItem.All", "information/item/daily_task_list"},
    {"event_data.Features", "information/item/all_features"},
    {"user_data.Item.All", "information/item/all_items"},
    {"shop_data.ChargeOptionsOutputData.FirstChargeInfomation", "information/item/first_time_charge"},
    {"message_data.Message.All", "information/item/message_templates"},
    {"shop_data.RedeemItem.All", "information/item/redeem_items"},
    {"shop_data.ShopItem.All", "information/item/shop_items"},
    {"user_data.VIP.All", "information/item/vip"},
    {"user_data.Skill.All", "information/skill/all_skills"},
    {"user_data.SoulStar.All", "information/soulstar/soul_star"},
    {"user_data.SoulStarConsumption.All", "information/soulstar/soul_star_consumption"},
};

}  // namespace

const google::protobuf::Message& Tables::loadOnce(const google::protobuf::Message& emptyTable) const {
    constexpr std::string_view kPackage = "qorv.pb.entity.game.";
    const std::string typeName = emptyTable.GetTypeName().substr(kPackage.size());
    auto& table = tables_[typeName];
    if (table) return *table;
    table.reset(emptyTable.New());
    const std::string path = PACKAGE_FOLDER "/DLC/" + language_ + '/' + kFiles.at(typeName) + ".bin";
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    if (!file || !qorv::pb::parse(bytes, *table))
        std::fprintf(stderr, "The sandbox lacks a table: %s. The target \"content\" makes it.\n", path.c_str());
    return *table;
}

unsigned configValue(const Tables& tables, const char* key) {
    for (const auto& config : tables.get<qorv::pb::entity::game::config::ConfigMisc>().configs())
        if (config.key() == key) return unsigned(std::atoi(config.value().c_str()));
    return 0;
}

}  // namespace sandbox
