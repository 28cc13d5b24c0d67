// Side bar in which the player selects one of four kinds of training.
#pragma once
#include "utility/Binding.h"

namespace qorv::scene::train {

/// The kinds of training. The server numbers them in the same order, but starts at 1.
enum TrainMode { kCommonOnce, kCommonTenTimes, kElaborateOnce, kElaborateTenTimes };

/// Returns the number of potions that this kind of training consumes.
constexpr std::uint32_t potionsFor(TrainMode mode) {
    return mode == kCommonTenTimes || mode == kElaborateTenTimes ? 50 : 5;
}

class ImageLabel : public LayoutWidget<ImageLabel> {
public:
    static constexpr auto kClass = "scene::train::ImageLabel";
    static void bind(Binding<ImageLabel>& b) { b.handlers({{"onLabelClicked", &ImageLabel::onLabelClicked}}); }
    std::function<void(TrainMode mode)> clickCallback;

    void onLayoutLoaded(TrainMode mode);
    void select(bool selected);

private:
    void onLabelClicked() { safeCallFunction(clickCallback, mode_); }
    TrainMode mode_ = kCommonOnce;
};

class SideBar : public LayoutWidget<SideBar, engine::Layer> {
public:
    static constexpr auto kClass = "scene::train::SideBar";
    static void bind(Binding<SideBar>& b) {
        b.members({BOUND(label1_), BOUND(label2_), BOUND(label3_), BOUND(label4_)}).embeds<ImageLabel>();
    }
    /// Called when the player selects another kind of training.
    std::function<void(TrainMode mode)> trainModeCallback;

    void onLayoutLoaded();
    void onEnter() override;
    TrainMode mode() const { return mode_; }

private:
    void onLabelClicked(TrainMode mode);
    ImageLabel* label(TrainMode mode) const;

    TrainMode mode_ = kCommonOnce;
    Owned<ImageLabel> label1_, label2_, label3_, label4_;
};

}  // namespace qorv::scene::train
