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

const Hero::Information* heroRow(const Tables& tables, unsigned heroClassId) {
    return find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
}

bool removeSouls(Player& player, unsigned heroClassId, unsigned count) {
    auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
    return removeFromStack(stacks, &HeroSoul::hero_class_id, heroClassId, count);
}

void summonHero(CallContext& context, const HeroSummonInput& input, HeroSummonOutput& output) {
    Player& player = *context.player;
    const unsigned classId = input.data().hero_class_id();
    const auto* const row = heroRow(context.world.tables, classId);
    if (!row || find(player.storage().storage_hero().heroes(), &Hero::hero_class_id, classId))
        return context.fail(output, kInvalidRequest, "不能召唤这位英雄 || This hero can't be summoned");
    if (!removeSouls(player, classId, row->fragment_count()))
        return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");
    output.set_hero_id(giveHero(player, context.world.tables, classId).hero_id());
}

void surmountHero(CallContext& context, const HeroSurmountInput& input, HeroSurmountOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    Hero* const hero = findHero(player, input.data().hero_id());
    const auto* const row = hero ? heroRow(tables, hero->hero_class_id()) : nullptr;
    const auto* const cost =
        row ? find(tables.get<HeroSurmount::All>().hero_surmount(), &HeroSurmount::Information::quality, row->quality())
            : nullptr;
    if (!cost || hero->surmount_level() >= unsigned(cost->upgrade_size()))
        return context.fail(output, kInvalidRequest, "这位英雄不能再超越了 || This hero can't ascend any further");
    if (!removeSouls(player, hero->hero_class_id(), cost->soul_count()))
        return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");

    auto& changes = *output.mutable_data();
    Hero::Status& status = *hero->mutable_status();
    const auto recordIncrease = [](auto& change, unsigned from, unsigned increase) {
        change.set_from(from);
        change.set_to(from + increase);
        return from + increase;
    };
    const unsigned surmountLevel = hero->surmount_level();
    hero->set_surmount_level(recordIncrease(*changes.mutable_surmount_level(), surmountLevel, 1));
    status.set_potential(recordIncrease(*changes.mutable_potential(), status.potential(),
                                        cost->upgrade(int(surmountLevel)).potential()));
    // Each ascension adds 5% of the initial attributes.
    const Hero::Status& initialStatus = row->initial_status();
    const unsigned health = initialStatus.health() / 20;
    status.set_max_health(status.max_health() + health);
    status.set_health(recordIncrease(*changes.mutable_health(), status.health(), health));
    status.set_attack(recordIncrease(*changes.mutable_attack(), status.attack(), initialStatus.attack() / 20));
    status.set_defense(recordIncrease(*changes.mutable_defense(), status.defense(), initialStatus.defense() / 20));
    status.set_speed(recordIncrease(*changes.mutable_speed(), status.speed(), initialStatus.speed() / 20));
    status.set_intelligence(
        recordIncrease(*changes.mutable_intelligence(), status.intelligence(), initialStatus.intelligence() / 20));
}

bool canRead(const Tables& tables, unsigned bookClassId, unsigned heroClassId) {
    const auto* const hero = heroRow(tables, heroClassId);
    const auto* const book = find(tables.get<Item::All>().items(), &Item::Information::item_class_id, bookClassId);
    const auto allows = [](const auto& list, int value) {
        return list.empty() || std::find(list.begin(), list.end(), value) != list.end();
    };
    return hero && book && allows(book->consume_quality(), hero->quality()) &&
           allows(book->consume_vocation(), hero->vocation());
}

void readBooks(CallContext& context, const HeroExpItemUseInput& input, HeroExpItemUseOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    for (const auto& record : input.data().records()) {
        Hero* const hero = findHero(player, record.hero_id());
        const auto* const book =
            find(tables.get<ConfigMisc>().hero_exp_item_config(),
                 &qorv::pb::entity::game::config::HeroExpItemConfig::class_id, record.item_class_no());
        if (!hero || !book || !removeItems(player, record.item_class_no(), record.count()))
            return context.fail(output, kInvalidRequest, "经验书不足 || Not enough XP books");
        if (!canRead(tables, record.item_class_no(), hero->hero_class_id()))
            return context.fail(output, kInvalidRequest, "这位英雄读不懂这本书 || This hero can't read this book");
        for (unsigned i = 0; i < record.count(); ++i) {
            if (hero->level() >= maxHeroLevel(player, tables))
                return context.fail(output, kInvalidRequest,
                                    "这位英雄不能再获得经验 || This hero can't gain more XP now");
            giveHeroExperience(player, *hero, tables, book->experience());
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
