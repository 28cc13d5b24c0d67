// Training scene, in which the player trains a hero with potions. Each training session proposes changes to the hero's
// attributes, which only take effect if the player accepts them.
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
    /// Called after the popup with the result of a training session opens.
    virtual void onDevelopSuccessed() {}

private:
    void onButtonClicked(int button);
    void onConfirmPanelClosed(int reason);
    void showNotEnoughPotionsMessageBox();
    void goBack();

    void invokeHeroGet();
    void invokeHeroDevelop();
    void invokeHeroDevelopConfirm();

    Ident returnIdent_ = Ident::kHeroManage;
    HeroDataPtr hero_;
    std::shared_ptr<const ConfirmUi::Result> developResult_;
    bool developed_ = false;  // whether the player accepted a result since this scene was opened
    Owned<ConfirmPanel> confirmPanel_;
};

/// Training scene with a tutorial, which points at the train button until the player has trained the hero once.
class SceneWithTutorial : public Scene {
public:
    using Scene::init;
    bool init(Ident returnTo, const HeroDataPtr& hero) override;

private:
    void onDevelopSuccessed() override;
};

}  // namespace qorv::scene::train
