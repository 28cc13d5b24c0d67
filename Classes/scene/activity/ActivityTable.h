// Tiles of the activity hub, one for each activity (limited-time event or game mode), and their scroll view.
#pragma once
#include <array>
#include <vector>

#include "control/NumberLabels.h"
#include "control/TouchPriority.h"
#include "engine/Sprite.h"

namespace qorv::scene::activity {

/// Display data for an activity's tile.
struct ActivityTileData {
    std::uint32_t activityId;
    const char* nameKey;
    bool isLocked;
    int todoCount;  // number of pending tasks, shown on the tile's badge
};

class ActivityTableItem : public LayoutWidget<ActivityTableItem> {
public:
    enum Status { kOpen, kEmpty, kLocked };

    static constexpr auto kClass = "scene::activity::ActivityTableItem";
    static void bind(Binding<ActivityTableItem>& binding) {
        binding.members({LAYOUT_MEMBER(icon1_), LAYOUT_MEMBER(icon2_), LAYOUT_MEMBER(icon3_), LAYOUT_MEMBER(icon4_),
                         LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(numberNotification_)});
        binding.widgetClasses<control::NumberNotification>();
    }
    void onLayoutLoaded() { clear(); }

    void show(const ActivityTileData& activity);
    void clear();
    void setNotificationNumber(int todoCount) { numberNotification_->setNumber(todoCount); }
    /// Enlarges the tile while it is pressed. Has no effect on locked and empty tiles.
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

/// Container with a fixed number of tiles. Unused tiles are shown as empty.
class ActivityTablePanel : public LayoutWidget<ActivityTablePanel, control::TouchableContainer> {
public:
    static constexpr unsigned kTileCount = 12;

    static constexpr auto kClass = "scene::activity::ActivityTablePanel";
    static void bind(Binding<ActivityTablePanel>& binding) {
        binding.members({LAYOUT_MEMBER(item1_), LAYOUT_MEMBER(item2_), LAYOUT_MEMBER(item3_), LAYOUT_MEMBER(item4_),
                         LAYOUT_MEMBER(item5_), LAYOUT_MEMBER(item6_), LAYOUT_MEMBER(item7_), LAYOUT_MEMBER(item8_),
                         LAYOUT_MEMBER(item9_), LAYOUT_MEMBER(item10_), LAYOUT_MEMBER(item11_),
                         LAYOUT_MEMBER(item12_)});
        binding.widgetClasses<ActivityTableItem>();
    }
    /// Called when the player taps a tile, even if its activity is locked.
    std::function<void(const ActivityTableItem& tile)> itemClickedCallback;

    void onLayoutLoaded();
    void show(const std::vector<ActivityTileData>& activities);
    std::array<ActivityTableItem*, kTileCount> tiles() const;
    /// Returns null if the activity has no tile.
    ActivityTableItem* findTile(std::uint32_t activityId) const;

    void beginTouch(const engine::Touch& touch) override;
    void moveTouch(const engine::Touch& touch) override;
    void cancelTouch() override { releaseTouchedTile(); }
    void endTouch(const engine::Touch& touch) override;

private:
    /// Restores the touched tile's normal appearance and resets `touchedTile_`.
    void releaseTouchedTile();

    ActivityTableItem* touchedTile_ = nullptr;  // null if no tile is being touched
    Owned<ActivityTableItem> item1_, item2_, item3_, item4_, item5_, item6_, item7_, item8_, item9_, item10_, item11_,
        item12_;
};

/// Scroll view that contains the activity tiles.
class ActivityTableScrollView
    : public LayoutWidget<ActivityTableScrollView,
                          control::ScrollViewWithTouchableContainer<TouchPriority::kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::activity::ActivityTableScrollView";
    /// Centres the tile in the view. Does nothing while a tutorial step has locked scrolling.
    void scrollToTile(const ActivityTableItem& tile);
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::activity::MainUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(activityScrollView_), LAYOUT_MEMBER(tablePanel_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ActivityTableScrollView, ActivityTablePanel,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(const ActivityTableItem& tile)> itemClickedCallback;

    void onLayoutLoaded();
    /// Scrolls to an activity's tile. Returns false if the activity has no tile.
    bool scrollToActivity(std::uint32_t activityId);
    ActivityTablePanel& table() const { return *tablePanel_; }

private:
    Owned<ActivityTableScrollView> activityScrollView_;
    Owned<ActivityTablePanel> tablePanel_;  // content of the scroll view
};

}  // namespace qorv::scene::activity
