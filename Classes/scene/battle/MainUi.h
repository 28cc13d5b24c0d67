// View of the battle scene: the two teams, the label that shows which hero has the class advantage, and the buttons.
#pragma once
#include "scene/battle/SideView.h"

namespace qorv::pb::entity::game::battle_data {
class Replay;
}

namespace qorv::scene::battle {

// Two separate types, so that `MainUi` can inherit from `SideView` twice and bind the layout's nodes for each side.
struct LeftSide : SideView {};
struct RightSide : SideView {};

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public ReplayListener, public LeftSide, public RightSide {
public:
    enum Button { kAccelerate, kQuit };

    static constexpr auto kClass = "scene::battle::MainUi";
    static constexpr auto kLayout = "interface/%s/battle_scene/main_ui";
    static void bind(Binding<MainUi>& binding);
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void setReplay(const pb::entity::game::battle_data::Replay& replay);
    void setAccelerateButton(const std::string& title) { accelerateButton_->setTitle(title); }
    void enableQuitButton(bool enabled) { quitButton_->setEnabled(enabled); }

    void onHeroActivated(Side side, int heroIndex) override;
    void onHeroDied(Side side, int heroIndex) override;
    void onHeroDefendIn(Side side, int heroIndex) override;
    void onHeroDefendOut(Side side, int heroIndex) override;
    void onHeroAttackIn(Side side, int heroIndex) override;
    void onHeroAttackOut(Side side, int heroIndex) override;
    void onHeroStatusChanged(Side side, std::uint32_t heroIndex, int attribute, int delta) override;
    void onTeamStatusChanged(Side side, int attribute, int delta) override;
    void addAnimation(Side side, engine::Node* animation) override;
    void addMotion(Side side, int motion) override;
    void addPopupLabel(Side side, std::uint32_t heroIndex, PopupLabel* label, bool atFixedPosition) override;
    void addSkillNameLabel(SkillNameLabel* label) override;

private:
    /// Returns null for `Side::kCenter`.
    SideView* findSideView(Side side);
    /// Returns null for `Side::kCenter`, or if the side has no hero with this index.
    SideView* findSideViewOfHero(Side side, std::int64_t heroIndex);

    Owned<engine::Sprite> scene_;
    Owned<engine::Button> accelerateButton_;
    Owned<engine::Button> quitButton_;
    Owned<engine::Node> centerVisualEffect_;
    Owned<RestrainLabel> restrainLabel_;
};

}  // namespace qorv::scene::battle
