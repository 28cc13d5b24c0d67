#include "scene/hero/TapHeroModel.h"

#include <algorithm>

#include "Entity/Game/UserData/HeroExpItemUseData.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/HeroData.h"

namespace qorv::scene::hero {

void TapHeroModel::init(const std::shared_ptr<user_data::ItemData>& book,
                        const user_data::RecordList<user_data::HeroData>& heroes) {
    entries_.clear();
    for (const auto& hero : heroes) entries_.push_back({.hero = hero, .growth = user_data::HeroGrowth(*hero)});
    experienceBook_ = book;
    remainingBooks_ = book->message().quantity();
    experiencePerBook_ = asset_mgr::MiscConfig::instance()->incrementForExperienceBookClassId(book->key());
}

void TapHeroModel::increaseExperience(std::size_t entryIndex) {
    if (!isEntryIncresable(entryIndex)) return;
    ++entries_[entryIndex].itemUsed;
    entries_[entryIndex].growth.addExperience(experiencePerBook_);
    --remainingBooks_;
}

bool TapHeroModel::isChanged() const {
    return std::any_of(entries_.begin(), entries_.end(), [](const Entry& entry) { return entry.itemUsed != 0; });
}

TapHeroModel::Records TapHeroModel::serialize() const {
    Records records;
    const auto book = experienceBook_.lock();
    for (const Entry& entry : entries_) {
        if (!book || entry.itemUsed == 0) continue;
        auto& record = records.emplace_back();
        record.set_item_class_no(book->key());
        record.set_count(entry.itemUsed);
        record.set_hero_id(entry.hero->key());
    }
    return records;
}

}  // namespace qorv::scene::hero
