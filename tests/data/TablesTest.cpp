// Tests for the game's data tables. The shipped tables must be consistent, and the client must handle missing and
// damaged tables.
#include "Tables.h"

#include "Entity/Game/CampaignData/Chapter.pb.h"
#include "Entity/Game/CampaignData/Dialog.pb.h"
#include "Entity/Game/CampaignData/Level.pb.h"
#include "Entity/Game/CampaignData/Monster.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/MessageData/Message.pb.h"
#include "Entity/Game/ShopData/RedeemItem.pb.h"
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/EquipmentRefine.pb.h"
#include "Entity/Game/UserData/EquipmentUpgradeConsumption.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/HeroAffection.pb.h"
#include "Entity/Game/UserData/HeroSurmount.pb.h"
#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "Entity/Game/UserData/SoulStar.pb.h"
#include "Entity/Game/UserData/SoulStarConsumption.pb.h"
#include "Entity/Game/UserData/VIP.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/FeatureManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/MessageTemplates.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/ShopTables.h"
#include "asset_mgr/SkillInfoManager.h"
#include "asset_mgr/VipInfoManager.h"

using namespace qorv;
using namespace qorv::asset_mgr;
using namespace qorv::pb::entity::common;
namespace campaign_data = qorv::pb::entity::game::campaign_data;
namespace config = qorv::pb::entity::game::config;
namespace shop_data = qorv::pb::entity::game::shop_data;
namespace schema = qorv::pb::entity::game::user_data;
using testing::ElementsAre;

