// Scene that lists the player's soul stars. Each star increases one attribute of all heroes in the formation.
#pragma once
#include "control/NumberLabels.h"
#include "control/tableview/TableList.h"
#include "scene/ViewScene.h"
#include "user_data/ItemData.h"

namespace qorv::scene::soulstar {

using SoulStarDataPtr = std::shared_ptr<user_data::SoulStarData>;

/// Codes reported when the player taps a row or its button.
enum StarRowCode { kStarClicked, kUpgradeStar };

class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::soulstar::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/soulstar_scene/fragment/star_list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(statusTypeLabel_), LAYOUT_MEMBER(valueLabel_), LAYOUT_MEMBER(quantityLabel_),
                         LAYOUT_MEMBER(enabledLevelLabel_), LAYOUT_MEMBER(levelLabel_)});
        binding.buttonHandlers(&ListItemLayer::clickCallback, {{"onUpgradeButtonClicked", kUpgradeStar}});
        binding.widgetClasses<control::LevelLabel>();
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded();
    void setSoulStar(const user_data::SoulStarData& star);

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_, statusTypeLabel_, valueLabel_, quantityLabel_;
    Owned<engine::TextLabel> enabledLevelLabel_;  // player level that unlocks the star
    Owned<control::LevelLabel> levelLabel_;
};

/// Lists all soul stars, including those that the player hasn't unlocked yet.
class ListView : public control::tableview::RowList<ListView, ListItemLayer, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::soulstar::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }

    unsigned rowCount() const;
    void showRow(ListItemLayer& row, unsigned index) { row.setSoulStar(*soulStarForIndex(index)); }
    SoulStarDataPtr soulStarForIndex(unsigned index) const;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::soulstar::MainUi";
    static constexpr auto kLayout = "interface/%s/soulstar_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ListView, control::Buttons<TouchPriority::kSceneButtons>>();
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
    Scene() : ViewScene(Ident::kSoulStar) { releaseUnusedResources(); }
    bool init() override;

protected:
    virtual void gotoUpgradeScene(const SoulStarDataPtr& star);

private:
    void onItemClicked(unsigned index, int action);
};

/// Soul star scene with a tutorial, which explains the stars and continues in the upgrade scene.
class SceneWithTutorial : public Scene {
public:
    bool init() override;

private:
    void gotoUpgradeScene(const SoulStarDataPtr& star) override;
};

}  // namespace qorv::scene::soulstar
