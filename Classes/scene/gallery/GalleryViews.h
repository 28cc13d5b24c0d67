// View of the gallery. Each tab lists all heroes, all equipment or all skills in the game, four per row, with the best
// quality first.
#pragma once
#include <array>
#include <unordered_map>
#include <vector>

#include "control/Icons.h"
#include "control/Tabs.h"
#include "control/tableview/GridList.h"
#include "scene/gallery/GalleryCatalog.h"

namespace qorv::pb::entity::common {
class Looted;
}
namespace qorv::pb::entity::game::user_data {
class ArchiveOutputData;
}
namespace qorv::control {
struct DisplayData;
}

namespace qorv::scene::gallery {

class IconListItemLayer : public LayoutWidget<IconListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::gallery::IconListItemLayer";
    static constexpr auto kLayout = "interface/%s/gallery_scene/fragment/gallery_list_item";
    static void bind(Binding<IconListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(qualityIcon_)})
            .widgetClasses<control::QualityIcon>();
    }
    void onLayoutLoaded() { nameFont_ = nameLabel_->font(); }
    void setItem(const control::DisplayData& displayData, bool isDiscovered);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    engine::Ref<engine::Font> nameFont_;  // the layout's font; long names use a smaller one
    Owned<control::QualityIcon> qualityIcon_;
    DisplayedValue<int> isDiscovered_{-1};  // -1 before the first call to `setItem`
};

class IconListView
    : public control::tableview::GridList<IconListView, IconListItemLayer, 4, TouchPriority::kSceneLists> {
public:
    static constexpr unsigned kInRow = 4;  // entries per row
    static constexpr auto kClass = "scene::gallery::IconListView";
    static void bind(Binding<IconListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    bool init() override;

    void refresh(GalleryCatalog catalog);
    /// Sets which entries the player has discovered. Before the first call, all entries appear as undiscovered.
    void refresh(const pb::entity::game::user_data::ArchiveOutputData& archive);
    /// Returns whether the player has owned or at least seen the hero, equipment or skill.
    bool isDiscovered(unsigned recordIndex) const;
    /// Wraps the entry in a reward message, as required by the functions for display data and detail popups.
    pb::entity::common::Looted rewardOf(unsigned recordIndex) const;

    unsigned recordCount() const { return unsigned(selectedCollection().classIds.size()); }
    void showRecord(IconListItemLayer& layer, unsigned recordIndex);

private:
    /// The entries of one tab.
    struct Collection {
        int rewardType = 0;  // a value of `LootedType`
        std::vector<std::uint32_t> classIds;
        std::unordered_map<std::uint32_t, bool> isDiscoveredByClassId;  // undiscovered entries may be missing
    };
    const Collection& selectedCollection() const { return collections_[std::size_t(catalog_ - kHeroes)]; }

    std::array<Collection, 3> collections_;  // in the order of `GalleryCatalog`, which starts at `kHeroes`
    GalleryCatalog catalog_ = kHeroes;
};

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, GalleryCatalog> {
public:
    static constexpr auto kClass = "scene::gallery::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding,
                 {{"onHeroActivated", kHeroes}, {"onEquipmentActivated", kEquipments}, {"onSkillActivated", kSkills}});
    }
    CatalogFilterControl() : Tabs(kHeroes) {}
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit };

    static constexpr auto kClass = "scene::gallery::MainUi";
    static constexpr auto kLayout = "interface/%s/gallery_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(iconListView_)});
        binding.buttonHandlers(&MainUi::buttonClickedCallback, {{"onExitButtonClicked", kExit}});
        binding.widgetClasses<CatalogFilterControl, IconListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    /// Selects the initial tab without an animation.
    void setInitialTab(GalleryCatalog catalog);
    IconListView& list() const { return *iconListView_; }

private:
    void animateTabSwitch();
    void showSelectedTab() { iconListView_->refresh(catalogFilterControl_->filter()); }

    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<IconListView> iconListView_;
};

}  // namespace qorv::scene::gallery
