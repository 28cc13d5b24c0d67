// World map of the town. Its buttons lead to the battles, the arena and the activities.
#pragma once
#include "control/NavigateButton.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"

namespace qorv::scene::town {

enum WorldMapButtonId { kCampaignDoor, kArenaDoor, kActivityDoor };

class WorldMapButton : public LayoutWidget<WorldMapButton, control::NavigateButton> {
public:
    static constexpr auto kClass = "scene::town::WorldMapButton";
    static void bind(Binding<WorldMapButton>& b) {
        b.optionalMembers({BOUND(numberNotification_)});
        b.silentHandlers({{"onClicked", &WorldMapButton::onTouched}});
        b.embeds<control::NumberNotification, control::Buttons<kSceneButtons>>();
    }
    std::function<void()> clickCallback;

    void onLayoutLoaded();
    void setNumber(int number);

private:
    void onTouched(engine::ButtonEvent event);
    Owned<control::NumberNotification> numberNotification_;
};

class WorldMap : public LayoutWidget<WorldMap, engine::Layer> {
public:
    static constexpr auto kClass = "scene::town::WorldMap";
    static void bind(Binding<WorldMap>& b) {
        b.members({BOUND(campaignButtonNode_), BOUND(arenaButtonNode_), BOUND(activityButtonNode_)});
        b.embeds<WorldMapButton>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();
    WorldMapButton* button(int id) const;
    void refreshActivityButtonForNumber(int number) { activityButtonNode_->setNumber(number); }

private:
    Owned<WorldMapButton> campaignButtonNode_;
    Owned<WorldMapButton> arenaButtonNode_;
    Owned<WorldMapButton> activityButtonNode_;
};

}  // namespace qorv::scene::town
