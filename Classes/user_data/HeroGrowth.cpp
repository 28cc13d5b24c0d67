#include "user_data/HeroGrowth.h"

#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/HeroData.h"

namespace qorv::user_data {

HeroGrowth::HeroGrowth(const HeroData& hero)
    : table_(asset_mgr::HeroUpgradeInfoManager::instance()->informationForQualityDetail(
          hero.information().quality_detail())),
      level_(hero.message().level()),
      cap_(asset_mgr::MiscConfig::instance()->availableMaxHeroLevel()),
      experience_(hero.message().experience()),
      needed_(level_ < asset_mgr::MiscConfig::instance()->maxHeroLevel() ? neededAt(level_) : 0) {}

std::uint64_t HeroGrowth::neededAt(std::uint32_t level) const {
    const bool isInTable = table_ && level >= 1 && level <= std::uint32_t(table_->upgrade_size());
    return isInTable ? table_->upgrade(int(level) - 1).level_experience() : 0;
}

void HeroGrowth::gain(std::uint64_t experience) {
    if (!canGrow()) return;
    experience_ += experience;
    while (needed_ != 0 && experience_ >= needed_) {
        ++level_;
        if (!canGrow()) {
            experience_ = needed_;
            return;
        }
        experience_ -= needed_;
        needed_ = neededAt(level_);
    }
}

}  // namespace qorv::user_data
