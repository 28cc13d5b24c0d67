// Tests for popups, the announcement bar, the scroll bar and the player information bar.
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "control/AnnouncementBar.h"
#include "control/PlayerInformationBar.h"
#include "global_data/AnnouncementStorage.h"
#include "interface/Screen.h"
#include "panel/quantity_input/QuantityInputPanel.h"
#include "panel/send_message/SendMessagePanel.h"
#include "panel/tutorial/InstructionPanel.h"
#include "panel/tutorial/TutorialSteps.h"
#include "scene/SceneSwitcher.h"
#include "scene/friendship/FriendViews.h"
#include "support/Text.h"
#include "user_data/PlayerData.h"

using namespace qorv;

namespace {

// Drives popups and bars as a player would: a test creates a panel or bar, adds it to the screen,
// taps or holds a point and lets time pass with play(). Popups report their end through
// closedCallback, and the tests check both the reason and whether the panel has left its parent.
// The bar tests deal with state that outlives a single view, such as the one announcement bar that
// several scenes share and the player data in its singleton.
class PopupWidgets : public Interface {};

TEST_F(PopupWidgets, HoldingButtonSpeedsUpQuantityChange) {
    const auto panel = uniqued_from_object(createNode<panel::quantity_input::QuantityInputPanel>());
    auto& quantityUi = *panel->view();
    // -1 stands for "not closed yet", so a callback that was never called can be recognised.
    int closeReason = -1;
    panel->closedCallback = [&](int reason) { closeReason = reason; };
    // The price of 4,000,000,000 just fits into 32 unsigned bits, but the total for 11 items is
    // 44,000,000,000 and doesn't.
    panel->setPanel("金苹果", 1, 4'000'000'000u, 10'000u, panel::quantity_input::QuantityInputUi::kSell);
    screen->addChild(panel.get());
    play(0.5);
    saveScreenshot("popup-quantity");
    tapInstantly(centerOfText("+10"));
    EXPECT_EQ(quantityUi.quantity, 11u);
    EXPECT_TRUE(sees("44000000000")) << "the price doesn't fit into 32 bits";

    const engine::Point decreaseButton = centerOfText("-10");
    engine::TouchDispatcher::instance().beginTouch(decreaseButton);
    // The quantity changes as soon as the button is pressed, from 11 back to 1, and not when it is
    // released.
    EXPECT_EQ(quantityUi.quantity, 1u);
    engine::TouchDispatcher::instance().endTouch(decreaseButton);
    const engine::Point increaseButton = centerOfText("+10");
    engine::TouchDispatcher::instance().beginTouch(increaseButton);
    play(0.95);  // the held button adds 10 after 0, 0.5, 0.75, 0.875 and about 0.94 seconds
    // Starting from 1, four steps give 41 and the fifth gives 51. The fifth is due so close to the
    // end of the wait that either result is accepted.
    EXPECT_GE(quantityUi.quantity, 41u);
    EXPECT_LE(quantityUi.quantity, 51u);
    play(30);
    // The quantity stops at 8888 although 10,000 was passed to setPanel(). Thirty seconds are
    // plenty to reach this limit.
    EXPECT_EQ(quantityUi.quantity, 8888u);
    engine::TouchDispatcher::instance().endTouch(increaseButton);

    tap("确定");
    play(0.5);
    EXPECT_EQ(closeReason, panel::quantity_input::QuantityInputUi::kOk);
    EXPECT_EQ(panel->parent(), nullptr);
}

TEST_F(PopupWidgets, WorksWithIncompleteLayout) {
    // This layout has only the name label. It must be written before the panel is created, and the
    // panel must then work without its buttons and other labels.
    write(".com.kestovia.tovas/library/DLC/interface/zh/quantity_input_panel/quantity_input_ui.layout",
          "panel::quantity_input::QuantityInputUi size=480x320\n  Text member=nameLabel_ at=100,100\n");
    const auto panel = uniqued_from_object(createNode<panel::quantity_input::QuantityInputPanel>());
    ASSERT_TRUE(panel);
    panel->setPanel("金苹果", 5, 10, 10, panel::quantity_input::QuantityInputUi::kBuy);
    screen->addChild(panel.get());
    play(0.2);
    EXPECT_TRUE(sees("金苹果"));
    // The layout has no button to tap, so the test closes the popup from code.
    panel->view()->closeWithReason(panel::quantity_input::QuantityInputUi::kOk);
    play(0.2);
    EXPECT_EQ(panel->parent(), nullptr);

    write(".com.kestovia.tovas/library/DLC/interface/zh/send_message_panel/send_message_ui.layout",
          "panel::send_message::SendMessageUi size=480x320\n");
    const auto messagePanel = uniqued_from_object(createNode<panel::send_message::SendMessagePanel>());
    ASSERT_TRUE(messagePanel);
    screen->addChild(messagePanel.get());
    // Without an edit box in the layout, the text must simply be empty.
    EXPECT_EQ(messagePanel->text(), "");
}

TEST_F(PopupWidgets, SendsOnlyNonEmptyMessages) {
    const auto panel = uniqued_from_object(createNode<panel::send_message::SendMessagePanel>());
    int closeReason = -1;
    panel->closedCallback = [&](int reason) { closeReason = reason; };
    panel->setRecipients(7, "赫克托耳");
    screen->addChild(panel.get());
    play(0.5);
    tap("发送");
    EXPECT_EQ(closeReason, -1) << "an empty message must not be sent";
    // type() doesn't say which box it means, so the edit box must have the focus first.
    panel->view()->editBox->focus();
    engine::EditBox::type("明天见");
    play(0.1);
    saveScreenshot("popup-message");
    tap("发送");
    play(0.5);
    EXPECT_EQ(closeReason, panel::send_message::SendMessageUi::kSend);
    // The text must still be readable after the popup has closed, since that is when its owner
    // needs it. Only showing the popup again clears it.
    EXPECT_EQ(panel->text(), "明天见");
    screen->addChild(panel.get());
    EXPECT_EQ(panel->text(), "") << "a reopened popup must not contain the old message";
}

TEST_F(PopupWidgets, TutorialBlocksTouchesOutsideHighlight) {
    const auto textStep =
        uniqued_from_object(createNode<panel::tutorial::TutorialPanel<panel::tutorial::TutorialUi_step1>>());
    ASSERT_TRUE(textStep);
    int closedCount = 0;
    textStep->closedCallback = [&](int) { ++closedCount; };
    textStep->view()->pointAt({});  // this step only shows text and highlights no button
    screen->addChild(textStep.get());
    play(0.5);
    saveScreenshot("tutorial-1");
    EXPECT_TRUE(sees("欢迎，统帅"));
    // The first tap leads to the next text, and the two taps further down finish the step. A tap
    // anywhere moves on, because nothing is highlighted.
    tapInstantly({10, 10});
    EXPECT_TRUE(sees("雾里有人"));
    tapInstantly({10, 10});
    tapInstantly({10, 10});
    play(0.5);
    EXPECT_EQ(closedCount, 1);
    // The panel must keep all three taps to itself, so none of them may reach the screen behind
    // it.
    EXPECT_EQ(screen->touches, 0);

    const auto buttonStep =
        uniqued_from_object(createNode<panel::tutorial::TutorialPanel<panel::tutorial::TutorialUi_step2>>());
    screen->addChild(buttonStep.get());
    play(0.5);
    saveScreenshot("tutorial-2");
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 0);
    // This point lies inside the highlight, so the touch passes through to the screen. The tap at
    // (10, 10) before it lies outside and is blocked.
    tapInstantly({404, 52});
    EXPECT_EQ(screen->touches, 1);
    EXPECT_TRUE(buttonStep->parent()) << "the panel must stay open until its owner removes it";
}

