// The four ways to train, of which one is chosen.
#pragma once
#include "utility/Binding.h"

namespace qorv::scene::train {

/// The server numbers them alike, from 1 on.
enum TrainMode { kCommonOnce, kCommonTenTimes, kElaborateOnce, kElaborateTenTimes };

/// Training potions that it takes.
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
    /// Told when the player has chosen another one.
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
