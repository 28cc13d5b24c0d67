// The Styx ferry: the player sends a box of goods across the river, and opens it on the other side. Meanwhile he can
// rob the boxes of others.
#pragma once
#include "scene/activity/HubPanel.h"
#include "scene/activity/styx_ferry/LootTargetListPanel.h"
#include "scene/activity/styx_ferry/StyxControls.h"

namespace qorv::scene::activity::styx_ferry {

class StyxFerryUi : public control::popup_panel::PopupView<StyxFerryUi> {
public:
    enum Button { kStartFerry, kBoost, kOpenBox };
    /// Two faces: what to do, and the own goods.
    enum ViewType { kModeView, kBoxView };
    static constexpr auto kClass = "scene::activity::styx_ferry::StyxFerryUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/styx_ferry/main_ui";
    static void bind(Binding<StyxFerryUi>& b) {
        b.members({BOUND(scene_), BOUND(goodsDetailFrame_), BOUND(modeSelectFrame_), BOUND(boatIcon_),
                   BOUND(remainTimeLabel_), BOUND(ferryTimeLabel_), BOUND(boostButtonNode_), BOUND(startFerryButton_),
                   BOUND(openBoxButton_)});
        b.handlers({{"onExitButtonClicked", &StyxFerryUi::goBack}});
        b.codes(&StyxFerryUi::buttonClickedCallback, {{"onStartFerryButtonClicked", kStartFerry},
                                                      {"onBoostButtonClicked", kBoost},
                                                      {"onOpenBoxButtonClicked", kOpenBox}});
        b.embeds<GoodsDetailFrame, ModeSelectFrame, control::Buttons<kActivityButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;
    void setModeButtonClickedCallback(const std::function<void(int button)>& callback) {
        modeSelectFrame_->setClickedCallback(callback);
    }
    void setGoodsRefreshButtonCallback(std::function<void()> callback) {
        goodsDetailFrame_->setGoodsRefreshButtonCallback(std::move(callback));
    }

    void onLayoutLoaded();
    /// Always with the choice of what to do.
    void onEnter() override;
    void setViewType(ViewType type);
    void refresh();
    /// Before it is shown: the player finds it as he has left it, open.
    void comeBack() { isBack_ = true; }

private:
    const char* enterTimeline() const override { return isBack_ ? "box_to_mode" : "enter"; }
    void goBack();
    void scheduledRefresh(float);
    void updateBoatIcon();
    void updateButtons();

    bool isBack_ = false;
    ViewType type_ = kModeView;
    Owned<engine::Sprite> scene_;
    Owned<GoodsDetailFrame> goodsDetailFrame_;
    Owned<ModeSelectFrame> modeSelectFrame_;
    Owned<engine::Node> boatIcon_, boostButtonNode_, startFerryButton_, openBoxButton_;
    Owned<engine::TextLabel> remainTimeLabel_, ferryTimeLabel_;
};

/// The server decides all; what it has said last is in the `StyxDataManager`.
class StyxFerryPanel : public HubPanel<StyxFerryUi> {
public:
    bool init() override;
    void onEnter() override;
    void refresh() override { view()->refresh(); }
    void comeBack() override { view()->comeBack(); }

private:
    enum class Boat { kAshore, kUnderWay };
    /// Tells the player why not.
    bool checkAvailable(Boat wanted);
    void onModeButtonClicked(int button);
    void onLootButtonClicked();
    void onFerryButtonClicked();
    void onButtonClicked(int button);

    void invokeStyxEnter();
    void invokeStyxFerry();
    void invokeStyxReach();
    void invokeTreasureBoxGain();
    void invokeTreasureBoxOpen();

    Owned<LootTargetListPanel> lootTargetListPanel_;
};

}  // namespace qorv::scene::activity::styx_ferry
