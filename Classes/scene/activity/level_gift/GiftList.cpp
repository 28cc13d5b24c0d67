#include "scene/activity/level_gift/GiftList.h"

#include <algorithm>

#include "control/DisplayData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::scene::activity::level_gift {
namespace {

constexpr const char* kTimelines[] = {"normal", "taken", "locked"};  // indexed by `State`

/// Adds a number label to `holder`. The label is right-aligned, so it grows to the left.
Owned<control::LabelAtlasWithKerning> makeNumber(engine::Node* holder) {
    auto label = uniqued_from_object(createNode<control::LabelAtlasWithKerning>("font/num_08.plist"));
    label->indent_ = 0;
    label->setAnchor({1, 0.5});
    holder->addChild(label.get());
    return label;
}

}  // namespace

LAYOUT_CLASS(GiftIcon, "normal", "soul");
LAYOUT_CLASS(GiftListItemLayer, kTimelines);
LAYOUT_CLASS(GiftListView);

// --- GiftIcon

void GiftIcon::onLayoutLoaded() {
    quantityLabel_ = makeNumber(quantityLabelNode_.get());
    multiPlace_ = multiIcon_->position();
}

void GiftIcon::setLooted(const pb::entity::common::Looted& looted) {
    const auto look = control::findDisplayData(looted);
    if (!look) LOG_WARNING("Unknown looted type:%d", looted.looted_type());
    playTimeline(looted.looted_type() == pb::entity::common::SOUL ? "soul" : "normal");
    control::showPicture(icon_.get(), look ? look->picture : asset_mgr::AvatarWithScaling{});
    qualityIcon_->showQuality(look ? look->quality : 0);
    setLabel(quantityLabel_.get(), looted.quantity());
    const float width = quantityLabel_->contentSize().width * quantityLabelNode_->scaleX();
    multiIcon_->setPosition({multiPlace_.x - width, multiPlace_.y});
}

// --- GiftListItemLayer

void GiftListItemLayer::onLayoutLoaded() {
    levelLabel_ = makeNumber(levelLabelNode_.get());
    for (const auto* icon : {&icon1_, &icon2_, &icon3_}) initWidget(*icon);
}

GiftListItemLayer::State GiftListItemLayer::stateForPackage(const PlayerLevelPackage& package) {
    const auto& player = user_data::PlayerData::instance();
    if (player.status().level() < package.player_level()) return kLocked;
    return player.itemExists(package.package_class_id()) ? kAvailable : kTaken;
}

void GiftListItemLayer::setPackage(const PlayerLevelPackage& package) {
    playTimeline(kTimelines[stateForPackage(package)]);
    setLabel(levelLabel_.get(), package.player_level());
    int shown = 0;
    for (const auto* icon : {&icon1_, &icon2_, &icon3_}) {
        const bool isThere = shown < package.rewards_size();
        (*icon)->setVisible(isThere);
        if (isThere) (*icon)->setLooted(package.rewards(shown++));
    }
}

// --- GiftListView

bool GiftListView::init() {
    if (!SharedRowList::init()) return false;
    tableView()->setDirection(engine::ScrollDirection::kHorizontal);
    return true;
}

void GiftListView::setPackages(std::shared_ptr<const Packages> packages) {
    const std::uint32_t level = user_data::PlayerData::instance().status().level();
    const auto next = std::find_if(packages->begin(), packages->end(),
                                   [&](const PlayerLevelPackage& package) { return package.player_level() >= level; });
    const auto index = unsigned(next - packages->begin());
    setRows(std::move(packages));
    if (rowCount() != 0) horizontalCenterForIndex(std::min(index, rowCount() - 1));
}

void GiftListView::refresh() {
    for (unsigned index = 0; index < rowCount(); ++index) refreshRow(index);
}

void GiftListView::onEnter() {
    SharedRowList::onEnter();
    if (place_) tableView()->setOffset(*place_);
}

void GiftListView::onExit() {
    place_ = tableView()->offset();
    SharedRowList::onExit();
}

engine::Node* GiftListView::firstTakeButton() {
    const auto first = std::find_if(rows()->begin(), rows()->end(), [](const PlayerLevelPackage& package) {
        return GiftListItemLayer::stateForPackage(package) == GiftListItemLayer::kAvailable;
    });
    if (first == rows()->end()) return nullptr;
    const auto index = unsigned(first - rows()->begin());
    if (const auto* const row = visibleRow(index)) return row->takeButton();
    tableView()->setOffset({-tableView()->cellOffset(index).x, 0});
    return nullptr;
}

}  // namespace qorv::scene::activity::level_gift
