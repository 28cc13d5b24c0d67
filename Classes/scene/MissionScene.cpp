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
    wasCovered_ = true;
    schedule(&MissionScene::lookForMissions);
}

void MissionScene::onExit() {
    MessageBoxScene::onExit();
    if (MissionFlow::instance().delegate == this) MissionFlow::instance().delegate = nullptr;
}

void MissionScene::preloadMissions() {
    MissionFlow::instance().delegate = this;
    MissionFlow::instance().preload();
}

void MissionScene::startMissions() {
    shows_ = true;
    wasCovered_ = true;
}

void MissionScene::lookForMissions(float) {
    const bool covered =
        engine::TouchDispatcher::instance().modalOver(*this) || engine::Director::instance().isChangingScene();
    wasCovered_ |= covered;
    MissionFlow& flow = MissionFlow::instance();
    if (covered || !shows_ || flow.delegate != this) return;
    if (!wasCovered_ && arrivals_ == flow.arrivals()) return;
    wasCovered_ = false;
    arrivals_ = flow.arrivals();
    asks_ = true;
    flow.checkFirst();
    asks_ = false;
}

bool MissionScene::processMission(const std::shared_ptr<Entry>& entry) {
    using pb::entity::game::event_data::EventList_Event_Name;
    if (!asks_ || !showEntry(*entry)) return false;
    if (entry->kind == Entry::kEnterTutorial)
        LOG_INFO("EventList_Event_%s",
                 EventList_Event_Name(static_cast<const mission::EnterTutorial&>(*entry).payload).c_str());
    return true;
}

// --- Mission entries that can follow a battle

bool MissionScene::showGain(const Entry& entry) {
    switch (entry.kind) {
        case Entry::kDisplayPlayerLevelUp:
            if (auto* const panel = createNode<panel::level_up::LevelUpPanel>()) {
                panel->setUpgradeData(*static_cast<const mission::DisplayPlayerLevelUp&>(entry).payload);
                addChild(panel);
            }
            return true;
        case Entry::kEnterTutorial:
            return announceGift(static_cast<const mission::EnterTutorial&>(entry).payload);
        case Entry::kEnableFeature:
            return introduceFeature(static_cast<const mission::EnableFeature&>(entry).payload);
        default:
            return false;
    }
}

bool MissionScene::announceGift(std::uint32_t event) {
    using namespace pb::entity::game::event_data;
    if (event == EventList_Event_FORMATION_ADD) return tellThenGo("FORMATION_ADD_CONFIRM", routes::toFormation), true;
    if (event == EventList_Event_LEVEL_UP_PACK) return tellThenGo("LEVEL_UP_PACK_CONFIRM", routes::toActivities), true;
    LOG_INFO("Unknown tutorial: %u", event);
    return false;
}

void MissionScene::tellThenGo(const char* textKey, void (*go)()) {
    auto* const box = showConfirmMessageBox(utility::localizedString(textKey));
    if (box) box->setAnswers("CONFIRM", nullptr, [go](Buttons) { go(); });
}

/// Shows a popup that explains an unlocked feature. Then opens the town, where the feature's tutorial continues.
/// Returns false if the feature has no tutorial.
bool MissionScene::introduceFeature(int feature) {
    using namespace pb::entity::game::event_data;
    using town::ViewOption;
    static constexpr std::pair<int, ViewOption> kTutorials[] = {{BLOOD_BATTLE, ViewOption::kBloodBattle},
                                                                {ARENA, ViewOption::kArena},
                                                                {EQUIPMENT_UPGRADE, ViewOption::kEquipmentUpgrade},
                                                                {SKILL_UPGRADE, ViewOption::kSkillUpgrade},
                                                                {SOUL_STAR, ViewOption::kSoulStar}};
    for (const auto& [known, tutorial] : kTutorials) {
        if (known != feature) continue;
        auto* const panel = createNode<panel::tutorial::InstructionPanel>(feature);
        if (!panel) return true;
        panel->closedCallback = [tutorial = tutorial](int) { routes::toTown(tutorial); };
        addChild(panel);
        return true;
    }
    return false;
}

}  // namespace qorv::scene
