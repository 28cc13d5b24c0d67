// Tests for the base class of scenes in which the player selects a hero. Like the game, the test creates such a scene
// once and opens it several times.
#include "heroes/Heroes.h"
#include "scene/hero/SelectHeroScene.h"

using namespace qorv;
using scene::hero::HeroDataPtr;
using scene::hero::HeroListView;

namespace {

class Picker : public scene::hero::SelectHeroScene {
public:
    HeroDataPtr confirmedHero;
    int clickCount = 0;

private:
    void onButtonClicked(int button) override {
        ++clickCount;
        if (button == scene::hero::SelectHeroUi::kConfirm) confirmedHero = selectedHero();
        engine::Director::instance().pop();
    }
};

class HeroPicker : public Heroes {
protected:
    static constexpr engine::Point kBackButton{22, 284};

    HeroPicker() {
        changePlayer([this](sandbox::Player& player) {
            addHero(player, kEmberBlade, 3);
            addHero(player, kGroveApprentice, 30);
            addHero(player, kThunderSeer, 1);
            addHero(player, kMoonshade, 1);
        });
        picker = createNode<Picker>();
    }
    /// Opens the scene. `selected` is the preselected hero, and `target` is the hero who will receive transferred XP.
    /// Either can be null.
    void openPicker(const HeroDataPtr& selected = {}, const HeroDataPtr& target = {}) {
        picker->refresh(selected, target);
        engine::Director::instance().push(picker.get());
        play(0.5);
    }
    std::vector<std::string> visibleHeroes() const {
        return visibleTextsFromTop({"霜语法师", "见习卫士", "赤焰剑士", "山林学徒", "雷鸣先知", "月影"});
    }
    using Names = std::vector<std::string>;
    engine::Ref<Picker> picker;
};

TEST_F(HeroPicker, ReturnsSelectedHero) {
    openPicker();
    saveScreenshot("picker");
    EXPECT_EQ(visibleHeroes(), (Names{"月影", "雷鸣先知", "赤焰剑士", "山林学徒"}))
        << "heroes in the formation must not be listed";
    tap("确定");
    EXPECT_EQ(picker->clickCount, 0) << "the confirm button must do nothing without a selected hero";
    tap("赤焰剑士");
    tap("雷鸣先知");
    tap("雷鸣先知");
    tap("确定");
    EXPECT_EQ(picker->clickCount, 0) << "a second tap must deselect the hero";
    tap("赤焰剑士");
    saveScreenshot("picker-selected");
    tap("确定");
    EXPECT_EQ(picker->confirmedHero, heroOfClass(kEmberBlade));
}

TEST_F(HeroPicker, OpensWithRequestedHeroSelected) {
    openPicker(heroOfClass(kGroveApprentice));
    EXPECT_EQ(visibleHeroes().front(), "山林学徒");
    EXPECT_EQ(picker->selectedHero(), heroOfClass(kGroveApprentice));
    tap(kBackButton);

    openPicker(heroOfClass(kYoungGuard));
    EXPECT_EQ(visibleHeroes().front(), "月影");
    EXPECT_EQ(picker->selectedHero(), nullptr) << "a hero in the formation can't be preselected";
    tap(kBackButton);

    openPicker();
    EXPECT_EQ(picker->selectedHero(), nullptr);
}

TEST_F(HeroPicker, TabsFilterHeroesByRace) {
    openPicker();
    tap("赤焰剑士");
    tap("特洛伊");
    play(0.5);
    saveScreenshot("picker-people");
    EXPECT_EQ(visibleHeroes(), Names{"雷鸣先知"});
    EXPECT_EQ(picker->selectedHero(), nullptr);
    tap("雷鸣先知");
    EXPECT_TRUE(picker->selectedHero());
    tap("特洛伊");
    play(0.5);
    EXPECT_EQ(picker->selectedHero(), nullptr) << "tapping the selected tab again must clear the selection";

    // Leave the scene while the list is sliding out. When the scene opens again, the list must match the selected tab.
    tapInstantly(centerOfText("雅典"));
    tapInstantly(kBackButton);
    play(0.5);
    openPicker(heroOfClass(kGroveApprentice));
    EXPECT_EQ(visibleHeroes(), (Names{"山林学徒", "赤焰剑士"}));
    EXPECT_EQ(picker->selectedHero(), heroOfClass(kGroveApprentice));
}

TEST_F(HeroPicker, InheritanceListIgnoresRaceTabs) {
    picker->setListOption(HeroListView::kHeroesForInherit);
    const HeroDataPtr noSelection;
    openPicker(noSelection, heroOfClass(kThunderSeer));
    const Names expected{"赤焰剑士", "山林学徒"};
    EXPECT_EQ(visibleHeroes(), expected) << "heroes without XP to transfer must not be listed";
    tap("克里特");
    play(0.5);
    EXPECT_EQ(visibleHeroes(), expected);
}

}  // namespace
