// List of the player's hero souls. With enough souls of a hero, the player can summon that hero. If the player already
// owns the hero, the souls can be used to ascend the hero instead.
#pragma once
#include "control/HeroHeading.h"
#include "control/tableview/TableList.h"
#include "user_data/Record.h"

namespace qorv::user_data {
class HeroSoulData;
}

namespace qorv::scene::hero {

using HeroSoulDataPtr = std::shared_ptr<user_data::HeroSoulData>;

/// Codes reported when the player taps a row or one of its buttons.
enum SoulRowCode { kShowSoul, kSummonHero, kSurmountHero };

class SoulListItemLayer : public LayoutWidget<SoulListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::hero::SoulListItemLayer";
    static constexpr auto kLayout = "interface/%s/hero_scene/fragment/soul_list_item";
    static void bind(Binding<SoulListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(quantityLabel_), LAYOUT_MEMBER(requirementLabel_),
                         LAYOUT_MEMBER(summonButton_), LAYOUT_MEMBER(surmountButton_), LAYOUT_MEMBER(buttonLabel_)});
        binding.buttonHandlers(&SoulListItemLayer::clickCallback,
                               {{"onSummonButtonClicked", kSummonHero}, {"onSurmountButtonClicked", kSurmountHero}});
        bindHeading(binding);
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded() { initHeading(); }
    void setHeroSoul(const HeroSoulDataPtr& soul);
    void setItemState(control::tableview::Item::State state);
    /// Hides the button unless the list is in `kClickable` mode.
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

/// List of hero souls. Souls that can summon a hero come first, then souls that can ascend a hero, then all others.
/// Each of these groups is sorted by quality.
class SoulListView : public control::tableview::SharedRowList<SoulListView, SoulListItemLayer,
                                                              const user_data::RecordList<user_data::HeroSoulData>,
                                                              TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::hero::SoulListView";
    static void bind(Binding<SoulListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(SoulListItemLayer& row, const HeroSoulDataPtr& soul) { row.setHeroSoul(soul); }

    void refresh();
    /// Updates the row for one hero's souls without moving it.
    void refreshWithClassId(std::uint32_t heroClassId);
    /// Returns null if the index is out of range.
    HeroSoulDataPtr heroSoulForIndex(unsigned index) const;
};

}  // namespace qorv::scene::hero
