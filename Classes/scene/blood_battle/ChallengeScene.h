// Scene in which the player chooses an opponent for the next floor of the blood battle. There are up to three
// opponents, one for each difficulty.
#pragma once
#include <array>

#include "control/AtlasNumber.h"
#include "scene/blood_battle/LadderScene.h"

namespace qorv::scene::blood_battle {

class BattleCard : public LayoutWidget<BattleCard> {
public:
    static constexpr auto kClass = "scene::blood_battle::BattleCard";
    static void bind(Binding<BattleCard>& binding) {
        binding.members({LAYOUT_MEMBER(avatar_), LAYOUT_MEMBER(attackMemberNode_), LAYOUT_MEMBER(defendMemberNode_)});
        binding.handlers({{"onChallengeButtonClicked", &BattleCard::onClicked}});
    }
    std::function<void(int difficulty)> challengeCallback;

    void onLayoutLoaded();
    void refreshWithChallengeItem(const Status::ChallengeItem& item);

private:
    void onClicked() { safeCallFunction(challengeCallback, difficulty_); }

    int difficulty_ = 0;
    Owned<engine::Sprite> avatar_;
    Owned<engine::Node> attackMemberNode_, defendMemberNode_;
    Owned<control::LabelAtlasWithKerning> attackLabel_, defendLabel_;
};

class ChallengeUi : public LayoutWidget<ChallengeUi, engine::Layer>, public AdditionLabels {
public:
    static constexpr auto kClass = "scene::blood_battle::ChallengeUi";
    static constexpr auto kLayout = "interface/%s/blood_battle_scene/challenge_ui";
    static void bind(Binding<ChallengeUi>& binding) {
        binding.members({LAYOUT_MEMBER(starLabels_), LAYOUT_MEMBER(levelNode_), LAYOUT_MEMBER(levelToBonusNode_),
                         LAYOUT_MEMBER(battleCard1_), LAYOUT_MEMBER(battleCard2_), LAYOUT_MEMBER(battleCard3_)});
        binding.buttonHandlers(&ChallengeUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<BattleCard, control::Buttons<TouchPriority::kSceneButtons>>();
        bindAdditions(binding);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();
    void setChallengeCallback(const std::function<void(int difficulty)>& callback);

private:
    /// Returns the cards, indexed by difficulty.
    std::array<BattleCard*, 3> cards() const { return {battleCard1_.get(), battleCard2_.get(), battleCard3_.get()}; }

    Owned<engine::TextLabel> starLabels_;
    Owned<engine::Node> levelNode_, levelToBonusNode_;
    Owned<control::LabelAtlasWithKerning> levelLabel_, levelToBonusLabel_;
    Owned<BattleCard> battleCard1_, battleCard2_, battleCard3_;
};

class ChallengeScene : public LadderScene<ChallengeUi> {
public:
    ChallengeScene() : LadderScene(Ident::kBloodChallenge) {}
    bool init() override;

private:
    void invokeBloodBattleFight(int difficulty);
};

}  // namespace qorv::scene::blood_battle
