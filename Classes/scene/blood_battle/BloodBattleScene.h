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
    static void bind(Binding<EnterBattleButton>& binding) {
        binding.members({LAYOUT_MEMBER(particleSystem_)});
        binding.handlersWithoutSound({{"onEnterBattleButtonClicked", &EnterBattleButton::onTouched}});
    }
    std::function<void()> clickCallback;

    void onLayoutLoaded() { playTimeline("normal"); }
    void onEnter() override;
    /// Starts the particles, which are hidden during the transition to this scene.
    void onEnterTransitionFinished() override;

private:
    void onTouched(engine::ButtonEvent event);
    void setHighlight(bool isHighlighted);

    Owned<engine::Particles> particleSystem_;
    bool isHighlighted_ = false;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kEnterBattle, kShowRanking };
    static constexpr auto kClass = "scene::blood_battle::MainUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(passedLevelLabel_), LAYOUT_MEMBER(challengeTimesLabel_),
                         LAYOUT_MEMBER(formationLabel_), LAYOUT_MEMBER(todayBestLevelLabel_),
                         LAYOUT_MEMBER(starLabels_), LAYOUT_MEMBER(rankDescriptionLabel_),
                         LAYOUT_MEMBER(enterBattleButton_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onShowRankingButtonClicked", kShowRanking}});
        binding.widgetClasses<EnterBattleButton, control::Buttons<TouchPriority::kSceneButtons>>();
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
    /// Requests the player's progress from the server and shows it, then calls `refreshedCallback`.
    void invokeBloodBattleEnter(std::function<void()> refreshedCallback = {});
    void enterBattle();
    void gotoNextScene();
    void goBack();
};

class SceneWithTutorial : public Scene {
public:
    bool init() override;
};

}  // namespace qorv::scene::blood_battle
