// Tests the calls that the game makes to the analytics SDK.
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "Stores.h"
#include "TalkingDataSdk.h"
#include "analytics/Record.h"

using testing::ElementsAre;

namespace {

using Analytics = Stores;

// The package tables are written before the first SDK call. After that, each group clears the
// recorded calls, drives the SDK and compares the whole list in order, so a surplus, missing or
// reordered call fails the group it belongs to.
TEST_F(Analytics, ReportsGameEvents) {
    pb::entity::game::shop_data::ShopItem_All shop;
    auto& shopItem = *shop.add_items();
    // The same ID gets one name in the shop table and another in the item table. The expected
    // lists then show which table a report reads: purchases use 药水, item uses 小药水.
    shopItem.set_item_class_id(17005);
    shopItem.set_item_name("药水");
    shopItem.set_price(20);
    // The sale price differs from the normal price, so the expected "药水 2 20" proves that the
    // normal price is reported, per piece and not as the total of 40.
    shopItem.set_on_sale_price(5);
    sandbox::fillRequiredFields(shop);
    write("package/zh/information/item/shop_items.bin", shop.SerializeAsString());
    pb::entity::game::user_data::Item_All items;
    auto& potion = *items.add_items();
    potion.set_item_class_id(17005);
    potion.set_name("小药水");
    sandbox::fillRequiredFields(items);
    write("package/zh/information/item/all_items.bin", items.SerializeAsString());

    analytics::clearCalls();
    auto& sdk = TalkingDataSdk::instance();
    sdk.setLevel(3);  // ignored: no account is set yet
    sdk.init();
    sdk.setLevel(4);
    sdk.setName("赫克托耳");
    sdk.setGameServer("斯巴达");
    EXPECT_THAT(analytics::calls(), ElementsAre("setAccount sandbox-device", "setLevel 4", "setAccountName 赫克托耳",
                                                "setGameServer 斯巴达"));
    analytics::clearCalls();
    sdk.campaignBegan("1-1");
    sdk.campaignFinished("1-1", true, "");
    sdk.campaignFinished("1-2", false, "lost");
    EXPECT_THAT(analytics::calls(), ElementsAre("onBegin 1-1", "onCompleted 1-1", "onFailed 1-2 lost"));

    analytics::clearCalls();
    sdk.purchaseItemFinished(17005, 2);
    // ID 1 is in neither table. A purchase then reports "unknown" with price 0, while a use
    // reports the ID itself as the name.
    sdk.purchaseItemFinished(1, 3);
    sdk.itemUseFinished(17005, 1);
    sdk.itemUseFinished(1, 4);
    EXPECT_THAT(analytics::calls(),
                ElementsAre("onPurchase 药水 2 20", "onPurchase unknown 3 0", "onUse 小药水 1", "onUse 1 4"));

    analytics::clearCalls();
    sdk.chargeRequested("o1", "3", 6);  // the products aren't stored yet, so 0 diamonds are reported
    storeChargeOptions();
    sdk.chargeRequested("o1", "3", 6);
    // No diamonds are found for product 30 even now. The request must still be reported, with 0.
    sdk.chargeRequested("o2", "30", 25);
    sdk.chargeFinished("o1");
    EXPECT_THAT(analytics::calls(),
                ElementsAre("onChargeRequest o1 3 6 CNY 0 Kestovia", "onChargeRequest o1 3 6 CNY 66 Kestovia",
                            "onChargeRequest o2 30 25 CNY 0 Kestovia", "onChargeSuccess o1"));

    analytics::clearCalls();
    // Types 0 and 7 have no name of their own and must give 未知 instead of being dropped.
    for (const int type : {0, 3, 6, 7}) sdk.drawHeroFinished(type);
    sdk.contentUpdateBegan(12);
    sdk.contentUpdateFailed(12, 40);
    sdk.clientUpdateFailed(1, 2, 3, 50);
    sdk.onEventForName("进入游戏(begin)", "服务器", 1);
    EXPECT_THAT(analytics::calls(),
                ElementsAre("onEvent 抽取英雄 类型=未知", "onEvent 抽取英雄 类型=神将",
                            "onEvent 抽取英雄 类型=免费十连抽", "onEvent 抽取英雄 类型=未知",
                            "onEvent 数据更新(begin) 版本=12", "onEvent 数据更新(failed) 版本=12 进度=40",
                            "onEvent 客户端更新(failed) 版本=1.2.3 进度=50", "onEvent 进入游戏(begin) 服务器=1"));
}

}  // namespace
