#include "scene/shop/ItemList.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/ShopTables.h"
#include "utility/Logger.h"

namespace qorv::scene::shop {

using asset_mgr::ItemAvatarManager;
using asset_mgr::ShopItemInfoManager;
using control::tableview::Item;

LAYOUT_CLASS(ListItemLayer, "normal", "promotion_normal", "selected", "promotion_selected");
LAYOUT_CLASS(ListView);

// --- Row

void ListItemLayer::onLayoutLoaded() {
    initNameAndDescription();
    initPrice();
}

void ListItemLayer::setClassId(std::uint32_t itemClassId) {
    const auto* const row = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!row) LOG_WARNING("Can't find info from ShopItemInfoManager by id:%u", itemClassId);
    const auto& item = row ? *row : pb::entity::game::shop_data::ShopItem_Information::default_instance();
    constexpr unsigned kSmallPicture = 0;
    auto& avatars = utility::Singleton<ItemAvatarManager>::instance();
    icon_->setFrame(row ? avatars.avatarForId(item.avatar_class_id(), kSmallPicture) : nullptr);
    showNameAndDescription(item.item_name(), item.item_description(), contentSize().width);
    showShopItemPrice(item);
    setItemState(state_);  // updates the timeline, which depends on whether the item is on sale
}

void ListItemLayer::setItemState(Item::State state) {
    state_ = state;
    if (state == Item::kNormal)
        playTimeline(priceTimeline());
    else
        playTimeline(isOnSale() ? "promotion_selected" : "selected");
    playTimelineOf(background_.get(), state == Item::kNormal ? "normal" : "selected");
}

// --- List

void ListView::setListOption(ListOption option) {
    const auto& shop = *ShopItemInfoManager::instance();
    const std::vector<std::uint32_t>& itemClassIds = option == kProps ? shop.propClassIds : shop.packClassIds;
    setRows(std::make_shared<const std::vector<std::uint32_t>>(itemClassIds));
}

}  // namespace qorv::scene::shop
