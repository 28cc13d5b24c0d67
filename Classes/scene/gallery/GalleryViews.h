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
    static void bind(Binding<IconListItemLayer>& b) {
        b.members({BOUND(icon_), BOUND(nameLabel_), BOUND(qualityIcon_)}).embeds<control::QualityIcon>();
    }
    void onLayoutLoaded() { nameFont_ = nameLabel_->font(); }
    void setItem(const control::DisplayData& look, bool isMet);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    engine::Ref<engine::Font> nameFont_;  // the layout's font; long names use a smaller one
    Owned<control::QualityIcon> qualityIcon_;
    ShownValue<int> isMet_{-1};
};

class IconListView : public control::tableview::GridList<IconListView, IconListItemLayer, 4, kSceneLists> {
public:
    static constexpr unsigned kInRow = 4;
    static constexpr auto kClass = "scene::gallery::IconListView";
    static void bind(Binding<IconListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    bool init() override;

    void refresh(GalleryCatalog catalog);
    /// Sets which entries the player has discovered. Before the first call, all entries appear as undiscovered.
    void refresh(const pb::entity::game::user_data::ArchiveOutputData& archive);
    /// Returns whether the player has discovered the entry, which means that they have owned it or at least seen it.
    bool isMet(unsigned record) const;
    pb::entity::common::Looted thing(unsigned record) const;

    unsigned recordCount() const { return unsigned(shown().classIds.size()); }
    void showRecord(IconListItemLayer& layer, unsigned record);

private:
    struct Collection {
        int kind = 0;  // a value of `LootedType`
        std::vector<std::uint32_t> classIds;
        std::unordered_map<std::uint32_t, bool> met;
    };
    const Collection& shown() const { return collections_[std::size_t(catalog_ - kHeroes)]; }

    std::array<Collection, 3> collections_;  // heroes, equipment, skills
    GalleryCatalog catalog_ = kHeroes;
};

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, GalleryCatalog> {
public:
    static constexpr auto kClass = "scene::gallery::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& b) {
        bindTabs(b,
                 {{"onHeroActivated", kHeroes}, {"onEquipmentActivated", kEquipments}, {"onSkillActivated", kSkills}});
    }
    CatalogFilterControl() : Tabs(kHeroes) {}
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::gallery::MainUi";
    static constexpr auto kLayout = "interface/%s/gallery_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(catalogFilterControl_), BOUND(iconListView_)});
        b.codes(&MainUi::buttonClickedCallback, {{"onExitButtonClicked", 0}});
        b.embeds<CatalogFilterControl, IconListView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    /// Selects the initial tab without an animation.
    void startWith(GalleryCatalog catalog);
    IconListView& list() const { return *iconListView_; }

private:
    void slideToChosenTab();
    void showChosenTab() { iconListView_->refresh(catalogFilterControl_->filter()); }

    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<IconListView> iconListView_;
};

}  // namespace qorv::scene::gallery
