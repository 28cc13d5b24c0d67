#include "scene/activity/open_box/InstructionPanel.h"

#include "Entity/Game/UserData/Item.pb.h"
#include "asset_mgr/ItemInfoManager.h"
#include "control/DisplayData.h"

namespace qorv::scene::activity::open_box {
namespace {

// For each tab (one kind of chest), the ID of an entry in the item table. Its `rewards` field lists the possible
// contents of these chests. The chests that the player opens have other IDs: see `chestClassIdOf`.
constexpr std::uint32_t kChestContentsClassIds[] = {17105, 17104, 17103, 17102};

}  // namespace

LAYOUT_CLASS(RewardListItemLayer, "normal", "normal_for_soul");
LAYOUT_CLASS(RewardListView);
LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(InstructionUi);

void RewardListItemLayer::onLayoutLoaded() {
    playTimelineOf(background_.get(), "normal");
    initWidget(fragmentIcon_);
}

void RewardListItemLayer::setLooted(const pb::entity::common::Looted& reward) {
    playTimeline(reward.looted_type() == pb::entity::common::SOUL ? "normal_for_soul" : "normal");
    const control::DisplayData displayData = control::findDisplayData(reward).value_or(control::DisplayData());
    fragmentIcon_->setVisible(displayData.isFragment);
    if (displayData.isFragment) fragmentIcon_->setIconAndQuality(displayData.picture.first.get(), displayData.quality);
    control::showPicture(icon_.get(), displayData.isFragment ? asset_mgr::AvatarWithScaling{} : displayData.picture);
    nameLabel_->setText(displayData.name);
    descriptionLabel_->setText(displayData.description.empty() ? displayData.name : displayData.description);
}

void RewardListView::refresh(TreasureBoxCatalog catalog) {
    // `TreasureBoxCatalog` starts at 1.
    const auto contents =
        asset_mgr::ItemInfoManager::instance()->informationForClassId(kChestContentsClassIds[catalog - 1]);
    using panel::item_received::Loots;
    if (!contents) return setRows(nullptr);
    const std::shared_ptr<const Loots> rewards(contents, &contents->rewards());  // keeps `contents` alive
    setRows(panel::item_received::displayableRewards(rewards));
}

void InstructionUi::onLayoutLoaded() {
    initWidget(rewardListView_);
    initWidget(catalogFilterControl_);
    rewardListView_->setOperationMode(control::tableview::kList);  // in this mode, taps on rows have no effect
    catalogFilterControl_->filterChangedCallback = [this](TreasureBoxCatalog tab) { rewardListView_->refresh(tab); };
    rewardListView_->refresh(catalogFilterControl_->filter());
}

}  // namespace qorv::scene::activity::open_box
