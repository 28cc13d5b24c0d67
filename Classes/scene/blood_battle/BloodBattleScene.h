// Main scene of the blood battle, a series of fights against increasingly strong opponents. The player has a few runs
// each day; a run ends with the first defeat. The scene shows the player's progress.
#pragma once
#include "engine/Particles.h"
#include "scene/blood_battle/LadderScene.h"

namespace qorv::scene::blood_battle {

/// Animated button that leads to the next fight.
class EnterBattleButton : public LayoutWidget<EnterBattleButton> {
public:
    static constexpr auto kClass = "scene::blood_battle::EnterBattleButton";
    static void bind(Binding<EnterBattleButton>& b) {
        b.members({BOUND(particleSystem_)});
        b.silentHandlers({{"onEnterBattleButtonClicked", &EnterBattleButton::onTouched}});
    }
    std::function<void()> clickCallback;

    void onLayoutLoaded() { playTimeline("normal"); }
    void onEnter() override;
    /// Starts the particles, which are hidden during the transition to this scene.
    void onEnterTransitionFinished() override;

private:
    void onTouched(engine::ButtonEvent event);
    void setHighlight(bool highlighted);

    Owned<engine::Particles> particleSystem_;
    bool isHighlighted_ = false;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kEnterBattle, kShowRanking };
    static constexpr auto kClass = "scene::blood_battle::MainUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(passedLevelLabel_), BOUND(challengeTimesLabel_), BOUND(formationLabel_),
                   BOUND(todayBestLevelLabel_), BOUND(starLabels_), BOUND(rankDescriptionLabel_),
                   BOUND(enterBattleButton_)});
        b.codes(&MainUi::buttonCallback,
                {{"onExitButtonClicked", kExit}, {"onShowRankingButtonClicked", kShowRanking}});
        b.embeds<EnterBattleButton, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();
    engine::Node* enterBattleButton() const { return enterBattleButton_.get(); }

private:
    Owned<engine::TextLabel> passedLevelLabel_, challengeTimesLabel_, formationLabel_, todayBestLevelLabel_,
        starLabels_, rankDescriptionLabel_;
    Owned<EnterBattleButton> enterBattleButton_;
};

class Scene : public LadderScene<MainUi> {
public:
    Scene() : LadderScene(Ident::kBloodBattle) {}
    bool init() override;

private:
    void onButtonClicked(int button);
    void invokeBloodBattleEnter(std::function<void()> told = {});
    void enterBattle();
    void gotoNextScene();
    void goBack();
};

class SceneWithTutorial : public Scene {
public:
    bool init() override;
};

}  // namespace qorv::scene::blood_battle
