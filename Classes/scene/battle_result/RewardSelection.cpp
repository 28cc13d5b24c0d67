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
constexpr const char* kCardModes[] = {"result_small",  "free_mode",     "paid_mode",
                                      "scale_in_free", "scale_in_paid", "scale_out"};
constexpr const char* kScaleIn[] = {"scale_in_01", "scale_in_02", "scale_in_03", "scale_in_04",
                                    "scale_in_05", "scale_in_06", "scale_in_07", "scale_in_08"};
constexpr const char* kScaleOut[] = {"scale_out_01", "scale_out_02", "scale_out_03", "scale_out_04",
                                     "scale_out_05", "scale_out_06", "scale_out_07", "scale_out_08"};
constexpr const char* kReceived[2][2] = {{"normal_exit_only", "normal"}, {"rare_exit_only", "rare"}};

std::uint32_t priceOf(std::uint32_t draw) { return asset_mgr::MiscConfig::instance()->diamondForDrawTimes(draw); }

}  // namespace

LAYOUT_CLASS(RewardCard, "enter", kCardModes);
LAYOUT_CLASS(RewardSelectionUi, "normal", "shuffle_in_center", "move_to_origin", "wait", kScaleIn, kScaleOut, "exit");
LAYOUT_CLASS(RewardReceivedUi, kReceived[0], kReceived[1], "exit");

// --- RewardCard

void RewardCard::onLayoutLoaded() {
    initWidget(itemCard_, false);
    itemCard_->setEmpty();
}

void RewardCard::onEnter() {
    LayoutWidget::onEnter();
    if (!std::exchange(hasEntered_, true)) playTimeline("enter");
}

void RewardCard::setLooted(const Looted& looted) { itemCard_->setLooted(looted); }

void RewardCard::setMode(Mode mode) {
    if (std::exchange(mode_, mode) != mode) playTimeline(kCardModes[mode]);
}

void RewardCard::setTakenLooted(const Looted& looted, bool free) {
    setLooted(looted);
    setMode(free ? kDrawnFree : kDrawnPaid);
}

void RewardCard::prepareForDraw(unsigned draws) {
    if (isTaken()) return setMode(kDrawn);
    setLabel(diamondLabel_.get(), priceOf(draws));
    setMode(kPaid);
}

void RewardCard::onClicked() {
    if (!isTaken()) safeCallFunction(clickCallback);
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
        card->clickCallback = [this, index] { safeCallFunction(clicked_, index); };
        ++index;
    }
    exitButton_->setVisible(false);
    next_ = [this] { shuffle(); };
}

void RewardSelectionUi::setReplayData(const user_data::ReplayData& battle) {
    int index = 0;
    for (RewardCard* const card : cards())
        if (index < battle.lotteryItems->size()) card->setLooted(battle.lotteryItems->Get(index++));
}

void RewardSelectionUi::play(const char* timeline, std::function<void()> next) {
    next_ = std::move(next);
    enter(timeline);
}

void RewardSelectionUi::shuffle() {
    play("shuffle_in_center", [this] {
        areDealt_ = true;
        for (RewardCard* const card : cards()) card->setMode(RewardCard::kFree);
        play("move_to_origin");
    });
}

void RewardSelectionUi::setLootedForCard(const Looted& looted, bool free, int index, std::function<void()> shown) {
    RewardCard* const card = cards()[index];
    card->setTakenLooted(looted, free);
    card->setZ(1);
    play(kScaleIn[index], std::move(shown));
}

void RewardSelectionUi::prepareForDraw(int index, unsigned draws) {
    cards()[index]->setZ(0);
    for (RewardCard* const card : cards()) card->prepareForDraw(draws);
    showExit();
    play(kScaleOut[index]);
}

// --- RewardReceivedUi

void RewardReceivedUi::setLooted(const Looted& looted, bool canContinue) {
    const auto look = control::findDisplayData(looted);
    isRare_ = look && !look->isFragment && look->quality > pb::entity::common::B;
    canContinue_ = canContinue;
    itemCard_->setLooted(looted);
}

const char* RewardReceivedUi::enterTimeline() const { return kReceived[isRare_][canContinue_]; }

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
    if (haveEnoughDiamond() || panel::wasResponseLost<LevelBonusDraw>(this, battle_->lotteryBatchNo))
        invokeLevelBonusDraw(index);
    else
        showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
}

bool RewardSelectionPanel::haveEnoughDiamond() const {
    return battle_->drawCount == 0 ||
           user_data::PlayerData::instance().itemQuantityForClassId(kDiamond) >= priceOf(battle_->drawCount);
}

void RewardSelectionPanel::invokeLevelBonusDraw(int index) {
    const auto handle = [this, index](const LevelBonusDraw& answer) { handleLevelBonusDraw(answer, index); };
    // If a draw fails and the player doesn't retry it, show the exit button, so that they can leave without another
    // draw.
    panel::callServer<LevelBonusDraw>(this, "DRAW_BONUS", handle, {.cancelled = [this] { view()->showExit(); }},
                                      battle_->lotteryBatchNo);
}

void RewardSelectionPanel::handleLevelBonusDraw(const LevelBonusDraw& answer, int index) {
    const Looted& looted = answer.looted();
    if (looted.item_class_id() == 0) {
        view()->showExit();
        showNotification(utility::localizedString("NO_MORE_BONUS"));
        return;
    }
    const bool free = battle_->drawCount++ == 0;
    drawn_ = index;
    receivedPanel_->view()->setLooted(looted, battle_->drawCount < kMaxDraws);
    view()->setLootedForCard(looted, free, index, [this] { addChild(receivedPanel_.get()); });
}

void RewardSelectionPanel::onReceivedPanelClosed(int reason) {
    if (reason == kContinue)
        view()->prepareForDraw(drawn_, battle_->drawCount);
    else
        view()->closeWithReason(RewardSelectionUi::kNoMoreDraws);
}

}  // namespace qorv::scene::battle_result
