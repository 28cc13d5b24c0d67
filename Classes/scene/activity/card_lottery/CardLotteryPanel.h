// The card lottery activity. The player uncovers nine cards, each of which shows a number of diamonds. The server
// determines the cards and the prize.
#pragma once
#include <array>

#include "scene/activity/HubPanel.h"

namespace qorv::net::remote_api::contract::game::activity {
struct CardLottery;
}

namespace qorv::scene::activity::card_lottery {

class LotteryMosaic : public LayoutWidget<LotteryMosaic> {
public:
    static constexpr auto kClass = "scene::activity::card_lottery::LotteryMosaic";
    void onLayoutLoaded() { setValue(0); }
    /// Uncovers the card to show a number of diamonds. Covers the card instead if the layout has no picture for this
    /// number, for example for 0.
    void setValue(unsigned diamonds);

private:
    ShownValue<const char*> timeline_{nullptr};
};

class LotteryMosaicTable : public LayoutWidget<LotteryMosaicTable> {
public:
    static constexpr unsigned kMosaics = 9;
    static constexpr unsigned kNone = kMosaics;

    static constexpr auto kClass = "scene::activity::card_lottery::LotteryMosaicTable";
    static void bind(Binding<LotteryMosaicTable>& b) {
        b.members({BOUND(mosaic1_), BOUND(mosaic2_), BOUND(mosaic3_), BOUND(mosaic4_), BOUND(mosaic5_), BOUND(mosaic6_),
                   BOUND(mosaic7_), BOUND(mosaic8_), BOUND(mosaic9_)});
        b.embeds<LotteryMosaic>();
    }
    void onLayoutLoaded();
    void reset();
    void setMosaicValueForIndex(unsigned index, unsigned diamonds);
    /// Returns the index of the touched card, or `kNone`.
    unsigned indexAt(const engine::Touch& touch) const;

private:
    std::array<LotteryMosaic*, kMosaics> mosaics() const;
    Owned<LotteryMosaic> mosaic1_, mosaic2_, mosaic3_, mosaic4_, mosaic5_, mosaic6_, mosaic7_, mosaic8_, mosaic9_;
};

class CardLotteryUi : public control::popup_panel::PopupView<CardLotteryUi> {
public:
    static constexpr auto kClass = "scene::activity::card_lottery::CardLotteryUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/card_lottery/card_lottery_ui";
    static void bind(Binding<CardLotteryUi>& b) {
        b.members(
            {BOUND(scene_), BOUND(mosaicTable_), BOUND(freeTimesLabel_), BOUND(diamondLabel_), BOUND(exitButton_)});
        b.codes(&CardLotteryUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.embeds<LotteryMosaicTable, control::Buttons<kActivityButtons>>();
    }
    void onLayoutLoaded();
    void showFreeTimes(unsigned times);
    void showDiamonds(unsigned diamonds);
    void showExitButton(bool shown) { exitButton_->setVisible(shown); }
    LotteryMosaicTable& board() const { return *mosaicTable_; }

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
    /// Updates the number of free games and the player's diamonds, but not the cards.
    void refresh() override;

    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override { uncover(touch); }
    void onTouchEnded(const engine::Touch& touch) override { uncover(touch); }

private:
    using CardLottery = net::remote_api::contract::game::activity::CardLottery;
    enum State { kIdle, kWaiting, kUncovering, kResultPending };
    struct Mosaic {
        unsigned diamonds = 0;
        bool isUncovered = false;
    };

    void playLottery();
    void showDiamondNotice();
    void useDiamond();
    void invokeCardLottery(unsigned cost);
    void handleCardLottery(const CardLottery& answer, unsigned cost);
    void uncover(const engine::Touch& touch);
    void showResult(float);
    void endPlay();

    State state_ = kIdle;
    bool isPaymentAgreed_ = false;  // whether the player has agreed to pay with diamonds
    bool isOnBoard_ = false;        // whether the current touch began on the cards
    std::array<Mosaic, LotteryMosaicTable::kMosaics> mosaics_;
    unsigned winAmount_ = 0;
    unsigned shownDiamonds_ = 0;
    int withheld_ = 0;  // diamonds already credited by the server, but hidden until the game ends
};

}  // namespace qorv::scene::activity::card_lottery
