// Tests for cards, icons and labels that show content from the game's tables.
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Team.pb.h"
#include "asset_mgr/Avatars.h"
#include "control/DisplayData.h"
#include "control/HeroOutlineItem.h"
#include "control/Icons.h"
#include "control/ItemCard.h"
#include "control/NumberLabels.h"
#include "engine/Storage.h"
#include "interface/Screen.h"
#include "support/English.h"

using namespace qorv;
using namespace qorv::control;

namespace {

// Loads the widget gallery as one layer and checks what its cards, icons and labels display for
// content from the game's tables. The layer binds the widgets by their member names, and the
// fixture loads it, initialises most of them and puts it on the screen. A test then sets values
// and searches the visible labels for the expected text. One test skips the widgets and asks
// findDisplayData() directly, and the last two run in English, where longer names put the widths
// to the test.
struct Widgets : LayoutWidget<Widgets, engine::Layer> {
    static constexpr auto kClass = "gallery::Widgets";
    static constexpr auto kLayout = "interface/%s/gallery/widgets";
    static void bind(Binding<Widgets>& binding) {
        binding.members({LAYOUT_MEMBER(card1_), LAYOUT_MEMBER(card2_), LAYOUT_MEMBER(card3_), LAYOUT_MEMBER(card4_),
                         LAYOUT_MEMBER(card5_), LAYOUT_MEMBER(card6_), LAYOUT_MEMBER(card7_), LAYOUT_MEMBER(card8_),
                         LAYOUT_MEMBER(itemIcon_), LAYOUT_MEMBER(fragmentIcon_), LAYOUT_MEMBER(notification_),
                         LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(increment_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(vipLabel_)});
        // The layout names these classes, so the loader must know them before it can create the
        // members above.
        binding.widgetClasses<ItemCard, ItemIcon, FragmentIcon, NumberNotification, LevelLabel, IncrementLabel,
                              NameLabel, VipLabel>();
    }
    Owned<ItemCard> card1_, card2_, card3_, card4_, card5_, card6_, card7_, card8_;
    Owned<ItemIcon> itemIcon_;
    Owned<FragmentIcon> fragmentIcon_;
    Owned<NumberNotification> notification_;
    Owned<LevelLabel> levelLabel_;
    Owned<IncrementLabel> increment_;
    Owned<NameLabel> nameLabel_;
    Owned<VipLabel> vipLabel_;
};

class WidgetStates : public Interface {
protected:
    WidgetStates() {
        // Has to come before load(), which reads the gallery layout from this folder.
        engine::Files::instance().setPackageRoot(std::filesystem::absolute("../gallery/package"));
        widgets = Widgets::load();
        EXPECT_TRUE(widgets);
        // The list holds addresses, so initWidget() gets the members themselves and not copies of
        // them.
        for (auto* const card : {&widgets->card1_, &widgets->card2_, &widgets->card3_, &widgets->card4_,
                                 &widgets->card5_, &widgets->card6_, &widgets->card7_, &widgets->card8_})
            initWidget(*card);
        // levelLabel_ isn't initialised here, because its test passes a style and a maximum to
        // onLayoutLoaded(). nameLabel_ is initialised by the test that measures its width.
        initWidget(widgets->itemIcon_);
        initWidget(widgets->fragmentIcon_);
        initWidget(widgets->notification_);
        screen->addChild(widgets.get());
    }
    /// Returns whether the text is visible in the widget.
    static bool hasVisibleText(engine::Node* widget, const std::string& text) {
        // The search looks at visible labels only, so a hidden label with the same text doesn't
        // count. The tests also pass parts of a text, such as "..." for a shortened name.
        return engine::findVisibleLabel(widget, text);
    }
    engine::Ref<Widgets> widgets;
};

TEST_F(WidgetStates, CardsShowNamesLevelsAndQuantities) {
    widgets->card1_->setHero(1011, 3, 42, true);
    widgets->card2_->setHeroSoul(1010, 7, false);
    widgets->card3_->setEquipment(2006, 30, 2, false);
    widgets->card4_->setEquipmentFragment(2003, 12, false);
    widgets->card5_->setSkill(4008, 5, true);
    widgets->card6_->setItem(17074, 99, false);
    widgets->card7_->setEquipment(2007, 150, 3, false);
    // Card 8 gets a sword first, so that setEmpty() has a name to remove. On a new card the check
    // would prove nothing.
    widgets->card8_->setEquipment(2006, 30, 2, false);
    widgets->card8_->setEmpty();
    play(0.2);
    saveScreenshot("widgets-cards");
    EXPECT_TRUE(hasVisibleText(widgets->card1_.get(), "战神之子"));
    EXPECT_TRUE(hasVisibleText(widgets->card1_.get(), "42"));
    EXPECT_TRUE(hasVisibleText(widgets->card2_.get(), "7"));
    EXPECT_TRUE(hasVisibleText(widgets->card3_.get(), "晨曦长剑"));
    EXPECT_TRUE(hasVisibleText(widgets->card4_.get(), "12"));
    EXPECT_TRUE(hasVisibleText(widgets->card6_.get(), "99"));
    // This equipment is at level 150, its maximum, so the card shows the word for it instead of
    // the number.
    EXPECT_TRUE(hasVisibleText(widgets->card7_.get(), "满级"));
    EXPECT_FALSE(hasVisibleText(widgets->card8_.get(), "晨曦"));

    // Reuse the card for an item. No part of the hero may remain visible.
    widgets->card1_->setItem(17001, 5, false);
    EXPECT_FALSE(hasVisibleText(widgets->card1_.get(), "战神之子"));
    EXPECT_TRUE(hasVisibleText(widgets->card1_.get(), "金币"));
}

TEST_F(WidgetStates, LabelsShowCurrentValues) {
    auto& levelLabel = *widgets->levelLabel_;
    // With a maximum of 100, level 99 is shown as a number and level 100 as the word for the
    // maximum.
    levelLabel.onLayoutLoaded(LevelLabel::kNormal, 100);
    levelLabel.setLevel(99);
    EXPECT_TRUE(hasVisibleText(&levelLabel, "99"));
    levelLabel.setLevel(100);
    EXPECT_TRUE(hasVisibleText(&levelLabel, "满级"));
    levelLabel.setStyle(LevelLabel::kDetail);
    EXPECT_TRUE(hasVisibleText(&levelLabel, "满级")) << "a style change must not affect the label at the maximum level";
    // The level stays 100 but is now below the maximum, so the number must come back without
    // another call to setLevel().
    levelLabel.setMaximum(150);
    EXPECT_FALSE(hasVisibleText(&levelLabel, "满级")) << "a higher maximum must refresh the label";
    EXPECT_TRUE(hasVisibleText(&levelLabel, "100"));

    // Zero means that there is nothing to report, so the badge must not show a "0".
    widgets->notification_->setNumber(0);
    EXPECT_FALSE(hasVisibleText(widgets->notification_.get(), "0"));
    widgets->notification_->setNumber(12);
    EXPECT_TRUE(hasVisibleText(widgets->notification_.get(), "12"));
    widgets->increment_->setValues("攻击", 120, 15);
    EXPECT_TRUE(hasVisibleText(widgets->increment_.get(), "15"));
    widgets->nameLabel_->setName("传奇", "月影", 5);
    widgets->vipLabel_->setLevel(8);
    // The same picture serves the item icon and the fragment icon below.
    auto* const icon = utility::Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(17014, 0);
    widgets->itemIcon_->setIcon(icon);
    widgets->itemIcon_->setQuality(4);
    widgets->itemIcon_->setName("金宝箱");
    widgets->itemIcon_->setRating(2);
    widgets->fragmentIcon_->setIconAndQuality(icon, 3);
    play(0.2);
    saveScreenshot("widgets-labels");
    EXPECT_TRUE(hasVisibleText(widgets->vipLabel_.get(), "8"));
}

TEST_F(WidgetStates, RewardShowsItsNameQualityAndPicture) {
    using namespace pb::entity::common;
    // Each row is a reward and the data expected for it. SKILL and SKILL_FRAGMENT share the id
    // 4011 on purpose: the name gains a suffix and isFragment changes, but the quality stays 4. A
    // soul has its own name and doesn't count as a fragment.
    const struct {
        LootedType type;
        std::uint32_t classId;
        const char* name;
        int quality;
        bool isFragment;
        engine::Size pictureSize;
    } kCases[] = {{HERO, 1011, "战神之子", 5, false, {48, 48}},
                  {SOUL, 1010, "月影之魂", 5, false, {48, 48}},
                  {EQUIPMENT, 2006, "晨曦长剑", 5, false, {48, 48}},
                  {ITEM, 17001, "金币", 0, false, {48, 48}},
                  {SKILL, 4011, "炎爆", 4, false, {48, 48}},
                  {SKILL_FRAGMENT, 4011, "炎爆碎片", 4, true, {48, 48}},
                  {EQUIPMENT_FRAGMENT, 2003, "影牙碎片", 4, true, {48, 48}}};
    for (const auto& testCase : kCases) {
        Looted reward;
        reward.set_looted_type(testCase.type);
        reward.set_item_class_id(testCase.classId);
        reward.set_quantity(7);
        const auto displayData = findDisplayData(reward);
        // Stops the test if nothing was found, because the lines below read through the result.
        // The same goes for the picture further down.
        ASSERT_TRUE(displayData) << testCase.name;
        EXPECT_EQ(displayData->name, testCase.name);
        EXPECT_EQ(displayData->quality, testCase.quality) << testCase.name;
        EXPECT_EQ(displayData->isFragment, testCase.isFragment) << testCase.name;
        EXPECT_EQ(displayData->count, 7u);
        ASSERT_TRUE(displayData->picture.first) << testCase.name;
        EXPECT_EQ(displayData->picture.first->rect().size, testCase.pictureSize) << testCase.name;
        // Reuses the reward with an id that isn't in the tables. The result must be empty for each
        // type, not an entry with blank fields.
        reward.set_item_class_id(999);
        EXPECT_FALSE(findDisplayData(reward)) << testCase.name;
    }
}

using EnglishWidgets = support::InEnglish<WidgetStates>;

TEST_F(EnglishWidgets, LongNameHidesTitleBeforeItIsElided) {
    NameLabel& label = *widgets->nameLabel_;
    initWidget(widgets->nameLabel_);
    // Must be read before the first name is set, since setName() can change the size of the label.
    const float maxWidth = label.contentSize().width;
    label.setName("Legend", "Son of War", 5);
    // The space after the title separates it from the name, so the title is shown in full here.
    EXPECT_TRUE(hasVisibleText(&label, "Legend "));
    label.setName("Expedition", "Grove Apprentice", 1);
    EXPECT_FALSE(hasVisibleText(&label, "Expedition")) << "the title must be hidden before the name is shortened";
    EXPECT_TRUE(hasVisibleText(&label, "Grove Apprentice"));
    // Without a title there is nothing left to hide, so the name itself must be cut.
    label.setName("", "A name that no hero of ours has", 1);
    EXPECT_TRUE(hasVisibleText(&label, "..."));
    EXPECT_LE(label.contentSize().width, maxWidth);
}

TEST_F(EnglishWidgets, NamesFitIntoFormationRows) {
    // The gallery layer makes room for the formation layout, so that only the rows are on the
    // screen.
    widgets->removeFromParent();
    const engine::Ref<engine::Node> layoutRoot = loadLayoutRoot("interface/%s/gallery/formation", [](auto& library) {
        library.registerClass("gallery::Screen", &engine::Layer::create);
        HeroOutlineItem::registerToNodeLoader(library);
        Buttons<TouchPriority::kSceneButtons>::registerToNodeLoader(library);
    });
    screen->addChild(layoutRoot.get());
    const auto rows = findNodes<HeroOutlineItem>(layoutRoot.get());
    pb::entity::game::battle_data::Team_Member member;
    // Converts to world coordinates, so that a label deep inside a row can be compared with the
    // row itself.
    const auto rightEdgeOf = [](const engine::Node& node) {
        return node.toWorldSpace({node.contentSize().width, 0}).x;
    };
    // Row i shows hero i, so the layout must not have more than four rows.
    constexpr std::uint32_t kHeroes[] = {1001, 1003, 1011, 1007};
    constexpr std::size_t kRowWithButton = 1;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->onLayoutLoaded(unsigned(i));
        // One row gets the mode with a button, which leaves less room for its texts. The others
        // use the normal mode.
        rows[i]->setMode(i == kRowWithButton ? HeroOutlineItem::kNormalWithButton : HeroOutlineItem::kNormal);
        member.set_hero_class_id(kHeroes[i]);
        // Level 150 makes this row show "MAX", the text that is compared with the button below.
        member.set_level(i == kRowWithButton ? 150 : 120);
        member.set_surmount_level(unsigned(i * 2));
        rows[i]->setMember(member);
        for (const engine::TextLabel* const label : findNodes<engine::TextLabel>(rows[i])) {
            EXPECT_LE(rightEdgeOf(*label), rightEdgeOf(*rows[i])) << label->text();
        }
    }
    const engine::TextLabel* const maxLevelLabel = engine::findVisibleLabel(rows[kRowWithButton], "MAX");
    ASSERT_TRUE(maxLevelLabel);
    // The swap button is the last button in the row. If the layout gains another one after it,
    // this line has to change.
    const auto* const swapButton = findNodes<engine::Button>(rows[kRowWithButton]).back();
    // toWorldSpace({}) gives the button's left edge, so the text has to end before the button
    // begins.
    EXPECT_LT(rightEdgeOf(*maxLevelLabel), swapButton->toWorldSpace({}).x);
    play(0.2);
    saveScreenshot("widgets-formation-en");
}

}  // namespace
