#include "scene/battle_result/RewardList.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "asset_mgr/ItemInfoManager.h"
#include "user_data/ItemData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::scene::battle_result {

LAYOUT_CLASS(RewardItem, "enter", "enter_no_ani");
LAYOUT_CLASS(RewardListPanel);

// --- RewardItem

void RewardItem::onLayoutLoaded() {
    nameFont_ = nameLabel_->font();
    initWidget(qualityIcon_);
    initWidget(fragmentIcon_);
}

void RewardItem::setLooted(const pb::entity::common::Looted& looted) {
    auto look = control::findDisplayData(looted);
    if (!look) {
        LOG_WARNING("Unhandled loot item type:%d", int(looted.looted_type()));
        look.emplace().count = looted.quantity();
    }
    if (!looted.name().empty()) look->name = looted.name();
    show(*look, looted.looted_type() == pb::entity::common::SOUL);
}

void RewardItem::setItemClassId(std::uint32_t classId, std::uint32_t quantity) {
    control::DisplayData look;
    if (const auto row = asset_mgr::ItemInfoManager::instance()->informationForClassId(classId))
        look = control::displayDataOf(*row, 0);
    look.count = quantity;
    show(look, false);
}

void RewardItem::show(const control::DisplayData& look, bool isSoul) {
    constexpr float kTallestName = 22;
    setVisible(true);
    icon_->setVisible(look.picture.first && !look.isFragment);
    fragmentIcon_->setVisible(look.isFragment);
    soulIcon_->setVisible(isSoul);
    qualityParent_->setVisible(look.quality != 0);
    if (look.isFragment)
        fragmentIcon_->setIconAndQuality(look.picture.first.get(), look.quality);
    else
        control::showPicture(icon_.get(), look.picture);
    if (look.quality != 0) qualityIcon_->setQuality(look.quality);
    setTextWithin(kTallestName, nameLabel_.get(), nameFont_.get(), look.name);
    setLabel(quantityLabel_.get(), look.count);
}

void RewardItem::enter(std::function<void()> shown) {
    setVisible(true);
    playTimeline("enter", std::move(shown));
}

// --- RewardListPanel

void RewardListPanel::onLayoutLoaded() {
    for (RewardItem* const place : places()) place->onLayoutLoaded();
}

void RewardListPanel::setBattleResult(const pb::entity::game::battle_data::Result& result, bool animate) {
    const auto places = this->places();
    for (RewardItem* const place : places) place->setVisible(false);
    next_ = 0;
    if (result.coin() != 0) places[next_++]->setItemClassId(kCoin, result.coin());
    if (result.diamond() != 0) places[next_++]->setItemClassId(kDiamond, result.diamond());

    unsigned place = next_;
    for (const auto& looted : result.items()) {
        if (place == places.size()) break;
        places[place]->setLooted(looted);
        places[place]->setVisible(!animate);
        if (!animate) places[place]->showAtOnce();
        ++place;
    }
}

void RewardListPanel::displayNextItem() {
    const auto places = this->places();
    if (next_ >= places.size()) return safeCallFunction(displayItemCallback);
    places[next_++]->enter([this] { safeCallFunction(displayItemCallback); });
}

}  // namespace qorv::scene::battle_result
