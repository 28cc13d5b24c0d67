// Sidebar in which the player selects one of four kinds of training.
#pragma once
#include "utility/Binding.h"

namespace qorv::scene::train {

/// The kinds of training. The server numbers them in the same order, but starts at 1.
enum TrainMode { kCommonOnce, kCommonTenTimes, kElaborateOnce, kElaborateTenTimes };

/// Returns the number of potions that this kind of training consumes.
constexpr std::uint32_t requiredPotionsFor(TrainMode mode) {
    const bool isTenTimes = mode == kCommonTenTimes || mode == kElaborateTenTimes;
    return isTenTimes ? 50 : 5;
}

/// Clickable image for a training mode, highlighted while that mode is selected.
class ImageLabel : public LayoutWidget<ImageLabel> {
public:
    static constexpr auto kClass = "scene::train::ImageLabel";
    static void bind(Binding<ImageLabel>& binding) {
        binding.handlers({{"onLabelClicked", &ImageLabel::onLabelClicked}});
    }
    std::function<void(TrainMode mode)> clickCallback;

    void onLayoutLoaded(TrainMode mode);
    void select(bool isSelected);

private:
    void onLabelClicked() { safeCallFunction(clickCallback, mode_); }
    TrainMode mode_ = kCommonOnce;
};

class SideBar : public LayoutWidget<SideBar, engine::Layer> {
public:
    static constexpr auto kClass = "scene::train::SideBar";
    static void bind(Binding<SideBar>& binding) {
        binding
            .members({LAYOUT_MEMBER(label1_), LAYOUT_MEMBER(label2_), LAYOUT_MEMBER(label3_), LAYOUT_MEMBER(label4_)})
            .widgetClasses<ImageLabel>();
    }
    /// Called when the player selects another kind of training.
    std::function<void(TrainMode mode)> trainModeCallback;

    void onLayoutLoaded();
    void onEnter() override;
    TrainMode mode() const { return mode_; }

private:
    void onLabelClicked(TrainMode mode);
    ImageLabel* labelOfMode(TrainMode mode) const;

    TrainMode mode_ = kCommonOnce;
    Owned<ImageLabel> label1_, label2_, label3_, label4_;
};

}  // namespace qorv::scene::train
