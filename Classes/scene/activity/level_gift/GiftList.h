// Horizontal list of gift packages. Each one is unlocked when the player reaches a specific level.
#pragma once
#include <optional>

#include "Entity/Game/Config/PlayerLevelPackage.pb.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/tableview/TableList.h"

namespace qorv::scene::activity::level_gift {

using pb::entity::game::config::PlayerLevelPackage;
using Packages = google::protobuf::RepeatedPtrField<PlayerLevelPackage>;

/// Icon for one item in a package, with its quantity.
class GiftIcon : public LayoutWidget<GiftIcon> {
public:
    static constexpr auto kClass = "scene::activity::level_gift::GiftIcon";
    static void bind(Binding<GiftIcon>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(multiIcon_), LAYOUT_MEMBER(quantityLabelNode_),
                         LAYOUT_MEMBER(qualityIcon_)});
        binding.widgetClasses<control::QualityIcon>();
    }
    void onLayoutLoaded();
    void setLooted(const pb::entity::common::Looted& reward);

private:
    engine::Point initialMultiIconPosition_;  // the multiplication sign's position in the layout
    Owned<engine::Sprite> icon_;
    Owned<engine::Node> multiIcon_;
    Owned<engine::Node> quantityLabelNode_;
    Owned<control::LabelAtlasWithKerning> quantityLabel_;
    Owned<control::QualityIcon> qualityIcon_;
};

class GiftListItemLayer : public LayoutWidget<GiftListItemLayer, engine::Layer> {
public:
    enum State { kAvailable, kTaken, kLocked };
    enum Code { kRowTapped, kTakeTapped };

    static constexpr auto kClass = "scene::activity::level_gift::GiftListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/level_gift/fragment/gift_list_item";
    static void bind(Binding<GiftListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(levelLabelNode_), LAYOUT_MEMBER(icon1_), LAYOUT_MEMBER(icon2_),
                         LAYOUT_MEMBER(icon3_), LAYOUT_MEMBER(takeButton_)});
        binding.buttonHandlers(&GiftListItemLayer::clickCallback, {{"onTakeButtonClicked", kTakeTapped}});
        binding.widgetClasses<GiftIcon, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded();
    /// Shows a package. The package is locked until the player reaches its level, and marked as taken after the player
    /// opens it.
    void setPackage(const PlayerLevelPackage& package);
    static State stateForPackage(const PlayerLevelPackage& package);
    engine::Node* takeButton() const { return takeButton_.get(); }

private:
    Owned<engine::Node> levelLabelNode_;
    Owned<control::LabelAtlasWithKerning> levelLabel_;
    Owned<GiftIcon> icon1_, icon2_, icon3_;
    Owned<engine::Node> takeButton_;
};

/// List of the gift packages. Initially, it is scrolled to the player's level. When the panel is opened again, the list
/// keeps its scroll position.
class GiftListView : public control::tableview::SharedRowList<GiftListView, GiftListItemLayer, const Packages,
                                                              TouchPriority::kActivityLists> {
public:
    static constexpr auto kClass = "scene::activity::level_gift::GiftListView";
    static void show(GiftListItemLayer& row, const PlayerLevelPackage& package) { row.setPackage(package); }

    bool init() override;
    void setPackages(std::shared_ptr<const Packages> packages);
    /// Updates the state of all packages.
    void refresh();
    void onEnter() override;
    void onExit() override;

    /// Returns the button of the first package that can be opened, or null if there is none. If that package isn't
    /// visible yet, scrolls to it and returns null; the next call returns its button.
    engine::Node* scrollToFirstTakeButton();

private:
    std::optional<engine::Point> savedOffset_;  // scroll offset when the list last left the screen
};

}  // namespace qorv::scene::activity::level_gift
