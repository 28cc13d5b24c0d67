// World map of the town. Its buttons lead to the battles, the arena and the activities.
#pragma once
#include "control/NavigateButton.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"

namespace qorv::scene::town {

enum WorldMapButtonId { kCampaignButton, kArenaButton, kActivityButton };

class WorldMapButton : public LayoutWidget<WorldMapButton, control::NavigateButton> {
public:
    static constexpr auto kClass = "scene::town::WorldMapButton";
    static void bind(Binding<WorldMapButton>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(numberNotification_)});
        binding.handlersWithoutSound({{"onClicked", &WorldMapButton::onTouched}});
        binding.widgetClasses<control::NumberNotification, control::Buttons<TouchPriority::kSceneButtons>>();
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
    static void bind(Binding<WorldMap>& binding) {
        binding.members(
            {LAYOUT_MEMBER(campaignButtonNode_), LAYOUT_MEMBER(arenaButtonNode_), LAYOUT_MEMBER(activityButtonNode_)});
        binding.widgetClasses<WorldMapButton>();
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
