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

constexpr const char* kCoveredTimeline = "covered";
constexpr const char* kMosaicTimelines[] = {kCoveredTimeline, "5", "20", "58", "188", "588", "1888"};

unsigned ownedDiamonds() { return user_data::PlayerData::instance().itemQuantityForClassId(kDiamond); }

}  // namespace

LAYOUT_CLASS(LotteryMosaic, kMosaicTimelines);
LAYOUT_CLASS(LotteryMosaicTable);
LAYOUT_CLASS(CardLotteryUi);

// --- LotteryMosaic and LotteryMosaicTable

void LotteryMosaic::setValue(unsigned diamonds) {
    const std::string timelineName = std::to_string(diamonds);
    const auto* const it = std::find(std::begin(kMosaicTimelines), std::end(kMosaicTimelines), timelineName);
    const bool hasTimeline = it != std::end(kMosaicTimelines);
    const char* const timeline = hasTimeline ? *it : kCoveredTimeline;  // face down for 0, which has no timeline
    if (displayedTimeline_.setIfDifferent(timeline)) playTimeline(timeline);
}

std::array<LotteryMosaic*, LotteryMosaicTable::kMosaicCount> LotteryMosaicTable::mosaics() const {
    return {mosaic1_.get(), mosaic2_.get(), mosaic3_.get(), mosaic4_.get(), mosaic5_.get(),
            mosaic6_.get(), mosaic7_.get(), mosaic8_.get(), mosaic9_.get()};
}

void LotteryMosaicTable::onLayoutLoaded() {
    for (LotteryMosaic* const card : mosaics()) card->onLayoutLoaded();
}

void LotteryMosaicTable::reset() {
    for (LotteryMosaic* const card : mosaics()) card->setValue(0);
}

void LotteryMosaicTable::setMosaicValueForIndex(unsigned index, unsigned diamonds) {
    if (index < kMosaicCount) mosaics()[index]->setValue(diamonds);
}

unsigned LotteryMosaicTable::indexAt(const engine::Touch& touch) const {
    const auto cards = mosaics();
    unsigned index = 0;
    while (index < kMosaicCount && !cards[index]->hitTest(touch)) ++index;
    return index;  // `kNone` if no card is touched
}

// --- CardLotteryUi

void CardLotteryUi::onLayoutLoaded() {
    initWidget(mosaicTable_);
    constexpr unsigned kLargePicture = 1;
    auto& pictures = utility::Singleton<asset_mgr::ActivityAvatarManager>::instance();
    scene_->setFrame(pictures.avatarForId(kCardLottery, kLargePicture));
}

void CardLotteryUi::showFreeTimes(unsigned times) { setLabel(freeTimesLabel_.get(), times); }
void CardLotteryUi::showDiamonds(unsigned diamonds) { setLabelForNumber(diamondLabel_.get(), diamonds); }

// --- CardLotteryPanel

void CardLotteryPanel::onEnter() {
    HubPanel::onEnter();
    // Continue a game that was interrupted by another scene. Otherwise, reset the cards.
    if (!isGameRunning()) endPlay();
}

void CardLotteryPanel::refresh() {
    view()->showFreeTimes(ActivityDataManager::instance().cardLotteryActivity().free_times());
    // The server credits the prize when the game starts. Don't show it before the player has uncovered all cards.
    const unsigned hiddenDiamonds = isGameRunning() ? prizeDiamonds_ : 0;
    view()->showDiamonds(ownedDiamonds() - std::min(hiddenDiamonds, ownedDiamonds()));
}

/// Ends the game: turns all cards face down, shows the exit button, and displays the player's actual number of
/// diamonds.
void CardLotteryPanel::endPlay() {
    state_ = kIdle;
    refresh();
    view()->mosaicTable().reset();
    view()->showExitButton(true);
}

// --- Game flow

