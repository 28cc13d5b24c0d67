// The Styx ferry activity (limited-time event): the player sends a chest of goods across the river and opens it after
// its arrival. The player can also rob other players' chests.
#pragma once
#include "panel/ReloadableScreen.h"
#include "scene/activity/HubPanel.h"
#include "scene/activity/styx_ferry/LootTargetListPanel.h"
#include "scene/activity/styx_ferry/StyxControls.h"

namespace qorv::scene::activity::styx_ferry {

class StyxFerryUi : public control::popup_panel::PopupView<StyxFerryUi> {
public:
    enum Button { kStartFerry, kBoost, kOpenBox };
    /// Pages of the view. `kModeView` offers the choice between the player's own ferry and other players' chests.
    /// `kChestView` shows the player's own chest.
    enum ViewType { kModeView, kChestView };
    static constexpr auto kClass = "scene::activity::styx_ferry::StyxFerryUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/styx_ferry/main_ui";
    static void bind(Binding<StyxFerryUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(goodsDetailFrame_), LAYOUT_MEMBER(modeSelectFrame_),
                         LAYOUT_MEMBER(boatIcon_), LAYOUT_MEMBER(remainTimeLabel_), LAYOUT_MEMBER(ferryTimeLabel_),
                         LAYOUT_MEMBER(boostButtonNode_), LAYOUT_MEMBER(startFerryButton_),
                         LAYOUT_MEMBER(openBoxButton_)});
        binding.handlers({{"onExitButtonClicked", &StyxFerryUi::goBack}});
        binding.buttonHandlers(&StyxFerryUi::buttonClickedCallback, {{"onStartFerryButtonClicked", kStartFerry},
                                                                     {"onBoostButtonClicked", kBoost},
                                                                     {"onOpenBoxButtonClicked", kOpenBox}});
        binding.widgetClasses<GoodsDetailFrame, ModeSelectFrame, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;
    void setModeButtonClickedCallback(const std::function<void(int button)>& callback) {
        modeSelectFrame_->setClickedCallback(callback);
    }
    void setGoodsRefreshButtonCallback(std::function<void()> callback) {
        goodsDetailFrame_->setGoodsRefreshButtonCallback(std::move(callback));
    }

    void onLayoutLoaded();
    /// Always shows the `kModeView` page first.
    void onEnter() override;
    void setViewType(ViewType type);
    void refresh();
    /// Call this before the view appears after a battle. The view then skips its opening animation, and plays the one
    /// for returning from the chest page instead.
    void prepareForReturn() { entersFromChestPage_ = true; }

private:
    const char* enterTimeline() const override { return entersFromChestPage_ ? "box_to_mode" : "enter"; }
    void goBack();
    void scheduledRefresh(float);
    void updateBoatIcon();
    void updateButtons();

    bool entersFromChestPage_ = false;  // whether the next enter timeline starts on the `kChestView` page
    ViewType currentPage_ = kModeView;
    Owned<engine::Sprite> scene_;
    Owned<GoodsDetailFrame> goodsDetailFrame_;
    Owned<ModeSelectFrame> modeSelectFrame_;
    Owned<engine::Node> boatIcon_, boostButtonNode_, startFerryButton_, openBoxButton_;
    Owned<engine::TextLabel> remainTimeLabel_, ferryTimeLabel_;
};

/// Panel for the Styx ferry. Shows the state from the server's latest response, which is stored in `StyxDataManager`.
class StyxFerryPanel : public HubPanel<StyxFerryUi>, public panel::ReloadableScreen {
public:
    bool init() override;
    void onEnter() override;
    void refresh() override { view()->refresh(); }
    void prepareForReturn() override { view()->prepareForReturn(); }

private:
    void reload() override { invokeStyxEnter(); }
    enum class FerryState { kNotFerrying, kFerrying };
    /// Returns whether the activity is open and the ferry is in the required state. If not, shows the reason to the
    /// player.
    bool checkAvailable(FerryState requiredState);
    void onModeButtonClicked(int button);
    void onLootButtonClicked();
    void onFerryButtonClicked();
    void onButtonClicked(int button);

    void invokeStyxEnter();
    void invokeStyxFerry();
    /// Makes the ferry arrive immediately.
    void invokeStyxReach();
    /// Replaces the contents of the player's chest with other rewards, for free or for diamonds.
    void invokeTreasureBoxGain();
    void invokeTreasureBoxOpen();

    Owned<LootTargetListPanel> lootTargetListPanel_;
};

}  // namespace qorv::scene::activity::styx_ferry
