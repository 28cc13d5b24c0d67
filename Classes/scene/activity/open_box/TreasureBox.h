// Widget for one kind of treasure chest. It shows how many chests and keys of this kind the player has.
#pragma once
#include "control/Decorations.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"
#include "engine/Particles.h"

namespace qorv::scene::activity::open_box {

enum TreasureBoxType { kWooden, kBronze, kSilver, kGolden };
/// `kKeyButton` opens a chest, or lets the player buy the missing chest or key. `kBoxButton` shows the number of keys,
/// or lets the player buy a key if they have none.
enum TreasureBoxButton { kKeyButton, kBoxButton };

// Item IDs of the chests and their keys.
constexpr std::uint32_t chestClassIdOf(TreasureBoxType type) {
    constexpr std::uint32_t kClassIds[] = {17017, 17016, 17015, 17014};  // indexed by `TreasureBoxType`
    return kClassIds[type];
}
constexpr std::uint32_t keyClassIdOf(TreasureBoxType type) {
    constexpr std::uint32_t kClassIds[] = {17013, 17012, 17011, 17010};  // indexed by `TreasureBoxType`
    return kClassIds[type];
}

class TreasureButton : public LayoutWidget<TreasureButton> {
public:
    static constexpr auto kClass = "scene::activity::open_box::TreasureButton";
    static void bind(Binding<TreasureButton>& binding) {
        binding.members({LAYOUT_MEMBER(keyIcon_), LAYOUT_MEMBER(keyQuantityLabel_), LAYOUT_MEMBER(boxQuantityLabel_)});
        binding.handlers({{"onButtonClicked", &TreasureButton::reportClick}});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void()> clickedCallback;

    void onLayoutLoaded(TreasureBoxType type, TreasureBoxButton buttonKind);
    /// Sets the number of chests or keys. If it is 0, the button lets the player buy one.
    void setQuantity(std::uint32_t quantity);

private:
    void reportClick() { safeCallFunction(clickedCallback); }

    TreasureBoxButton buttonKind_ = kKeyButton;
    Owned<engine::Node> keyIcon_;
    // Their names are swapped: the first label shows the number of chests, and the second one the number of keys.
    Owned<engine::TextLabel> keyQuantityLabel_, boxQuantityLabel_;
};

/// Button that opens several chests at once and shows their number. It is disabled if the number is 0.
class BatchOpenButton : public LayoutWidget<BatchOpenButton> {
public:
    static constexpr auto kClass = "scene::activity::open_box::BatchOpenButton";
    static void bind(Binding<BatchOpenButton>& binding) {
        binding.members({LAYOUT_MEMBER(normalFontNode_)}).handlers({{"onClicked", &BatchOpenButton::reportClick}});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(std::uint32_t count)> clickedCallback;

    void onLayoutLoaded();
    void setCount(std::uint32_t count);

private:
    void reportClick();

    std::uint32_t count_ = 0;
    Owned<engine::Node> normalFontNode_;
    Owned<control::LabelAtlasWithKerning> countLabel_;
};

class TreasureBox : public LayoutWidget<TreasureBox> {
public:
    static constexpr auto kClass = "scene::activity::open_box::TreasureBox";
    static void bind(Binding<TreasureBox>& binding) {
        binding.members({LAYOUT_MEMBER(keyButton_), LAYOUT_MEMBER(boxButton_), LAYOUT_MEMBER(batchOpenButton_),
                         LAYOUT_MEMBER(particleSystem_)});
        binding.widgetClasses<TreasureButton, BatchOpenButton, control::AutoAnimateNode>();
    }
    std::function<void(TreasureBoxType type, TreasureBoxButton button)> clickedCallback;
    std::function<void(TreasureBoxType type, std::uint32_t count)> batchOpenCallback;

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