TEST_F(PopupWidgets, FeatureIntroductionStaysOpenUntilConfirmed) {
    const auto panel = uniqued_from_object(createNode<panel::tutorial::InstructionPanel>(7));
    // A list instead of a single value also shows whether the popup reported its end more than
    // once.
    std::vector<int> closeReasons;
    panel->closedCallback = [&](int reason) { closeReasons.push_back(reason); };
    screen->addChild(panel.get());
    const engine::Point buttonCenter = {240, 51};
    tapInstantly(buttonCenter);
    // Waits until the popup has finished opening. The first tap came before that and must have no
    // effect, while the same tap works afterwards.
    play(0.6);
    EXPECT_TRUE(panel->parent()) << "the button must be ignored while the popup opens";
    saveScreenshot("popup-instruction");
    tapInstantly(buttonCenter);
    play(0.5);
    EXPECT_THAT(closeReasons, testing::ElementsAre(panel::tutorial::InstructionUi::kConfirmed));
}

// --- Announcement bar, scroll bar and player information bar

class BarWidgets : public Interface {};

TEST_F(BarWidgets, AnnouncementsKeepScrollingAcrossScenes) {
    pb::entity::game::user_data::GlobalAnnouncementTemplate announcementTemplate;
    announcementTemplate.set_template_id(1);
    announcementTemplate.set_version_no(1);
    announcementTemplate.set_template_content("{name} 获得了晨曦长剑！");
    auto& storage = global_data::AnnouncementStorage::instance();
    storage.putTemplate(announcementTemplate);
    pb::entity::game::user_data::GlobalAnnouncement announcement;
    announcement.set_news_id(5);
    // Refers to the template above by its id. The parameter whose key is "{name}" then replaces
    // that part of the template's text.
    announcement.set_news_template_id(1);
    auto& playerName = *announcement.add_news_params();
    playerName.set_key("{name}");
    playerName.set_value("赫克托耳");
    storage.putAnnouncement(announcement);

    screen->showAnnouncementBar(true);
    // There is a single bar, which moves from scene to scene. The pointer stays the same during
    // the whole test, and only the bar's parent changes.
    control::AnnouncementBar* const bar = control::AnnouncementBar::instance();
    ASSERT_TRUE(bar);
    play(6);  // enough time for the first data sync, and for the text to scroll
    saveScreenshot("bar-news");
    ASSERT_TRUE(sees("赫克托耳 获得了晨曦长剑"));
    // Remembered before the scenes change, so that the end of the test can tell whether the text
    // went on from here.
    const float oldTextX = centerOfText("赫克托耳").x;
    const engine::Ref<Screen> secondScreen = createNode<Screen>();
    secondScreen->showAnnouncementBar(true);
    utility::SceneSwitcher::replace(secondScreen.get());
    play(0.5);
    EXPECT_EQ(bar->parent(), secondScreen.get()) << "the old scene must not remove the bar from the new one";
    const engine::Ref<Screen> thirdScreen = createNode<Screen>();
    thirdScreen->showAnnouncementBar(true);
    engine::Director::instance().replace(thirdScreen.get(), 0.4f);
    // The transition takes 0.4 seconds, so after 0.1 both scenes are still alive. The second one
    // now switches its bar off and on at the worst moment.
    play(0.1);
    secondScreen->showAnnouncementBar(false);
    secondScreen->showAnnouncementBar(true);
    EXPECT_EQ(bar->parent(), thirdScreen.get()) << "a scene that is fading out must not take the bar back";
    play(0.4);
    EXPECT_LT(centerOfText("赫克托耳").x, oldTextX);
    // About one second has passed since oldTextX was read. The text must have moved left, but by
    // less than 40 points. A bar that had started over would show it much further away.
    EXPECT_GT(centerOfText("赫克托耳").x, oldTextX - 40);
}

