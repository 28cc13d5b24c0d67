#include "scene/activity/styx_ferry/StyxFerryPanel.h"

#include <algorithm>

#include "asset_mgr/Avatars.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "scene/activity/styx_ferry/StyxData.h"
#include "utility/Duration.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::styx_ferry {

namespace contract = net::remote_api::contract::game::activity;
using namespace pb::entity::game::activity;
using panel::callServer;
using utility::localizedString;

LAYOUT_CLASS(StyxFerryUi, "enter", "exit", "box_to_mode", "mode_to_box");

namespace {

constexpr int kExitReason = 0;

const StyxEnterData& ferryData() { return StyxDataManager::instance().dataOrDefault(); }
bool isFerrying() { return ferryData().ferry_status() & FERRYING; }

template <class Contract>
void updateFerryData(const Contract& response) {
    StyxDataManager::instance().set(response.result());
}

}  // namespace

// --- StyxFerryUi

void StyxFerryUi::onLayoutLoaded() {
    constexpr std::uint32_t kBackgroundId = 18007;
    constexpr unsigned kLargePicture = 0;
    auto& pictures = utility::Singleton<asset_mgr::SceneAvatarManager>::instance();
    scene_->setFrame(pictures.avatarForId(kBackgroundId, kLargePicture));
    initWidget(modeSelectFrame_);
    initWidget(goodsDetailFrame_);
    refresh();
}

void StyxFerryUi::onEnter() {
    // If the view left the screen on the `kChestView` page, return to `kModeView` with the same animation as `goBack`.
    entersFromChestPage_ = entersFromChestPage_ || currentPage_ == kChestView;
    currentPage_ = kModeView;
    PopupView::onEnter();  // calls `enterTimeline`, which reads `entersFromChestPage_`
    entersFromChestPage_ = false;
    schedule(&StyxFerryUi::scheduledRefresh, 1);
}

void StyxFerryUi::goBack() {
    if (currentPage_ == kModeView) return closeWithReason(kExitReason);
    setViewType(kModeView);
    refresh();
}

/// Switches to a page. `playEnterTimeline` disables all buttons during the animation, so that a double tap can't also
/// press a button on the new page.
void StyxFerryUi::setViewType(ViewType type) {
    if (currentPage_ == type) return;
    currentPage_ = type;
    playEnterTimeline(type == kChestView ? "mode_to_box" : "box_to_mode");
}

void StyxFerryUi::refresh() {
    scheduledRefresh(0);
    modeSelectFrame_->refresh();
    goodsDetailFrame_->refresh();
}

void StyxFerryUi::scheduledRefresh(float) {
    remainTimeLabel_->setText(utility::formatDuration(ferryData().activity_left_seconds()));
    updateBoatIcon();
    updateButtons();
}

/// Moves the boat according to the elapsed part of the journey. The position is clamped, so that inconsistent times
/// from the server can't move the boat off the river.
void StyxFerryUi::updateBoatIcon() {
    boatIcon_->setVisible(isFerrying());
    ferryTimeLabel_->setVisible(isFerrying());
    if (!isFerrying()) return;
    ferryTimeLabel_->setText(utility::formatDuration(ferryData().remaining_seconds()));
    const auto journeySeconds = float(ferryData().journey_seconds());
    const auto remainingSeconds = float(ferryData().remaining_seconds());
    const float progress = journeySeconds > 0 ? std::clamp(1 - remainingSeconds / journeySeconds, 0.0f, 1.0f) : 0;
    const float riverWidth = boatIcon_->parent()->contentSize().width;
    boatIcon_->setPosition({progress * riverWidth, boatIcon_->position().y});
}

void StyxFerryUi::updateButtons() {
    const bool canStart = (ferryData().ferry_status() & NOT_STARTED) && ferryData().ferry_close_left_seconds() > 0;
    boostButtonNode_->setVisible(currentPage_ == kModeView && isFerrying() && ferryData().can_speed_up());
    startFerryButton_->setVisible(currentPage_ == kChestView && canStart);
    openBoxButton_->setVisible(currentPage_ == kChestView && (ferryData().ferry_status() & ARRIVED));
}

// --- StyxFerryPanel

