#include "control/TextInputBox.h"

#include "control/SpriteReplacements.h"

namespace qorv::control {

LAYOUT_CLASS(TextInputBox);

void TextInputBox::onLayoutLoaded() {
    editBox_ = uniqued_from_object(replaceByEditBox(background_.get(), TouchPriority::kPopupControls));
}

void TextInputBox::onEnter() {
    LayoutWidget::onEnter();
    if (editBox_) editBox_->setDelegate(this);
}

void TextInputBox::onExit() {
    if (editBox_) editBox_->setDelegate(nullptr);
    LayoutWidget::onExit();
}

void TextInputBox::clear() {
    if (editBox_) editBox_->setText("");
}

}  // namespace qorv::control
