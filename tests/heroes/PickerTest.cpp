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
    HeroDataPtr chosen;
    int buttons = 0;

private:
    void onButtonClicked(int button) override {
        ++buttons;
        if (button == scene::hero::SelectHeroUi::kConfirm) chosen = selectedHero();
        engine::Director::instance().pop();
    }
};

class HeroPicker : public Heroes {
protected:
    HeroPicker() {
        change([this](sandbox::Player& player) {
            add(player, 1001, 3);
            add(player, 1007, 30);
            add(player, 1009, 1);
            add(player, 1010, 1);
        });
        picker = createNode<Picker>();
    }
    void push(const HeroDataPtr& selected = {}, const HeroDataPtr& target = {}) {
        picker->refresh(selected, target);
        engine::Director::instance().push(picker.get());
        play(0.5);
    }
    std::vector<std::string> shown() const {
        return order({"霜语法师", "见习卫士", "赤焰剑士", "山林学徒", "雷鸣先知", "月影"});
    }
    using Names = std::vector<std::string>;
    engine::Ref<Picker> picker;
};

TEST_F(HeroPicker, ReturnsSelectedHero) {
    push();
    picture("picker");
    EXPECT_EQ(shown(), (Names{"月影", "雷鸣先知", "赤焰剑士", "山林学徒"}))
        << "heroes in the formation must not be listed";
    tap("确定");
    EXPECT_EQ(picker->buttons, 0) << "the confirm button must do nothing without a selected hero";
    tap("赤焰剑士");
    tap("雷鸣先知");
    tap("雷鸣先知");
    tap("确定");
    EXPECT_EQ(picker->buttons, 0) << "a second tap must deselect the hero";
    tap("赤焰剑士");
    picture("picker-selected");
    tap("确定");
    EXPECT_EQ(picker->chosen, heroOfClass(1001));
}

TEST_F(HeroPicker, OpensWithRequestedHeroSelected) {
    push(heroOfClass(1007));
    EXPECT_EQ(shown().front(), "山林学徒");
    EXPECT_EQ(picker->selectedHero(), heroOfClass(1007));
    tap(engine::Point{22, 284});

    push(heroOfClass(1006));
    EXPECT_EQ(shown().front(), "月影");
    EXPECT_EQ(picker->selectedHero(), nullptr) << "a hero in the formation can't be preselected";
    tap(engine::Point{22, 284});

    push();
    EXPECT_EQ(picker->selectedHero(), nullptr);
}

TEST_F(HeroPicker, TabsFilterHeroesByRace) {
    push();
    tap("赤焰剑士");
    tap("特洛伊");
    play(0.5);
    picture("picker-people");
    EXPECT_EQ(shown(), Names{"雷鸣先知"});
    EXPECT_EQ(picker->selectedHero(), nullptr);
    tap("雷鸣先知");
    EXPECT_TRUE(picker->selectedHero());
    tap("特洛伊");
    play(0.5);
    EXPECT_EQ(picker->selectedHero(), nullptr) << "tapping the selected tab again must clear the selection";

    // Leave the scene while the list is sliding out. When the scene opens again, the list must match the selected tab.
    press(middle("雅典"));
    press({22, 284});
    play(0.5);
    push(heroOfClass(1007));
    EXPECT_EQ(shown(), (Names{"山林学徒", "赤焰剑士"}));
    EXPECT_EQ(picker->selectedHero(), heroOfClass(1007));
}

TEST_F(HeroPicker, InheritanceListIgnoresRaceTabs) {
    picker->setListOption(HeroListView::kHeroesForInherit);
    push({}, heroOfClass(1009));
    const Names expected{"赤焰剑士", "山林学徒"};
    EXPECT_EQ(shown(), expected) << "heroes without experience have none to pass on";
    tap("克里特");
    play(0.5);
    EXPECT_EQ(shown(), expected);
}

}  // namespace
