#include "engine/EditBox.h"

#include "engine/Sprite.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr float kMargin = 6;
constexpr Color kPlaceholderColor{150, 150, 150};

Weak<EditBox>& focusedBox() {
    static auto* const box = new Weak<EditBox>;
    return *box;
}

}  // namespace

EditBox::EditBox() = default;
EditBox::~EditBox() = default;

EditBox* EditBox::create(Size size, NineSlice* background) {
    auto* const box = new EditBox;
    if (!box->initWithSize(size, background)) {
        box->release();
        return nullptr;
    }
    box->autorelease();
    return box;
}

bool EditBox::initWithSize(Size size, NineSlice* background) {
    if (!Node::init()) return false;
    setAnchor({0.5f, 0.5f});
    setContentSize(size);
    setTouchPriority(1);
    setTouchEnabled(true);
    if (background) {
        background->setAnchor({0, 0});
        background->setPosition({0, 0});
        background->setContentSize(size);
        addChild(background, -1);
    }
    label_ = TextLabel::create();
    label_->setAnchor({0, 0.5f});
    label_->setPosition({kMargin, size.height / 2});
    addChild(label_.get());
    return true;
}

void EditBox::setText(const std::string& text) {
    const std::u32string characters = decodeUtf8(text);
    text_ = maxLength_ > 0 && characters.size() > maxLength_ ? encodeUtf8(characters.substr(0, maxLength_)) : text;
    refresh();
}

void EditBox::setPlaceholder(const std::string& text) {
    placeholder_ = text;
    refresh();
}

void EditBox::setPassword(bool password) {
    password_ = password;
    refresh();
}

void EditBox::refresh() {
    label_->setColor(text_.empty() ? kPlaceholderColor : Color());
    label_->setText(text_.empty() ? placeholder_ : password_ ? std::string(decodeUtf8(text_).size(), '*') : text_);
}

void EditBox::edit(std::string text) {
    const std::string before = text_;
    setText(text);
    if (text_ != before && delegate_) delegate_->onTextChanged(this, text_);
}

EditBox* EditBox::focused() { return focusedBox().lock().get(); }

void EditBox::focus() {
    if (focused() == this) return;
    if (const Ref<EditBox> other = focusedBox().lock()) other->endEditing();
    focusedBox() = this;
}

void EditBox::endEditing() {
    if (focused() != this) return;
    focusedBox() = {};
    if (delegate_) delegate_->onEditingEnded(this);
}

void EditBox::type(const std::string& text) {
    if (const Ref<EditBox> box = focusedBox().lock()) box->edit(box->text_ + text);
}

void EditBox::typeBackspace() {
    const Ref<EditBox> box = focusedBox().lock();
    if (!box || box->text_.empty()) return;
    std::u32string characters = decodeUtf8(box->text_);
    characters.pop_back();
    box->edit(encodeUtf8(characters));
}

void EditBox::typeReturn() {
    const Ref<EditBox> box = focusedBox().lock();
    if (!box) return;
    if (box->delegate_) box->delegate_->onReturn(box.get());
    box->endEditing();
}

bool EditBox::onTouchBegan(const Touch& touch) {
    const bool inside = Rect{{0, 0}, contentSize()}.contains(toNodeSpace(touch)) && canBeTouchedAt(touch.location);
    if (!inside) endEditing();
    return inside;
}

void EditBox::onTouchEnded(const Touch& touch) {
    if (Rect{{0, 0}, contentSize()}.contains(toNodeSpace(touch))) focus();
}

void EditBox::onExit() {
    Node::onExit();
    if (focused() == this) focusedBox() = {};
}

}  // namespace engine
