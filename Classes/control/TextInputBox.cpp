#include "control/TextInputBox.h"

#include "utility/Logger.h"

namespace qorv::control {
namespace {
constexpr unsigned kMaxLength = 255;
}

void TextInputBox::onLayoutLoaded() {
    engine::Node* const parent = background_ ? background_->parent() : nullptr;
    if (!parent) return logMissingWidget(__PRETTY_FUNCTION__);
    background_->removeFromParent();
    auto* const picture = engine::NineSlice::create(background_->frame());
    editBox_ = uniqued_from_object<engine::EditBox>(
        createNode<EditBoxWithTouchPriority<kPopupControls>>(parent->contentSize(), picture));
    editBox_->setPosition(background_->position());
    editBox_->setMaxLength(kMaxLength);
    parent->addChild(editBox_.get());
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
