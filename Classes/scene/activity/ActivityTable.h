// The activity hub's tiles, and the scroll view that contains them.
#pragma once
#include <array>
#include <vector>

#include "control/NumberLabels.h"
#include "control/TouchPriority.h"
#include "engine/Sprite.h"

namespace qorv::scene::activity {

/// Display data for an activity's tile.
struct ActivityState {
    std::uint32_t activityId;
    const char* nameKey;
    bool isLocked;
    int todoCount;  // number of pending tasks, shown on the tile's badge
};

class ActivityTableItem : public LayoutWidget<ActivityTableItem> {
public:
    enum Status { kOpen, kEmpty, kLocked };

    static constexpr auto kClass = "scene::activity::ActivityTableItem";
    static void bind(Binding<ActivityTableItem>& b) {
        b.members({BOUND(icon1_), BOUND(icon2_), BOUND(icon3_), BOUND(icon4_), BOUND(nameLabel_),
                   BOUND(numberNotification_)});
        b.embeds<control::NumberNotification>();
    }
    void onLayoutLoaded() { clear(); }

    void show(const ActivityState& activity);
    void clear();
    void setNotificationNumber(int todoCount) { numberNotification_->setNumber(todoCount); }
    /// Enlarges the tile while the player touches it. Locked and empty tiles don't change.
    void setPressed(bool pressed);

    Status status() const { return status_; }
    /// Returns 0 if the tile is empty.
    std::uint32_t activityId() const { return activityId_; }

private:
    void setStatus(Status status);

    std::uint32_t activityId_ = 0;
    Status status_ = kEmpty;
    /// All four sprites show the activity's banner. The tile's status determines which of them are visible.
    Owned<engine::Sprite> icon1_, icon2_, icon3_, icon4_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<control::NumberNotification> numberNotification_;
};

/// Container with a fixed number of tiles. Tiles without an activity are shown as empty.
class ActivityTablePanel : public LayoutWidget<ActivityTablePanel, control::TouchableContainer> {
public:
    static constexpr unsigned kTiles = 12;

    static constexpr auto kClass = "scene::activity::ActivityTablePanel";
    static void bind(Binding<ActivityTablePanel>& b) {
        b.members({BOUND(item1_), BOUND(item2_), BOUND(item3_), BOUND(item4_), BOUND(item5_), BOUND(item6_),
                   BOUND(item7_), BOUND(item8_), BOUND(item9_), BOUND(item10_), BOUND(item11_), BOUND(item12_)});
        b.embeds<ActivityTableItem>();
    }
    /// Called when the player taps a tile, even if its activity is locked.
    std::function<void(const ActivityTableItem& item)> itemClickedCallback;

    void onLayoutLoaded();
    void show(const std::vector<ActivityState>& activities);
    std::array<ActivityTableItem*, kTiles> items() const;
    /// Returns null if the activity has no tile.
    ActivityTableItem* itemOf(std::uint32_t activityId) const;

    void beginTouch(const engine::Touch& touch) override;
    void moveTouch(const engine::Touch& touch) override;
    void cancelTouch() override { letGo(); }
    void endTouch(const engine::Touch& touch) override;

private:
    void letGo();

    ActivityTableItem* touched_ = nullptr;  // tile that the player is touching; null if none
    Owned<ActivityTableItem> item1_, item2_, item3_, item4_, item5_, item6_, item7_, item8_, item9_, item10_, item11_,
        item12_;
};

/// Scroll view that contains the activity tiles.
class ActivityTableScrollView
    : public LayoutWidget<ActivityTableScrollView, control::ScrollViewWithTouchableContainer<kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::activity::ActivityTableScrollView";
    void showInMiddle(const ActivityTableItem& item);
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::activity::MainUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(activityScrollView_), BOUND(tablePanel_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", 0}});
        b.embeds<ActivityTableScrollView, ActivityTablePanel, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(const ActivityTableItem& item)> itemClickedCallback;

    void onLayoutLoaded();
    /// Scrolls to an activity's tile. Returns false if the activity has no tile.
    bool focusActivity(std::uint32_t activityId);
    ActivityTablePanel& table() const { return *tablePanel_; }

private:
    Owned<ActivityTableScrollView> activityScrollView_;
    Owned<ActivityTablePanel> tablePanel_;  // content of the scroll view
};

}  // namespace qorv::scene::activity
