// Widget for one kind of treasure chest. It shows how many chests and keys of this kind the player has.
#pragma once
#include "control/Decorations.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"
#include "engine/Particles.h"

namespace qorv::scene::activity::open_box {

enum TreasureBoxType { kWooden, kBronze, kSilver, kGolden };
/// `kKeyButton` opens a chest, or lets the player buy one if they have none. `kBoxButton` shows the number of keys, or
/// lets the player buy a key if they have none.
enum TreasureBoxButton { kKeyButton, kBoxButton };

// Item IDs of the chests and their keys.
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
    /// Sets the number of chests or keys. If it is 0, the button lets the player buy one.
    void setQuantity(std::uint32_t quantity);

private:
    void click() { safeCallFunction(clickedCallback); }

    TreasureBoxButton kind_ = kKeyButton;
    Owned<engine::Node> keyIcon_;
    Owned<engine::TextLabel> keyQuantityLabel_;  // of `kKeyButton`; despite its name, shows the number of chests
    Owned<engine::TextLabel> boxQuantityLabel_;  // of `kBoxButton`; despite its name, shows the number of keys
};

/// Button that opens several chests at once and shows how many. If the number is 0, the button does nothing.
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
