// Daily quest scene. Completed quests earn points, which unlock chests.
#pragma once
#include "panel/ReloadableScreen.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/ViewScene.h"
#include "scene/daily_quest/InstructionPanel.h"
#include "scene/daily_quest/QuestViews.h"

namespace qorv::scene::daily_quest {

// Owns both popups for its whole lifetime, so they can be added again after they have been closed.
class Scene : public ViewScene<MainUi>, public panel::ReloadableScreen {
public:
    Scene();
    bool init() override;
    void onEnter() override;

private:
    // Private here, but callable through the public base class `ReloadableScreen`. It sends the
    // same request as `onEnter`, so the view is refreshed from the server's data.
    void reload() override { invokeDailyTask(); }
    void onButtonClicked(int button);
    void invokeDailyTask();
    void invokeDailyTaskBonusGet(std::uint32_t points);

    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;
    Owned<InstructionPanel> instructionPanel_;
};

}  // namespace qorv::scene::daily_quest
