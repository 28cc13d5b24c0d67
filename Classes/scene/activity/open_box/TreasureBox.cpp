#include "scene/activity/open_box/TreasureBox.h"

#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::scene::activity::open_box {
namespace {

constexpr const char* kTypeTimelines[] = {"wooden", "bronze", "silver", "golden"};  // indexed by `TreasureBoxType`
constexpr std::uint32_t kMaxBatchSize = 10;

}  // namespace

LAYOUT_CLASS(TreasureButton, "use", "open", "box_quantity", "buy");
LAYOUT_CLASS(BatchOpenButton, "normal", "disabled");
LAYOUT_CLASS(TreasureBox, kTypeTimelines);

// --- Buttons

void TreasureButton::onLayoutLoaded(TreasureBoxType type, TreasureBoxButton buttonKind) {
    buttonKind_ = buttonKind;
    playTimelineOf(keyIcon_.get(), kTypeTimelines[type]);
}

void TreasureButton::setQuantity(std::uint32_t quantity) {
    if (buttonKind_ == kKeyButton) {
        setLabel(keyQuantityLabel_.get(), quantity);
        playTimeline(quantity != 0 ? "use" : "open");  // shows "Open" with the number of chests, or "Buy a chest"
    } else {
        setLabel(boxQuantityLabel_.get(), quantity);
        playTimeline(quantity != 0 ? "box_quantity" : "buy");  // shows the number of keys, or "Buy"
    }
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

void BatchOpenButton::reportClick() {
    if (count_ != 0) safeCallFunction(clickedCallback, count_);
}

// --- TreasureBox

void TreasureBox::onLayoutLoaded(TreasureBoxType type) {
    type_ = type;
    playTimeline(kTypeTimelines[type]);
    initWidget(keyButton_, type, kKeyButton);
    initWidget(boxButton_, type, kBoxButton);
    initWidget(batchOpenButton_);
    keyButton_->clickedCallback = [this] { safeCallFunction(clickedCallback, type_, kKeyButton); };
    boxButton_->clickedCallback = [this] { safeCallFunction(clickedCallback, type_, kBoxButton); };
    batchOpenButton_->clickedCallback = [this](std::uint32_t count) {
        safeCallFunction(batchOpenCallback, type_, count);
    };
}

void TreasureBox::onEnter() {
    LayoutWidget::onEnter();
    particleSystem_->reset();
}

void TreasureBox::refresh() {
    const auto& player = user_data::PlayerData::instance();
    const std::uint32_t chestCount = player.itemQuantityForClassId(chestClassIdOf(type_));
    const std::uint32_t keyCount = player.itemQuantityForClassId(keyClassIdOf(type_));
    // The key button opens chests, so it shows their number. The box button shows the number of keys.
    keyButton_->setQuantity(chestCount);
    boxButton_->setQuantity(keyCount);
    batchOpenButton_->setCount(std::min({chestCount, keyCount, kMaxBatchSize}));
}

}  // namespace qorv::scene::activity::open_box
