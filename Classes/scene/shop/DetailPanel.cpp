#include "scene/shop/DetailPanel.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/ShopTables.h"

namespace qorv::scene::shop {

using pb::entity::game::shop_data::ShopItem_Information;

LAYOUT_CLASS(DetailContentPanel, "normal", "promotion_normal");
LAYOUT_CLASS(DetailUi);

void DetailContentPanel::showItem(const ShopItem_Information& item) {
    descriptionLabel_->setText(item.item_description());
    // The description is at the top of the page, above the price, so its top edge determines the height of the page.
    setContentSize({contentSize().width, descriptionLabel_->position().y + descriptionLabel_->contentSize().height});
    showShopItemPrice(item);
    playTimeline(priceTimeline());
}

void DetailUi::setItemClassId(std::uint32_t itemClassId) {
    itemClassId_ = itemClassId;
    const auto* const row = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!row) LOG_WARNING("Can't find info from ShopItemInfoManager by id:%u", itemClassId);
    const auto& item = row ? *row : ShopItem_Information::default_instance();
    constexpr unsigned kLargePicture = 1;
    auto& avatars = utility::Singleton<asset_mgr::ItemAvatarManager>::instance();
    icon_->setFrame(row ? avatars.avatarForId(item.avatar_class_id(), kLargePicture) : nullptr);
    nameLabel_->setText(item.item_name());
    showPage(&DetailContentPanel::showItem, item);
}

}  // namespace qorv::scene::shop
