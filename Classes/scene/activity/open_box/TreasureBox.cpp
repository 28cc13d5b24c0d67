#include "scene/activity/open_box/TreasureBox.h"

#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::scene::activity::open_box {
namespace {

constexpr const char* kTimelines[] = {"wooden", "bronze", "silver", "golden"};  // indexed by `TreasureBoxType`
constexpr std::uint32_t kMaxAtOnce = 10;

}  // namespace

LAYOUT_CLASS(TreasureButton, "use", "open", "box_quantity", "buy");
LAYOUT_CLASS(BatchOpenButton, "normal", "disabled");
LAYOUT_CLASS(TreasureBox, kTimelines);

// --- Buttons

void TreasureButton::onLayoutLoaded(TreasureBoxType type, TreasureBoxButton kind) {
    kind_ = kind;
    playTimelineOf(keyIcon_.get(), kTimelines[type]);
}

void TreasureButton::setQuantity(std::uint32_t quantity) {
    setLabel((kind_ == kKeyButton ? keyQuantityLabel_ : boxQuantityLabel_).get(), quantity);
    if (kind_ == kKeyButton)
        playTimeline(quantity != 0 ? "use" : "open");
    else
        playTimeline(quantity != 0 ? "box_quantity" : "buy");
}

void BatchOpenButton::onLayoutLoaded() {
    countLabel_ = uniqued_from_object(createNode<control::LabelAtlasWithKerning>("font/num_18.plist"));
    countLabel_->setAnchor({0.5, 0.5});
    normalFontNode_->addChild(countLabel_.get());
    setCount(0);
}

void BatchOpenButton::setCount(std::uint32_t count) {
    count_ = count;
    setLabel(countLabel_.get(), count);
    playTimeline(count != 0 ? "normal" : "disabled");
}

void BatchOpenButton::click() {
    if (count_ != 0) safeCallFunction(clickedCallback, count_);
}

// --- TreasureBox

void TreasureBox::onLayoutLoaded(TreasureBoxType type) {
    type_ = type;
    playTimeline(kTimelines[type]);
    initWidget(keyButton_, type, kKeyButton);
    initWidget(boxButton_, type, kBoxButton);
    initWidget(batchOpenButton_);
    keyButton_->clickedCallback = [this] { safeCallFunction(clickedCallback, type_, kKeyButton); };
    boxButton_->clickedCallback = [this] { safeCallFunction(clickedCallback, type_, kBoxButton); };
    batchOpenButton_->clickedCallback = [this](std::uint32_t count) { safeCallFunction(batchCallback, type_, count); };
}

void TreasureBox::onEnter() {
    LayoutWidget::onEnter();
    particleSystem_->reset();
}

void TreasureBox::refresh() {
    const auto& player = user_data::PlayerData::instance();
    const std::uint32_t chests = player.itemQuantityForClassId(chestOf(type_));
    const std::uint32_t keys = player.itemQuantityForClassId(keyOf(type_));
    keyButton_->setQuantity(chests);
    boxButton_->setQuantity(keys);
    batchOpenButton_->setCount(std::min({chests, keys, kMaxAtOnce}));
}

}  // namespace qorv::scene::activity::open_box
