#include "scene/activity/ActivityTable.h"

#include "asset_mgr/Avatars.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::activity {

namespace {
constexpr const char* kStatusTimelines[] = {"normal", "closed", "locked"};  // indexed by `Status`
constexpr const char* kPressedTimeline = "highlight";
}  // namespace

LAYOUT_CLASS(ActivityTableItem, kStatusTimelines, kPressedTimeline);
LAYOUT_CLASS(ActivityTablePanel);
LAYOUT_CLASS(ActivityTableScrollView);
LAYOUT_CLASS(MainUi);

// --- ActivityTableItem

void ActivityTableItem::show(const ActivityTileData& activity) {
    activityId_ = activity.activityId;
    constexpr unsigned kBanner = 0;
    auto* const banner =
        utility::Singleton<asset_mgr::ActivityAvatarManager>::instance().avatarForId(activityId_, kBanner);
    for (engine::Sprite* const icon : {icon1_.get(), icon2_.get(), icon3_.get(), icon4_.get()}) icon->setFrame(banner);
    nameLabel_->setText(utility::localizedString(activity.nameKey));
    setNotificationNumber(activity.todoCount);
    setStatus(activity.isLocked ? kLocked : kOpen);
}

void ActivityTableItem::clear() {
    activityId_ = 0;
    setNotificationNumber(0);
    setStatus(kEmpty);
}

void ActivityTableItem::setStatus(Status status) {
    status_ = status;
    playTimeline(kStatusTimelines[status]);
}

void ActivityTableItem::setPressed(bool pressed) {
    if (status_ == kOpen) playTimeline(pressed ? kPressedTimeline : kStatusTimelines[kOpen]);
}

// --- ActivityTablePanel and ActivityTableScrollView

void ActivityTablePanel::onLayoutLoaded() {
    for (ActivityTableItem* const tile : tiles()) tile->onLayoutLoaded();
}

std::array<ActivityTableItem*, ActivityTablePanel::kTileCount> ActivityTablePanel::tiles() const {
    return {item1_.get(), item2_.get(), item3_.get(), item4_.get(),  item5_.get(),  item6_.get(),
            item7_.get(), item8_.get(), item9_.get(), item10_.get(), item11_.get(), item12_.get()};
}

ActivityTableItem* ActivityTablePanel::findTile(std::uint32_t activityId) const {
    if (activityId == 0) return nullptr;  // empty tiles have this ID
    for (ActivityTableItem* const tile : tiles())
        if (tile->activityId() == activityId) return tile;
    return nullptr;
}

void ActivityTablePanel::show(const std::vector<ActivityTileData>& activities) {
    const std::uint32_t touchedActivityId = touchedTile_ ? touchedTile_->activityId() : 0;
    const auto tiles = this->tiles();
    for (std::size_t index = 0; index < kTileCount; ++index) {
        if (index < activities.size())
            tiles[index]->show(activities[index]);
        else
            tiles[index]->clear();
    }
    // If the touched tile now shows another activity, cancel the touch, so that it doesn't open the wrong activity.
    const bool showsOtherActivity = touchedTile_ && touchedTile_->activityId() != touchedActivityId;
    if (showsOtherActivity) touchedTile_ = nullptr;
}

void ActivityTablePanel::beginTouch(const engine::Touch& touch) {
    releaseTouchedTile();
    for (ActivityTableItem* const tile : tiles()) {
        const bool isTouched = tile->status() != ActivityTableItem::kEmpty && tile->hitTest(touch);
        if (!isTouched) continue;
        touchedTile_ = tile;
        return tile->setPressed(true);
    }
}

void ActivityTablePanel::moveTouch(const engine::Touch& touch) {
    if (touchedTile_) touchedTile_->setPressed(touchedTile_->hitTest(touch));
}

void ActivityTablePanel::endTouch(const engine::Touch& touch) {
    const ActivityTableItem* const tile = touchedTile_;
    releaseTouchedTile();
    const bool isClicked = tile && tile->hitTest(touch);
    if (!isClicked) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    safeCallFunction(itemClickedCallback, *tile);
}

void ActivityTablePanel::releaseTouchedTile() {
    if (touchedTile_) touchedTile_->setPressed(false);
    touchedTile_ = nullptr;
}

void ActivityTableScrollView::scrollToTile(const ActivityTableItem& tile) {
    constexpr float kScrollSeconds = 0.25f;
    if (!isLocked()) setOffset({viewSize().width / 2 - tile.boundingBox().middle().x, 0}, kScrollSeconds);
}

// --- MainUi

void MainUi::onLayoutLoaded() {
    initWidget(tablePanel_);
    tablePanel_->itemClickedCallback = [this](const ActivityTableItem& tile) {
        activityScrollView_->scrollToTile(tile);
        safeCallFunction(itemClickedCallback, tile);
    };
}

bool MainUi::scrollToActivity(std::uint32_t activityId) {
    const ActivityTableItem* const tile = tablePanel_->findTile(activityId);
    if (tile) activityScrollView_->scrollToTile(*tile);
    return tile != nullptr;
}

}  // namespace qorv::scene::activity
