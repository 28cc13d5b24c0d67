#include "scene/activity/golden_apple/SoulSacrificePanel.h"

#include "asset_mgr/MiscConfig.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "scene/activity/ActivityDataManager.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::golden_apple {

using utility::localizedString;

LAYOUT_CLASS(SoulListItemLayer, "normal", "highlight");
LAYOUT_CLASS(SoulListView);
LAYOUT_CLASS(SoulSacrificeUi, "enter", "exit");

// --- SoulListItemLayer and SoulListView

void SoulListItemLayer::setSoul(const user_data::HeroSoulData& soul, std::uint32_t left) {
    control::showPicture(icon_.get(), soul.avatar(asset_mgr::HeroAvatar::kList));
    nameLabel_->setText(soul.information().name());
    qualityIcon_->setQuality(soul.information().quality());
    setLabel(quantityLabel_.get(), left);
    playTimeline(left == 0 ? "highlight" : "normal");
}

void SoulListView::refresh() {
    souls_ = user_data::PlayerData::instance().heroSouls();
    taken_.clear();
    reloadData();
}

std::uint32_t SoulListView::left(unsigned record) const {
    const auto& soul = *souls_[record];
    const auto taken = taken_.find(soul.key());
    return soul.message().quantity() - (taken == taken_.end() ? 0 : std::min(taken->second, soul.message().quantity()));
}

std::uint32_t SoulListView::take(unsigned record) {
    if (record >= recordCount() || left(record) == 0) return 0;
    const auto& soul = *souls_[record];
    const std::uint32_t worth =
        asset_mgr::MiscConfig::instance()->friendshipForSoulQuality(soul.information().quality());
    if (worth == 0) return 0;
    ++taken_[soul.key()];
    refreshRecord(record);
    return worth;
}

void SoulListView::showRecord(SoulListItemLayer& layer, unsigned record) {
    layer.setSoul(*souls_[record], left(record));
}

// --- SoulSacrificeUi

void SoulSacrificeUi::onLayoutLoaded() {
    initWidget(soulListView_);
    soulListView_->itemClickedCallback = [this](unsigned record, int) { onItemClicked(record); };
}

void SoulSacrificeUi::onEnter() {
    PopupWithMessageBoxes::onEnter();
    reset();
}

void SoulSacrificeUi::reset() {
    total_ = 0;
    soulListView_->refresh();
    updateControls();
}

void SoulSacrificeUi::updateControls() {
    setLabel(totalQuantityLabel_.get(), total_);
    resetButton_->setEnabled(total_ != 0);
    sacrificeButton_->setEnabled(total_ != 0);
}

void SoulSacrificeUi::onItemClicked(unsigned record) {
    const std::uint32_t gained = soulListView_->take(record);
    if (gained == 0) return;
    total_ += gained;
    updateControls();
}

void SoulSacrificeUi::onExitClicked() {
    if (total_ == 0) return closeWithReason(0);
    auto* const box = showQuestionMessageBox(localizedString("CONFIRM_SACRIFICE_SOUL"));
    if (!box) return;
    box->setAnswers("SACRIFICE", "ABORT", [this](Buttons button) { button == kOk ? sacrifice() : closeWithReason(0); });
}

// --- SoulSacrificePanel

bool SoulSacrificePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->sacrificeCallback = [this] { invokeGoldenApple(); };
    return true;
}

void SoulSacrificePanel::invokeGoldenApple() {
    using net::remote_api::contract::game::activity::GoldenApple;
    const auto thank = [this](const GoldenApple& answer) {
        ActivityDataManager::instance().setGoldenAppleActivity(answer.goldenAppleActivity());
        view()->reset();
        showNotification(localizedString("GOLDENAPPLE_SACRIFICE_SOULS_SUCCESSED"));
    };
    panel::callServer<GoldenApple>(this, "GOLDENAPPLE_SACRIFICING_SOULS", thank, {}, view()->selectedSouls(),
                                   optionOf(godness_));
}

}  // namespace qorv::scene::activity::golden_apple
