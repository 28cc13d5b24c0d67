#include "scene/SalePanel.h"

#include "Entity/Game/UserData/ItemSellData.pb.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "utility/Localization.h"

namespace qorv::scene {

using net::remote_api::contract::game::user_data::ItemSell;

void SalePanel::openPopup(MessageBoxScene* scene, std::uint32_t classId, std::function<void()> onSold) {
    closedCallback = [this, scene, classId, onSold](int reason) {
        if (reason != Ui::kOk) return;
        const auto showReceivedCoins = [scene, onSold](const ItemSell& response) {
            safeCallFunction(onSold);
            scene->showNotification(utility::formatText("RECEIVED_COIN", response.result().coin()));
        };
        panel::callServer<ItemSell>(scene, "SELLING_ITEM", showReceivedCoins, {}, classId, view()->quantity);
    };
    scene->addChild(this);
}

}  // namespace qorv::scene
