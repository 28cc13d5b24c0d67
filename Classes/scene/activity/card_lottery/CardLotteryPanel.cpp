#include "scene/activity/card_lottery/CardLotteryPanel.h"

#include <algorithm>

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/Activity/CardLotteryData.pb.h"
#include "asset_mgr/Avatars.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "scene/activity/Activities.h"
#include "scene/activity/ActivityDataManager.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::card_lottery {

using utility::localizedString;

namespace {

constexpr const char* kMosaicTimelines[] = {"covered", "5", "20", "58", "188", "588", "1888"};

unsigned diamondsOfPlayer() { return user_data::PlayerData::instance().itemQuantityForClassId(kDiamond); }

}  // namespace

LAYOUT_CLASS(LotteryMosaic, kMosaicTimelines);
LAYOUT_CLASS(LotteryMosaicTable);
LAYOUT_CLASS(CardLotteryUi);

// --- LotteryMosaic and LotteryMosaicTable

void LotteryMosaic::setValue(unsigned diamonds) {
    const std::string wanted = std::to_string(diamonds);
    const auto* const known = std::find(std::begin(kMosaicTimelines), std::end(kMosaicTimelines), wanted);
    const char* const timeline = known == std::end(kMosaicTimelines) ? kMosaicTimelines[0] : *known;
    if (timeline_.changeTo(timeline)) playTimeline(timeline);
}

std::array<LotteryMosaic*, LotteryMosaicTable::kMosaics> LotteryMosaicTable::mosaics() const {
    return {mosaic1_.get(), mosaic2_.get(), mosaic3_.get(), mosaic4_.get(), mosaic5_.get(),
            mosaic6_.get(), mosaic7_.get(), mosaic8_.get(), mosaic9_.get()};
}

void LotteryMosaicTable::onLayoutLoaded() {
    for (LotteryMosaic* const mosaic : mosaics()) mosaic->onLayoutLoaded();
}

void LotteryMosaicTable::reset() {
    for (LotteryMosaic* const mosaic : mosaics()) mosaic->setValue(0);
}

void LotteryMosaicTable::setMosaicValueForIndex(unsigned index, unsigned diamonds) {
    if (index < kMosaics) mosaics()[index]->setValue(diamonds);
}

unsigned LotteryMosaicTable::indexAt(const engine::Touch& touch) const {
    const auto all = mosaics();
    return unsigned(std::find_if(all.begin(), all.end(), [&](const auto* one) { return one->hitTest(touch); }) -
                    all.begin());
}

// --- CardLotteryUi

void CardLotteryUi::onLayoutLoaded() {
    initWidget(mosaicTable_);
    scene_->setFrame(utility::Singleton<asset_mgr::ActivityAvatarManager>::instance().avatarForId(kCardLottery, 1));
}

void CardLotteryUi::showFreeTimes(unsigned times) { setLabel(freeTimesLabel_.get(), times); }
void CardLotteryUi::showDiamonds(unsigned diamonds) { setLabelForNumber(diamondLabel_.get(), diamonds); }

// --- CardLotteryPanel

void CardLotteryPanel::onEnter() {
    HubPanel::onEnter();
    // Start with all cards face down. However, if another scene covered the panel in the middle of a game, continue
    // that game.
    if (state_ == kIdle || state_ == kWaiting) endPlay();
}

void CardLotteryPanel::refresh() {
    view()->showFreeTimes(ActivityDataManager::instance().cardLotteryActivity().free_times());
    shownDiamonds_ = unsigned(std::max(0, int(diamondsOfPlayer()) - withheld_));
    view()->showDiamonds(shownDiamonds_);
}

/// Ends the game: turns all cards face down, shows the exit button, and displays the player's actual number of
/// diamonds.
void CardLotteryPanel::endPlay() {
    state_ = kIdle;
    withheld_ = 0;
    refresh();
    view()->board().reset();
    view()->showExitButton(true);
}

