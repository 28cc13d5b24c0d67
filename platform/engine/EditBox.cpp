#include "engine/EditBox.h"

#include <climits>

#include "engine/Sprite.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr float kMargin = 6;
constexpr float kWrapsFrom = 40;  // minimum height of a field that wraps its text, in points
constexpr Color kPlaceholderColor{166, 166, 166};
constexpr char32_t kCursor = U'|';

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
    label_->setAlign(TextAlign::kLeft);
    if (size.height >= kWrapsFrom) {
        label_->setWrapWidth(size.width - 2 * kMargin);
        label_->setAnchor({0, 1});
        label_->setPosition({kMargin, size.height - kMargin / 2});
    } else {
        label_->setAnchor({0, 0.5f});
        label_->setPosition({kMargin, size.height / 2});
    }
    addChild(label_.get());
    return true;
}

void EditBox::setText(const std::string& text) {
    std::u32string characters = decodeUtf8(text);
    if (maxLength_ > 0 && characters.size() > maxLength_) characters.resize(maxLength_);
    text_ = encodeUtf8(characters);
    refresh();
}

void EditBox::setMaxLength(unsigned characters) {
    maxLength_ = characters;
    setText(text_);
}

void EditBox::setPlaceholder(const std::string& text) {
    placeholder_ = text;
    refresh();
}

void EditBox::refresh() {
    const bool typing = focused() == this;
    const bool empty = text_.empty() && !typing;
    std::u32string shown = decodeUtf8(empty ? placeholder_ : text_);
    if (typing) shown += kCursor;
    label_->setColor(empty ? kPlaceholderColor : Color());
    label_->setText(encodeUtf8(shown));
    const auto fits = [this] {
        const Size text = label_->contentSize(), box = contentSize();
        return text.width <= box.width - 2 * kMargin &&
               (box.height < kWrapsFrom || text.height <= box.height - kMargin);
    };
    while (!fits() && shown.size() > 1) {
        shown.erase(0, shown.size() / 16 + 1);
        label_->setText(encodeUtf8(shown));
    }
}

void EditBox::edit(const std::string& text) {
    const std::string before = text_;
    setText(text);
    const std::string now = text_;  // a copy: the delegate may change the text
    if (now != before) tell(this, delegate_, &EditBoxDelegate::onTextChanged, this, now);
}

EditBox* EditBox::focused() { return focusedBox().lock().get(); }

void EditBox::focus() {
    if (focused() == this) return;
    if (const Ref<EditBox> other = focusedBox().lock()) other->endEditing();
    focusedBox() = this;
    // While it has the focus, the field receives touches before all other nodes. If the player taps a button, the field
    // therefore reports the end of editing before the button's handler uses the text.
    restingPriority_ = touchPriority();
    setTouchPriority(INT_MIN);
    refresh();
}

void EditBox::leaveKeyboard() {
    focusedBox() = {};
    setTouchPriority(restingPriority_);
    refresh();
}

void EditBox::endEditing() {
    if (focused() != this) return;
    const Ref<EditBox> alive(this);
    leaveKeyboard();
    tell(this, delegate_, &EditBoxDelegate::onEditingEnded, this);
}

void EditBox::type(const std::string& text) {
    const Ref<EditBox> box = focusedBox().lock();
    if (!box) return;
    std::u32string typed = decodeUtf8(text);
    // Remove control characters, such as a pasted line break.
    std::erase_if(typed, [](char32_t c) { return c < U' ' || c == 0x7F; });
    box->edit(box->text_ + encodeUtf8(typed));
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
    tell(box.get(), box->delegate_, &EditBoxDelegate::onReturn, box.get());
    box->endEditing();
}

bool EditBox::onTouchBegan(const Touch& touch) {
    const bool inside = hitTest(touch);
    if (!inside) endEditing();
    return inside;
}

void EditBox::onTouchEnded(const Touch& touch) {
    if (hitTest(touch)) focus();
}

void EditBox::onExit() {
    Node::onExit();
    if (focused() == this) leaveKeyboard();
}

}  // namespace engine
