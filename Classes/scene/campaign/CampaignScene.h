// Campaign scene. The player chooses a chapter and a stage (level), then fights a battle or sweeps the stage. A sweep
// repeats a completed stage several times without showing the battles.
#pragma once
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "scene/MissionScene.h"
#include "scene/ViewScene.h"
#include "scene/battle/BattleContext.h"
#include "scene/battle_result/ClearResultPanel.h"
#include "scene/campaign/LevelEntryFlow.h"
#include "scene/campaign/MainUi.h"
#include "scene/town/ViewOption.h"

namespace qorv::net::remote_api::contract::game::battle_data {
struct LevelChallenge;
struct LevelClear;
}  // namespace qorv::net::remote_api::contract::game::battle_data

namespace qorv::scene::campaign {

/// Parameters that determine what the campaign scene shows when it opens.
struct SceneOptions {
    std::uint32_t campaignClassId = 0;
    // Chapter and stage to show. If they are 0, the scene shows the stage that was played last.
    std::uint32_t chapterClassId = 0;
    std::uint32_t levelClassId = 0;
    // The tutorial battle to fight in this scene, if any, and what the town shows when the player leaves this scene.
    // Outside of tutorials, the town shows the battle selection.
    battle::TutorialBattle tutorial = battle::TutorialBattle::kNone;
    town::ViewOption townOption = town::ViewOption::kBattleSelect;

    bool isTutorial() const {
        return tutorial != battle::TutorialBattle::kNone || townOption != town::ViewOption::kBattleSelect;
    }
};

class Scene : public ViewScene<MainUi, MissionScene> {
public:
    Scene();
    using ViewScene::init;
    bool init(const SceneOptions& options);
    void onEnter() override;
    void onExit() override;

private:
    // --- The player's progress
    void invokeQueryCampaign();
    void campaignQueried();
    bool isChapterEnabled(std::uint32_t chapterIndex) const;
    /// Returns the chapter that `sceneOptions_` specifies or, if there is none, the one that was played last.
    std::uint32_t initialChapterIndex() const;
    void onChapterShown(std::uint32_t chapterIndex);
    void showTutorial();

    // --- Buttons
    void goBack();
    void onStatusBarButtonClicked(int button);
    void onMoneyExchangeClosed(int reason);
    void onBattleButtonClicked(const LevelRef& level, bool isSweep);
    void invokeLevelChallenge(const LevelRef& level, bool useDiamond);
    void gotoBattleScene(const LevelRef& level, const ReplayDataPtr& battle,
                         const net::remote_api::contract::game::battle_data::LevelChallenge& response);
    void invokeLevelClear(const LevelRef& level, unsigned count);
    void showSweepResult(const LevelRef& level,
                         const net::remote_api::contract::game::battle_data::LevelClear& response);
    void showReward(const pb::entity::common::Looted& reward);

    // --- Notices from the server
    bool showEntry(const mission::Entry& entry) override;
    void processEnableChapter(std::uint32_t chapterClassId);
    void processMissionForMarketAvailable(const mission::MarketAvailable& market);

    SceneOptions sceneOptions_;
    Owned<LevelEntryFlow> levelEntryFlow_;
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
    Owned<battle_result::ClearResultPanel> sweepResultPanel_;  // created on first use
};

}  // namespace qorv::scene::campaign