TEST_F(BarWidgets, ScrollBarFadesWhenScrollingStops) {
    auto* const view = scene::friendship::MainUi::load();
    screen->addChild(view);
    auto* const bar = findNodes<control::ScrollBar>(view).at(0);
    const auto* const thumb = findNodes<engine::ProgressBar>(bar).at(0);
    bar->setContentPercent(0.25f);
    play(2);
    // 128 is about half of the full opacity, 255.
    EXPECT_EQ(thumb->opacity(), 128) << "the bar must be half transparent when the list doesn't scroll";
    bar->setContentOffsetPercent(0.5f);
    // Long enough for the fade to have begun. The next scroll must stop that fade and bring back
    // the full opacity.
    play(1.5);
    EXPECT_LT(thumb->opacity(), 255);
    bar->setContentOffsetPercent(0.6f);  // scroll again while the bar is fading out
    play(0.5);
    EXPECT_EQ(thumb->opacity(), 255);
    play(2);
    EXPECT_EQ(thumb->opacity(), 128);
}

TEST_F(BarWidgets, PlayerBarShowsCurrentValues) {
    auto& player = user_data::PlayerData::instance();
    // The quantity of item 17001 is the player's coins, which the bar shows with separators as
    // 1,234,567.
    auto data = support::parseText<user_data::schema::Player>(R"(
        status { player_id: 7 name: "赫克托耳" level: 12 vip_level: 3 energy: 40 max_energy: 50 morale: 9 max_morale: 10
                 experience: 999 experience_to_levelup: 2000 }
        formation {} campaign { campaign_class_id: 20001 }
        storage { storage_hero {} storage_equipment {} storage_skill {}
                  storage_item { items { item_class_id: 17001 quantity: 1234567 } } })");
    player.setPlayer(data);
    auto* const bar = dynamic_cast<control::PlayerInformationBar*>(loadLayoutRoot(
        "interface/%s/common/player_information_bar", &control::PlayerInformationBar::registerToNodeLoader));
    ASSERT_TRUE(bar);
    // Loading the layout root doesn't initialise the bar, so the test does this itself before
    // using it.
    bar->onLayoutLoaded();
    bar->setPosition({0, 276});
    int clickedButton = -1;
    bar->buttonCallback = [&](int code) { clickedButton = code; };
    screen->addChild(bar);
    play(0.2);
    saveScreenshot("bar-player");
    EXPECT_TRUE(sees("1,234,567"));
    EXPECT_TRUE(sees("999"));
    tapInstantly(centerOfText("1,234,567"));
    EXPECT_EQ(clickedButton, control::PlayerInformationBar::kCoin);

    // The maximum is placed right after the current experience. Going from 999 to 1000 adds a
    // digit and must push "/2000" to the right.
    const engine::Point oldMaximumPosition = centerOfText("/2000");
    player.setEnergy(41, 0);
    // Changes only the local message. The player gets the new experience from updateWithStatus()
    // below.
    data.mutable_status()->set_experience(1000);
    // Waits a little over a second, in which the bar must pick up the new energy by itself.
    play(1.1);
    EXPECT_TRUE(sees("41")) << "the energy must update without a call to refresh()";
    player.updateWithStatus(data.status());
    bar->refresh();
    EXPECT_GT(centerOfText("/2000").x, oldMaximumPosition.x) << "a longer number must move the maximum to the right";
}

}  // namespace
