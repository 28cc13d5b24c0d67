#pragma once
#include "control/TouchPriority.h"
#include "engine/Button.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Menu in which one item stays selected. Used for tab bars.
class RadioMenu : public LayoutWidget<RadioMenu, engine::Menu> {
public:
    static constexpr auto kClass = "control::RadioMenu";

    /// Selects an item without calling its callback. Null clears the selection.
    void setSelectedItem(engine::MenuItem* item);

    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override;
    void onExit() override;

private:
    void restoreSelection();
    engine::Ref<engine::MenuItem> selectedItem_;
    engine::Ref<engine::MenuItem> touchedItem_;  // highlighted by the current touch; null if there is none
};

template <int TP>
class RadioMenuWithTouchPriority : public WithTouchPriority<RadioMenu, TP> {
public:
    static RadioMenuWithTouchPriority* create() { return createNode<RadioMenuWithTouchPriority>(); }
    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.registerClass("control::RadioMenuWithTouchPriority", &create);
    }
};

}  // namespace qorv::control
