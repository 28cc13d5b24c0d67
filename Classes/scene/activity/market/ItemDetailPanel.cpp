#include "scene/activity/market/ItemDetailPanel.h"

#include "Entity/Game/UserData/Item.pb.h"
#include "asset_mgr/ItemInfoManager.h"
#include "control/DisplayData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::scene::activity::market {

LAYOUT_CLASS(ItemDetailContentPanel);
LAYOUT_CLASS(ItemDetailUi);

void ItemDetailContentPanel::setDescription(const std::string& description) {
    descriptionLabel_->setText(description);
    // The label is anchored at its bottom edge, so longer text extends upwards. Adjust the height to include the
    // label's top edge.
    setContentSize({contentSize().width, descriptionLabel_->position().y + descriptionLabel_->contentSize().height});
}

void ItemDetailUi::setItemClassId(std::uint32_t itemClassId) {
    const auto row = asset_mgr::ItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!row) LOG_INFO("Can't find information for item class ID: %u", itemClassId);
    constexpr unsigned kLargePicture = 1;
    const auto displayData = row ? control::displayDataOf(*row, kLargePicture) : control::DisplayData();
    control::showPicture(icon_.get(), displayData.picture);
    nameLabel_->setText(displayData.name);
    setLabel(countLabel_.get(), user_data::PlayerData::instance().itemQuantityForClassId(itemClassId));
    showPage(&ItemDetailContentPanel::setDescription, displayData.description);
}

}  // namespace qorv::scene::activity::market
