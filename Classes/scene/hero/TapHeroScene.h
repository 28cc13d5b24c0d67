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
    static void bind(Binding<TapHeroListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(progressBar_)});
        bindHeading(binding);
    }
    void onLayoutLoaded();
    void setEntry(const TapHeroModel::Entry& entry);

private:
    Owned<engine::Sprite> progressBar_;  // picture of the full bar; replaced with `experienceBar_` at run time
    Owned<engine::ProgressBar> experienceBar_;
    std::weak_ptr<user_data::HeroData> hero_;
    std::uint32_t level_ = 0;
    DisplayedValue<std::string_view> displayedTimeline_{""};
};

class TapHeroListView
    : public control::tableview::GridList<TapHeroListView, TapHeroListItemLayer, 2, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::hero::TapHeroListView";
    static void bind(Binding<TapHeroListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    bool init() override;

    /// Called after the player has given a book to a hero.
    std::function<void(std::uint32_t remainingBooks)> itemCountCallback;
    const TapHeroModel& model() const { return model_; }
    /// Lists the heroes who can use the book, with the best heroes first.
    void refreshForExperienceBook(const std::shared_ptr<user_data::ItemData>& book);
    /// Stops giving books and ignores all further taps.
    void close();

    // Called by the `HoldDelegate`, which handles the touches on the list.
    void beginHold(engine::TableCell* cell);
    void endHold() { autoRepeat_->stop(); }
    void tapped(engine::TableCell* cell);

    unsigned recordCount() const { return unsigned(model_.entries().size()); }
    void showRecord(TapHeroListItemLayer& layer, unsigned heroIndex) { layer.setEntry(model_.entries()[heroIndex]); }

private:
    /// Returns the index of the hero that the player touched in a cell, or `Cell::kNone` if there is none.
    unsigned findTouchedHero(engine::TableCell* cell) const;
    /// Gives one book to a hero. Returns whether the hero can receive another one.
    bool increseExperienceForIndex(unsigned heroIndex);

    TapHeroModel model_;
    Owned<control::AutoRepeat> autoRepeat_;  // gives more books while the player holds a finger on a hero
    bool isClosed_ = false;
};

class TapHeroUi : public LayoutWidget<TapHeroUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::hero::TapHeroUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/tap_hero_ui";
    static void bind(Binding<TapHeroUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(countLabel_)});
        binding.buttonHandlers(&TapHeroUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<TapHeroListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refreshForExperienceBookClassId(std::uint32_t bookClassId);
    TapHeroListView& list() const { return *listView_; }

private:
    void showBookCount(std::uint32_t bookCount);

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
    void saveAndLeave();
};

}  // namespace qorv::scene::hero
