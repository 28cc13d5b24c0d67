// Widgets for the Styx ferry view. They show the data stored in `StyxDataManager`.
#pragma once
#include <array>

#include "control/Icons.h"
#include "control/TouchPriority.h"
#include "engine/Particles.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::pb::entity::common {
class Looted;
}

namespace qorv::scene::activity::styx_ferry {

// --- Choice between the player's own ferry and other players' treasure chests

enum ModeSelectButton { kLoot, kFerry };

/// Button that opens the page for the player's own ferry. It shows how much time the player has left to start the
/// ferry.
class FerryButton : public LayoutWidget<FerryButton> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::FerryButton";
    static void bind(Binding<FerryButton>& b) {
        b.members({BOUND(scene_), BOUND(icon_), BOUND(remainTimeLabel_), BOUND(particleSystem_)});
        b.codes(&FerryButton::clickedCallback, {{"onButtonClicked", kFerry}});
        b.embeds<control::Buttons<kActivityButtons>>();
    }
    std::function<void(int button)> clickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();

private:
    enum ViewMode { kStart, kClosed, kCheck };
    void setViewMode(ViewMode mode);
    void updateLabel(float);

    ShownValue<ViewMode> mode_{ViewMode(3)};
    Owned<engine::Sprite> scene_, icon_;
    Owned<engine::TextLabel> remainTimeLabel_;
    Owned<engine::Particles> particleSystem_;
};

class LootButton : public LayoutWidget<LootButton> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::LootButton";
    static void bind(Binding<LootButton>& b) {
        b.members({BOUND(scene_), BOUND(icon_), BOUND(silverBoxIcon_), BOUND(goldenBoxIcon_), BOUND(particleSystem1_),
                   BOUND(particleSystem2_), BOUND(particleSystem3_)});
        b.codes(&LootButton::clickedCallback, {{"onButtonClicked", kLoot}});
        b.embeds<control::Buttons<kActivityButtons>>();
    }
    std::function<void(int button)> clickedCallback;

    void onLayoutLoaded();

private:
    Owned<engine::Sprite> scene_, icon_, silverBoxIcon_, goldenBoxIcon_;
    Owned<engine::Particles> particleSystem1_, particleSystem2_, particleSystem3_;
};

class ModeSelectFrame : public LayoutWidget<ModeSelectFrame> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::ModeSelectFrame";
    static void bind(Binding<ModeSelectFrame>& b) {
        b.members({BOUND(ferryButton_), BOUND(lootButton_)}).embeds<FerryButton, LootButton>();
    }
    void onLayoutLoaded();
    void setClickedCallback(const std::function<void(int button)>& callback);
    void refresh() { ferryButton_->refresh(); }

private:
    Owned<FerryButton> ferryButton_;
    Owned<LootButton> lootButton_;
};

// --- Goods in the player's treasure chest

class GoodsItemLabel : public LayoutWidget<GoodsItemLabel> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::GoodsItemLabel";
    static void bind(Binding<GoodsItemLabel>& b) {
        b.members({BOUND(nameLabel_), BOUND(quantityLabel_), BOUND(timesLabel_), BOUND(icon_), BOUND(qualityIcon_)});
        b.embeds<control::QualityIcon>();
    }
    /// Shows an item. Hides the label if the item's type or ID is unknown.
    void setItem(const pb::entity::common::Looted& goods);

private:
    Owned<engine::TextLabel> nameLabel_, quantityLabel_;
    Owned<engine::TextLabel> timesLabel_;  // keeps its text from the layout
    Owned<engine::Sprite> icon_;
    Owned<control::QualityIcon> qualityIcon_;
};

/// Button that replaces the goods in the player's chest with new ones. The first few replacements are free; further
/// ones cost diamonds.
class RefreshGoodsButton : public LayoutWidget<RefreshGoodsButton> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::RefreshGoodsButton";
    static void bind(Binding<RefreshGoodsButton>& b) {
        b.members({BOUND(freeTimesLabel_)}).handlers({{"onButtonClicked", &RefreshGoodsButton::click}});
        b.embeds<control::Buttons<kActivityButtons>>();
    }
    std::function<void()> clickedCallback;

    void refresh();

private:
    void click() { safeCallFunction(clickedCallback); }
    Owned<engine::TextLabel> freeTimesLabel_;
};

class GoodsDetailFrame : public LayoutWidget<GoodsDetailFrame> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::GoodsDetailFrame";
    static void bind(Binding<GoodsDetailFrame>& b) {
        b.members({BOUND(goodsLabel1_), BOUND(goodsLabel2_), BOUND(goodsLabel3_), BOUND(goodsLabel4_),
                   BOUND(refreshGoodsButton_)});
        b.embeds<GoodsItemLabel, RefreshGoodsButton>();
    }
    void setGoodsRefreshButtonCallback(std::function<void()> callback) {
        refreshGoodsButton_->clickedCallback = std::move(callback);
    }
    void refresh();

private:
    Owned<GoodsItemLabel> goodsLabel1_, goodsLabel2_, goodsLabel3_, goodsLabel4_;
    Owned<RefreshGoodsButton> refreshGoodsButton_;
};

}  // namespace qorv::scene::activity::styx_ferry
