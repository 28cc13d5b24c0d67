/*
 * Lets the player pick hero souls one tap at a time, adds up their friendship value and sends the
 * selection to the server. `SoulListView` holds the selected counts and `SoulSacrificeUi` the
 * running total, so both must change together: a tap raises both, and a reset clears both. Nothing
 * leaves the player's stock while souls are being selected; the list merely shows owned minus
 * selected. `SoulSacrificePanel` makes the server call and resets the view once the response
 * arrives.
 */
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

namespace {
constexpr int kExitReason = 0;
}  // namespace

// --- SoulListItemLayer and SoulListView

void SoulListItemLayer::setSoul(const user_data::HeroSoulData& soul, std::uint32_t remainingCount) {
    control::showPicture(icon_.get(), soul.avatar(asset_mgr::HeroAvatar::kList));
    nameLabel_->setText(soul.information().name());
    qualityIcon_->setQuality(soul.information().quality());
    setLabel(quantityLabel_.get(), remainingCount);
    const bool areAllSelected = remainingCount == 0;
    playTimeline(areAllSelected ? "highlight" : "normal");
}

void SoulListView::refresh() {
    souls_ = user_data::PlayerData::instance().heroSouls();
    // Clear the counts before `reloadData`, because `showRecord` subtracts them from the owned
    // quantity of each item.
    selectedCounts_.clear();
    reloadData();
}

std::uint32_t SoulListView::remainingCount(unsigned soulIndex) const {
    const auto& soul = *souls_[soulIndex];
    const std::uint32_t ownedCount = soul.message().quantity();
    const auto it = selectedCounts_.find(soul.key());
    const std::uint32_t selectedCount = it == selectedCounts_.end() ? 0 : it->second;
    // The subtraction is unsigned, so the selected count is capped at the owned count. With 3
    // owned and 5 selected, the result is 0 instead of wrapping around to a huge number.
    return ownedCount - std::min(selectedCount, ownedCount);
}

std::uint32_t SoulListView::selectSoul(unsigned soulIndex) {
    // The range check must come first, because `remainingCount` indexes `souls_` without checking.
    if (soulIndex >= recordCount() || remainingCount(soulIndex) == 0) return 0;
    const auto& soul = *souls_[soulIndex];
    const std::uint32_t friendship =
        asset_mgr::MiscConfig::instance()->friendshipForSoulQuality(soul.information().quality());
    // Leave before counting, so souls without value never enter the selection and 0 always means
    // that nothing was selected.
    if (friendship == 0) return 0;
    // The first tap on a type creates its entry at 0 and raises it to 1. Since entries appear only
    // here, the selection sent to the server has no zero counts.
    ++selectedCounts_[soul.key()];
    refreshRecord(soulIndex);
    return friendship;
}

void SoulListView::showRecord(SoulListItemLayer& layer, unsigned soulIndex) {
    layer.setSoul(*souls_[soulIndex], remainingCount(soulIndex));
}

// --- SoulSacrificeUi

void SoulSacrificeUi::onLayoutLoaded() {
    initWidget(soulListView_);
    soulListView_->itemClickedCallback = [this](unsigned soulIndex, int) { onItemClicked(soulIndex); };
}

void SoulSacrificeUi::onEnter() {
    PopupWithMessageBoxes::onEnter();
    // The same popup is shown repeatedly, so each visit starts with the current souls and no
    // selection.
    reset();
}

void SoulSacrificeUi::reset() {
    totalFriendship_ = 0;
    soulListView_->refresh();
    updateControls();
}

void SoulSacrificeUi::updateControls() {
    setLabel(totalQuantityLabel_.get(), totalFriendship_);
    // Both buttons follow the total. It is nonzero exactly when something is selected, because
    // only souls with value can be.
    resetButton_->setEnabled(totalFriendship_ != 0);
    sacrificeButton_->setEnabled(totalFriendship_ != 0);
}

void SoulSacrificeUi::onItemClicked(unsigned soulIndex) {
    const std::uint32_t friendship = soulListView_->selectSoul(soulIndex);
    if (friendship == 0) return;  // all souls of this type are already selected, or they have no value
    // For example, two taps on a soul worth 10 bring the total to 20 and lower that item's
    // remaining count by 2.
    totalFriendship_ += friendship;
    updateControls();
}

void SoulSacrificeUi::onExitClicked() {
    // With nothing selected there is nothing to ask about, so close at once.
    if (totalFriendship_ == 0) return closeWithReason(kExitReason);
    auto* const messageBox = showQuestionMessageBox(localizedString("CONFIRM_SACRIFICE_SOUL"));
    if (!messageBox) return;
    // Confirming sends the offering without closing the popup here; the response then resets it.
    // Any other answer closes it, and the selection is dropped on the next `onEnter`.
    messageBox->setButtons("SACRIFICE", "ABORT", [this](Buttons button) {
        if (button == kOk)
            sacrifice();
        else
            closeWithReason(kExitReason);
    });
}

// --- SoulSacrificePanel

bool SoulSacrificePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->sacrificeCallback = [this] { invokeGoldenApple(); };
    return true;
}

void SoulSacrificePanel::invokeGoldenApple() {
    using net::remote_api::contract::game::activity::GoldenApple;
    const auto handleResponse = [this](const GoldenApple& response) {
        // Store the new activity state before anything else, so that panels that refresh later
        // read the updated progress.
        ActivityDataManager::instance().setGoldenAppleActivity(response.goldenAppleActivity());
        // Clears the selection that has just been offered, so that it can't be sent a second time
        // by mistake.
        view()->reset();
        showNotification(localizedString("GOLDENAPPLE_SACRIFICE_SOULS_SUCCESSED"));
    };
    // The selection and the goddess are read at the moment of the call, so `setGodness` must have
    // been called by then.
    panel::callServer<GoldenApple>(this, "GOLDENAPPLE_SACRIFICING_SOULS", handleResponse, {}, view()->selectedSouls(),
                                   goldenAppleOptionOf(godness_));
}

}  // namespace qorv::scene::activity::golden_apple
