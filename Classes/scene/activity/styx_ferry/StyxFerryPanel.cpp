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

const StyxEnterData& ferry() { return StyxDataManager::instance().dataOrDefault(); }
bool isFerrying() { return ferry().ferry_status() & FERRYING; }

template <class Answer>
void take(const Answer& answer) {
    StyxDataManager::instance().set(answer.result());
}

}  // namespace

// --- StyxFerryUi

void StyxFerryUi::onLayoutLoaded() {
    constexpr std::uint32_t kPicture = 18007;
    scene_->setFrame(utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(kPicture, 0));
    initWidget(modeSelectFrame_);
    initWidget(goodsDetailFrame_);
    refresh();
}

void StyxFerryUi::onEnter() {
    isBack_ = isBack_ || type_ == kBoxView;
    type_ = kModeView;
    PopupView::onEnter();
    isBack_ = false;
    schedule(&StyxFerryUi::scheduledRefresh, 1);
}

void StyxFerryUi::goBack() {
    if (type_ == kModeView) return closeWithReason(0);
    setViewType(kModeView);
    refresh();
}

/// Switches to the other page. `enter` disables all buttons until the timeline ends. This is necessary because the
/// buttons of the two pages overlap, so a quick second tap could press a button on the new page.
void StyxFerryUi::setViewType(ViewType type) {
    if (std::exchange(type_, type) != type) enter(type == kBoxView ? "mode_to_box" : "box_to_mode");
}

void StyxFerryUi::refresh() {
    scheduledRefresh(0);
    modeSelectFrame_->refresh();
    goodsDetailFrame_->refresh();
}

void StyxFerryUi::scheduledRefresh(float) {
    remainTimeLabel_->setText(utility::durationText(ferry().activity_left_seconds()));
    updateBoatIcon();
    updateButtons();
}

/// Moves the boat according to the elapsed part of the journey. The position is clamped, so that inconsistent times
/// from the server can't move the boat off the river.
void StyxFerryUi::updateBoatIcon() {
    boatIcon_->setVisible(isFerrying());
    ferryTimeLabel_->setVisible(isFerrying());
    if (!isFerrying()) return;
    ferryTimeLabel_->setText(utility::durationText(ferry().remaining_seconds()));
    const auto journey = float(ferry().journey_seconds());
    const float way = journey > 0 ? std::clamp(1 - float(ferry().remaining_seconds()) / journey, 0.0f, 1.0f) : 0;
    boatIcon_->setPosition({way * boatIcon_->parent()->contentSize().width, boatIcon_->position().y});
}

void StyxFerryUi::updateButtons() {
    const bool canStart = (ferry().ferry_status() & NOT_STARTED) && ferry().ferry_close_left_seconds() > 0;
    boostButtonNode_->setVisible(type_ == kModeView && isFerrying() && ferry().can_speed_up());
    startFerryButton_->setVisible(type_ == kBoxView && canStart);
    openBoxButton_->setVisible(type_ == kBoxView && (ferry().ferry_status() & ARRIVED));
}

// --- StyxFerryPanel

bool StyxFerryPanel::init() {
    if (!HubPanel::init()) return false;
    view()->setModeButtonClickedCallback([this](int button) { onModeButtonClicked(button); });
    view()->setGoodsRefreshButtonCallback([this] {
        if (checkAvailable(Boat::kAshore)) invokeTreasureBoxGain();
    });
    view()->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    lootTargetListPanel_ = uniqued_from_object(createNode<LootTargetListPanel>());
    return lootTargetListPanel_ != nullptr;
}

void StyxFerryPanel::onEnter() {
    HubPanel::onEnter();
    if (!StyxDataManager::instance().valid()) invokeStyxEnter();
}

bool StyxFerryPanel::checkAvailable(Boat wanted) {
    if (!StyxDataManager::instance().valid()) return false;
    const Boat boat = isFerrying() ? Boat::kUnderWay : Boat::kAshore;
    const char* const refusal = ferry().activity_left_seconds() == 0      ? "STYX_ACTIVITY_OUT_OF_TIME"
                                : ferry().ferry_close_left_seconds() == 0 ? "STYX_FERRY_CLOSED"
                                : boat == wanted                          ? nullptr
                                : boat == Boat::kUnderWay                 ? "STYX_ALREADY_FERRYING"
                                                                          : "STYX_FERRY_NOT_START";
    if (refusal) showNotification(localizedString(refusal));
    return !refusal;
}

void StyxFerryPanel::onModeButtonClicked(int button) {
    if (!StyxDataManager::instance().valid()) return;
    button == kLoot ? onLootButtonClicked() : onFerryButtonClicked();
}

void StyxFerryPanel::onLootButtonClicked() {
    if (ferry().activity_left_seconds() != 0) addChild(lootTargetListPanel_.get());
}

void StyxFerryPanel::onFerryButtonClicked() {
    if (ferry().activity_left_seconds() == 0)
        return void(showNotification(localizedString("STYX_ACTIVITY_OUT_OF_TIME")));
    view()->setViewType(StyxFerryUi::kBoxView);
    refresh();
}

void StyxFerryPanel::onButtonClicked(int button) {
    if (button == StyxFerryUi::kStartFerry && checkAvailable(Boat::kAshore)) invokeStyxFerry();
    if (button == StyxFerryUi::kBoost && checkAvailable(Boat::kUnderWay)) invokeStyxReach();
    if (button == StyxFerryUi::kOpenBox) invokeTreasureBoxOpen();
}

// --- Server calls

/// Requests the state of the ferry. If the player cancels, clears the old data, because it may be outdated. The next
/// visit then requests the state again.
void StyxFerryPanel::invokeStyxEnter() {
    const auto show = [this](const contract::StyxEnter& answer) {
        take(answer);
        refresh();
    };
    const auto giveUp = [this] {
        StyxDataManager::instance().clear();
        view()->closeWithReason(0);
    };
    callServer<contract::StyxEnter>(this, "REFRESH_ACTIVITIES", show, {.cancelled = giveUp});
}

void StyxFerryPanel::invokeStyxFerry() {
    const auto show = [this](const contract::StyxFerry& answer) {
        take(answer);
        refresh();
    };
    callServer<contract::StyxFerry>(this, "STYX_FERRYING", show, {});
}

void StyxFerryPanel::invokeStyxReach() {
    const auto show = [this](const contract::StyxReach& answer) {
        take(answer);
        refresh();
    };
    callServer<contract::StyxReach>(this, "STYX_REACHING", show, {});
}

void StyxFerryPanel::invokeTreasureBoxGain() {
    const auto show = [this](const contract::StyxTreasureBoxGain& answer) {
        StyxDataManager::instance().setGoods(answer.result());
        refresh();
    };
    callServer<contract::StyxTreasureBoxGain>(this, "REFRESH_GOODS", show, {});
}

void StyxFerryPanel::invokeTreasureBoxOpen() {
    const auto show = [this](const contract::StyxTreasureBoxOpen& answer) {
        if (!panel::item_received::showRewardsInPopup(this, answer.looteds(), [this] { invokeStyxEnter(); }))
            invokeStyxEnter();
    };
    callServer<contract::StyxTreasureBoxOpen>(this, "STYX_TAKING_GOODS", show, {});
}

}  // namespace qorv::scene::activity::styx_ferry
