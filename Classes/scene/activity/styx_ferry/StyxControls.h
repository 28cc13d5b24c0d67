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

/// Button that opens the page for the player's own ferry. It shows a countdown until the ferry closes. After that, the
/// player can't start it.
class FerryButton : public LayoutWidget<FerryButton> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::FerryButton";
    static void bind(Binding<FerryButton>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(remainTimeLabel_),
                         LAYOUT_MEMBER(particleSystem_)});
        binding.buttonHandlers(&FerryButton::clickedCallback, {{"onButtonClicked", kFerry}});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(int button)> clickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();

private:
    /// `kStart`: the player can start the ferry. `kClosed`: it's too late to start it. `kCheck`: the ferry is on its
    /// way, and the player can check its progress.
    enum ViewMode { kStart, kClosed, kCheck };
    void setViewMode(ViewMode mode);
    void updateLabel(float);

    DisplayedValue<ViewMode> displayedMode_{ViewMode(3)};  // invalid, so that the first `setViewMode` is never skipped
    Owned<engine::Sprite> scene_, icon_;
    Owned<engine::TextLabel> remainTimeLabel_;
    Owned<engine::Particles> particleSystem_;
};

class LootButton : public LayoutWidget<LootButton> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::LootButton";
    static void bind(Binding<LootButton>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(silverBoxIcon_),
                         LAYOUT_MEMBER(goldenBoxIcon_), LAYOUT_MEMBER(particleSystem1_),
                         LAYOUT_MEMBER(particleSystem2_), LAYOUT_MEMBER(particleSystem3_)});
        binding.buttonHandlers(&LootButton::clickedCallback, {{"onButtonClicked", kLoot}});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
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
    static void bind(Binding<ModeSelectFrame>& binding) {
        binding.members({LAYOUT_MEMBER(ferryButton_), LAYOUT_MEMBER(lootButton_)})
            .widgetClasses<FerryButton, LootButton>();
    }
    void onLayoutLoaded();
    void setClickedCallback(const std::function<void(int button)>& callback);
    void refresh() { ferryButton_->refresh(); }

private:
    Owned<FerryButton> ferryButton_;
    Owned<LootButton> lootButton_;
};

// --- Contents of the player's treasure chest

class GoodsItemLabel : public LayoutWidget<GoodsItemLabel> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::GoodsItemLabel";
    static void bind(Binding<GoodsItemLabel>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(quantityLabel_), LAYOUT_MEMBER(timesLabel_),
                         LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(qualityIcon_)});
        binding.widgetClasses<control::QualityIcon>();
    }
    /// Shows an item. Hides the label if the item's type or ID is unknown.
    void setItem(const pb::entity::common::Looted& item);

private:
    Owned<engine::TextLabel> nameLabel_, quantityLabel_;
    Owned<engine::TextLabel> timesLabel_;  // never shown; declared only because the layout contains it
    Owned<engine::Sprite> icon_;
    Owned<control::QualityIcon> qualityIcon_;
};

/// Button that replaces the contents of the player's chest with other rewards. The first few replacements are free;
/// further ones cost diamonds.
class RefreshGoodsButton : public LayoutWidget<RefreshGoodsButton> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::RefreshGoodsButton";
    static void bind(Binding<RefreshGoodsButton>& binding) {
        binding.members({LAYOUT_MEMBER(freeTimesLabel_)})
            .handlers({{"onButtonClicked", &RefreshGoodsButton::reportClick}});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void()> clickedCallback;

    void refresh();

private:
    void reportClick() { safeCallFunction(clickedCallback); }
    Owned<engine::TextLabel> freeTimesLabel_;
};

class GoodsDetailFrame : public LayoutWidget<GoodsDetailFrame> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::GoodsDetailFrame";
    static void bind(Binding<GoodsDetailFrame>& binding) {
        binding.members({LAYOUT_MEMBER(goodsLabel1_), LAYOUT_MEMBER(goodsLabel2_), LAYOUT_MEMBER(goodsLabel3_),
                         LAYOUT_MEMBER(goodsLabel4_), LAYOUT_MEMBER(refreshGoodsButton_)});
        binding.widgetClasses<GoodsItemLabel, RefreshGoodsButton>();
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
