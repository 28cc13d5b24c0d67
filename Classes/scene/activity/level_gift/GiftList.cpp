/*
 * Fills a horizontal list with level gift packages, each with its rewards and a state of locked,
 * available or taken. The state isn't stored anywhere: `stateForPackage` derives it from the
 * player's level and inventory whenever a row is shown, so `refresh` must be called after either
 * changes. The same function picks the row's look and finds the button for the tutorial, which
 * keeps both in agreement. The scroll position is saved on exit and restored on enter.
 */
#include "scene/activity/level_gift/GiftList.h"

#include <algorithm>

#include "control/DisplayData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::scene::activity::level_gift {
namespace {

constexpr const char* kStateTimelines[] = {"normal", "taken", "locked"};  // indexed by `State`

/// Adds a right-aligned number label to `placeholder`.
Owned<control::LabelAtlasWithKerning> addNumberLabel(engine::Node* placeholder) {
    auto label = uniqued_from_object(createNode<control::LabelAtlasWithKerning>("font/num_08.plist"));
    label->indent_ = 0;
    // Anchored at the middle of its right edge, so longer numbers grow to the left.
    label->setAnchor({1, 0.5});
    placeholder->addChild(label.get());
    return label;
}

}  // namespace

LAYOUT_CLASS(GiftIcon, "normal", "soul");
LAYOUT_CLASS(GiftListItemLayer, kStateTimelines);
LAYOUT_CLASS(GiftListView);

// --- GiftIcon

void GiftIcon::onLayoutLoaded() {
    quantityLabel_ = addNumberLabel(quantityLabelNode_.get());
    // Remember the layout position now, because `setLooted` moves the sign.
    initialMultiIconPosition_ = multiIcon_->position();
}

void GiftIcon::setLooted(const pb::entity::common::Looted& reward) {
    const auto displayData = control::findDisplayData(reward);
    // An unknown type isn't fatal: the icon falls back to an empty picture and quality 0, and the
    // quantity still appears.
    if (!displayData) LOG_WARNING("Unknown looted type:%d", reward.looted_type());
    playTimeline(reward.looted_type() == pb::entity::common::SOUL ? "soul" : "normal");
    control::showPicture(icon_.get(), displayData ? displayData->picture : asset_mgr::AvatarWithScaling{});
    qualityIcon_->showQuality(displayData ? displayData->quality : 0);
    // Must come before the width is measured below, since the width depends on the digits shown.
    setLabel(quantityLabel_.get(), reward.quantity());
    // The number is right-aligned. Keep the multiplication sign directly to its left.
    const float numberWidth = quantityLabel_->contentSize().width * quantityLabelNode_->scaleX();
    // Start from the saved position, not the current one, or the sign would drift left each time
    // the icon is reused. With an initial x of 100, a label width of 24 and a scale of 0.5, it
    // lands at 88.
    multiIcon_->setPosition({initialMultiIconPosition_.x - numberWidth, initialMultiIconPosition_.y});
}

// --- GiftListItemLayer

void GiftListItemLayer::onLayoutLoaded() {
    levelLabel_ = addNumberLabel(levelLabelNode_.get());
    for (const auto* icon : {&icon1_, &icon2_, &icon3_}) initWidget(*icon);
}

GiftListItemLayer::State GiftListItemLayer::stateForPackage(const PlayerLevelPackage& package) {
    const auto& player = user_data::PlayerData::instance();
    // Test the level first. A package missing from the inventory counts as taken, so a locked one
    // that the player doesn't hold yet would otherwise look taken.
    if (player.status().level() < package.player_level()) return kLocked;
    // The unopened package is itself an item. For a level 10 package, a player at level 9 sees it
    // locked; at level 10 it is available while the item exists and taken once it is gone.
    return player.itemExists(package.package_class_id()) ? kAvailable : kTaken;
}

void GiftListItemLayer::setPackage(const PlayerLevelPackage& package) {
    playTimeline(kStateTimelines[stateForPackage(package)]);
    setLabel(levelLabel_.get(), package.player_level());
    int rewardIndex = 0;
    for (GiftIcon* const icon : {icon1_.get(), icon2_.get(), icon3_.get()}) {
        const bool hasReward = rewardIndex < package.rewards_size();
        // Hide the spare icons explicitly, because a reused row may have shown more rewards
        // before. Rewards beyond the third aren't shown.
        icon->setVisible(hasReward);
        if (hasReward) icon->setLooted(package.rewards(rewardIndex));
        ++rewardIndex;
    }
}

// --- GiftListView

bool GiftListView::init() {
    if (!SharedRowList::init()) return false;
    tableView()->setDirection(engine::ScrollDirection::kHorizontal);
    return true;
}

void GiftListView::setPackages(std::shared_ptr<const Packages> packages) {
    const std::uint32_t playerLevel = user_data::PlayerData::instance().status().level();
    // Relies on the packages being sorted by ascending level. With levels 5, 10 and 15, a player
    // at level 12 gets index 2, and one at exactly level 10 gets index 1.
    const auto nextPackage = std::find_if(packages->begin(), packages->end(), [&](const PlayerLevelPackage& package) {
        return package.player_level() >= playerLevel;
    });
    // Compute the index before the next line moves `packages` away.
    const auto nextIndex = unsigned(nextPackage - packages->begin());
    setRows(std::move(packages));
    // A player above the last level gets an index one past the end, which is capped to the last
    // row. The check for an empty list keeps the unsigned `rowCount() - 1` from wrapping around.
    if (rowCount() != 0) horizontalCenterForIndex(std::min(nextIndex, rowCount() - 1));
}

void GiftListView::refresh() {
    for (unsigned index = 0; index < rowCount(); ++index) refreshRow(index);
}

void GiftListView::onEnter() {
    SharedRowList::onEnter();  // scrolls to the start of the list
    // Restore only after the base class has scrolled, or its scroll would override the offset. On
    // the first visit nothing is saved yet.
    if (savedOffset_) tableView()->setOffset(*savedOffset_);
}

void GiftListView::onExit() {
    // Read the offset before the base class handles the exit.
    savedOffset_ = tableView()->offset();
    SharedRowList::onExit();
}

engine::Node* GiftListView::scrollToFirstTakeButton() {
    // Needs rows to be set, because `rows()` is dereferenced without a null check.
    const auto firstAvailable = std::find_if(rows()->begin(), rows()->end(), [](const PlayerLevelPackage& package) {
        return GiftListItemLayer::stateForPackage(package) == GiftListItemLayer::kAvailable;
    });
    if (firstAvailable == rows()->end()) return nullptr;
    // If the row isn't visible, the offset becomes its negated x position: a cell at x = 600 gives
    // an offset of -600, which shifts the content left until that cell is at the start of the
    // view.
    const auto index = unsigned(firstAvailable - rows()->begin());
    if (const auto* const row = visibleRow(index)) return row->takeButton();
    // Scroll to the row. The tutorial then calls this function again to get the button.
    tableView()->setOffset({-tableView()->cellOffset(index).x, 0});
    return nullptr;
}

}  // namespace qorv::scene::activity::level_gift
