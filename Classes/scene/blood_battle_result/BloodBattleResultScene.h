// Scene that shows the result of a fight in the blood battle. From here, the player continues with the next fight.
#pragma once
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/ViewScene.h"
#include "scene/battle/BattleContext.h"

namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::blood_battle_result {

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kReplay, kExit };

    static constexpr auto kClass = "scene::blood_battle_result::MainUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/blood_result_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(title_), LAYOUT_MEMBER(replayButton_), LAYOUT_MEMBER(exitButton_),
                         LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(gainedStarLabel_),
                         LAYOUT_MEMBER(levelToImproveLabel_), LAYOUT_MEMBER(levelToRewardLabel_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onReplayButtonClicked", kReplay}, {"onExitButtonClicked", kExit}});
        binding.widgetClasses<control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int)> buttonCallback;

    /// Shows the fight's rating and the player's progress. `rating` is the attacker's rating from the server. It needs
    /// no conversion, because the player is always the attacker in the blood battle.
    void setRating(int rating);

private:
    Owned<engine::Node> title_;
    Owned<engine::Button> replayButton_;
    Owned<engine::Button> exitButton_;
    Owned<engine::TextLabel> levelLabel_;
    Owned<engine::TextLabel> gainedStarLabel_;
    Owned<engine::TextLabel> levelToImproveLabel_;
    Owned<engine::TextLabel> levelToRewardLabel_;
};

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button);
    void showNextLoot();
    void gotoNextScene();

    battle::BattleContext context_{Ident::kTown};
    std::shared_ptr<user_data::ReplayData> battle_;
    int nextRewardIndex_ = 0;
    bool areRewardsShown_ = false;  // the buttons respond once all rewards have been shown
    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;
};

}  // namespace qorv::scene::blood_battle_result
