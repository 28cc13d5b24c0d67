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

// --- The view

void SelectHeroUi::onLayoutLoaded() {
    finishLayout(listView_);
    listView_->setOperationMode(control::tableview::kSingleSelect);
    listView_->setListOption(HeroListView::kIdleHeroes);
    setConfirmEnabled(false);
    finishLayout(contentSwitcher_);
    contentSwitcher_->filterChangedCallback = [this](HeroForce) {
        run("move_out", [this] {
            refresh({}, {});
            run("move_in");
        });
    };
}

void SelectHeroUi::onEnter() {
    LayoutWidget::onEnter();
    if (listView_->force() != contentSwitcher_->filter()) refresh({}, {});  // it had left before the list came back
    run("enter");
}

void SelectHeroUi::refresh(const HeroDataPtr& selected, const HeroDataPtr& target) {
    listView_->setForce(contentSwitcher_->filter());
    listView_->refresh(selected, target);
}

// --- The scene

bool SelectHeroScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->list().selectionChangedCallback = [this] { onSelectionChanged(); };
    return true;
}

HeroDataPtr SelectHeroScene::selectedHero() const {
    const HeroListView& list = mainUi_->list();
    return list.selection().empty() ? nullptr : list.heroForIndex(*list.selection().begin());
}

void SelectHeroScene::onSelectionChanged() { mainUi_->setConfirmEnabled(selectedHero() != nullptr); }

}  // namespace qorv::scene::hero
