#include "scene/hero/SelectHeroScene.h"

#include "Entity/Common/CommonTypes.pb.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(ForceSwitchControl);
LAYOUT_CLASS(SelectHeroUi, "enter", "move_out", "move_in");

void ForceSwitchControl::bind(Binding<ForceSwitchControl>& b) {
    using namespace pb::entity::common;
    bindTabs(b, {{"onAllClicked", 0},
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
            refresh({}, {});
            playTimeline("move_in");
        });
    };
}

void SelectHeroUi::onEnter() {
    PickerUi::onEnter();
    // If another scene interrupted the animation, the list hasn't been filtered yet.
    if (list().force() != contentSwitcher_->filter()) refresh({}, {});
}

void SelectHeroUi::refresh(const HeroDataPtr& selected, const HeroDataPtr& target) {
    list().setForce(contentSwitcher_->filter());
    list().refresh(selected, target);
}

// --- Scene

HeroDataPtr SelectHeroScene::selectedHero() const {
    return list().selection().empty() ? nullptr : list().heroForIndex(*list().selection().begin());
}

}  // namespace qorv::scene::hero
