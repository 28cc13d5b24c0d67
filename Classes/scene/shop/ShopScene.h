// Shop scene, in which the player recruits heroes and buys items and packs.
#pragma once
#include "panel/ReloadableScreen.h"
#include "panel/gallery/DetailPanels.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "panel/quantity_input/QuantityInputPanel.h"
#include "scene/ViewScene.h"
#include "scene/shop/DetailPanel.h"
#include "scene/shop/DrawingCardPanel.h"
#include "scene/shop/MainUi.h"

namespace qorv::scene::shop {

class Scene : public ViewScene<MainUi>, public panel::ReloadableScreen {
public:
    Scene();
    using ViewScene::init;
    virtual bool init(Ident returnTo, ShopItemCategory tab);

protected:
    virtual void onDrawCardButtonClicked(int drawType);
    virtual void showReceivedItem();
    void drawHero(int drawType);
    void showFirstReward(panel::item_received::ItemReceivedPanel& popup);
    /// Returns the rewards of the last draw.
    const panel::item_received::Loots* drawnRewards() const { return drawingCardPanel_->loots().get(); }

private:
    void reload() override { invokeBarPolicy(); }
    void onButtonClicked(int button);
    void onItemClicked(unsigned index, int action);
    void onDetailPanelClosed(int reason);
    void onQuantityInputPanelClosed(int reason);
    void onMoneyExchangePanelClosed(int reason);
    void onDrawingCardPanelClosed(int reason);
    void onItemReceivedPanelClosed(int reason);
    void showHeroDetailPanel(std::uint32_t heroClassId);
    void goBack();

    /// Starts a purchase if the player has enough money. Asks the player to confirm it or to choose a quantity first.
    void beforePurchase(std::uint32_t itemClassId);
    void showNoMoneyMessageBoxForPurchasingItem(int currencyType);
    void confirmPurchase(const pb::entity::game::shop_data::ShopItem_Information& item);
    void askForQuantity(const pb::entity::game::shop_data::ShopItem_Information& item);
    void invokePurchase(std::uint32_t itemClassId, std::uint32_t quantity);
    /// Requests the price and the number of free draws for each draw type.
    void invokeBarPolicy();

    Ident returnTo_ = Ident::kTown;
    Owned<DetailPanel> detailPanel_;
    Owned<panel::item_received::ItemReceivedPanel> itemReceivedPanel_;
    Owned<panel::quantity_input::QuantityInputPanel> quantityInputPanel_;
    Owned<DrawingCardPanel> drawingCardPanel_;
    Owned<panel::gallery::HeroDetailPanel> heroDetailPanel_;
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
};

/// Shop scene with the tutorial for the player's first hero draw. The draw is free, no matter which card the player
/// chooses.
class SceneWithTutorial : public Scene {
public:
    using Scene::init;
    bool init(Ident returnTo, ShopItemCategory tab) override;

private:
    void onDrawCardButtonClicked(int drawType) override;
    void showReceivedItem() override;

    Owned<panel::item_received::ItemReceivedPanelWithTutorial_drawHero> drawHeroPanel_;
};

}  // namespace qorv::scene::shop
