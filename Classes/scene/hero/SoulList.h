// The list of the souls of heroes: enough of them summon their hero, or take the one that is there beyond himself.
#pragma once
#include "control/HeroHeading.h"
#include "control/tableview/TableList.h"
#include "user_data/Record.h"

namespace qorv::user_data {
class HeroSoulData;
}

namespace qorv::scene::hero {

using HeroSoulDataPtr = std::shared_ptr<user_data::HeroSoulData>;

/// What a row reports.
enum SoulRowCode { kShowSoul, kSummonHero, kSurmountHero };

class SoulListItemLayer : public LayoutWidget<SoulListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::hero::SoulListItemLayer";
    static constexpr auto kLayout = "interface/%s/hero_scene/fragment/soul_list_item";
    static void bind(Binding<SoulListItemLayer>& b) {
        b.members({BOUND(background_), BOUND(quantityLabel_), BOUND(requirementLabel_), BOUND(summonButton_),
                   BOUND(surmountButton_), BOUND(buttonLabel_)});
        b.codes(&SoulListItemLayer::clickCallback,
                {{"onSummonButtonClicked", kSummonHero}, {"onSurmountButtonClicked", kSurmountHero}});
        bindHeading(b);
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded() { finishHeading(); }
    void setHeroSoul(const HeroSoulDataPtr& soul);
    void setItemState(control::tableview::Item::State state);
    /// Only a clickable row has a button.
    void setItemMode(control::tableview::OperationMode mode);

private:
    void refreshRequirementLabel();
    void refreshButtons();

    HeroSoulDataPtr soul_;
    bool isClickable_ = true;
    Owned<engine::Node> background_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<engine::TextLabel> requirementLabel_;
    Owned<engine::Node> summonButton_;
    Owned<engine::Node> surmountButton_;
    Owned<engine::Node> buttonLabel_;
};

/// Whoever can be summoned stands first, then whoever can be surmounted; the best of each at the head.
class SoulListView
    : public control::tableview::SharedRowList<SoulListView, SoulListItemLayer,
                                               const user_data::RecordList<user_data::HeroSoulData>, kSceneLists> {
public:
    static constexpr auto kClass = "scene::hero::SoulListView";
    static void bind(Binding<SoulListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    static void show(SoulListItemLayer& row, const HeroSoulDataPtr& soul) { row.setHeroSoul(soul); }

    void refresh();
    /// Shows the souls of that class again where they stand.
    void refreshWithClassId(std::uint32_t classId);
    /// Null behind the end.
    HeroSoulDataPtr heroSoulForIndex(unsigned index) const;
};

}  // namespace qorv::scene::hero
