// Implements the `PlayerData` functions for loading, status, energy and morale. The functions for heroes, equipment,
// items and so on are in separate source files.
#include "user_data/PlayerData.h"

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/Storage.pb.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/SkillData.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::user_data {
namespace {

using RecoveringValue = utility::AutoRecoverValue<std::uint32_t>;

const pb::entity::game::config::ConfigMisc& gameConfig() { return asset_mgr::MiscConfig::instance()->message(); }

RecoveringValue createRecoveringValue(std::uint32_t value, std::uint32_t max, std::uint32_t secondsPerPoint) {
    RecoveringValue recoveringValue;
    recoveringValue.value_ = value;
    recoveringValue.max_ = max;
    recoveringValue.step_ = 1;
    recoveringValue.interval_ = float(secondsPerPoint);
    return recoveringValue;
}

}  // namespace

PlayerData::PlayerData() {
    utility::Session::onNewSession([this] { reset(); });
}
PlayerData::~PlayerData() = default;

void PlayerData::setPlayer(const schema::Player& player) {
    reset();
    status_ = player.status();
    LOG_INFO("Player Id: %u", status_.player_id());
    energy_ =
        createRecoveringValue(status_.energy(), status_.max_energy(), gameConfig().player_energy_regenerate_seconds());
    morale_ =
        createRecoveringValue(status_.morale(), status_.max_morale(), gameConfig().player_morale_regenerate_seconds());

    setStorage(player.storage());
    records::replaceAll(soulStars_, player.soul_stars());
    formation_.setFormation(player.formation());
    // Add the heroes after calling `setFormation`, so that it doesn't overwrite them with the copies in the formation's
    // message.
    records::replaceAll(heroes_, player.storage().storage_hero().heroes());

    tickConnection_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this](float seconds) { updateData(seconds); });
    pushId_ = player.getui_push_id();
    // Never log the ID itself: anyone who knows it can send notifications to this device.
    LOG_INFO("getui push id:%s", pushId_.empty() ? "none" : "known");
    loaded_ = true;
    TalkingDataSdk::instance().setLevel(status_.level());
}

void PlayerData::setStorage(const schema::Storage& storage) {
    records::replaceAll(hiddenSkills_, storage.storage_skill().hidden_skills());
    records::replaceAll(acquiredSkills_, storage.storage_skill().acquired_skills());
    for (const auto& equipment : storage.storage_equipment().equipments())
        insertEquipment(std::make_shared<EquipmentData>(equipment));
    records::replaceAll(items_, storage.storage_item().items());
    records::replaceAll(heroSouls_, storage.storage_hero_soul().hero_souls());
    records::replaceAll(skillFragments_, storage.storage_skill_fragment().skill_fragments());
    records::replaceAll(equipmentFragments_, storage.storage_equip_fragment().equip_fragments());
}

void PlayerData::updateWithStatus(const schema::Player_Status& changedValues) {
    status_.MergeFrom(changedValues);
    // A new value from the server restarts the countdown to the next point.
    constexpr float kElapsedSeconds = 0;
    if (changedValues.has_energy()) setEnergy(changedValues.energy(), kElapsedSeconds);
    if (changedValues.has_max_energy()) energy_.max_ = changedValues.max_energy();
    if (changedValues.has_morale()) setMorale(changedValues.morale(), kElapsedSeconds);
    if (changedValues.has_max_morale()) morale_.max_ = changedValues.max_morale();
    TalkingDataSdk::instance().setLevel(status_.level());
}

void PlayerData::setEnergy(std::uint32_t value, float elapsedSeconds) {
    status_.set_energy(value);
    energy_.value_ = value;
    energy_.elapsed_ = elapsedSeconds;
}

void PlayerData::setMorale(std::uint32_t value, float elapsedSeconds) {
    status_.set_morale(value);
    morale_.value_ = value;
    morale_.elapsed_ = elapsedSeconds;
}

/// Sets the energy and morale that the server sent in response to a background sync.
void PlayerData::updateWithInfo(const schema::DataSyncPlayerInfo& info) {
    const auto secondsToNextEnergy = float(info.player_energy_next_sync_seconds());
    const auto secondsToNextMorale = float(info.player_morale_next_sync_seconds());
    setEnergy(info.current_energy(), energy_.interval_ - secondsToNextEnergy);
    setMorale(info.current_morale(), morale_.interval_ - secondsToNextMorale);
}

/// Called every second. Adds the energy and morale that the player has regained since the last call.
void PlayerData::updateData(float seconds) {
    energy_.update(seconds);
    morale_.update(seconds);
}

void PlayerData::reset() {
    status_.Clear();
    formation_.clear();
    heroes_.clear();
    heroSouls_.clear();
    equipments_.clear();
    equipmentFragments_.clear();
    acquiredSkills_.clear();
    hiddenSkills_.clear();
    skillFragments_.clear();
    items_.clear();
    soulStars_.clear();
    pushId_.clear();
    loaded_ = false;
}

}  // namespace qorv::user_data
