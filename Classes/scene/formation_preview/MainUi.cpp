#include "scene/formation_preview/MainUi.h"

#include "user_data/protobuf_helper.h"

namespace qorv::scene::formation_preview {

LAYOUT_CLASS(MainUi, "detail_IN", "detail_OUT", "hero_list_IN", "hero_list_OUT");

// --- What stands beside the strip

void Contents::change(DisplayMode mode, const Run& run, const std::function<void()>& prepare) {
    static constexpr const char* kIn[] = {nullptr, "detail_IN", "empty_IN", "hero_list_IN"};
    static constexpr const char* kOut[] = {nullptr, "detail_OUT", "empty_OUT", "hero_list_OUT"};
    if (mode == mode_) return;
    const DisplayMode before = std::exchange(mode_, mode);
    if (isLeaving_) return;  // what has not come in yet need not leave
    const auto comeIn = [this, run, prepare] {
        isLeaving_ = false;
        safeCallFunction(prepare);
        run(kIn[mode_], {});
    };
    if (before == kNothing) return comeIn();
    isLeaving_ = true;
    run(kOut[before], comeIn);
}

// --- The view

void MainUi::onLayoutLoaded() {
    finishLayout(heroDetailPanel_);
    finishLayout(heroListPanel_);
    heroListPanel_->itemClickedCallback = [this](unsigned place) { selectPlace(place); };
    heroIconScrollView_->choiceCallback = [this](unsigned index) { onIconChosen(index); };
}

void MainUi::setPlayerProtobuf(const pb::entity::game::user_data::Player& player) {
    player_ = player;
    heroIconScrollView_->refresh(player_);
    heroListPanel_->refresh(player_);
}

void MainUi::selectPlace(unsigned place) {
    if (place + 1 < heroIconScrollView_->count()) heroIconScrollView_->choose(place + 1);
}

void MainUi::onIconChosen(unsigned index) {
    if (heroIconScrollView_->heroIcon(index)->type() == HeroIcon::kViewAll) return setDisplayMode(kHeroList);
    const auto* const hero = user_data::protobuf_helper::heroForFormationIndex(player_, index - 1);
    if (!hero) return;
    heroDetailPanel_->showHero(shownHero(player_, *hero));
    setDisplayMode(kDetail);
}

void MainUi::setDisplayMode(DisplayMode mode) {
    change(mode, [this](const char* timeline, auto ended) { run(timeline, std::move(ended)); }, {});
}

}  // namespace qorv::scene::formation_preview
