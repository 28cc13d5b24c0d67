// Tests for popups, and for the bars that show announcements, the scroll position and player information.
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

class PopupWidgets : public Interface {};

TEST_F(PopupWidgets, HoldingButtonSpeedsUpQuantityChange) {
    const auto panel = uniqued_from_object(createNode<panel::quantity_input::QuantityInputPanel>());
    auto& ui = *panel->view();
    int reason = -1;
    panel->closedCallback = [&](int closed) { reason = closed; };
    panel->setPanel("金苹果", 1, 4'000'000'000u, 10'000u, panel::quantity_input::QuantityInputUi::kSell);
    screen->addChild(panel.get());
    play(0.5);
    picture("popup-quantity");
    press(middle("+10"));
    EXPECT_EQ(ui.quantity, 11u);
    EXPECT_TRUE(sees("44000000000")) << "the price doesn't fit into 32 bits";

    const engine::Point less = middle("-10");
    engine::TouchDispatcher::instance().began(less);
    EXPECT_EQ(ui.quantity, 1u);
    engine::TouchDispatcher::instance().ended(less);
    const engine::Point more = middle("+10");
    engine::TouchDispatcher::instance().began(more);
    play(0.95);  // the held button adds 10 after 0, 0.5, 0.75, 0.875 and about 0.94 seconds
    EXPECT_GE(ui.quantity, 41u);
    EXPECT_LE(ui.quantity, 51u);
    play(30);
    EXPECT_EQ(ui.quantity, 8888u);
    engine::TouchDispatcher::instance().ended(more);

    tap("确定");
    play(0.5);
    EXPECT_EQ(reason, panel::quantity_input::QuantityInputUi::kOk);
    EXPECT_EQ(panel->parent(), nullptr);
}

TEST_F(PopupWidgets, WorksWithIncompleteLayout) {
    write(".com.kestovia.tovas/library/DLC/interface/zh/quantity_input_panel/quantity_input_ui.layout",
          "panel::quantity_input::QuantityInputUi size=480x320\n  Text member=nameLabel_ at=100,100\n");
    const auto panel = uniqued_from_object(createNode<panel::quantity_input::QuantityInputPanel>());
    ASSERT_TRUE(panel);
    panel->setPanel("金苹果", 5, 10, 10, panel::quantity_input::QuantityInputUi::kBuy);
    screen->addChild(panel.get());
    play(0.2);
    EXPECT_TRUE(sees("金苹果"));
    panel->view()->closeWithReason(panel::quantity_input::QuantityInputUi::kOk);
    play(0.2);
    EXPECT_EQ(panel->parent(), nullptr);

    write(".com.kestovia.tovas/library/DLC/interface/zh/send_message_panel/send_message_ui.layout",
          "panel::send_message::SendMessageUi size=480x320\n");
    const auto message = uniqued_from_object(createNode<panel::send_message::SendMessagePanel>());
    ASSERT_TRUE(message);
    screen->addChild(message.get());
    EXPECT_EQ(message->text(), "");
}

TEST_F(PopupWidgets, SendsOnlyNonEmptyMessages) {
    const auto panel = uniqued_from_object(createNode<panel::send_message::SendMessagePanel>());
    int reason = -1;
    panel->closedCallback = [&](int closed) { reason = closed; };
    panel->setRecipients(7, "赫克托耳");
    screen->addChild(panel.get());
    play(0.5);
    tap("发送");
    EXPECT_EQ(reason, -1) << "an empty message must not be sent";
    panel->view()->editBox->focus();
    engine::EditBox::type("明天见");
    play(0.1);
    picture("popup-message");
    tap("发送");
    play(0.5);
    EXPECT_EQ(reason, panel::send_message::SendMessageUi::kSend);
    EXPECT_EQ(panel->text(), "明天见");
    screen->addChild(panel.get());
    EXPECT_EQ(panel->text(), "") << "a reopened popup must not contain the old message";
}

TEST_F(PopupWidgets, TutorialBlocksTouchesOutsideHighlight) {
    const auto first =
        uniqued_from_object(createNode<panel::tutorial::TutorialPanel<panel::tutorial::TutorialUi_step1>>());
    ASSERT_TRUE(first);
    int closed = 0;
    first->closedCallback = [&](int) { ++closed; };
    first->view()->pointAt({});  // this step only shows text and highlights no button
    screen->addChild(first.get());
    play(0.5);
    picture("tutorial-1");
    EXPECT_TRUE(sees("欢迎，统帅"));
    press({10, 10});
    EXPECT_TRUE(sees("雾里有人"));
    press({10, 10});
    press({10, 10});
    play(0.5);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(screen->touches, 0);

    const auto second =
        uniqued_from_object(createNode<panel::tutorial::TutorialPanel<panel::tutorial::TutorialUi_step2>>());
    screen->addChild(second.get());
    play(0.5);
    picture("tutorial-2");
    press({10, 10});
    EXPECT_EQ(screen->touches, 0);
    press({404, 52});
    EXPECT_EQ(screen->touches, 1);
    EXPECT_TRUE(second->parent()) << "the panel must stay open until its owner removes it";
}

