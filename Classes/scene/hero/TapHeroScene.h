// Scene in which the player gives experience books to heroes. A tap on a hero gives one book. Holding a finger down
// gives more books, at an increasing rate.
#pragma once
#include "control/AutoRepeat.h"
#include "control/HeroHeading.h"
#include "control/tableview/GridList.h"
#include "scene/ViewScene.h"
#include "scene/hero/TapHeroModel.h"

namespace qorv::scene::hero {

class TapHeroListItemLayer : public LayoutWidget<TapHeroListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::hero::TapHeroListItemLayer";
    static constexpr auto kLayout = "interface/%s/hero_scene/fragment/tap_hero_list_item";
    static void bind(Binding<TapHeroListItemLayer>& b) {
        b.members({BOUND(progressBar_)});
        bindHeading(b);
    }
    void onLayoutLoaded();
    void setEntry(const TapHeroModel::Entry& entry);

private:
    Owned<engine::Sprite> progressBar_;  // picture of the full bar; `bar_` replaces it
    Owned<engine::ProgressBar> bar_;
    std::weak_ptr<user_data::HeroData> hero_;
    std::uint32_t level_ = 0;
    ShownValue<int> state_{-1};
};

class TapHeroListView : public control::tableview::GridList<TapHeroListView, TapHeroListItemLayer, 2, kSceneLists> {
public:
    static constexpr auto kClass = "scene::hero::TapHeroListView";
    static void bind(Binding<TapHeroListView>& b) { b.members({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }
    bool init() override;

    std::function<void(std::uint32_t left)> itemCountCallback;
    const TapHeroModel& model() const { return model_; }
    /// Lists the heroes who can use the book, with the best heroes first.
    void refreshForExperienceBook(const std::shared_ptr<user_data::ItemData>& book);
    /// Stops giving books and ignores all further taps.
    void close();

    // Called by the `HoldDelegate`, which handles the touches on the list.
    void beginHold(engine::TableCell* cell);
    void endHold() { hold_->end(); }
    void tapped(engine::TableCell* cell);

    unsigned recordCount() const { return unsigned(model_.entries().size()); }
    void showRecord(TapHeroListItemLayer& layer, unsigned record) { layer.setEntry(model_.entries()[record]); }

private:
    unsigned touchedRecord(engine::TableCell* cell) const;
    /// Gives one book to a hero. Returns whether the hero can receive another one.
    bool increseExperienceForIndex(unsigned record);

    TapHeroModel model_;
    Owned<control::AutoRepeat> hold_;
    bool isClosed_ = false;
};

class TapHeroUi : public LayoutWidget<TapHeroUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::hero::TapHeroUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/tap_hero_ui";
    static void bind(Binding<TapHeroUi>& b) {
        b.members({BOUND(listView_), BOUND(icon_), BOUND(countLabel_)});
        b.codes(&TapHeroUi::buttonCallback, {{"onExitButtonClicked", 0}});
        b.embeds<TapHeroListView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refreshForExperienceBookClassId(std::uint32_t classId);
    TapHeroListView& list() const { return *listView_; }

private:
    void showCount(std::uint32_t count);

    Owned<TapHeroListView> listView_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> countLabel_;
};

/// Scene in which the player uses XP books on heroes. It opens on top of the backpack scene. When the player leaves, it
/// reports to the server how many books each hero has used.
class TapHeroScene : public ViewScene<TapHeroUi> {
public:
    TapHeroScene() : ViewScene(Ident::kTapHero) {}
    using ViewScene::init;
    bool init(std::uint32_t bookClassId);

private:
    void leave();
};

}  // namespace qorv::scene::hero
