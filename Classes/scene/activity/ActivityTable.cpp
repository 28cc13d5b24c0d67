#include "scene/activity/ActivityTable.h"

#include "asset_mgr/Avatars.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::activity {

namespace {
constexpr const char* kTimelines[] = {"normal", "closed", "locked"};  // indexed by `Status`
constexpr const char* kPressed = "highlight";
}  // namespace

LAYOUT_CLASS(ActivityTableItem, kTimelines, kPressed);
LAYOUT_CLASS(ActivityTablePanel);
LAYOUT_CLASS(ActivityTableScrollView);
LAYOUT_CLASS(MainUi);

// --- ActivityTableItem

void ActivityTableItem::show(const ActivityState& activity) {
    activityId_ = activity.activityId;
    auto* const banner = utility::Singleton<asset_mgr::ActivityAvatarManager>::instance().avatarForId(activityId_, 0);
    for (const auto* const icon : {&icon1_, &icon2_, &icon3_, &icon4_}) (*icon)->setFrame(banner);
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
    playTimeline(kTimelines[status]);
}

void ActivityTableItem::setPressed(bool pressed) {
    if (status_ == kOpen) playTimeline(pressed ? kPressed : kTimelines[kOpen]);
}

// --- ActivityTablePanel and ActivityTableScrollView

void ActivityTablePanel::onLayoutLoaded() {
    for (ActivityTableItem* const item : items()) item->onLayoutLoaded();
}

std::array<ActivityTableItem*, ActivityTablePanel::kTiles> ActivityTablePanel::items() const {
    return {item1_.get(), item2_.get(), item3_.get(), item4_.get(),  item5_.get(),  item6_.get(),
            item7_.get(), item8_.get(), item9_.get(), item10_.get(), item11_.get(), item12_.get()};
}

ActivityTableItem* ActivityTablePanel::itemOf(std::uint32_t activityId) const {
    for (ActivityTableItem* const item : items())
        if (activityId != 0 && item->activityId() == activityId) return item;
    return nullptr;
}

void ActivityTablePanel::show(const std::vector<ActivityState>& activities) {
    const std::uint32_t touched = touched_ ? touched_->activityId() : 0;
    const auto items = this->items();
    for (std::size_t slot = 0; slot < kTiles; ++slot)
        slot < activities.size() ? items[slot]->show(activities[slot]) : items[slot]->clear();
    if (touched_ && touched_->activityId() != touched) touched_ = nullptr;  // the tile now shows another activity
}

void ActivityTablePanel::beginTouch(const engine::Touch& touch) {
    letGo();
    for (ActivityTableItem* const item : items())
        if (!touched_ && item->status() != ActivityTableItem::kEmpty && item->hitTest(touch)) touched_ = item;
    if (touched_) touched_->setPressed(true);
}

void ActivityTablePanel::moveTouch(const engine::Touch& touch) {
    if (touched_) touched_->setPressed(touched_->hitTest(touch));
}

void ActivityTablePanel::endTouch(const engine::Touch& touch) {
    const ActivityTableItem* const item = touched_;
    letGo();
    if (!item || !item->hitTest(touch) || item->status() == ActivityTableItem::kEmpty) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    safeCallFunction(itemClickedCallback, *item);
}

void ActivityTablePanel::letGo() {
    if (touched_) touched_->setPressed(false);
    touched_ = nullptr;
}

void ActivityTableScrollView::showInMiddle(const ActivityTableItem& item) {
    constexpr float kSeconds = 0.25f;
    if (!isLocked()) setOffset({viewSize().width / 2 - item.boundingBox().middle().x, 0}, kSeconds);
}

// --- MainUi

void MainUi::onLayoutLoaded() {
    initWidget(tablePanel_);
    tablePanel_->itemClickedCallback = [this](const ActivityTableItem& item) {
        activityScrollView_->showInMiddle(item);
        safeCallFunction(itemClickedCallback, item);
    };
}

bool MainUi::focusActivity(std::uint32_t activityId) {
    const ActivityTableItem* const item = tablePanel_->itemOf(activityId);
    if (item) activityScrollView_->showInMiddle(*item);
    return item;
}

}  // namespace qorv::scene::activity