bool StyxFerryPanel::init() {
    if (!HubPanel::init()) return false;
    view()->setModeButtonClickedCallback([this](int button) { onModeButtonClicked(button); });
    view()->setGoodsRefreshButtonCallback([this] {
        if (checkAvailable(FerryState::kNotFerrying)) invokeTreasureBoxGain();
    });
    view()->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    lootTargetListPanel_ = uniqued_from_object(createNode<LootTargetListPanel>());
    return lootTargetListPanel_ != nullptr;
}

void StyxFerryPanel::onEnter() {
    HubPanel::onEnter();
    if (!StyxDataManager::instance().valid()) invokeStyxEnter();
}

bool StyxFerryPanel::checkAvailable(FerryState requiredState) {
    if (!StyxDataManager::instance().valid()) return false;
    const FerryState state = isFerrying() ? FerryState::kFerrying : FerryState::kNotFerrying;
    const char* reasonKey = nullptr;
    if (ferryData().activity_left_seconds() == 0)
        reasonKey = "STYX_ACTIVITY_OUT_OF_TIME";
    else if (ferryData().ferry_close_left_seconds() == 0)
        reasonKey = "STYX_FERRY_CLOSED";
    else if (state != requiredState)
        reasonKey = state == FerryState::kFerrying ? "STYX_ALREADY_FERRYING" : "STYX_FERRY_NOT_START";
    if (reasonKey) showNotification(localizedString(reasonKey));
    return reasonKey == nullptr;
}

void StyxFerryPanel::onModeButtonClicked(int button) {
    if (!StyxDataManager::instance().valid()) return;
    if (button == kLoot)
        onLootButtonClicked();
    else
        onFerryButtonClicked();
}

void StyxFerryPanel::onLootButtonClicked() {
    if (ferryData().activity_left_seconds() != 0) addChild(lootTargetListPanel_.get());
}

void StyxFerryPanel::onFerryButtonClicked() {
    if (ferryData().activity_left_seconds() == 0) {
        showNotification(localizedString("STYX_ACTIVITY_OUT_OF_TIME"));
        return;
    }
    view()->setViewType(StyxFerryUi::kChestView);
    refresh();
}

void StyxFerryPanel::onButtonClicked(int button) {
    if (button == StyxFerryUi::kStartFerry && checkAvailable(FerryState::kNotFerrying)) invokeStyxFerry();
    if (button == StyxFerryUi::kBoost && checkAvailable(FerryState::kFerrying)) invokeStyxReach();
    if (button == StyxFerryUi::kOpenBox) invokeTreasureBoxOpen();
}

// --- Server calls

/// Requests the state of the ferry. If the player cancels after a failure, clears the cached state, because it may be
/// stale. The next visit then requests it again.
void StyxFerryPanel::invokeStyxEnter() {
    const auto handleResponse = [this](const contract::StyxEnter& response) {
        updateFerryData(response);
        refresh();
    };
    const auto clearAndClose = [this] {
        StyxDataManager::instance().clear();
        view()->closeWithReason(kExitReason);
    };
    callServer<contract::StyxEnter>(this, "REFRESH_ACTIVITIES", handleResponse, {.onCancelled = clearAndClose});
}

void StyxFerryPanel::invokeStyxFerry() {
    const auto handleResponse = [this](const contract::StyxFerry& response) {
        updateFerryData(response);
        refresh();
    };
    callServer<contract::StyxFerry>(this, "STYX_FERRYING", handleResponse, {});
}

void StyxFerryPanel::invokeStyxReach() {
    const auto handleResponse = [this](const contract::StyxReach& response) {
        updateFerryData(response);
        refresh();
    };
    callServer<contract::StyxReach>(this, "STYX_REACHING", handleResponse, {});
}

void StyxFerryPanel::invokeTreasureBoxGain() {
    const auto handleResponse = [this](const contract::StyxTreasureBoxGain& response) {
        StyxDataManager::instance().updateGoods(response.result());
        refresh();
    };
    callServer<contract::StyxTreasureBoxGain>(this, "REFRESH_GOODS", handleResponse, {});
}

void StyxFerryPanel::invokeTreasureBoxOpen() {
    const auto handleResponse = [this](const contract::StyxTreasureBoxOpen& response) {
        const auto requestState = [this] { invokeStyxEnter(); };
        const bool hasRewards = panel::item_received::showRewardsInPopup(this, response.looteds(), requestState);
        if (!hasRewards) requestState();
    };
    callServer<contract::StyxTreasureBoxOpen>(this, "STYX_TAKING_GOODS", handleResponse, {});
}

}  // namespace qorv::scene::activity::styx_ferry
