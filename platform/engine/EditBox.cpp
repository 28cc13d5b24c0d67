#include "engine/EditBox.h"

#include <climits>

#include "engine/Sprite.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr float kMargin = 6;              // between the text and the edges, in points
constexpr float kMinWrappingHeight = 40;  // minimum height of a field that wraps its text, in points
constexpr Color kPlaceholderColor{166, 166, 166};
constexpr int kTouchPriority = 1;  // same as buttons
constexpr int kBehindText = -1;    // z value, below that of the text
constexpr char32_t kCursor = U'|';

Weak<EditBox>& focusReference() {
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
    setTouchPriority(kTouchPriority);
    setTouchEnabled(true);
    if (background) {
        background->setAnchor({0, 0});
        background->setPosition({0, 0});
        background->setContentSize(size);
        addChild(background, kBehindText);
    }
    label_ = TextLabel::create();
    label_->setAlign(TextAlign::kLeft);
    if (size.height >= kMinWrappingHeight) {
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
    setText(text_);  // truncates the text if it is too long
}

void EditBox::setPlaceholder(const std::string& text) {
    placeholder_ = text;
    refresh();
}

void EditBox::refresh() {
    const bool hasFocus = findFocused() == this;
    const bool showsPlaceholder = text_.empty() && !hasFocus;
    std::u32string visibleText = decodeUtf8(showsPlaceholder ? placeholder_ : text_);
    if (hasFocus) visibleText += kCursor;
    label_->setColor(showsPlaceholder ? kPlaceholderColor : Color());
    label_->setText(encodeUtf8(visibleText));
    const auto fits = [this] {
        const Size textSize = label_->contentSize(), boxSize = contentSize();
        const bool fitsWidth = textSize.width <= boxSize.width - 2 * kMargin;
        const bool isSingleLine = boxSize.height < kMinWrappingHeight;
        return fitsWidth && (isSingleLine || textSize.height <= boxSize.height - kMargin);
    };
    // Remove characters from the beginning until the rest fits: several at a time if the text is long, to save time.
    while (!fits() && visibleText.size() > 1) {
        visibleText.erase(0, visibleText.size() / 16 + 1);
        label_->setText(encodeUtf8(visibleText));
    }
}

void EditBox::updateText(const std::string& text) {
    const std::string oldText = text_;
    setText(text);
    const std::string newText = text_;  // a copy: the delegate may change the text
    if (newText != oldText) callDelegate(this, delegate_, &EditBoxDelegate::onTextChanged, this, newText);
}

EditBox* EditBox::findFocused() { return focusReference().lock().get(); }

void EditBox::focus() {
    if (findFocused() == this) return;
    if (const Ref<EditBox> otherBox = focusReference().lock()) otherBox->endEditing();
    focusReference() = this;
    // While focused, receive touches before all other nodes, so that a tap on a button ends editing before the button's
    // handler reads the text.
    unfocusedPriority_ = touchPriority();
    setTouchPriority(INT_MIN);
    refresh();
}

void EditBox::removeFocus() {
    focusReference() = {};
    setTouchPriority(unfocusedPriority_);
    refresh();
}

void EditBox::endEditing() {
    if (findFocused() != this) return;
    const Ref<EditBox> keepAlive(this);
    removeFocus();
    callDelegate(this, delegate_, &EditBoxDelegate::onEditingEnded, this);
}

void EditBox::type(const std::string& text) {
    const Ref<EditBox> box = focusReference().lock();
    if (!box) return;
    std::u32string newCharacters = decodeUtf8(text);
    // Remove control characters, such as a pasted line break.
    std::erase_if(newCharacters, [](char32_t character) { return character < U' ' || character == 0x7F; });
    box->updateText(box->text_ + encodeUtf8(newCharacters));
}

void EditBox::typeBackspace() {
    const Ref<EditBox> box = focusReference().lock();
    if (!box || box->text_.empty()) return;
    std::u32string characters = decodeUtf8(box->text_);
    characters.pop_back();
    box->updateText(encodeUtf8(characters));
}

void EditBox::typeReturn() {
    const Ref<EditBox> box = focusReference().lock();
    if (!box) return;
    callDelegate(box.get(), box->delegate_, &EditBoxDelegate::onReturn, box.get());
    box->endEditing();
}

bool EditBox::onTouchBegan(const Touch& touch) {
    const bool isInside = hitTest(touch);
    if (!isInside) endEditing();
    return isInside;
}

void EditBox::onTouchEnded(const Touch& touch) {
    if (hitTest(touch)) focus();
}

void EditBox::onExit() {
    Node::onExit();
    if (findFocused() == this) removeFocus();
}

}  // namespace engine