namespace {

/// Returns whether the tables contain this item. Rewards, recipes and mail refer to items by type and class ID.
bool isInTables(int lootedType, std::uint32_t classId) {
    // Souls are looked up as heroes, and fragments as the finished equipment or skill, so these
    // types share a lookup. A type without a case counts as missing, which makes a reference of an
    // unexpected type fail the caller's check.
    switch (lootedType) {
        case HERO:
        case SOUL:
            return HeroInfoManager::instance()->informationForClassId(classId) != nullptr;
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return EquipmentInfoManager::instance()->informationForClassId(classId) != nullptr;
        case ITEM:
            return ItemInfoManager::instance()->informationForClassId(classId) != nullptr;
        case SKILL:
        case SKILL_FRAGMENT:
            return SkillInfoManager::instance()->informationForClassId(classId) != nullptr;
        default:
            return false;
    }
}

// Builds the path from the kind and the ID: "hero" and 12 give `zh/avatar/hero/12/s.pvr.ccz`. The
// result depends on the package root that the `Tables` constructor sets.
bool hasPicture(const char* kind, std::uint32_t avatarId) {
    return engine::Files::instance().exists(std::string("zh/avatar/") + kind + '/' + std::to_string(avatarId) +
                                            "/s.pvr.ccz");
}

/// Loads one of the tables in the game's package.
template <class Table>
Table loadShippedTable(const std::string& name) {
    Table table;
    // This can't be an `ASSERT_TRUE`, because GoogleTest's fatal assertions need a function that
    // returns void. After a failed load, the caller still gets the table object, and the test is
    // already marked as failed.
    EXPECT_TRUE(utility::IoKit::loadProtobuf(utility::IoKit::makeLocalizedFileName("%s/information/" + name), table));
    return table;
}

// Reads the rows straight from the file, but resolves their references through the managers, as
// the client does. A fatal assertion in here ends only this function. The calling test then goes
// on with the next group of tables.
void expectValidHeroes() {
    const auto heroTable = loadShippedTable<schema::Hero_All>("hero/all_heroes.bin");
    for (const auto& hero : heroTable.heroes()) {
        SCOPED_TRACE(hero.name());
        EXPECT_TRUE(hasPicture("hero", hero.avatar_class_id()));
        EXPECT_TRUE(isInTables(SKILL, hero.talent_skill_class_id()));
        // Two steps can fail here: the affection ID may be unknown, or its entry may hold nothing
        // for this particular hero. The single check covers both, because the result of the first
        // lookup is passed on unchecked.
        for (const std::uint32_t affectionId : hero.affection_id()) {
            const auto information = HeroAffections::instance()->informationForClassId(affectionId);
            EXPECT_TRUE(HeroAffections::instance()->affectionForHeroClassId(information, hero.hero_class_id()));
        }
        const auto* const growth =
            HeroUpgradeInfoManager::instance()->informationForQualityDetail(hero.quality_detail());
        // Has to be fatal, because the next line dereferences `growth`.
        ASSERT_TRUE(growth);
        // The growth table needs at least one entry per hero level. If the configured maximum is
        // 80, a table with 79 entries fails. The cast matches the signed size that protobuf
        // returns.
        EXPECT_GE(growth->upgrade_size(), int(MiscConfig::instance()->maxHeroLevel()));
        EXPECT_TRUE(SurmountInfoManager::instance()->informationForQuality(hero.quality()));
        EXPECT_GT(SoulStarConsumptionInfoManager::instance()->pointForHero(hero.quality()), 0u);
        EXPECT_GT(hero.fragment_count(), 0u);
    }
}

void expectValidEquipment() {
    const auto equipmentTable = loadShippedTable<schema::Equipment_All>("equipment/all_equipments.bin");
    for (const auto& equipment : equipmentTable.equipments()) {
        SCOPED_TRACE(equipment.name());
        EXPECT_TRUE(hasPicture("equipment", equipment.avatar_class_id()));
        // Looks up the cost for the level just below the maximum, such as 99 if the maximum is
        // 100. The subtraction needs a maximum above zero, which the calling test asserts before
        // it gets here.
        EXPECT_TRUE(EnhanceConsumptionInfoManager::instance()->consumptionPtrForQuality(
            equipment.quality(), MiscConfig::instance()->maxEquipmentLevel() - 1));
        // The quality is part of the loop condition, so equipment of quality B or lower runs no
        // iteration and needs no refinement data. Higher qualities need an entry for stars 1, 2
        // and 3.
        for (std::uint32_t star = 1; star <= 3 && equipment.quality() > B; ++star)
            EXPECT_TRUE(
                RefineInfoManager::instance()->informationForQuality(equipment.quality(), equipment.specific(), star));
        // Zero means that the equipment belongs to no suit, so there are no other parts to look
        // for.
        if (equipment.suit_class_id() == 0) continue;
        const auto otherSuitParts = EquipmentInfoManager::suitPartsForInformation(equipment);
        // The pair holds the two remaining parts of a three-part suit. A part that is named by the
        // suit but has no equipment row comes back as null.
        EXPECT_TRUE(otherSuitParts.first && otherSuitParts.second);
    }
    for (const auto& suit : equipmentTable.suits())
        EXPECT_TRUE(isInTables(SKILL, suit.skill_class_no())) << suit.name();
}

void expectValidSkillsAndItems() {
    const auto skillTable = loadShippedTable<schema::Skill_All>("skill/all_skills.bin");
    for (const auto& skill : skillTable.skills()) {
        SCOPED_TRACE(skill.name());
        EXPECT_TRUE(hasPicture("skill", skill.avatar_class_id()));
        // An empty template is accepted. Any other text needs at least one `$`, but the check
        // doesn't compare the number of placeholders with the number of values.
        EXPECT_TRUE(skill.effect_desc_template().empty() || skill.effect_desc_template().find('$') != std::string::npos)
            << "the effect description has no placeholder for the skill's values";
    }
    const auto itemTable = loadShippedTable<schema::Item_All>("item/all_items.bin");
    for (const auto& item : itemTable.items()) {
        SCOPED_TRACE(item.name());
        EXPECT_TRUE(hasPicture("item", item.avatar_class_id()));
        for (const auto& reward : item.rewards()) EXPECT_TRUE(isInTables(reward.looted_type(), reward.item_class_id()));
    }
}

void expectValidShopItems() {
    const auto shopTable = loadShippedTable<shop_data::ShopItem_All>("item/shop_items.bin");
    for (const auto& item : shopTable.items()) {
        SCOPED_TRACE(item.item_name());
        const auto soldItem = ItemInfoManager::instance()->informationForClassId(item.item_class_id());
        // Fatal, because the description of the sold item is read below. A shop entry without an
        // item row therefore also ends the checks for the shop entries and redeem items that
        // follow.
        ASSERT_TRUE(soldItem);
        EXPECT_TRUE(hasPicture("item", item.avatar_class_id()));
        // The shop's description of this pack differs: it adds that each player can buy only one.
        constexpr unsigned kStarterPack = 17045;
        EXPECT_TRUE(item.item_description() == soldItem->description() || item.item_class_id() == kStarterPack);
    }
    const auto redeemItems = loadShippedTable<shop_data::RedeemItem_All>("item/redeem_items.bin");
    // The type is an optional field. An entry that leaves it out is treated as a plain item, so
    // its class ID must be in the item table.
    for (const auto& entry : redeemItems.items())
        EXPECT_TRUE(isInTables(entry.has_item_type() ? entry.item_type() : ITEM, entry.item_class_id()))
            << entry.title();
}

TEST_F(Tables, ShippedTablesHaveValidReferences) {
    const MiscConfig& configuration = *MiscConfig::instance();
    // These checks come first because the helpers below build on the limits. With a maximum hero
    // level of 0, for example, the comparison with the size of the growth table would pass even
    // for an empty table.
    for (const std::uint32_t value : {configuration.maxHeroLevel(), configuration.maxPlayerLevel(),
                                      configuration.maxHeroSurmountLevel(), configuration.maxEquipmentLevel(),
                                      configuration.valueForEnergyRecovery(), configuration.valueForMoraleRecovery()})
        ASSERT_GT(value, 0u);
    expectValidHeroes();
    expectValidEquipment();
    expectValidSkillsAndItems();
    expectValidShopItems();
    // A monster has two skill slots, and 0 marks an unused one. Other values must refer to a row
    // of the skill table.
    for (const auto& monster : MonsterInfoManager::instance()->message().monsters())
        for (const std::uint32_t skill : {monster.first_skill_class_id(), monster.second_skill_class_id()})
            EXPECT_TRUE(skill == 0 || isInTables(SKILL, skill)) << monster.name();
}

TEST_F(Tables, ShippedCampaignIsComplete) {
    const auto campaign = CampaignInfoManager::instance()->informationForClassId(20001);
    ASSERT_TRUE(campaign);
    EXPECT_EQ(campaign->chapters().size(), 3u);
    // `std::all_of` returns true for an empty range, so a level without dialogues passes.
    const auto areDialoguesInTable = [](const auto& ids) {
        return std::all_of(ids.begin(), ids.end(), [](std::uint32_t id) {
            return CampaignDialogues::instance()->informationForClassId(id) != nullptr;
        });
    };
    for (const auto& chapter : campaign->chapters()) {
        // The loop below checks nothing for a chapter without levels, so an empty list has to be
        // caught here.
        EXPECT_GT(chapter->level_class_id_list_size(), 0);
        for (const std::uint32_t id : chapter->level_class_id_list()) {
            SCOPED_TRACE(id);
            // Chapters store only level IDs, and the campaign holds the level rows. The assertion
            // that follows is fatal because the remaining checks dereference the row, so the first
            // unresolved ID ends the test.
            const auto level = campaign->levelInformaitonForClassId(id);
            ASSERT_TRUE(level);
            for (const auto& reward : level->reward_stuff())
                EXPECT_TRUE(isInTables(reward.looted_type(), reward.item_class_id()));
            // As with monster skills, 0 stands for an empty position and is skipped.
            for (const std::uint32_t monster : level->monster_class_id())
                EXPECT_TRUE(monster == 0 || MonsterInfoManager::instance()->informationForClassId(monster));
            EXPECT_TRUE(areDialoguesInTable(level->dialogue_class_ids_before_fight()));
            EXPECT_TRUE(areDialoguesInTable(level->dialogue_class_ids_after_fight()));
        }
    }
}

TEST_F(Tables, ShippedTablesContainEntriesUsedByCode) {
    for (const std::uint32_t item : {17001, 17002, 17003, 17004, 17005, 17006, 17007, 17008, 17009, 17010, 17011,
                                     17012, 17013, 17014, 17015, 17016, 17017, 17042, 17071, 17074, 17128, 17129})
        EXPECT_TRUE(isInTables(ITEM, item)) << item;
    // The number of cost entries has to match the number of upgrades that is checked for each
    // status type below. Change both expectations together if the tables grow.
    EXPECT_EQ(SoulStarConsumptionInfoManager::instance()->message().consumptions().consumptions_size(), 151);
    // Walks through the enum by number, both ends included. This relies on the status types from
    // `HEALTH` to `INTELLIGENCE` having consecutive values.
    for (int type = HEALTH; type <= INTELLIGENCE; ++type) {
        const auto* const star = SoulStarInfoManager::instance()->informationForStatusType(StatusType(type));
        ASSERT_TRUE(star) << type;
        EXPECT_EQ(star->upgrade_size(), 151);
        EXPECT_GT(MiscConfig::instance()->enabledLevelForSoulStar(StatusType(type)), 0u);
    }
    // A price of 0 is also what the shop returns for an item that is sold for coins, as
    // `PricesIncreaseWithDailyUsage` shows. A positive value therefore proves that the item is
    // listed and costs diamonds.
    EXPECT_GT(ShopItemInfoManager::instance()->diamondForClassId(17007), 0u);
    EXPECT_GT(ShopItemInfoManager::instance()->diamondForClassId(17008), 0u);
    EXPECT_FALSE(ShopItemInfoManager::instance()->propClassIds.empty());
    EXPECT_FALSE(ShopItemInfoManager::instance()->packClassIds.empty());
    // Level 0 needs its own row, so that a lookup for a player without a VIP level finds one.
    EXPECT_TRUE(VipInfoManager::instance()->informationForLevel(0));
    EXPECT_GT(FeatureManager::instance()->message().features_size(), 0);
    EXPECT_NE(MessageTemplates::instance()->stringForClassId(1), "");
    EXPECT_NE(FeatureManager::instance()->warningForFeature(1), "");
}

TEST_F(Tables, DamagedTableIsEmptyUntilReplaced) {
    const std::string name = "information/item/vip.bin";
    // The file starts with a complete entry, so a parser that kept what it had read before the
    // error would still find level 3. The added bytes make parsing fail: `d` is 0x64, an end-group
    // tag with no open group.
    putFile(name, fromText<schema::VIP_All>("vip_list { vip_level: 3 }").SerializeAsString() + "damage");
    EXPECT_FALSE(VipInfoManager::instance()->informationForLevel(3)) << "a damaged table must not be loaded partially";
    // Replaces the file without releasing the manager. The lookup that follows must succeed, so a
    // failed load of this table must not be remembered as final.
    putTable<schema::VIP_All>(name, "vip_list { vip_level: 3 }");
    EXPECT_TRUE(VipInfoManager::instance()->informationForLevel(3));

    putFile("information/skill/all_skills.bin", "damage");
    // This first lookup triggers the loading of the damaged file. Its log lines are cleared
    // afterwards, so that the count below covers the second lookup alone.
    EXPECT_FALSE(SkillInfoManager::instance()->informationForClassId(1));
    engine::clearSystemLog();
    EXPECT_FALSE(SkillInfoManager::instance()->informationForClassId(1));
    EXPECT_TRUE(isLogged("can't find information for id:1"));
    // The one permitted line is the message about the unknown ID. Unlike the VIP table above, this
    // table stays empty after a failed load.
    EXPECT_EQ(engine::systemLogLines().size(), 1u) << "a damaged sorted table must not be loaded again";
}

TEST_F(Tables, EntriesStayValidAfterTableRelease) {
    // The rows are deliberately out of order, with 9 before 3, so the lookup must not depend on
    // the order in the file.
    putTable<schema::Hero_All>("information/hero/all_heroes.bin",
                               "heroes { hero_class_id: 9 name: 'nine' } heroes { hero_class_id: 3 name: 'three' }");
    const auto oldRow = HeroInfoManager::instance()->informationForClassId(3);
    const auto* const redeemTable = RedeemItems::instance();
    releaseAllInfo();
    // The second call finds the tables already released and must have no further effect.
    releaseAllInfo();
    putTable<schema::Hero_All>("information/hero/all_heroes.bin", "heroes { hero_class_id: 3 name: 'new' }");
    // Code may keep a row across a release. The old row must still be readable with its old
    // content, while a new lookup reads the replaced file.
    EXPECT_EQ(oldRow->name(), "three");
    EXPECT_EQ(HeroInfoManager::instance()->informationForClassId(3)->name(), "new");
    // ID 9 existed only in the replaced table, so finding it would reveal stale data. The other
    // two values probe the ends of the ID range, where a search in a sorted table could run past
    // its first or last row.
    for (const std::uint32_t id : {0u, 9u, UINT32_MAX})
        EXPECT_FALSE(HeroInfoManager::instance()->informationForClassId(id)) << id;
    // The redeem table must keep its address across a release, so a pointer to it that was taken
    // earlier still refers to the current instance.
    EXPECT_EQ(RedeemItems::instance(), redeemTable);
}

TEST_F(Tables, FindsLevelsThatDropItem) {
    // The data covers several edge cases: chapter 20 stands before chapter 10, level 99 has no
    // row, level 8 drops item 5 twice, and two campaigns share the ID 1.
    putTable<campaign_data::Campaign_All>("information/campaign/all_campaigns.bin", R"(
        campaigns { campaign_class_id: 1 campaign_name: 'first'
            all_chapter_informations { chapter_class_id: 20 level_class_id_list: [8, 99, 7] }
            all_chapter_informations { chapter_class_id: 10 level_class_id_list: 9 }
            all_level_informations { level_class_id: 9 reward_stuff { item_class_id: 5 } }
            all_level_informations { level_class_id: 8 reward_stuff { item_class_id: 5 } reward_stuff { item_class_id: 5 } }
            all_level_informations { level_class_id: 7 reward_stuff { item_class_id: 6 } } }
        campaigns { campaign_class_id: 1 campaign_name: 'second' })");
    const auto campaign = CampaignInfoManager::instance()->informationForClassId(1);
    ASSERT_TRUE(campaign);
    // When two campaigns have the same ID, the first one in the file wins.
    EXPECT_EQ(campaign->name(), "first");
    // The index is the position in the file, not the rank by ID: chapter 20 is listed first and
    // gets 0. An unknown chapter gives -1.
    EXPECT_EQ(campaign->indexForChapterClassId(20), 0);
    EXPECT_EQ(campaign->indexForChapterClassId(30), -1);
    std::vector<std::uint32_t> levelClassIds;
    for (const auto& [chapter, level] : campaign->levelListForLoot(5)) levelClassIds.push_back(level->level_class_id());
    // Chapter 20 is searched first: level 8 matches and is listed once despite its two rewards, 99
    // is logged and skipped, and 7 drops another item. Chapter 10 then adds level 9.
    EXPECT_THAT(levelClassIds, ElementsAre(8, 9));
    EXPECT_TRUE(isLogged("can't find information for id:99"));

    // A campaign that is put in replaces the loaded one with the same ID. The pointer fetched
    // earlier keeps the old campaign, so its holder sees no change.
    CampaignInfoManager::instance()->putCampaign(
        fromText<campaign_data::Campaign_Information>("campaign_class_id: 1 campaign_name: 'sent'"));
    EXPECT_EQ(CampaignInfoManager::instance()->informationForClassId(1)->name(), "sent");
    EXPECT_EQ(campaign->name(), "first");
}

TEST_F(Tables, FindsBaseAttributeAndSuitOfEquipment) {
    // The suit names armor 2, which has no equipment row. Armor 4 exists but belongs to no suit.
    putTable<schema::Equipment_All>("information/equipment/all_equipments.bin", R"(
        equipments { equipment_class_id: 1 category: WEAPON suit_class_id: 1 modifier_specification { attack: Valid health: MayValid } }
        equipments { equipment_class_id: 3 category: ACCESSORY suit_class_id: 1 modifier_specification { } }
        equipments { equipment_class_id: 4 category: ARMOR suit_class_id: 0 }
        suits { suit_class_id: 1 weapon_class_id: 1 armor_class_id: 2 accessory_class_id: 3 })");
    const auto& table = *EquipmentInfoManager::instance();
    const auto weapon = table.informationForClassId(1), accessory = table.informationForClassId(3);
    // The weapon marks attack as `Valid` and health as `MayValid`, and only the `Valid` one counts
    // as the base attribute. The accessory marks nothing in its text and gives `INTELLIGENCE`.
    EXPECT_EQ(EquipmentInfoManager::baseModifierForInformation(*weapon), ATTACK);
    EXPECT_EQ(EquipmentInfoManager::baseModifierForInformation(*accessory), INTELLIGENCE);
    engine::clearSystemLog();
    // For the accessory, the other parts are the weapon and the armor, in this order. The missing
    // armor gives null and one log line.
    const auto suitParts = EquipmentInfoManager::suitPartsForInformation(*accessory);
    EXPECT_EQ(suitParts.first, weapon);
    EXPECT_FALSE(suitParts.second);
    EXPECT_EQ(engine::systemLogLines().size(), 1u);
    EXPECT_FALSE(EquipmentInfoManager::suitPartsForInformation(*table.informationForClassId(4)).first);
    // The count is unchanged: equipment without a suit gives no parts, but this is a normal case
    // and must not be logged.
    EXPECT_EQ(engine::systemLogLines().size(), 1u);
}

// --- Configuration

TEST_F(Tables, ConfigurationKeysAreCaseInsensitive) {
    // The first two keys differ only in case and therefore collide. The first entry wins, so the
    // maximum hero level is 80 and not 90.
    putTable<config::ConfigMisc>("configuration/game_config.bin", R"(
        configs { key: 'hero.maxLEVEL' value: '80' } configs { key: 'Hero.MaxLevel' value: '90' }
        configs { key: 'Player.MaxLevel' value: '70x' } configs { key: 'A' value: 'True' } configs { key: 'B' value: 'true' }
        configs { key: 'Skill.Upgrade_Material_Type_Limit' value: 'true' })");
    MiscConfig& configuration = *MiscConfig::instance();
    EXPECT_EQ(configuration.maxHeroLevel(), 80u);
    // The second round shows that a failed conversion is not remembered: the value is 0 again, and
    // the message is logged again. `70x` is rejected as a whole instead of being read as 70.
    for (int i = 0; i < 2; ++i) {
        engine::clearSystemLog();
        EXPECT_EQ(configuration.maxPlayerLevel(), 0u);
        EXPECT_TRUE(isLogged("Cant cast value from string 70x"));
    }
    // Only keys ignore case in this lookup. `a` finds the key `A`, but its value `True` isn't
    // accepted as true, while the lowercase `true` of `B` is.
    EXPECT_FALSE(configuration.globalConfigBooleanValueForKey("a"));
    EXPECT_TRUE(configuration.globalConfigBooleanValueForKey("b"));
    EXPECT_FALSE(configuration.isLimitSkillUpgradeMaterialType())
        << "only the server's configuration counts for this setting";
    // The server's key also differs in case and must still match. Here the value `TRUE` counts as
    // true, unlike `True` in the lookup above.
    configuration.setServerConfig(
        fromText<config::ConfigMisc>("configs { key: 'SKILL.Upgrade_Material_Type_Limit' value: 'TRUE' }").configs());
    EXPECT_TRUE(configuration.isLimitSkillUpgradeMaterialType());
}

TEST_F(Tables, PricesIncreaseWithDailyUsage) {
    const std::string name = "configuration/game_config.bin";
    putTable<config::ConfigMisc>(name, R"(
        energy_reset_fee_config { from: 0 to: 4 fee: 1 } energy_reset_fee_config { from: 5 to: 9 fee: 2 }
        level_reset_fee_config { from: 1 to: 3 fee_rate: 1.5 } level_draw_costs: [7, 8]
        gold_exchange_rate_config { from: 1 to: 1 diamond: 5 gold: 50 } gold_exchange_rate_config { from: 2 to: 3 diamond: 6 gold: 60 }
        golden_apple_config { d_level_ghost_offer_intimacy: 1 s_level_ghost_offer_intimacy: 5 }
        configs { key: 'Hero.MaxLevel' value: '50' } player_hero_level_factor: 3)");
    // Item 17007 is on sale, so its price is 10 instead of 20. Item 17008 is hidden, which removes
    // it from the pack list, but its price can still be looked up.
    putTable<shop_data::ShopItem_All>("information/item/shop_items.bin", R"(
        items { item_class_id: 17007 currency_type: DIAMOND price: 20 is_on_sale: true on_sale_price: 10 shop_item_type: Prop }
        items { item_class_id: 17008 currency_type: COIN price: 30 shop_item_type: Pack is_hidden: true })");
    const auto& shop = *ShopItemInfoManager::instance();
    EXPECT_EQ(shop.diamondForClassId(17008), 0u);
    EXPECT_EQ(shop.coinForClassId(17008), 30u);
    EXPECT_THAT(shop.propClassIds, ElementsAre(17007));
    EXPECT_TRUE(shop.packClassIds.empty());

    auto& player = qorv::user_data::PlayerData::instance();
    const struct {
        const char* status;
        std::uint32_t expectedEnergyPrice, expectedCoins, expectedMaxHeroLevel;
    } cases[] = {{"level: 1", 10, 50, 3},
                 {"level: 20 holy_water_consumed_times: 5 gold_exchange_times: 1", 20, 60, 50},
                 {"holy_water_consumed_times: 12 gold_exchange_times: 8", 20, 60, 50}};
    for (const auto& [status, expectedEnergyPrice, expectedCoins, expectedMaxHeroLevel] : cases) {
        // The player is a singleton that the configuration reads from, so the status has to be
        // applied before the prices are requested.
        player.updateWithStatus(fromText<schema::Player_Status>(status));
        EXPECT_EQ(MiscConfig::instance()->diamondForEnergyRecovery(), expectedEnergyPrice) << status;
        EXPECT_EQ(MiscConfig::instance()->goldExchangeRate().second, expectedCoins) << status;
        EXPECT_EQ(MiscConfig::instance()->availableMaxHeroLevel(), expectedMaxHeroLevel) << status;
    }
    const MiscConfig& configuration = *MiscConfig::instance();
    EXPECT_EQ(configuration.diamondForMoraleRecovery(), 0u) << "the item that restores morale is sold for coins";
    EXPECT_EQ(configuration.diamondForResetChallengeTimes(2, 20), 20u);
    // The argument is an index into the list of costs. Index 0 gives 7, and index 2 lies past the
    // two entries and gives 0.
    EXPECT_EQ(configuration.diamondForDrawTimes(0), 7u);
    EXPECT_EQ(configuration.diamondForDrawTimes(2), 0u);
    // Quality 5 selects the S-level value of the golden apple entry. Quality 6 has no value, so
    // the result is 0.
    EXPECT_EQ(configuration.friendshipForSoulQuality(5), 5u);
    EXPECT_EQ(configuration.friendshipForSoulQuality(6), 0u);
    // The configuration above contains no hints and no advertisements, so both random picks must
    // return their fallback instead of choosing from an empty list.
    EXPECT_EQ(configuration.randomHint(), "No hint!");
    EXPECT_EQ(configuration.randomAdAvatarId(), 0u);
}

}  // namespace