TEST_F(PopupWidgets, FeatureIntroductionStaysOpenUntilConfirmed) {
    const auto panel = uniqued_from_object(createNode<panel::tutorial::InstructionPanel>(7));
    int closed = 0;
    panel->closedCallback = [&](int reason) { closed += reason; };
    screen->addChild(panel.get());
    const engine::Point button = {240, 51};
    press(button);
    play(0.6);
    EXPECT_TRUE(panel->parent()) << "the button must be ignored while the popup opens";
    picture("popup-instruction");
    press(button);
    play(0.5);
    EXPECT_EQ(closed, 10);
}

// --- Bars for announcements, the scroll position and player information

class BarWidgets : public Interface {};

TEST_F(BarWidgets, AnnouncementsKeepScrollingAcrossScenes) {
    pb::entity::game::user_data::GlobalAnnouncementTemplate text;
    text.set_template_id(1);
    text.set_version_no(1);
    text.set_template_content("{name} 获得了晨曦长剑！");
    auto& storage = global_data::AnnouncementStorage::instance();
    storage.putTemplate(text);
    pb::entity::game::user_data::GlobalAnnouncement news;
    news.set_news_id(5);
    news.set_news_template_id(1);
    auto& name = *news.add_news_params();
    name.set_key("{name}");
    name.set_value("赫克托耳");
    storage.putAnnouncement(news);

    screen->showAnnouncementBar(true);
    control::AnnouncementBar* const bar = control::AnnouncementBar::instance();
    ASSERT_TRUE(bar);
    play(6);  // enough time for the first data sync, and for the text to scroll
    picture("bar-news");
    ASSERT_TRUE(sees("赫克托耳 获得了晨曦长剑"));
    const float before = middle("赫克托耳").x;
    const engine::Ref<Screen> next = createNode<Screen>();
    next->showAnnouncementBar(true);
    utility::SceneSwitcher::replace(next.get());
    play(0.5);
    EXPECT_EQ(bar->parent(), next.get()) << "the old scene must not remove the bar from the new one";
    const engine::Ref<Screen> last = createNode<Screen>();
    last->showAnnouncementBar(true);
    engine::Director::instance().replace(last.get(), 0.4f);
    play(0.1);
    for (const bool isShown : {false, true}) next->showAnnouncementBar(isShown);
    EXPECT_EQ(bar->parent(), last.get()) << "a scene that is fading out must not take the bar back";
    play(0.4);
    EXPECT_LT(middle("赫克托耳").x, before);
    EXPECT_GT(middle("赫克托耳").x, before - 40);
}

TEST_F(BarWidgets, ScrollBarFadesWhenScrollingStops) {
    auto* const view = scene::friendship::MainUi::load();
    screen->addChild(view);
    auto* const bar = all<control::ScrollBar>(view).at(0);
    const auto* const thumb = all<engine::ProgressBar>(bar).at(0);
    bar->setContentPercent(0.25f);
    play(2);
    EXPECT_EQ(thumb->opacity(), 128) << "the bar must be half transparent when the list doesn't scroll";
    bar->setContentOffsetPercent(0.5f);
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
    bar->onLayoutLoaded();
    bar->setPosition({0, 276});
    int button = -1;
    bar->buttonCallback = [&](int code) { button = code; };
    screen->addChild(bar);
    play(0.2);
    picture("bar-player");
    EXPECT_TRUE(sees("1,234,567"));
    EXPECT_TRUE(sees("999"));
    press(middle("1,234,567"));
    EXPECT_EQ(button, control::PlayerInformationBar::kCoin);

    const engine::Point slash = middle("/2000");
    player.setEnergy(41, 0);
    data.mutable_status()->set_experience(1000);
    play(1.1);
    EXPECT_TRUE(sees("41")) << "the energy must update without a call to refresh()";
    player.updateWithStatus(data.status());
    bar->refresh();
    EXPECT_GT(middle("/2000").x, slash.x) << "a longer number must move the maximum to the right";
}

}  // namespace
