#include "scene/battle_result/RewardSelection.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "net/contract/Battle.h"
#include "panel/ServerCall.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle_result {
namespace {

using utility::SoundManager;

constexpr std::uint32_t kMaxDraws = 3;
constexpr const char* kCardTimelines[] = {"result_small",  "free_mode",     "paid_mode",
                                          "scale_in_free", "scale_in_paid", "scale_out"};
constexpr const char* kScaleInTimelines[] = {"scale_in_01", "scale_in_02", "scale_in_03", "scale_in_04",
                                             "scale_in_05", "scale_in_06", "scale_in_07", "scale_in_08"};
constexpr const char* kScaleOutTimelines[] = {"scale_out_01", "scale_out_02", "scale_out_03", "scale_out_04",
                                              "scale_out_05", "scale_out_06", "scale_out_07", "scale_out_08"};
// Indexed by whether the reward is rare, then by whether the player can draw another card.
constexpr const char* kReceivedTimelines[2][2] = {{"normal_exit_only", "normal"}, {"rare_exit_only", "rare"}};

/// Returns the price of the next draw, in diamonds.
std::uint32_t nextDrawPrice(std::uint32_t previousDraws) {
    return asset_mgr::MiscConfig::instance()->diamondForDrawTimes(previousDraws);
}

}  // namespace

LAYOUT_CLASS(RewardCard, "enter", kCardTimelines);
LAYOUT_CLASS(RewardSelectionUi, "normal", "shuffle_in_center", "move_to_origin", "wait", kScaleInTimelines,
             kScaleOutTimelines, "exit");
LAYOUT_CLASS(RewardReceivedUi, kReceivedTimelines[0], kReceivedTimelines[1], "exit");

// --- RewardCard

void RewardCard::onLayoutLoaded() {
    initWidget(itemCard_);
    itemCard_->setEmpty();
}

void RewardCard::onEnter() {
    LayoutWidget::onEnter();
    // Don't repeat the animation when the player returns from the top-up scene: the card keeps its state.
    const bool isFirstEntry = !std::exchange(hasEntered_, true);
    if (isFirstEntry) playTimeline("enter");
}

void RewardCard::setLooted(const Looted& looted) { itemCard_->setLooted(looted); }

void RewardCard::setMode(Mode mode) {
    const Mode oldMode = std::exchange(mode_, mode);
    if (mode != oldMode) playTimeline(kCardTimelines[mode]);
}

void RewardCard::setTakenLooted(const Looted& looted, bool isFree) {
    setLooted(looted);
    setMode(isFree ? kDrawnFree : kDrawnPaid);
}

void RewardCard::prepareForDraw(unsigned previousDraws) {
    if (isDrawn()) return setMode(kDrawn);
    setLabel(diamondLabel_.get(), nextDrawPrice(previousDraws));
    setMode(kPaid);
}

void RewardCard::onClicked() {
    if (!isDrawn()) safeCallFunction(clickCallback);
}

// --- RewardSelectionUi

std::array<RewardCard*, 8> RewardSelectionUi::cards() const {
    return {card1_.get(), card2_.get(), card3_.get(), card4_.get(),
            card5_.get(), card6_.get(), card7_.get(), card8_.get()};
}

void RewardSelectionUi::onLayoutLoaded() {
    int index = 0;
    for (RewardCard* const card : cards()) {
        card->onLayoutLoaded();
        card->clickCallback = [this, index] { safeCallFunction(cardClickedCallback_, index); };
        ++index;
    }
    exitButton_->setVisible(false);
    timelineFinishedCallback_ = [this] { shuffleCards(); };  // called after the enter timeline
}

void RewardSelectionUi::setReplayData(const user_data::ReplayData& battle) {
    const auto& possibleRewards = *battle.lotteryItems;
    int index = 0;
    for (RewardCard* const card : cards()) {
        if (index >= possibleRewards.size()) return;
        card->setLooted(possibleRewards.Get(index));
        ++index;
    }
}

void RewardSelectionUi::playSelectionTimeline(const char* timeline, std::function<void()> finishedCallback) {
    timelineFinishedCallback_ = std::move(finishedCallback);
    playEnterTimeline(timeline);
}

