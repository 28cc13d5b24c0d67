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

const StyxDataManager::Data& ferryData() { return StyxDataManager::instance().dataOrDefault(); }

constexpr unsigned kLargeScenePicture = 0;
constexpr unsigned kSmallItemPicture = 0;

engine::SpriteFrame* scenePicture(std::uint32_t id) {
    return Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(id, kLargeScenePicture);
}
/// Returns a hero's picture. Ignores its recommended scale, because the layout already scales the icon.
engine::SpriteFrame* heroPicture(std::uint32_t id) {
    return Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(id, HeroAvatar::kInformation).first.get();
}
engine::SpriteFrame* itemPicture(std::uint32_t id) {
    return Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(id, kSmallItemPicture);
}

}  // namespace

// --- FerryButton

void FerryButton::onLayoutLoaded() {
    scene_->setFrame(scenePicture(18003));
    icon_->setFrame(heroPicture(1016));
}

void FerryButton::onEnter() {
    LayoutWidget::onEnter();
    schedule(&FerryButton::updateLabel, 1);
}

void FerryButton::refresh() {
    const bool isOpen = ferryData().activity_left_seconds() > 0 && ferryData().ferry_close_left_seconds() > 0;
    const bool isFerrying = ferryData().ferry_status() & pb::entity::game::activity::FERRYING;
    remainTimeLabel_->setText(utility::formatDuration(ferryData().ferry_close_left_seconds()));
    const ViewMode modeWhenOpen = isFerrying ? kCheck : kStart;
    setViewMode(isOpen ? modeWhenOpen : kClosed);
}

void FerryButton::setViewMode(ViewMode mode) {
    constexpr const char* kTimelines[] = {"start", "closed", "check"};
    if (displayedMode_.setIfDifferent(mode)) playTimeline(kTimelines[mode]);
}

/// Called every second to update the remaining time. When the time is up, the button switches to its closed state.
void FerryButton::updateLabel(float) {
    remainTimeLabel_->setText(utility::formatDuration(ferryData().ferry_close_left_seconds()));
    if (ferryData().ferry_close_left_seconds() == 0) refresh();
}

// --- LootButton and ModeSelectFrame

void LootButton::onLayoutLoaded() {
    scene_->setFrame(scenePicture(18004));
    icon_->setFrame(heroPicture(4002));
    silverBoxIcon_->setFrame(itemPicture(17011));
    goldenBoxIcon_->setFrame(itemPicture(17010));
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

void GoodsItemLabel::setItem(const pb::entity::common::Looted& item) {
    using namespace pb::entity::common;
    const bool isKnownType = item.looted_type() >= HERO && item.looted_type() <= SKILL;
    if (!isKnownType) LOG_WARNING("Unknown looted type:%d", item.looted_type());
    const auto displayData = isKnownType ? control::findDisplayData(item) : std::nullopt;
    setVisible(displayData.has_value());
    if (!displayData) return;
    control::showPicture(icon_.get(), displayData->picture);
    nameLabel_->setText(displayData->name);
    qualityIcon_->showQuality(displayData->quality);
    quantityLabel_->setVisible(item.looted_type() != HERO);
    setLabel(quantityLabel_.get(), displayData->count, "x");
}

void RefreshGoodsButton::refresh() {
    const std::uint32_t freeRefreshes = ferryData().remaining_free_box_count();
    setLabel(freeTimesLabel_.get(), freeRefreshes, "x");
    playTimeline(freeRefreshes != 0 ? "free" : "charge");
}

void GoodsDetailFrame::refresh() {
    const auto& items = ferryData().items();
    int index = 0;
    for (GoodsItemLabel* const label :
         {goodsLabel1_.get(), goodsLabel2_.get(), goodsLabel3_.get(), goodsLabel4_.get()}) {
        const bool hasItem = index < items.size();
        label->setVisible(hasItem);
        if (hasItem) label->setItem(items[index].looted());
        ++index;
    }
    refreshGoodsButton_->refresh();
}

}  // namespace qorv::scene::activity::styx_ferry
