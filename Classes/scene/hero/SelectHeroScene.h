// Where the player chooses one of his heroes. What the choice is for, each picker says itself.
#pragma once
#include "control/Tabs.h"
#include "scene/ViewScene.h"
#include "scene/hero/HeroList.h"

namespace qorv::scene::hero {

/// All heroes, or those of one people.
class ForceSwitchControl : public control::Tabs<ForceSwitchControl, HeroForce> {
public:
    static constexpr auto kClass = "scene::hero::ForceSwitchControl";
    static void bind(Binding<ForceSwitchControl>& b);
    ForceSwitchControl() : Tabs(0) {}
};

class SelectHeroUi : public LayoutWidget<SelectHeroUi, engine::Layer> {
public:
    enum Button { kBack, kConfirm };

    static constexpr auto kClass = "scene::hero::SelectHeroUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/select_hero_ui";
    static void bind(Binding<SelectHeroUi>& b) {
        b.members({BOUND(listView_), BOUND(confirmButton_), BOUND(contentSwitcher_)});
        b.codes(&SelectHeroUi::buttonCallback, {{"onExitButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        b.embeds<HeroListView, ForceSwitchControl, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    HeroListView& list() const { return *listView_; }
    void refresh(const HeroDataPtr& selected, const HeroDataPtr& target);
    void setConfirmEnabled(bool enabled) { confirmButton_->setEnabled(enabled); }
    engine::Node* confirmButton() const { return confirmButton_.get(); }

private:
    Owned<HeroListView> listView_;
    Owned<engine::Button> confirmButton_;
    Owned<ForceSwitchControl> contentSwitcher_;
};

/// Base of the pickers. One that is made once and pushed many times calls `refresh` before each time.
class SelectHeroScene : public ViewScene<SelectHeroUi> {
public:
    SelectHeroScene() : ViewScene(Ident::kHeroSelect) {}
    bool init() override;

    void setListOption(HeroListView::ListOption option) { mainUi_->list().setListOption(option); }
    /// With one hero in front and selected; the target is whom the choice is for. Either may be empty.
    void refresh(const HeroDataPtr& selected, const HeroDataPtr& target) { mainUi_->refresh(selected, target); }
    unsigned numberOfItems() const { return mainUi_->list().rowCount(); }
    /// Null when none is.
    HeroDataPtr selectedHero() const;

protected:
    // To point at. The row is null while the list shows none.
    engine::Node* firstRow() const { return mainUi_->list().tableView()->cellAt(0); }
    engine::Node* confirmButton() const { return mainUi_->confirmButton(); }
    /// A button of `SelectHeroUi`.
    virtual void onButtonClicked(int button) = 0;
    /// Only a choice can be confirmed.
    virtual void onSelectionChanged();
};

}  // namespace qorv::scene::hero
