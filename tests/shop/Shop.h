// Fixture for tests of the shop. Each test sets the player's coins and diamonds.
#pragma once
#include "panels/Popups.h"
#include "sandbox/Inventory.h"
#include "scene/shop/ShopScene.h"

class InShop : public Popups {
protected:
    using Scene = qorv::scene::shop::Scene;

    static void setCoinsAndDiamonds(unsigned coins, unsigned diamonds) {
        changePlayer([&](sandbox::Player& player) {
            for (const auto& [itemClassId, count] : {std::pair{sandbox::kCoin, coins}, {sandbox::kDiamond, diamonds}}) {
                EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
                sandbox::giveItems(player, itemClassId, count);
            }
        });
    }
    template <class SceneClass = Scene>
    void enter(qorv::scene::shop::ShopItemCategory tab = qorv::scene::shop::kHeroCards) {
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<SceneClass>(qorv::scene::Ident::kTown, tab));
        play(1);
    }
};
