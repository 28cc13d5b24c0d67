#include "scene/train/SideBar.h"

namespace qorv::scene::train {
namespace {

// Timelines of the labels, indexed by `TrainMode`.
constexpr const char* kNormalTimelines[] = {"normal_free_train_x1", "normal_free_train_x10", "normal_train_x1",
                                            "normal_train_x10"};
constexpr const char* kHighlightTimelines[] = {"highlight_free_train_x1", "highlight_free_train_x10",
                                               "highlight_train_x1", "highlight_train_x10"};

}  // namespace

LAYOUT_CLASS(ImageLabel, kNormalTimelines, kHighlightTimelines);
LAYOUT_CLASS(SideBar, "enter");

void ImageLabel::onLayoutLoaded(TrainMode mode) {
    mode_ = mode;
    select(false);
}

void ImageLabel::select(bool isSelected) {
    playTimeline(isSelected ? kHighlightTimelines[mode_] : kNormalTimelines[mode_]);
}

ImageLabel* SideBar::labelOfMode(TrainMode mode) const {
    const Owned<ImageLabel>* const labels[] = {&label1_, &label2_, &label3_, &label4_};
    return labels[mode]->get();
}

void SideBar::onLayoutLoaded() {
    for (const TrainMode mode : {kCommonOnce, kCommonTenTimes, kElaborateOnce, kElaborateTenTimes}) {
        labelOfMode(mode)->onLayoutLoaded(mode);
        labelOfMode(mode)->clickCallback = [this](TrainMode clickedMode) { onLabelClicked(clickedMode); };
    }
    labelOfMode(mode_)->select(true);
}

void SideBar::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void SideBar::onLabelClicked(TrainMode mode) {
    if (mode == mode_) return;
    labelOfMode(mode_)->select(false);
    mode_ = mode;
    labelOfMode(mode_)->select(true);
    safeCallFunction(trainModeCallback, mode);
}

}  // namespace qorv::scene::train
