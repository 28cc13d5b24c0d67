#include "scene/backpack/DetailPanel.h"

#include "control/DisplayData.h"
#include "utility/Labels.h"

namespace qorv::scene::backpack {

LAYOUT_CLASS(DetailContentPanel);
LAYOUT_CLASS(DetailUi);

void DetailContentPanel::setItem(const user_data::ItemData& item) {
    descriptionLabel_->setText(item.information().description());
    setContentSize({contentSize().width, descriptionLabel_->contentSize().height});
}

void DetailUi::setItem(const ItemDataPtr& item) {
    item_ = item;
    const auto& row = item->information();
    constexpr unsigned kLargePicture = 1;
    control::showPicture(icon_.get(), control::displayDataOf(row, kLargePicture).picture);
    nameLabel_->setText(row.name());
    setLabelForNumber(countLabel_.get(), item->message().quantity());
    openButton_->setVisible(item->openable());
    useButton_->setVisible(item->useable());
    showPage(&DetailContentPanel::setItem, *item);
}

ItemDataPtr DetailUi::item() const {
    auto item = item_.lock();
    if (!item) LOG_WARNING("can't lock weak_ptr for item");
    return item;
}

}  // namespace qorv::scene::backpack
