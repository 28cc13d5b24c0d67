#include "scene/train/SideBar.h"

namespace qorv::scene::train {
namespace {

constexpr const char* kNormal[] = {"normal_free_train_x1", "normal_free_train_x10", "normal_train_x1",
                                   "normal_train_x10"};
constexpr const char* kHighlight[] = {"highlight_free_train_x1", "highlight_free_train_x10", "highlight_train_x1",
                                      "highlight_train_x10"};

}  // namespace

LAYOUT_CLASS(ImageLabel, kNormal, kHighlight);
LAYOUT_CLASS(SideBar, "enter");

void ImageLabel::onLayoutLoaded(TrainMode mode) {
    mode_ = mode;
    select(false);
}

void ImageLabel::select(bool selected) { playTimeline((selected ? kHighlight : kNormal)[mode_]); }

ImageLabel* SideBar::label(TrainMode mode) const {
    const Owned<ImageLabel>* const labels[] = {&label1_, &label2_, &label3_, &label4_};
    return labels[mode]->get();
}

void SideBar::onLayoutLoaded() {
    for (const TrainMode mode : {kCommonOnce, kCommonTenTimes, kElaborateOnce, kElaborateTenTimes}) {
        label(mode)->onLayoutLoaded(mode);
        label(mode)->clickCallback = [this](TrainMode clicked) { onLabelClicked(clicked); };
    }
    label(mode_)->select(true);
}

void SideBar::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void SideBar::onLabelClicked(TrainMode mode) {
    if (mode == mode_) return;
    label(mode_)->select(false);
    mode_ = mode;
    label(mode_)->select(true);
    safeCallFunction(trainModeCallback, mode);
}

}  // namespace qorv::scene::train