// --- Game flow

bool CardLotteryPanel::onTouchBegan(const engine::Touch& touch) {
    if (!view()->isPopupOpen()) return true;
    isOnBoard_ = view()->board().hitTest(touch);
    if (state_ == kIdle)
        playLottery();
    else
        uncover(touch);
    return true;
}

void CardLotteryPanel::playLottery() {
    if (ActivityDataManager::instance().cardLotteryActivity().free_times() > 0) return invokeCardLottery(0);
    isPaymentAgreed_ ? useDiamond() : showDiamondNotice();
}

void CardLotteryPanel::showDiamondNotice() {
    const unsigned cost = ActivityDataManager::instance().cardLotteryActivity().cost();
    auto* const box = showQuestionMessageBox(utility::formatText("PATTERN_USE_DIAMOND_FOR_LOTTERY", cost));
    if (!box) return;
    box->setAnswers("CONFIRM", "ABORT", [this](Buttons button) {
        if (button != kOk) return;
        isPaymentAgreed_ = true;
        useDiamond();
    });
}

void CardLotteryPanel::useDiamond() {
    const unsigned cost = ActivityDataManager::instance().cardLotteryActivity().cost();
    if (diamondsOfPlayer() >= cost || panel::wasResponseLost<CardLottery>(this)) return invokeCardLottery(cost);
    showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
}

void CardLotteryPanel::invokeCardLottery(unsigned cost) {
    const auto show = [this, cost](const CardLottery& answer) { handleCardLottery(answer, cost); };
    panel::callServer<CardLottery>(this, "PLAYING_LOTTERY", show,
                                   {.began = [this] { state_ = kWaiting; }, .cancelled = [this] { state_ = kIdle; }});
}

void CardLotteryPanel::handleCardLottery(const CardLottery& answer, unsigned cost) {
    const auto& play = answer.result().card_lottery_activity();
    ActivityDataManager::instance().setCardLotteryActivity(play);
    winAmount_ = play.win_amount();
    mosaics_ = {};
    const int drawn = std::min(play.cards_size(), int(mosaics_.size()));
    for (int i = 0; i < drawn; ++i) mosaics_[std::size_t(i)].diamonds = unsigned(play.cards(i));
    // The server has already credited the prize. Don't show it before the player has uncovered all cards.
    withheld_ = int(diamondsOfPlayer()) - int(shownDiamonds_ - std::min(cost, shownDiamonds_));
    refresh();
    view()->board().reset();
    view()->showExitButton(false);
    state_ = kUncovering;
}

void CardLotteryPanel::uncover(const engine::Touch& touch) {
    const unsigned index = view()->board().indexAt(touch);
    if (state_ != kUncovering || !isOnBoard_ || index == LotteryMosaicTable::kNone) return;
    Mosaic& mosaic = mosaics_[index];
    if (std::exchange(mosaic.isUncovered, true)) return;
    view()->board().setMosaicValueForIndex(index, mosaic.diamonds);
    if (!std::all_of(mosaics_.begin(), mosaics_.end(), [](const Mosaic& one) { return one.isUncovered; })) return;
    constexpr float kTimeToSee = 0.5f;
    state_ = kResultPending;
    scheduleOnce(&CardLotteryPanel::showResult, kTimeToSee);
}

void CardLotteryPanel::showResult(float) {
    const unsigned won = winAmount_;
    if (won == 0) {
        endPlay();
        if (auto* const box = showConfirmMessageBox(localizedString("LOTTERY_NOTHING")))
            box->setAnswers("CONFIRM", nullptr, {});
        return;
    }
    pb::entity::common::Looted diamonds;
    diamonds.set_looted_type(pb::entity::common::ITEM);
    diamonds.set_item_class_id(kDiamond);
    diamonds.set_quantity(won);
    panel::item_received::showRewardToTake(this, diamonds, [this] { endPlay(); });
}

}  // namespace qorv::scene::activity::card_lottery
