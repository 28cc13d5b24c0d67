#include "sandbox/Growth.h"

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "sandbox/Inventory.h"
#include "sandbox/Tables.h"

namespace sandbox {

using namespace qorv::pb::entity::game::event_data;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::user_data::Player;

namespace {

void giveLevelUpReward(Player& player, EventList_EventData& event, unsigned itemClassId, unsigned count) {
    giveItems(player, itemClassId, count);
    *event.mutable_player_upgrade()->add_items() = createReward(qorv::pb::entity::common::ITEM, itemClassId, count);
}

void levelUpPlayer(Player& player, const Tables& tables) {
    auto& status = *player.mutable_status();
    const unsigned newLevel = status.level() + 1;
    status.set_level(newLevel);
    status.set_experience_to_levelup(100 * newLevel);
    giveLevelPackage(player, tables);
    status.set_max_energy(status.max_energy() + 1);
    status.set_energy(std::max(status.energy(), status.max_energy()));  // refills the energy, but never reduces it
    unlockFormationSlots(player, tables);
}

/// Adds an event for each feature that is unlocked at this player level. If this unlocks skill upgrades, also gives the
/// player the skills for the skill upgrade tutorial.
void unlockFeatures(Player& player, const Tables& tables, unsigned playerLevel, EventList& events) {
    for (const auto& feature : tables.get<Features>().features()) {
        if (feature.active_level() != playerLevel) continue;
        EventList_EventData& event = *events.add_events();
        event.set_event(EventList::FEATURE_ACTIVE);
        event.mutable_feature_operation()->set_feature(feature.feature());
        if (feature.feature() == SKILL_UPGRADE) giveSkillsForUpgradeTutorial(player, tables);
    }
}

/// Gives the rewards for the player's level-ups and reports them. If the player gains several levels at once, a single
/// event reports them and the sum of their rewards.
void rewardLevelUps(Player& player, const Tables& tables, unsigned oldLevel, EventList& events) {
    const auto& status = player.status();
    unsigned coins = 0;
    for (unsigned level = oldLevel + 1; level <= status.level(); ++level) coins += 200 * level;
    EventList_EventData& event = *events.add_events();
    event.set_event(EventList::PLAYER_LEVEL_UP);
    event.mutable_player_upgrade()->set_formation_length(unsigned(player.formation().queue_size()));
    event.mutable_player_upgrade()->set_stamina(status.max_energy());
    event.mutable_player_upgrade()->set_morale(status.max_morale());
    giveLevelUpReward(player, event, kCoin, coins);
    giveLevelUpReward(player, event, kDiamond, 5 * (status.level() - oldLevel));
    for (unsigned level = oldLevel + 1; level <= status.level(); ++level) unlockFeatures(player, tables, level, events);
}

}  // namespace

void giveExperience(Player& player, const Tables& tables, unsigned experience, EventList& events) {
    auto& status = *player.mutable_status();
    const unsigned oldLevel = status.level();
    status.set_experience(status.experience() + experience);
    while (status.level() < status.max_level() && status.experience() >= status.experience_to_levelup()) {
        status.set_experience(status.experience() - status.experience_to_levelup());
        levelUpPlayer(player, tables);
    }
    // At the maximum level, cap the experience at the amount for one more level.
    status.set_experience(std::min(status.experience(), status.experience_to_levelup()));
    if (status.level() != oldLevel) rewardLevelUps(player, tables, oldLevel, events);
}

void unlockFormationSlots(Player& player, const Tables& tables) {
    constexpr unsigned kEmptySlot = 0;
    auto& formation = *player.mutable_formation()->mutable_queue();
    for (const auto& unlock : tables.get<ConfigMisc>().player_formation_config()) {
        if (unlock.enabled_level() > player.status().level()) continue;
        while (formation.size() < int(unlock.formation_length())) formation.Add(kEmptySlot);
    }
}

bool isFeatureUnlocked(const Player& player, const Tables& tables, int feature) {
    const auto* const row = find(tables.get<Features>().features(), &FeatureOperation::feature, Feature(feature));
    // Features without a row in the table are always unlocked.
    return !row || row->active_level() <= player.status().level();
}

}  // namespace sandbox
