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

const auto& levels() { return asset_mgr::VipInfoManager::instance()->message().vip_list(); }

/// Returns the index of the selected VIP icon. The value is kept until the session ends, so that the popup opens with
/// the same icon again.
unsigned& chosen() {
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

unsigned VipIconListView::rowCount() const { return unsigned(std::max(levels().size() - 1, 0)); }

// --- VipUi

void VipUi::onLayoutLoaded() {
    initWidget(vipIconListView_);
    vipIconListView_->itemClickedCallback = [this](unsigned index, int) { onVipIconSelectionChanged(index); };
    vipIconListView_->select(chosen());
    vipIconListView_->verticalCenterForIndex(chosen());
    bar_ = control::replaceByProgressBar(vipProgressBar_.get());
}

void VipUi::onEnter() {
    PopupView::onEnter();
    refresh();
    // Update the progress every second, because a top-up may be credited while the popup is open.
    schedule(&VipUi::followTopUps, 1);
}

void VipUi::onVipIconSelectionChanged(unsigned index) {
    if (vipIconListView_->selected(index)) return;
    vipIconListView_->clearSelection();
    vipIconListView_->select(index);
    chosen() = index;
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
    const int row = int(chosen()) + 1;
    const auto& level =
        row < levels().size() ? levels()[row] : pb::entity::game::user_data::VIP_Information::default_instance();
    titleLabel_->setText(level.title());
    descriptionLabel_->setText(level.content());
}

void VipUi::showProgress() {
    const auto& status = user_data::PlayerData::instance().status();
    setLabel(currentVipLevelLabel_.get(), status.vip_level());
    const auto* const next = asset_mgr::VipInfoManager::instance()->informationForLevel(status.vip_level() + 1);
    vipUpgradeInfoLabel_->setVisible(next != nullptr);
    const std::uint32_t needed = next ? next->charged_diamond() : 0;
    const std::uint32_t charged = std::min(status.charged_diamond(), needed);
    bar_->setPercentage(needed > 0 ? float(charged) / float(needed) * 100 : 100);
    if (!next) return;
    setLabelForNumber(vipChargeMoreLabel_.get(), needed - charged);
    setLabel(nextVipLevelLabel_.get(), next->vip_level());
}

}  // namespace qorv::panel::vip

void qorv::routes::showVip() {
    engine::Scene* const scene = engine::Director::instance().runningScene();
    auto* const panel = createNode<panel::vip::VipPanel>();
    if (scene && panel) scene->addChild(panel);
}
