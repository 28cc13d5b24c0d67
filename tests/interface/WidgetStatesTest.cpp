// Cards, icons and labels with real things in them.
#include "asset_mgr/Avatars.h"
#include "control/Icons.h"
#include "control/ItemCard.h"
#include "control/NumberLabels.h"
#include "interface/Screen.h"

using namespace qorv;
using namespace qorv::control;

namespace {

struct Widgets : LayoutWidget<Widgets, engine::Layer> {
    static constexpr auto kClass = "gallery::Widgets";
    static constexpr auto kLayout = "interface/%s/gallery/widgets";
    static void bind(Binding<Widgets>& b) {
        b.members({BOUND(card1_), BOUND(card2_), BOUND(card3_), BOUND(card4_), BOUND(card5_), BOUND(card6_),
                   BOUND(card7_), BOUND(card8_), BOUND(itemIcon_), BOUND(fragmentIcon_), BOUND(notification_),
                   BOUND(levelLabel_), BOUND(increment_), BOUND(nameLabel_), BOUND(vipLabel_)});
        b.embeds<ItemCard, ItemIcon, FragmentIcon, NumberNotification, LevelLabel, IncrementLabel, NameLabel,
                 VipLabel>();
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
        engine::Files::instance().setPackageRoot(std::filesystem::absolute("../gallery/package"));
        widgets = Widgets::load();
        EXPECT_TRUE(widgets);
        for (auto* const card : {&widgets->card1_, &widgets->card2_, &widgets->card3_, &widgets->card4_,
                                 &widgets->card5_, &widgets->card6_, &widgets->card7_, &widgets->card8_})
            finishLayout(*card);
        finishLayout(widgets->itemIcon_);
        finishLayout(widgets->fragmentIcon_);
        finishLayout(widgets->notification_);
        screen->addChild(widgets.get());
    }
    /// A text inside one widget.
    static bool shows(engine::Node* widget, const std::string& text) { return engine::findShownText(widget, text); }
    engine::Ref<Widgets> widgets;
};

TEST_F(WidgetStates, CardsShowWhatIsInThem) {
    widgets->card1_->setHero(1011, 3, 42, true);
    widgets->card2_->setHeroSoul(1010, 7, false);
    widgets->card3_->setEquipment(2006, 30, 2, false);
    widgets->card4_->setEquipmentFragment(2003, 12, false);
    widgets->card5_->setSkill(4008, 5, true);
    widgets->card6_->setItem(17074, 99, false);
    widgets->card7_->setEquipment(2007, 150, 3, false);
    widgets->card8_->setEquipment(2006, 30, 2, false);
    widgets->card8_->setEmpty();
    play(0.2);
    picture("widgets-cards");
    EXPECT_TRUE(shows(widgets->card1_.get(), "战神之子"));
    EXPECT_TRUE(shows(widgets->card1_.get(), "42"));
    EXPECT_TRUE(shows(widgets->card2_.get(), "7"));
    EXPECT_TRUE(shows(widgets->card3_.get(), "晨曦长剑"));
    EXPECT_TRUE(shows(widgets->card4_.get(), "12"));
    EXPECT_TRUE(shows(widgets->card6_.get(), "99"));
    EXPECT_TRUE(shows(widgets->card7_.get(), "满级"));
    EXPECT_FALSE(shows(widgets->card8_.get(), "晨曦"));

    // The same card for something else: nothing of the hero stays.
    widgets->card1_->setItem(17001, 5, false);
    EXPECT_FALSE(shows(widgets->card1_.get(), "战神之子"));
    EXPECT_TRUE(shows(widgets->card1_.get(), "金币"));
}

TEST_F(WidgetStates, LabelsFollowTheirValues) {
    auto& level = *widgets->levelLabel_;
    level.onLayoutLoaded(LevelLabel::kNormal, 100);
    level.setLevel(99);
    EXPECT_TRUE(shows(&level, "99"));
    level.setLevel(100);
    EXPECT_TRUE(shows(&level, "满级"));
    level.setStyle(LevelLabel::kDetail);
    EXPECT_TRUE(shows(&level, "满级")) << "a style counts from the next level below the maximum on";
    level.setMaximum(150);
    EXPECT_FALSE(shows(&level, "满级")) << "another kind of thing in a reused row";
    EXPECT_TRUE(shows(&level, "100"));

    widgets->notification_->setNumber(0);
    EXPECT_FALSE(shows(widgets->notification_.get(), "0"));
    widgets->notification_->setNumber(12);
    EXPECT_TRUE(shows(widgets->notification_.get(), "12"));
    widgets->increment_->setValues("攻击", 120, 15);
    EXPECT_TRUE(shows(widgets->increment_.get(), "15"));
    widgets->nameLabel_->setName("传奇", "月影", 5);
    widgets->vipLabel_->setLevel(8);
    auto* const icon = utility::Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(17014, 0);
    widgets->itemIcon_->setIcon(icon);
    widgets->itemIcon_->setQuality(4);
    widgets->itemIcon_->setName("金宝箱");
    widgets->itemIcon_->setRating(2);
    widgets->fragmentIcon_->setIconAndQuality(icon, 3);
    play(0.2);
    picture("widgets-labels");
    EXPECT_TRUE(shows(widgets->vipLabel_.get(), "8"));
}

}  // namespace
