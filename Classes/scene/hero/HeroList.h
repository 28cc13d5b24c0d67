// List of the player's heroes. Used by the hero scene, and by scenes in which the player chooses a hero.
#pragma once
#include "control/HeroHeading.h"
#include "control/tableview/TableList.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::hero {

using HeroDataPtr = std::shared_ptr<user_data::HeroData>;

/// Codes reported when the player taps a row or one of its buttons.
enum HeroRowCode { kShowHero, kInheritHero, kTrainHero };

class HeroListItemLayer : public LayoutWidget<HeroListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::hero::HeroListItemLayer";
    static constexpr auto kLayout = "interface/%s/hero_scene/fragment/hero_list_item";
    static void bind(Binding<HeroListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(isMemberLabel_), LAYOUT_MEMBER(inheritButton_),
                         LAYOUT_MEMBER(inheritButtonLabel_), LAYOUT_MEMBER(trainButton_),
                         LAYOUT_MEMBER(trainButtonLabel_)});
        binding.buttonHandlers(&HeroListItemLayer::clickCallback,
                               {{"onInheritButtonClicked", kInheritHero}, {"onTrainButtonClicked", kTrainHero}});
        bindHeading(binding);
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded() { initHeading(); }
    void setHero(const HeroDataPtr& hero);
    void setItemState(control::tableview::Item::State state);
    /// Hides the buttons unless the list is in `kClickable` mode.
    void setItemMode(control::tableview::OperationMode mode);
    engine::Node* trainButton() const { return trainButton_.get(); }

private:
    void refreshButtons(bool canInherit);

    bool isClickable_ = true;
    Owned<engine::Node> background_;
    Owned<engine::Node> isMemberLabel_;
    Owned<engine::Button> inheritButton_;
    Owned<engine::Node> inheritButtonLabel_;
    Owned<engine::Button> trainButton_;
    Owned<engine::Node> trainButtonLabel_;
};

class HeroListView : public control::tableview::SharedRowList<HeroListView, HeroListItemLayer,
                                                              const user_data::RecordList<user_data::HeroData>,
                                                              TouchPriority::kSceneLists> {
public:
    /// Determines which heroes the list shows. Heroes are sorted by quality, but `kAllHeroes` lists those in the
    /// formation first.
    enum ListOption {
        kNoHeroes,
        kIdleHeroes,  // heroes outside the formation, filtered by `setRace`
        kFormationHeroes,
        kHeroesForInherit,  // heroes whose XP can be transferred to another hero
        kAllHeroes,
    };
    static constexpr auto kClass = "scene::hero::HeroListView";
    static void bind(Binding<HeroListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(HeroListItemLayer& row, const HeroDataPtr& hero) { row.setHero(hero); }

    void setListOption(ListOption option);
    /// Sets the race filter, which only applies to `kIdleHeroes`. 0 means all races. Takes effect on the next refresh.
    void setRace(HeroForce race) { race_ = race; }
    HeroForce race() const { return race_; }
    /// Reloads the list. If it contains `selectedHero`, this hero becomes the first row and is selected.
    /// `inheritTarget` is the hero who will receive transferred XP. It is only used by `kHeroesForInherit`, which keeps
    /// the current rows if `inheritTarget` is null.
    void refresh(const HeroDataPtr& selectedHero = {}, const HeroDataPtr& inheritTarget = {});
    /// Returns null if the first row isn't visible.
    engine::Node* trainButtonOfFirstRow() const;
    /// Returns null if the index is out of range.
    HeroDataPtr heroForIndex(unsigned index) const;

private:
    user_data::RecordList<user_data::HeroData> heroesForFilter(const HeroDataPtr& inheritTarget) const;

    ListOption heroFilter_ = kNoHeroes;
    HeroForce race_ = 0;  // only used for `kIdleHeroes`; 0 means all races
};

}  // namespace qorv::scene::hero
