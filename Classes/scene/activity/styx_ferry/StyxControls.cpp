#include "scene/activity/styx_ferry/StyxControls.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "control/DisplayData.h"
#include "scene/activity/styx_ferry/StyxData.h"
#include "utility/Duration.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::scene::activity::styx_ferry {

using asset_mgr::HeroAvatar;
using utility::Singleton;

LAYOUT_CLASS(FerryButton, "start", "closed", "check");
LAYOUT_CLASS(LootButton);
LAYOUT_CLASS(ModeSelectFrame);
LAYOUT_CLASS(GoodsItemLabel);
LAYOUT_CLASS(RefreshGoodsButton, "free", "charge");
LAYOUT_CLASS(GoodsDetailFrame);

namespace {

const StyxDataManager::Data& ferry() { return StyxDataManager::instance().dataOrDefault(); }

engine::SpriteFrame* pictureOfScene(std::uint32_t id) {
    return Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(id, 0);
}
/// Returns a hero's picture. The scale that comes with it isn't needed, because the layout already scales the icon.
engine::SpriteFrame* pictureOfHero(std::uint32_t id) {
    return Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(id, HeroAvatar::kInformation).first.get();
}
engine::SpriteFrame* pictureOfItem(std::uint32_t id) {
    return Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(id, 0);
}

}  // namespace

// --- FerryButton

void FerryButton::onLayoutLoaded() {
    scene_->setFrame(pictureOfScene(18003));
    icon_->setFrame(pictureOfHero(1016));
}

void FerryButton::onEnter() {
    LayoutWidget::onEnter();
    schedule(&FerryButton::updateLabel, 1);
}

void FerryButton::refresh() {
    const bool isOpen = ferry().activity_left_seconds() > 0 && ferry().ferry_close_left_seconds() > 0;
    const bool isUnderWay = ferry().ferry_status() & pb::entity::game::activity::FERRYING;
    remainTimeLabel_->setText(utility::durationText(ferry().ferry_close_left_seconds()));
    setViewMode(!isOpen ? kClosed : isUnderWay ? kCheck : kStart);
}

void FerryButton::setViewMode(ViewMode mode) {
    constexpr const char* kTimelines[] = {"start", "closed", "check"};
    if (mode_.changeTo(mode)) playTimeline(kTimelines[mode]);
}

/// Called every second to update the remaining time. When the time is up, the button switches to its closed state.
void FerryButton::updateLabel(float) {
    remainTimeLabel_->setText(utility::durationText(ferry().ferry_close_left_seconds()));
    if (ferry().ferry_close_left_seconds() == 0) refresh();
}

// --- LootButton and ModeSelectFrame

void LootButton::onLayoutLoaded() {
    scene_->setFrame(pictureOfScene(18004));
    icon_->setFrame(pictureOfHero(4002));
    silverBoxIcon_->setFrame(pictureOfItem(17011));
    goldenBoxIcon_->setFrame(pictureOfItem(17010));
}

void ModeSelectFrame::onLayoutLoaded() {
    initWidget(ferryButton_);
    initWidget(lootButton_);
}

void ModeSelectFrame::setClickedCallback(const std::function<void(int button)>& callback) {
    ferryButton_->clickedCallback = callback;
    lootButton_->clickedCallback = callback;
}

// --- Goods

void GoodsItemLabel::setItem(const pb::entity::common::Looted& goods) {
    using namespace pb::entity::common;
    const bool isKnown = goods.looted_type() >= HERO && goods.looted_type() <= SKILL;
    if (!isKnown) LOG_WARNING("Unknown looted type:%d", goods.looted_type());
    const auto look = isKnown ? control::findDisplayData(goods) : std::nullopt;
    setVisible(look.has_value());
    if (!look) return;
    control::showPicture(icon_.get(), look->picture);
    nameLabel_->setText(look->name);
    qualityIcon_->showQuality(look->quality);
    quantityLabel_->setVisible(goods.looted_type() != HERO);
    setLabel(quantityLabel_.get(), look->count, "x");
}

void RefreshGoodsButton::refresh() {
    const std::uint32_t free = ferry().remaining_free_box_count();
    setLabel(freeTimesLabel_.get(), free, "x");
    playTimeline(free != 0 ? "free" : "charge");
}

void GoodsDetailFrame::refresh() {
    const auto& goods = ferry().items();
    int shown = 0;
    for (const auto* label : {&goodsLabel1_, &goodsLabel2_, &goodsLabel3_, &goodsLabel4_}) {
        (*label)->setVisible(shown < goods.size());
        if (shown < goods.size()) (*label)->setItem(goods[shown].looted());
        ++shown;
    }
    refreshGoodsButton_->refresh();
}

}  // namespace qorv::scene::activity::styx_ferry
