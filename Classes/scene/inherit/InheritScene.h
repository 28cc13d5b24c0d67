// XP transfer scene. The player chooses a hero whose XP is transferred to another hero (`inherit` in the code). This
// consumes the chosen hero and a potion.
#pragma once
#include "panel/quantity_input/QuantityInputPanel.h"
#include "scene/inherit/MainUi.h"
#include "scene/inherit/Pickers.h"
#include "scene/inherit/ResultPanel.h"

namespace qorv::scene::inherit {

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(Ident returnTo, const HeroDataPtr& targetHero);

private:
    void onButtonClicked(int button);
    void onPotionSelected(const ItemDataPtr& potion, int action);
    void onResultPanelClosed(int reason);
    void onQuantityInputPanelClosed(int reason);

    /// Transfers the chosen hero's XP to `targetHero_`, which consumes the chosen hero and a potion. If no hero is
    /// chosen, shows a message. If the player has no potion, offers to buy one.
    void inheritHero();
    void showSelectHeroScene();
    void refreshPotionIcon();
    void showAskBuyPotionMessageBox();
    void buyCurrentPotion();
    void goBack();

    void invokeHeroInherit();
    void invokePurchase(std::uint32_t quantity);

    Ident returnIdent_ = Ident::kHeroManage;
    HeroDataPtr targetHero_;
    Owned<SelectHeroScene> selectHeroScene_;
    Owned<SelectPotionScene> selectPotionScene_;
    Owned<ResultPanel> resultPanel_;
    Owned<panel::quantity_input::QuantityInputPanel> quantityInputPanel_;
};

}  // namespace qorv::scene::inherit
