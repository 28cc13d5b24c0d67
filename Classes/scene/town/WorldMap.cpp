#include "scene/town/WorldMap.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/FeatureManager.h"
#include "utility/SoundManager.h"

namespace qorv::scene::town {

LAYOUT_CLASS(WorldMap, "enter");
LAYOUT_CLASS(WorldMapButton, control::kNavigateButtonTimelines);

void WorldMapButton::onLayoutLoaded() {
    NavigateButton::onLayoutLoaded();
    if (numberNotification_) numberNotification_->onLayoutLoaded();
}

void WorldMapButton::setNumber(int number) {
    if (numberNotification_) numberNotification_->setNumber(number);
}

void WorldMapButton::onTouched(engine::ButtonEvent event) {
    using enum engine::ButtonEvent;
    setPressed(event == kDown || event == kDragIn);
    if (event != kUpInside) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    safeCallFunction(clickCallback);
}

WorldMapButton* WorldMap::button(int id) const {
    const Owned<WorldMapButton>* const buttons[] = {&campaignButtonNode_, &arenaButtonNode_, &activityButtonNode_};
    return buttons[id]->get();
}

void WorldMap::onLayoutLoaded() {
    for (int id = kCampaignButton; id <= kActivityButton; ++id) {
        button(id)->onLayoutLoaded();
        button(id)->clickCallback = [this, id] { safeCallFunction(buttonCallback, id); };
    }
    refresh();
}

void WorldMap::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void WorldMap::refresh() {
    const bool isArenaUnlocked = asset_mgr::FeatureManager::instance()->isEnabled(pb::entity::game::event_data::ARENA);
    arenaButtonNode_->setMode(isArenaUnlocked ? WorldMapButton::kNormal : WorldMapButton::kLocked);
}

}  // namespace qorv::scene::town
