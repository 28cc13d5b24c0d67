#include "user_data/HeroGrowth.h"

#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/HeroData.h"

namespace qorv::user_data {

HeroGrowth::HeroGrowth(const HeroData& hero)
    : quality_(hero.information().quality_detail()),
      level_(hero.message().level()),
      maxLevel_(asset_mgr::MiscConfig::instance()->availableMaxHeroLevel()),
      experience_(hero.message().experience()) {
    const bool hasNextLevel = level_ < asset_mgr::MiscConfig::instance()->maxHeroLevel();
    if (hasNextLevel) experienceToNextLevel_ = experienceToCompleteLevel(level_);
}

std::uint64_t HeroGrowth::experienceToCompleteLevel(std::uint32_t level) const {
    // Don't store the table: it is released when another scene opens.
    const auto* const table = asset_mgr::HeroUpgradeInfoManager::instance()->informationForQualityDetail(quality_);
    const bool isInTable = table && level >= 1 && level <= std::uint32_t(table->upgrade_size());
    return isInTable ? table->upgrade(int(level) - 1).level_experience() : 0;
}

void HeroGrowth::addExperience(std::uint64_t experience) {
    if (!isBelowMaxLevel()) return;
    experience_ += experience;
    while (experienceToNextLevel_ != 0 && experience_ >= experienceToNextLevel_) {
        ++level_;
        if (!isBelowMaxLevel()) {
            experience_ = experienceToNextLevel_;  // fills the experience bar
            return;
        }
        experience_ -= experienceToNextLevel_;
        experienceToNextLevel_ = experienceToCompleteLevel(level_);
    }
}

}  // namespace qorv::user_data
