// Scene in which the player changes the order of the heroes in the formation. A single request saves all changes when
// the player confirms them.
#pragma once
#include "control/TouchPriority.h"
#include "scene/ViewScene.h"
#include "scene/team/Places.h"

namespace qorv::scene::deploy {

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public team::Outlines {
public:
    enum Button { kExit, kConfirm };
    using Outline = control::HeroOutlineItem;

    static constexpr auto kClass = "scene::deploy::MainUi";
    static constexpr auto kLayout = "interface/%s/deploy_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit}, {"onConfirmButtonClicked", kConfirm}});
        b.embeds<Outline, control::Buttons<kSceneButtons>>();
        bindOutlines(b);
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    bool isChanged() const;
    /// Returns the IDs of the heroes in the order of their slots. Omits heroes after the first empty slot, because they
    /// don't fight.
    std::vector<std::uint32_t> currentFormation() const;

private:
    static constexpr int kNone = -1;

    void onItemClicked(unsigned place, Outline::ClickTag tag);
    void toggleSelection(unsigned place);
    void swapWith(unsigned place);
    bool holdsHero(unsigned place) const { return outlines()[place]->hero() != nullptr; }

    int selected_ = kNone;
    std::size_t heroCount_ = 0;
};

class Scene : public ViewScene<MainUi> {
public:
    Scene() : ViewScene(Ident::kDeploy) {}
    bool init() override;

private:
    void onButtonClicked(int button);
    void showExitConfirmMessage();
    void invokePlayerFormationSet();
};

}  // namespace qorv::scene::deploy
