#include "panel/vip/VipPanel.h"

#include <algorithm>

#include "Entity/Game/UserData/VIP.pb.h"
#include "Routes.h"
#include "asset_mgr/VipInfoManager.h"
#include "control/SpriteReplacements.h"
#include "engine/Director.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/Session.h"

namespace qorv::panel::vip {
namespace {

const auto& vipLevels() { return asset_mgr::VipInfoManager::instance()->message().vip_list(); }

/// Index of the selected VIP icon. Kept until the session ends, so that the popup reopens with the same icon selected.
unsigned& selectedIndex() {
    static utility::SessionScoped<unsigned> index;
    return index.get();
}

}  // namespace

LAYOUT_CLASS(VipIconListItemLayer, "normal", "highlight");
LAYOUT_CLASS(VipIconListView);
LAYOUT_CLASS(VipUi, "enter", "exit", "before_switch", "after_switch");

// --- VipIconListItemLayer and VipIconListView

void VipIconListItemLayer::setIndex(unsigned index) {
    setLabel(vipLabel_.get(), index + 1, utility::localizedString("VIP"));
}

void VipIconListItemLayer::setItemState(control::tableview::Item::State state) {
    playTimeline(state == control::tableview::Item::kNormal ? "normal" : "highlight");
}

unsigned VipIconListView::rowCount() const {
    const int levelCount = vipLevels().size() - 1;  // without level 0, which has no icon
    return unsigned(std::max(levelCount, 0));
}

// --- VipUi

void VipUi::onLayoutLoaded() {
    initWidget(vipIconListView_);
    vipIconListView_->itemClickedCallback = [this](unsigned index, int) { onVipIconSelectionChanged(index); };
    vipIconListView_->select(selectedIndex());
    vipIconListView_->verticalCenterForIndex(selectedIndex());
    progressBar_ = control::replaceByProgressBar(vipProgressBar_.get());
}

void VipUi::onEnter() {
    PopupView::onEnter();
    refresh();
    // Update the progress every second, because a top-up may be credited while the popup is open.
    schedule(&VipUi::updateProgress, 1);
}

void VipUi::onVipIconSelectionChanged(unsigned index) {
    if (vipIconListView_->selected(index)) return;
    vipIconListView_->clearSelection();
    vipIconListView_->select(index);
    selectedIndex() = index;
    playTimeline("before_switch", [this] {
        refresh();
        playTimeline("after_switch");
    });
}

void VipUi::refresh() {
    showLevel();
    showProgress();
}

void VipUi::showLevel() {
    using pb::entity::game::user_data::VIP_Information;
    const int level = int(selectedIndex()) + 1;  // the first icon represents level 1
    const auto& row = level < vipLevels().size() ? vipLevels()[level] : VIP_Information::default_instance();
    titleLabel_->setText(row.title());
    descriptionLabel_->setText(row.content());
}

void VipUi::showProgress() {
    const auto& status = user_data::PlayerData::instance().status();
    setLabel(currentVipLevelLabel_.get(), status.vip_level());
    const auto* const nextLevel = asset_mgr::VipInfoManager::instance()->informationForLevel(status.vip_level() + 1);
    vipUpgradeInfoLabel_->setVisible(nextLevel != nullptr);
    const std::uint32_t requiredDiamonds = nextLevel ? nextLevel->charged_diamond() : 0;
    const std::uint32_t chargedDiamonds = std::min(status.charged_diamond(), requiredDiamonds);
    const float progress = requiredDiamonds > 0 ? float(chargedDiamonds) / float(requiredDiamonds) : 1;
    progressBar_->setPercentage(progress * 100);
    if (!nextLevel) return;
    setLabelForNumber(vipChargeMoreLabel_.get(), requiredDiamonds - chargedDiamonds);
    setLabel(nextVipLevelLabel_.get(), nextLevel->vip_level());
}

}  // namespace qorv::panel::vip

void qorv::routes::showVipPopup() {
    engine::Scene* const scene = engine::Director::instance().runningScene();
    auto* const panel = createNode<panel::vip::VipPanel>();
    if (scene && panel) scene->addChild(panel);
}
