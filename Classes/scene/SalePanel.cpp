#include "scene/SalePanel.h"

#include "Entity/Game/UserData/ItemSellData.pb.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "utility/Localization.h"

namespace qorv::scene {

using net::remote_api::contract::game::user_data::ItemSell;

void SalePanel::show(MessageBoxScene* scene, std::uint32_t classId, std::function<void()> sold) {
    closedCallback = [this, scene, classId, sold](int reason) {
        if (reason != Ui::kOk) return;
        const auto tell = [scene, sold](const ItemSell& answer) {
            safeCallFunction(sold);
            scene->showNotification(utility::formatText("RECEIVED_COIN", answer.result().coin()));
        };
        panel::callServer<ItemSell>(scene, "SELLING_ITEM", tell, {}, classId, view()->quantity);
    };
    scene->addChild(this);
}

}  // namespace qorv::scene
