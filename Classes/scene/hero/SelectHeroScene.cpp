#include "scene/hero/SelectHeroScene.h"

#include "Entity/Common/CommonTypes.pb.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(ForceSwitchControl);
LAYOUT_CLASS(SelectHeroUi, "enter", "move_out", "move_in");

void ForceSwitchControl::bind(Binding<ForceSwitchControl>& binding) {
    using namespace pb::entity::common;
    constexpr HeroForce kAnyRace = 0;  // "force" is the protocol's word for a race
    bindTabs(binding, {{"onAllClicked", kAnyRace},
                       {"onCaoClicked", CAO},
                       {"onLiuClicked", LIU},
                       {"onSunClicked", SUN},
                       {"onQunClicked", QUN},
                       {"onHanClicked", HAN},
                       {"onHuangClicked", HUANG}});
}

// --- View

void SelectHeroUi::onLayoutLoaded() {
    PickerUi::onLayoutLoaded();
    list().setListOption(HeroListView::kIdleHeroes);
    initWidget(contentSwitcher_);
    contentSwitcher_->filterChangedCallback = [this](HeroForce) {
        playTimeline("move_out", [this] {
            applyFilter();
            playTimeline("move_in");
        });
    };
}

void SelectHeroUi::onEnter() {
    PickerUi::onEnter();
    // The list is filtered when the tab animation ends. If the player left the scene before that, filter the list now.
    const bool isFilterApplied = list().race() == contentSwitcher_->filter();
    if (!isFilterApplied) applyFilter();
}

void SelectHeroUi::applyFilter() {
    const HeroDataPtr noSelectedHero, noInheritTarget;
    refresh(noSelectedHero, noInheritTarget);
}

void SelectHeroUi::refresh(const HeroDataPtr& selectedHero, const HeroDataPtr& inheritTarget) {
    list().setRace(contentSwitcher_->filter());
    list().refresh(selectedHero, inheritTarget);
}

// --- Scene

HeroDataPtr SelectHeroScene::selectedHero() const {
    const std::set<unsigned>& selectedIndexes = list().selection();
    return selectedIndexes.empty() ? nullptr : list().heroForIndex(*selectedIndexes.begin());
}

}  // namespace qorv::scene::hero
