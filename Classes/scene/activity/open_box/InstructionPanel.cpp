#include "scene/activity/open_box/InstructionPanel.h"

#include "Entity/Game/UserData/Item.pb.h"
#include "asset_mgr/ItemInfoManager.h"
#include "control/DisplayData.h"

namespace qorv::scene::activity::open_box {
namespace {

// Item IDs of the chests whose possible contents are listed, one for each tab.
constexpr std::uint32_t kRewardItems[] = {17105, 17104, 17103, 17102};

}  // namespace

LAYOUT_CLASS(RewardListItemLayer, "normal", "normal_for_soul");
LAYOUT_CLASS(RewardListView);
LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(InstructionUi);

void RewardListItemLayer::onLayoutLoaded() {
    playTimelineOf(background_.get(), "normal");
    initWidget(fragmentIcon_);
}

void RewardListItemLayer::setLooted(const pb::entity::common::Looted& looted) {
    playTimeline(looted.looted_type() == pb::entity::common::SOUL ? "normal_for_soul" : "normal");
    const control::DisplayData look = control::findDisplayData(looted).value_or(control::DisplayData());
    fragmentIcon_->setVisible(look.isFragment);
    if (look.isFragment) fragmentIcon_->setIconAndQuality(look.picture.first.get(), look.quality);
    control::showPicture(icon_.get(), look.isFragment ? asset_mgr::AvatarWithScaling{} : look.picture);
    nameLabel_->setText(look.name);
    descriptionLabel_->setText(look.description.empty() ? look.name : look.description);
}

void RewardListView::refresh(TreasureBoxCatalog catalog) {
    const auto item = asset_mgr::ItemInfoManager::instance()->informationForClassId(kRewardItems[catalog - 1]);
    using panel::item_received::Loots;
    setRows(item ? panel::item_received::rewardsToShow(std::shared_ptr<const Loots>(item, &item->rewards())) : nullptr);
}

void InstructionUi::onLayoutLoaded() {
    initWidget(rewardListView_);
    initWidget(catalogFilterControl_);
    rewardListView_->setOperationMode(control::tableview::kList);
    catalogFilterControl_->filterChangedCallback = [this](TreasureBoxCatalog tab) { rewardListView_->refresh(tab); };
    rewardListView_->refresh(catalogFilterControl_->filter());
}

}  // namespace qorv::scene::activity::open_box