void RewardSelectionUi::shuffleCards() {
    playSelectionTimeline("shuffle_in_center", [this] {
        areShuffled_ = true;
        for (RewardCard* const card : cards()) card->setMode(RewardCard::kFree);
        playSelectionTimeline("move_to_origin");
    });
}

void RewardSelectionUi::setLootedForCard(const Looted& looted, bool isFree, int index,
                                         std::function<void()> finishedCallback) {
    constexpr int kInFront = 1;
    RewardCard* const card = cards()[index];
    card->setTakenLooted(looted, isFree);
    card->setZ(kInFront);
    playSelectionTimeline(kScaleInTimelines[index], std::move(finishedCallback));
}

void RewardSelectionUi::prepareForDraw(int index, unsigned previousDraws) {
    cards()[index]->setZ(0);
    for (RewardCard* const card : cards()) card->prepareForDraw(previousDraws);
    showExitButton();
    playSelectionTimeline(kScaleOutTimelines[index]);
}

// --- RewardReceivedUi

void RewardReceivedUi::setLooted(const Looted& looted, bool canContinue) {
    const auto displayData = control::findDisplayData(looted);
    isRare_ = displayData && !displayData->isFragment && displayData->quality > pb::entity::common::B;
    canContinue_ = canContinue;
    itemCard_->setLooted(looted);
}

const char* RewardReceivedUi::enterTimeline() const { return kReceivedTimelines[isRare_][canContinue_]; }

void RewardReceivedUi::onEnter() {
    PopupView::onEnter();
    SoundManager::instance().playUiEffect(SoundManager::kGain);
    particleSystem_->reset();
}

// --- RewardSelectionPanel

bool RewardSelectionPanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->setRewardCardClickedCallback([this](int index) { onRewardCardClicked(index); });
    receivedPanel_ = uniqued_from_object(createNode<RewardReceivedPanel>());
    if (!receivedPanel_) return false;
    receivedPanel_->closedCallback = [this](int reason) { onReceivedPanelClosed(reason); };
    return true;
}

void RewardSelectionPanel::setReplayData(const std::shared_ptr<user_data::ReplayData>& battle) {
    battle_ = battle;
    view()->setReplayData(*battle);
}

void RewardSelectionPanel::onRewardCardClicked(int index) {
    if (haveEnoughDiamond())
        invokeLevelBonusDraw(index);
    else
        showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
}

bool RewardSelectionPanel::haveEnoughDiamond() const {
    const bool isFree = battle_->drawCount == 0;
    if (isFree) return true;
    const auto ownedDiamonds = user_data::PlayerData::instance().itemQuantityForClassId(kDiamond);
    return ownedDiamonds >= nextDrawPrice(battle_->drawCount);
}

void RewardSelectionPanel::invokeLevelBonusDraw(int index) {
    const auto handleResponse = [this, index](const LevelBonusDraw& response) {
        handleLevelBonusDraw(response, index);
    };
    // After a failed request, the player can leave without drawing a card.
    const auto onCancelled = [this] { view()->showExitButton(); };
    panel::callServer<LevelBonusDraw>(this, "DRAW_BONUS", handleResponse, {.onCancelled = onCancelled},
                                      battle_->lotteryBatchNo);
}

void RewardSelectionPanel::handleLevelBonusDraw(const LevelBonusDraw& response, int index) {
    const Looted& looted = response.looted();
    const bool isEmpty = looted.item_class_id() == 0;
    if (isEmpty) {
        view()->showExitButton();
        showNotification(utility::localizedString("NO_MORE_BONUS"));
        return;
    }
    const bool isFree = battle_->drawCount == 0;
    ++battle_->drawCount;
    drawnCardIndex_ = index;
    const bool canContinue = battle_->drawCount < kMaxDraws;
    receivedPanel_->view()->setLooted(looted, canContinue);
    const auto showReceivedPanel = [this] { addChild(receivedPanel_.get()); };
    view()->setLootedForCard(looted, isFree, index, showReceivedPanel);
}

void RewardSelectionPanel::onReceivedPanelClosed(int reason) {
    if (reason == kContinue)
        view()->prepareForDraw(drawnCardIndex_, battle_->drawCount);
    else
        view()->closeWithReason(RewardSelectionUi::kNoMoreDraws);
}

}  // namespace qorv::scene::battle_result
