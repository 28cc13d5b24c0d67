// The list of the player's heroes: of the hero scene, where each row leads on, and of the pickers.
#pragma once
#include "control/HeroHeading.h"
#include "control/tableview/TableList.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::hero {

using HeroDataPtr = std::shared_ptr<user_data::HeroData>;

/// What a row reports.
enum HeroRowCode { kShowHero, kInheritHero, kTrainHero };

class HeroListItemLayer : public LayoutWidget<HeroListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::hero::HeroListItemLayer";
    static constexpr auto kLayout = "interface/%s/hero_scene/fragment/hero_list_item";
    static void bind(Binding<HeroListItemLayer>& b) {
        b.members({BOUND(background_), BOUND(isMemberLabel_), BOUND(inheritButton_), BOUND(inheritButtonLabel_),
                   BOUND(trainButton_), BOUND(trainButtonLabel_)});
        b.codes(&HeroListItemLayer::clickCallback,
                {{"onInheritButtonClicked", kInheritHero}, {"onTrainButtonClicked", kTrainHero}});
        bindHeading(b);
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded() { finishHeading(); }
    void setHero(const HeroDataPtr& hero);
    void setItemState(control::tableview::Item::State state);
    /// Only a clickable row has buttons.
    void setItemMode(control::tableview::OperationMode mode);
    engine::Node* trainButton() const { return trainButton_.get(); }

private:
    void showButtons(bool canInherit);

    bool isClickable_ = true;
    Owned<engine::Node> background_;
    Owned<engine::Node> isMemberLabel_;
    Owned<engine::Button> inheritButton_;
    Owned<engine::Node> inheritButtonLabel_;
    Owned<engine::Button> trainButton_;
    Owned<engine::Node> trainButtonLabel_;
};

class HeroListView
    : public control::tableview::SharedRowList<HeroListView, HeroListItemLayer,
                                               const user_data::RecordList<user_data::HeroData>, kSceneLists> {
public:
    /// Whom it lists. The best come first, of all heroes those of the formation.
    enum ListOption {
        kNobody,
        kIdleHeroes,  // of the chosen people
        kFormationHeroes,
        kHeroesForInherit,  // whose experience the target can take
        kAllHeroes,
    };
    static constexpr auto kClass = "scene::hero::HeroListView";
    static void bind(Binding<HeroListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    static void show(HeroListItemLayer& row, const HeroDataPtr& hero) { row.setHero(hero); }

    void setListOption(ListOption option);
    /// Counts from the next refresh on.
    void setForce(HeroForce force) { force_ = force; }
    HeroForce force() const { return force_; }
    /// With a chosen hero in front and selected, if he is among them. Without a target, the heroes for one stay.
    void refresh(const HeroDataPtr& selected = {}, const HeroDataPtr& target = {});
    /// Null while it is not on the screen.
    engine::Node* trainButtonOfFirstRow() const;
    /// Null behind the end.
    HeroDataPtr heroForIndex(unsigned index) const;

private:
    user_data::RecordList<user_data::HeroData> heroesFor(const HeroDataPtr& target) const;

    ListOption option_ = kNobody;
    HeroForce force_ = 0;
};

}  // namespace qorv::scene::hero
