// Where potions change what a hero is worth. Each training offers a change, which counts once the player has accepted
// it.
#pragma once
#include "scene/ViewScene.h"
#include "scene/train/ConfirmPanel.h"
#include "scene/train/MainUi.h"

namespace qorv::scene::train {

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    virtual bool init(Ident returnTo, const HeroDataPtr& hero);
    void onEnter() override;

protected:
    /// The player sees what a training offers.
    virtual void onDevelopSuccessed() {}

private:
    void onButtonClicked(int button);
    void onConfirmPanelClosed(int reason);
    void askForPotions();
    void goBack();

    void invokeHeroGet();
    void invokeHeroDevelop();
    void invokeHeroDevelopConfirm();

    Ident returnIdent_ = Ident::kHeroManage;
    HeroDataPtr hero_;
    std::shared_ptr<const ConfirmUi::Result> developResult_;
    bool developed_ = false;  // since he came here
    Owned<ConfirmPanel> confirmPanel_;
};

/// The tutorial points at the first training.
class SceneWithTutorial : public Scene {
public:
    using Scene::init;
    bool init(Ident returnTo, const HeroDataPtr& hero) override;

private:
    void onDevelopSuccessed() override;
};

}  // namespace qorv::scene::train
