// The card lottery activity (limited-time event): the player uncovers nine cards, each of which shows a number of
// diamonds. The server determines the cards and the prize.
#pragma once
#include <array>

#include "scene/activity/HubPanel.h"

namespace qorv::net::remote_api::contract::game::activity {
struct CardLottery;
}

namespace qorv::scene::activity::card_lottery {

/// Lottery card that is face down or shows a number of diamonds.
class LotteryMosaic : public LayoutWidget<LotteryMosaic> {
public:
    static constexpr auto kClass = "scene::activity::card_lottery::LotteryMosaic";
    void onLayoutLoaded() { setValue(0); }
    /// Uncovers the card and shows `diamonds`. If the layout has no picture for this number, for example for 0, turns
    /// the card face down instead.
    void setValue(unsigned diamonds);

private:
    DisplayedValue<const char*> displayedTimeline_{nullptr};
};

class LotteryMosaicTable : public LayoutWidget<LotteryMosaicTable> {
public:
    static constexpr unsigned kMosaicCount = 9;
    static constexpr unsigned kNone = kMosaicCount;  // returned by `indexAt` if no card is touched

    static constexpr auto kClass = "scene::activity::card_lottery::LotteryMosaicTable";
    static void bind(Binding<LotteryMosaicTable>& binding) {
        binding.members({LAYOUT_MEMBER(mosaic1_), LAYOUT_MEMBER(mosaic2_), LAYOUT_MEMBER(mosaic3_),
                         LAYOUT_MEMBER(mosaic4_), LAYOUT_MEMBER(mosaic5_), LAYOUT_MEMBER(mosaic6_),
                         LAYOUT_MEMBER(mosaic7_), LAYOUT_MEMBER(mosaic8_), LAYOUT_MEMBER(mosaic9_)});
        binding.widgetClasses<LotteryMosaic>();
    }
    void onLayoutLoaded();
    void reset();
    void setMosaicValueForIndex(unsigned index, unsigned diamonds);
    /// Returns the index of the touched card, or `kNone`.
    unsigned indexAt(const engine::Touch& touch) const;

private:
    std::array<LotteryMosaic*, kMosaicCount> mosaics() const;
    Owned<LotteryMosaic> mosaic1_, mosaic2_, mosaic3_, mosaic4_, mosaic5_, mosaic6_, mosaic7_, mosaic8_, mosaic9_;
};

class CardLotteryUi : public control::popup_panel::PopupView<CardLotteryUi> {
public:
    static constexpr auto kClass = "scene::activity::card_lottery::CardLotteryUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/card_lottery/card_lottery_ui";
    static void bind(Binding<CardLotteryUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(mosaicTable_), LAYOUT_MEMBER(freeTimesLabel_),
                         LAYOUT_MEMBER(diamondLabel_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&CardLotteryUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<LotteryMosaicTable, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    void onLayoutLoaded();
    void showFreeTimes(unsigned times);
    void showDiamonds(unsigned diamonds);
    void showExitButton(bool isVisible) { exitButton_->setVisible(isVisible); }
    LotteryMosaicTable& mosaicTable() const { return *mosaicTable_; }

private:
    Owned<engine::Sprite> scene_;
    Owned<LotteryMosaicTable> mosaicTable_;
    Owned<engine::TextLabel> freeTimesLabel_, diamondLabel_;
    Owned<engine::Node> exitButton_;
};

/// Panel for the card lottery. A touch anywhere except on the exit button starts a game. When no free games are left, a
/// game costs diamonds; the player only has to confirm this once. The player can uncover several cards by sliding a
/// finger across them.
class CardLotteryPanel : public HubPanel<CardLotteryUi> {
public:
    void onEnter() override;
    /// Refreshes the displayed number of free games and of the player's diamonds. Doesn't change the cards.
    void refresh() override;

    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override { uncoverTouchedCard(touch); }
    void onTouchEnded(const engine::Touch& touch) override { uncoverTouchedCard(touch); }

private:
    using CardLottery = net::remote_api::contract::game::activity::CardLottery;
    enum State { kIdle, kWaitingForResponse, kUncoveringCards, kResultPending };
    struct Card {
        unsigned diamonds = 0;
        bool isUncovered = false;
    };

    void playLottery();
    void showDiamondNotice();
    void useDiamond();
    void invokeCardLottery();
    void handleCardLottery(const CardLottery& response);
    /// Uncovers the touched card, if there is one. After the last card, schedules the result.
    void uncoverTouchedCard(const engine::Touch& touch);
    void showResult(float);
    void endPlay();
    bool isGameRunning() const { return state_ == kUncoveringCards || state_ == kResultPending; }

    State state_ = kIdle;
    bool hasAgreedToPay_ = false;     // whether the player has agreed to pay with diamonds
    bool touchBeganOnCards_ = false;  // a touch only uncovers cards if it began on them
    std::array<Card, LotteryMosaicTable::kMosaicCount> cards_;
    unsigned prizeDiamonds_ = 0;  // won in the current game
};

}  // namespace qorv::scene::activity::card_lottery
