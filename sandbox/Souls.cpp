// Souls and experience books. Players use souls to summon heroes, and to ascend them (`surmount`), which improves their
// attributes. Books give heroes experience.
#include "Contract/Game/UserData/HeroExpItemUseInput.pb.h"
#include "Contract/Game/UserData/HeroExpItemUseOutput.pb.h"
#include "Contract/Game/UserData/HeroSummonInput.pb.h"
#include "Contract/Game/UserData/HeroSummonOutput.pb.h"
#include "Contract/Game/UserData/HeroSurmountInput.pb.h"
#include "Contract/Game/UserData/HeroSurmountOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/HeroSurmount.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::config::ConfigMisc;

namespace {

const Hero::Information* findHeroRow(const Tables& tables, unsigned heroClassId) {
    return find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
}

bool removeSouls(Player& player, unsigned heroClassId, unsigned count) {
    auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
    return removeFromStack(stacks, &HeroSoul::hero_class_id, heroClassId, count);
}

void summonHero(CallContext& context, const HeroSummonInput& input, HeroSummonOutput& output) {
    Player& player = *context.player;
    const unsigned heroClassId = input.data().hero_class_id();
    const auto* const row = findHeroRow(context.world.tables, heroClassId);
    const bool isOwned = find(player.storage().storage_hero().heroes(), &Hero::hero_class_id, heroClassId) != nullptr;
    if (!row || isOwned)
        return context.fail(output, kInvalidRequest, "不能召唤这位英雄 || This hero can't be summoned");
    const bool hadSouls = removeSouls(player, heroClassId, row->fragment_count());
    if (!hadSouls) return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");
    const Hero& summonedHero = giveHero(player, context.world.tables, heroClassId);
    output.set_hero_id(summonedHero.hero_id());
}

/// Adds `increase` to a value, and writes the old and the new value into the response. Returns the new value.
template <class Change>
unsigned increaseValue(unsigned oldValue, unsigned increase, Change& change) {
    const unsigned newValue = oldValue + increase;
    change.set_from(oldValue);
    change.set_to(newValue);
    return newValue;
}

void surmountHero(CallContext& context, const HeroSurmountInput& input, HeroSurmountOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    Hero* const hero = findHero(player, input.data().hero_id());
    const auto* const row = hero ? findHeroRow(tables, hero->hero_class_id()) : nullptr;
    const auto* const surmountRow =
        row ? find(tables.get<HeroSurmount::All>().hero_surmount(), &HeroSurmount::Information::quality, row->quality())
            : nullptr;
    if (!surmountRow || hero->surmount_level() >= unsigned(surmountRow->upgrade_size()))
        return context.fail(output, kInvalidRequest, "这位英雄不能再超越了 || This hero can't ascend any further");
    const bool hadSouls = removeSouls(player, hero->hero_class_id(), surmountRow->soul_count());
    if (!hadSouls) return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");

    auto& changes = *output.mutable_data();
    Hero::Status& status = *hero->mutable_status();
    const unsigned oldLevel = hero->surmount_level();
    const unsigned gainedPotential = surmountRow->upgrade(int(oldLevel)).potential();
    hero->set_surmount_level(increaseValue(oldLevel, 1, *changes.mutable_surmount_level()));
    status.set_potential(increaseValue(status.potential(), gainedPotential, *changes.mutable_potential()));
    // Each ascension adds 5% of the initial attributes.
    const Hero::Status& initialStatus = row->initial_status();
    const unsigned gainedHealth = initialStatus.health() / 20;
    status.set_max_health(status.max_health() + gainedHealth);
    status.set_health(increaseValue(status.health(), gainedHealth, *changes.mutable_health()));
    status.set_attack(increaseValue(status.attack(), initialStatus.attack() / 20, *changes.mutable_attack()));
    status.set_defense(increaseValue(status.defense(), initialStatus.defense() / 20, *changes.mutable_defense()));
    status.set_speed(increaseValue(status.speed(), initialStatus.speed() / 20, *changes.mutable_speed()));
    status.set_intelligence(
        increaseValue(status.intelligence(), initialStatus.intelligence() / 20, *changes.mutable_intelligence()));
}

/// Whether this hero can gain experience from the book. Some books are only for heroes of specific qualities or
/// vocations (such as mage).
bool canReadBook(const Tables& tables, unsigned heroClassId, unsigned bookClassId) {
    const auto* const heroRow = findHeroRow(tables, heroClassId);
    const auto* const bookRow = find(tables.get<Item::All>().items(), &Item::Information::item_class_id, bookClassId);
    if (!heroRow || !bookRow) return false;
    const auto isAllowed = [](const auto& allowedValues, int value) {
        const bool allowsAll = allowedValues.empty();
        return allowsAll || std::find(allowedValues.begin(), allowedValues.end(), value) != allowedValues.end();
    };
    return isAllowed(bookRow->consume_quality(), heroRow->quality()) &&
           isAllowed(bookRow->consume_vocation(), heroRow->vocation());
}

void readBooks(CallContext& context, const HeroExpItemUseInput& input, HeroExpItemUseOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    for (const auto& record : input.data().records()) {
        const unsigned bookClassId = record.item_class_no();
        Hero* const hero = findHero(player, record.hero_id());
        const auto* const bookConfig = find(tables.get<ConfigMisc>().hero_exp_item_config(),
                                            &qorv::pb::entity::game::config::HeroExpItemConfig::class_id, bookClassId);
        // Remove the books before checking whether the hero can read them: if the request fails, the removal is undone.
        const bool hadBooks = hero && bookConfig && removeItems(player, bookClassId, record.count());
        if (!hadBooks) return context.fail(output, kInvalidRequest, "经验书不足 || Not enough XP books");
        if (!canReadBook(tables, hero->hero_class_id(), bookClassId))
            return context.fail(output, kInvalidRequest, "这位英雄读不懂这本书 || This hero can't read this book");
        for (unsigned i = 0; i < record.count(); ++i) {
            if (hero->level() >= maxHeroLevel(player, tables))
                return context.fail(output, kInvalidRequest,
                                    "这位英雄不能再获得经验 || This hero can't gain more XP now");
            giveHeroExperience(player, *hero, tables, bookConfig->experience());
        }
    }
}

}  // namespace

void registerSoulsHandlers(World& world) {
    world.registerPlayerHandler<HeroSummonInput, HeroSummonOutput>("UserData/HeroSummon", summonHero);
    world.registerPlayerHandler<HeroSurmountInput, HeroSurmountOutput>("UserData/HeroSurmount", surmountHero);
    world.registerPlayerHandler<HeroExpItemUseInput, HeroExpItemUseOutput>("UserData/HeroExpItemUse", readBooks);
}

}  // namespace sandbox
