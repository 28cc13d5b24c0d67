// Scene that lists the player's soul stars. Each star increases one attribute of all heroes in the formation.
#pragma once
#include "control/NumberLabels.h"
#include "control/tableview/TableList.h"
#include "scene/ViewScene.h"
#include "user_data/ItemData.h"

namespace qorv::scene::soulstar {

using SoulStarDataPtr = std::shared_ptr<user_data::SoulStarData>;

/// Codes that a row reports when the player taps the row or its button.
enum StarRowCode { kTouched, kUpgradeStar };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::soulstar::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/soulstar_scene/fragment/star_list_item";
    static void bind(Binding<ListItemLayer>& b) {
        b.members({BOUND(background_), BOUND(icon_), BOUND(nameLabel_), BOUND(statusTypeLabel_), BOUND(valueLabel_),
                   BOUND(quantityLabel_), BOUND(enabledLevelLabel_), BOUND(levelLabel_)});
        b.codes(&ListItemLayer::clickCallback, {{"onUpgradeButtonClicked", kUpgradeStar}});
        b.embeds<control::LevelLabel>();
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded();
    void setSoulStar(const user_data::SoulStarData& star);

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_, statusTypeLabel_, valueLabel_, quantityLabel_, enabledLevelLabel_;
    Owned<control::LevelLabel> levelLabel_;
};

/// List of soul stars. It reads them directly from the player's data.
class ListView : public control::tableview::RowList<ListView, ListItemLayer, kSceneLists> {
public:
    static constexpr auto kClass = "scene::soulstar::ListView";
    static void bind(Binding<ListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }

    unsigned rowCount() const;
    void showRow(ListItemLayer& row, unsigned index) { row.setSoulStar(*soulStarForIndex(index)); }
    SoulStarDataPtr soulStarForIndex(unsigned index) const;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::soulstar::MainUi";
    static constexpr auto kLayout = "interface/%s/soulstar_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(listView_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", 0}});
        b.embeds<ListView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded() { initWidget(listView_); }
    void onEnter() override;
    ListView& list() const { return *listView_; }

private:
    Owned<ListView> listView_;
};

class Scene : public ViewScene<MainUi> {
public:
    Scene() : ViewScene(Ident::kSoulStar) { releaseUnused(); }
    bool init() override;

protected:
    virtual void gotoUpgradeScene(const SoulStarDataPtr& star);

private:
    void onItemClicked(unsigned index, int code);
};

/// Soul star scene with a tutorial, which explains the stars and continues in the upgrade scene.
class SceneWithTutorial : public Scene {
public:
    bool init() override;

private:
    void gotoUpgradeScene(const SoulStarDataPtr& star) override;
};

}  // namespace qorv::scene::soulstar