/// Always returns true, so that the touch doesn't reach the activity hub behind the panel.
bool CardLotteryPanel::onTouchBegan(const engine::Touch& touch) {
    if (!view()->isPopupOpen()) return true;
    touchBeganOnCards_ = view()->mosaicTable().hitTest(touch);
    if (state_ == kIdle)
        playLottery();
    else
        uncoverTouchedCard(touch);
    return true;
}

void CardLotteryPanel::playLottery() {
    const bool hasFreeGame = ActivityDataManager::instance().cardLotteryActivity().free_times() > 0;
    if (hasFreeGame)
        invokeCardLottery();
    else if (hasAgreedToPay_)
        useDiamond();
    else
        showDiamondNotice();
}

void CardLotteryPanel::showDiamondNotice() {
    const unsigned price = ActivityDataManager::instance().cardLotteryActivity().cost();
    auto* const messageBox = showQuestionMessageBox(utility::formatText("PATTERN_USE_DIAMOND_FOR_LOTTERY", price));
    if (!messageBox) return;
    messageBox->setButtons("CONFIRM", "ABORT", [this](Buttons button) {
        if (button != kOk) return;
        hasAgreedToPay_ = true;
        useDiamond();
    });
}

void CardLotteryPanel::useDiamond() {
    const unsigned price = ActivityDataManager::instance().cardLotteryActivity().cost();
    if (ownedDiamonds() >= price) return invokeCardLottery();
    showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
}

void CardLotteryPanel::invokeCardLottery() {
    const auto onCancelled = [this] {
        state_ = kIdle;
        hasAgreedToPay_ = false;
    };
    panel::callServer(this, "PLAYING_LOTTERY", &CardLotteryPanel::handleCardLottery,
                      {.onSend = [this] { state_ = kWaitingForResponse; }, .onCancelled = onCancelled});
}

void CardLotteryPanel::handleCardLottery(const CardLottery& response) {
    const auto& activity = response.result().card_lottery_activity();
    ActivityDataManager::instance().setCardLotteryActivity(activity);
    prizeDiamonds_ = activity.win_amount();
    cards_ = {};
    const int cardCount = std::min(activity.cards_size(), int(cards_.size()));
    for (int i = 0; i < cardCount; ++i) cards_[std::size_t(i)].diamonds = unsigned(activity.cards(i));
    state_ = kUncoveringCards;
    refresh();
    view()->mosaicTable().reset();
    view()->showExitButton(false);
}

void CardLotteryPanel::uncoverTouchedCard(const engine::Touch& touch) {
    const unsigned index = view()->mosaicTable().indexAt(touch);
    if (state_ != kUncoveringCards || !touchBeganOnCards_ || index == LotteryMosaicTable::kNone) return;
    Card& touchedCard = cards_[index];
    if (touchedCard.isUncovered) return;
    touchedCard.isUncovered = true;
    view()->mosaicTable().setMosaicValueForIndex(index, touchedCard.diamonds);

    const bool areAllUncovered =
        std::all_of(cards_.begin(), cards_.end(), [](const Card& card) { return card.isUncovered; });
    if (!areAllUncovered) return;
    constexpr float kSecondsBeforeResult = 0.5f;  // lets the player see the last card
    state_ = kResultPending;
    scheduleOnce(&CardLotteryPanel::showResult, kSecondsBeforeResult);
}

void CardLotteryPanel::showResult(float) {
    if (prizeDiamonds_ == 0) {
        endPlay();
        auto* const messageBox = showConfirmMessageBox(localizedString("LOTTERY_NOTHING"));
        constexpr const char* kNoCancelButton = nullptr;
        if (messageBox) messageBox->setButtons("CONFIRM", kNoCancelButton, {});
        return;
    }
    pb::entity::common::Looted prize;
    prize.set_looted_type(pb::entity::common::ITEM);
    prize.set_item_class_id(kDiamond);
    prize.set_quantity(prizeDiamonds_);
    panel::item_received::showRewardWithButton(this, prize, [this] { endPlay(); });
}

}  // namespace qorv::scene::activity::card_lottery
