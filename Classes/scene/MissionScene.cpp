#include "scene/MissionScene.h"

#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "panel/level_up/LevelUpPanel.h"
#include "panel/tutorial/InstructionPanel.h"
#include "utility/Localization.h"

namespace qorv::scene {

using mission::Entry;
using mission::MissionFlow;

void MissionScene::onEnter() {
    MessageBoxScene::onEnter();
    MissionFlow::instance().delegate = this;
    wasCovered_ = true;  // forces `checkMissionQueue` to check the queue in the next frame
    schedule(&MissionScene::checkMissionQueue);
}

void MissionScene::onExit() {
    MessageBoxScene::onExit();
    // Don't unregister the next scene: during a fade, it has already registered itself.
    if (MissionFlow::instance().delegate == this) MissionFlow::instance().delegate = nullptr;
}

void MissionScene::preloadMissions() {
    MissionFlow::instance().delegate = this;
    MissionFlow::instance().preload();  // calls `preloadEntry` for the queued entries
}

void MissionScene::startMissions() {
    showsMissions_ = true;
    wasCovered_ = true;  // forces `checkMissionQueue` to check the queue in the next frame
}

/// Called every frame. Shows the next entry from the queue that this scene can show, but only while nothing covers the
/// scene.
void MissionScene::checkMissionQueue(float) {
    const bool isCovered =
        engine::TouchDispatcher::instance().findModalAbove(*this) || engine::Director::instance().isChangingScene();
    if (isCovered) wasCovered_ = true;
    MissionFlow& flow = MissionFlow::instance();
    if (isCovered || !showsMissions_ || flow.delegate != this) return;
    // Only check again if the scene has been covered or new entries were queued since the last check. Otherwise, the
    // queue still contains no entry that this scene can show.
    const bool hasNewEntries = flow.addedEntryCount() != addedEntryCountAtLastCheck_;
    if (!wasCovered_ && !hasNewEntries) return;
    wasCovered_ = false;
    addedEntryCountAtLastCheck_ = flow.addedEntryCount();
    isCheckingQueue_ = true;  // at all other times, `processMission` declines entries
    flow.checkFirst();
    isCheckingQueue_ = false;
}

bool MissionScene::processMission(const std::shared_ptr<Entry>& entry) {
    using pb::entity::game::event_data::EventList_Event_Name;
    // Entries are also offered when a server response arrives. Decline them, because the scene must show the result of
    // the response first.
    if (!isCheckingQueue_) return false;
    const bool isShown = showEntry(*entry);
    if (!isShown) return false;
    if (entry->kind == Entry::kEnterTutorial)
        LOG_INFO("EventList_Event_%s",
                 EventList_Event_Name(static_cast<const mission::EnterTutorial&>(*entry).payload).c_str());
    return true;
}

// --- Mission entries that can follow a battle

bool MissionScene::showPostBattleEntry(const Entry& entry) {
    switch (entry.kind) {
        case Entry::kDisplayPlayerLevelUp:
            if (auto* const panel = createNode<panel::level_up::LevelUpPanel>()) {
                panel->setUpgradeData(*static_cast<const mission::DisplayPlayerLevelUp&>(entry).payload);
                addChild(panel);
            }
            return true;
        case Entry::kEnterTutorial:
            return showGift(static_cast<const mission::EnterTutorial&>(entry).payload);
        case Entry::kEnableFeature:
            return showFeature(static_cast<const mission::EnableFeature&>(entry).payload);
        default:
            return false;
    }
}

bool MissionScene::showGift(std::uint32_t event) {
    using namespace pb::entity::game::event_data;
    switch (event) {
        case EventList_Event_FORMATION_ADD:
            showMessageThenOpen("FORMATION_ADD_CONFIRM", routes::toFormation);
            return true;
        case EventList_Event_LEVEL_UP_PACK:
            showMessageThenOpen("LEVEL_UP_PACK_CONFIRM", routes::toActivities);
            return true;
        default:
            LOG_INFO("Unknown tutorial: %u", event);
            return false;
    }
}

void MissionScene::showMessageThenOpen(const char* textKey, void (*openScene)()) {
    auto* const box = showConfirmMessageBox(utility::localizedString(textKey));
    if (box) box->setButtons("CONFIRM", nullptr, [openScene](Buttons) { openScene(); });
}

/// Shows a popup that explains an unlocked feature. Then opens the town, where the feature's tutorial continues.
/// Returns false if the feature has no tutorial.
bool MissionScene::showFeature(int feature) {
    using namespace pb::entity::game::event_data;
    using town::ViewOption;
    static constexpr std::pair<int, ViewOption> kTownViews[] = {{BLOOD_BATTLE, ViewOption::kBloodBattle},
                                                                {ARENA, ViewOption::kArena},
                                                                {EQUIPMENT_UPGRADE, ViewOption::kEquipmentUpgrade},
                                                                {SKILL_UPGRADE, ViewOption::kSkillUpgrade},
                                                                {SOUL_STAR, ViewOption::kSoulStar}};
    for (const auto& [featureWithTutorial, townView] : kTownViews) {
        if (featureWithTutorial != feature) continue;
        auto* const panel = createNode<panel::tutorial::InstructionPanel>(feature);
        if (!panel) return true;
        panel->closedCallback = [townView = townView](int) { routes::toTown(townView); };
        addChild(panel);
        return true;
    }
    return false;
}

}  // namespace qorv::scene
