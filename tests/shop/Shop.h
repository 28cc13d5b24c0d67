// Fixture with a player who visits the shop.
#pragma once
#include "panels/Popups.h"
#include "sandbox/Inventory.h"
#include "scene/shop/ShopScene.h"

class InShop : public Popups {
protected:
    using Scene = qorv::scene::shop::Scene;

    static void setPurse(unsigned coins, unsigned diamonds) {
        change([&](sandbox::Player& player) {
            for (const auto& [item, count] : {std::pair{sandbox::kCoin, coins}, {sandbox::kDiamond, diamonds}}) {
                EXPECT_TRUE(sandbox::removeItems(player, item, sandbox::countItems(player, item)));
                sandbox::giveItems(player, item, count);
            }
        });
    }
    template <class Target = Scene>
    void enter(qorv::scene::shop::ShopItemCategory tab = qorv::scene::shop::kHeroCards) {
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<Target>(qorv::scene::Ident::kTown, tab));
        play(1);
    }
};
