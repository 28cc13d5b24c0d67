// One kind of treasure chest, with how many of them and of their keys the player has.
#pragma once
#include "control/Decorations.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"
#include "engine/Particles.h"

namespace qorv::scene::activity::open_box {

enum TreasureBoxType { kWooden, kBronze, kSilver, kGolden };
/// The one opens a chest, the other tells of its keys.
enum TreasureBoxButton { kKeyButton, kBoxButton };

// Their items.
constexpr std::uint32_t chestOf(TreasureBoxType type) { return 17017 - type; }
constexpr std::uint32_t keyOf(TreasureBoxType type) { return 17013 - type; }

class TreasureButton : public LayoutWidget<TreasureButton> {
public:
    static constexpr auto kClass = "scene::activity::open_box::TreasureButton";
    static void bind(Binding<TreasureButton>& b) {
        b.members({BOUND(keyIcon_), BOUND(keyQuantityLabel_), BOUND(boxQuantityLabel_)});
        b.handlers({{"onButtonClicked", &TreasureButton::click}});
        b.embeds<control::Buttons<kActivityButtons>>();
    }
    std::function<void()> clickedCallback;

    void onLayoutLoaded(TreasureBoxType type, TreasureBoxButton kind);
    /// Without any, it offers to buy some.
    void setQuantity(std::uint32_t quantity);

private:
    void click() { safeCallFunction(clickedCallback); }

    TreasureBoxButton kind_ = kKeyButton;
    Owned<engine::Node> keyIcon_;
    Owned<engine::TextLabel> keyQuantityLabel_;  // the number of chests
    Owned<engine::TextLabel> boxQuantityLabel_;  // the number of keys
};

/// Opens as many as it shows; none, and it does nothing.
class BatchOpenButton : public LayoutWidget<BatchOpenButton> {
public:
    static constexpr auto kClass = "scene::activity::open_box::BatchOpenButton";
    static void bind(Binding<BatchOpenButton>& b) {
        b.members({BOUND(normalFontNode_)}).handlers({{"onClicked", &BatchOpenButton::click}});
        b.embeds<control::Buttons<kActivityButtons>>();
    }
    std::function<void(std::uint32_t count)> clickedCallback;

    void onLayoutLoaded();
    void setCount(std::uint32_t count);

private:
    void click();

    std::uint32_t count_ = 0;
    Owned<engine::Node> normalFontNode_;
    Owned<control::LabelAtlasWithKerning> countLabel_;
};

class TreasureBox : public LayoutWidget<TreasureBox> {
public:
    static constexpr auto kClass = "scene::activity::open_box::TreasureBox";
    static void bind(Binding<TreasureBox>& b) {
        b.members({BOUND(keyButton_), BOUND(boxButton_), BOUND(batchOpenButton_), BOUND(particleSystem_)});
        b.embeds<TreasureButton, BatchOpenButton, control::AutoAnimateNode>();
    }
    std::function<void(TreasureBoxType type, TreasureBoxButton button)> clickedCallback;
    std::function<void(TreasureBoxType type, std::uint32_t count)> batchCallback;

    void onLayoutLoaded(TreasureBoxType type);
    void onEnter() override;
    void refresh();

private:
    TreasureBoxType type_ = kWooden;
    Owned<TreasureButton> keyButton_, boxButton_;
    Owned<BatchOpenButton> batchOpenButton_;
    Owned<engine::Particles> particleSystem_;
};

}  // namespace qorv::scene::activity::open_box
