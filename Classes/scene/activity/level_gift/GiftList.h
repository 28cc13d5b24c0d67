// The packages that wait for the player at his levels, side by side.
#pragma once
#include <optional>

#include "Entity/Game/Config/PlayerLevelPackage.pb.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/tableview/TableList.h"

namespace qorv::scene::activity::level_gift {

using pb::entity::game::config::PlayerLevelPackage;
using Packages = google::protobuf::RepeatedPtrField<PlayerLevelPackage>;

/// One thing in a package, and how many of it.
class GiftIcon : public LayoutWidget<GiftIcon> {
public:
    static constexpr auto kClass = "scene::activity::level_gift::GiftIcon";
    static void bind(Binding<GiftIcon>& b) {
        b.members({BOUND(icon_), BOUND(multiIcon_), BOUND(quantityLabelNode_), BOUND(qualityIcon_)});
        b.embeds<control::QualityIcon>();
    }
    void onLayoutLoaded();
    void setLooted(const pb::entity::common::Looted& looted);

private:
    engine::Point multiPlace_;  // before a number without digits
    Owned<engine::Sprite> icon_;
    Owned<engine::Node> multiIcon_;
    Owned<engine::Node> quantityLabelNode_;
    Owned<control::LabelAtlasWithKerning> quantityLabel_;
    Owned<control::QualityIcon> qualityIcon_;
};

class GiftListItemLayer : public LayoutWidget<GiftListItemLayer, engine::Layer> {
public:
    enum State { kAvailable, kTaken, kLocked };
    enum Code { kTapped, kTake };

    static constexpr auto kClass = "scene::activity::level_gift::GiftListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/level_gift/fragment/gift_list_item";
    static void bind(Binding<GiftListItemLayer>& b) {
        b.members({BOUND(levelLabelNode_), BOUND(icon1_), BOUND(icon2_), BOUND(icon3_), BOUND(takeButton_)});
        b.codes(&GiftListItemLayer::clickCallback, {{"onTakeButtonClicked", kTake}});
        b.embeds<GiftIcon, control::Buttons<kActivityButtons>>();
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded();
    /// As the player's level and his bag tell.
    void setPackage(const PlayerLevelPackage& package);
    static State stateForPackage(const PlayerLevelPackage& package);
    engine::Node* takeButton() const { return takeButton_.get(); }

private:
    Owned<engine::Node> levelLabelNode_;
    Owned<control::LabelAtlasWithKerning> levelLabel_;
    Owned<GiftIcon> icon1_, icon2_, icon3_;
    Owned<engine::Node> takeButton_;
};

/// It begins at the player's level. Later he finds it where he left it, with all packages as they are by then.
class GiftListView
    : public control::tableview::SharedRowList<GiftListView, GiftListItemLayer, const Packages, kActivityLists> {
public:
    static constexpr auto kClass = "scene::activity::level_gift::GiftListView";
    static void show(GiftListItemLayer& row, const PlayerLevelPackage& package) { row.setPackage(package); }

    bool init() override;
    void setPackages(std::shared_ptr<const Packages> packages);
    /// What the player has or has reached meanwhile.
    void refresh();
    void onEnter() override;
    void onExit() override;

    /// Of the first package that can be taken; null when there is none, or until the list has gone there.
    engine::Node* firstTakeButton();

private:
    std::optional<engine::Point> place_;
};

}  // namespace qorv::scene::activity::level_gift
