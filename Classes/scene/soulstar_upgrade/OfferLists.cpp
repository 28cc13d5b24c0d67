#include "scene/soulstar_upgrade/OfferLists.h"

#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::scene::soulstar_upgrade {

using user_data::PlayerData;

LAYOUT_CLASS(HeroListItemLayer, "normal", "highlight");
LAYOUT_CLASS(HeroListView);
LAYOUT_CLASS(SoulListItemLayer, "normal", "highlight");
LAYOUT_CLASS(SoulListView);

HeroListView::Records HeroListView::availableRecords() {
    constexpr HeroForce kAnyRace = 0;
    return PlayerData::instance().heroesInIdle(kAnyRace);
}

void SoulListItemLayer::setHeroSoul(const user_data::HeroSoulData& soul, unsigned remainingCount) {
    showHeading(soul.information(), asset_mgr::HeroAvatar::kList);
    setLabel(quantityLabel_.get(), remainingCount);
}

SoulListView::Records SoulListView::availableRecords() { return PlayerData::instance().heroSouls(); }

}  // namespace qorv::scene::soulstar_upgrade
