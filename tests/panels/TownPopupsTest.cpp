// Tests for the town's popups: level-ups, login rewards, news, and the player's status.
#include "Entity/Game/RewardData/RewardLogin.pb.h"
#include "Entity/Game/Server/Newsboard.pb.h"
#include "Entity/Game/UserData/PlayerUpgrade.pb.h"
#include "panel/level_up/LevelUpPanel.h"
#include "panel/login_reward/LoginRewardPanel.h"
#include "panel/newsboard/NewsboardPanel.h"
#include "panel/player_status/PlayerStatusPanel.h"
#include "panels/Popups.h"

using namespace qorv;

namespace {

using TownPopups = Popups;

TEST_F(TownPopups, LevelUpShowsOnlyItsOwnRewards) {
    user_data::schema::Player_Status status;
    status.set_level(12);
    user_data::PlayerData::instance().updateWithStatus(status);
    const engine::Ref<panel::level_up::LevelUpPanel> panel = createNode<panel::level_up::LevelUpPanel>();
    using Data = pb::entity::game::user_data::PlayerUpgradeEventData;
    panel->setUpgradeData(support::parseText<Data>(R"(formation_length: 4 stamina: 64 morale: 10
        items { looted_type: ITEM item_class_id: 17001 quantity: 3000 }
        items { looted_type: ITEM item_class_id: 17002 quantity: 50 })"));
    show(panel);
    picture("level-up");
    EXPECT_TRUE(sees("升到 12 级"));
    EXPECT_TRUE(sees("+3,000"));
    tap(engine::Point{10, 10});
    EXPECT_EQ(closed, 10);

    panel->setUpgradeData(support::parseText<Data>("formation_length: 4 stamina: 65 morale: 10"));
    show(panel);
    EXPECT_FALSE(sees("+50"));
}

constexpr const char* kDay = R"(rewards_for_days { days: 1 status: %s
    loots { looted_type: ITEM item_class_id: 17001 quantity: 1500 }
    loots { looted_type: ITEM item_class_id: 17002 quantity: 20 }
    loots { looted_type: HERO item_class_id: 1001 quantity: 1 }
    loots { looted_type: SOUL item_class_id: 1001 quantity: 5 }
    loots { looted_type: EQUIPMENT_FRAGMENT item_class_id: 2001 quantity: 3 } })";

class LoginRewards : public TownPopups {
protected:
    engine::Ref<panel::login_reward::LoginRewardPanel> week(std::initializer_list<const char*> states) {
        std::string text;
        for (const char* const state : states) {
            std::string day = kDay;
            text += day.replace(day.find("%s"), 2, state);
        }
        return createNode<panel::login_reward::LoginRewardPanel>(
            std::make_shared<const pb::entity::game::reward_data::RewardLogin>(
                support::parseText<pb::entity::game::reward_data::RewardLogin>(text)));
    }
};

TEST_F(LoginRewards, ClosesAfterRewardIsClaimed) {
    const auto panel = week({"TAKEN", "AVAILABLE", "UNAVAILABLE", "UNAVAILABLE"});
    show(panel);
    picture("login-reward");
    EXPECT_TRUE(sees("1500"));
    EXPECT_TRUE(sees("x20"));
    tap(engine::Point{10, 10});
    EXPECT_EQ(closed, -1);
    tap("领取");
    EXPECT_TRUE(sees("奖励已领取"));
    play(2);
    EXPECT_EQ(closed, 0);
}

TEST_F(LoginRewards, TapClosesPopupIfNoRewardIsAvailable) {
    show(week({"TAKEN", "UNAVAILABLE"}));
    tap(engine::Point{10, 10});
    play(0.3);
    EXPECT_EQ(closed, 0);
}

TEST_F(TownPopups, NewsItemHeightFitsItsText) {
    const engine::Ref<panel::newsboard::NewsboardPanel> panel = createNode<panel::newsboard::NewsboardPanel>();
    const auto heights = [&] {
        std::vector<float> result;
        for (const auto* const item : all<panel::newsboard::NewsItem>(panel.get()))
            result.push_back(item->contentSize().height);
        return result;
    };
    std::string longText;
    for (int i = 0; i < 12; ++i) longText += "铁匠铺的炉火重新点燃。";
    const auto item = [](const std::string& title, const std::string& text, int button) {
        return "news_item_list { title: '" + title + "' content: '" + text + "' button: " + std::to_string(button) +
               " }";
    };
    panel->setNews(support::parseText<pb::entity::game::server::Newsboard>(
        item(longText, "短", 0) + item("二", "短", 2) + item("三", longText, 1) + item("四", longText, 0)));
    show(panel);
    picture("news");
    const auto first = heights();
    ASSERT_EQ(first.size(), 4u);
    EXPECT_LT(first[0], first[1]);
    EXPECT_GT(first[2], first[1] + 30);
    EXPECT_EQ(first[1] - first[0], first[2] - first[3]) << "a button adds the same height to every item";
    EXPECT_TRUE(sees("...")) << "a long title is shortened to one line";
    tap("前往");
    play(0.3);
    EXPECT_EQ(closed, panel::newsboard::kSkillStorage);

    panel->setNews({});
    show(panel);
    EXPECT_TRUE(heights().empty());
}

TEST_F(TownPopups, PlayerStatusShowsEnergyRegeneration) {
    support::server().holdResponses("UserData/DataSync");
    user_data::schema::Player data;
    auto& status = *data.mutable_status();
    status.set_player_id(7);
    status.set_name("阿喀琉斯");
    status.set_level(12);
    status.set_experience(40);
    status.set_experience_to_levelup(120);
    status.set_energy(47);
    status.set_max_energy(50);
    status.set_morale(10);
    status.set_max_morale(10);
    user_data::PlayerData::instance().setPlayer(data);
    const engine::Ref<panel::player_status::PlayerStatusPanel> panel =
        createNode<panel::player_status::PlayerStatusPanel>();
    screen->addChild(panel.get());
    const auto pass = [](int seconds) {
        for (int i = 0; i < seconds; ++i) engine::Director::instance().step(1);
    };
    pass(1);
    EXPECT_TRUE(sees("47/50"));
    EXPECT_TRUE(sees("00:00:00")) << "morale is full, so its countdown shows zero";
    pass(int(user_data::PlayerData::instance().energy().interval_) + 1);
    EXPECT_TRUE(sees("48/50"));
    support::server().releaseResponses("UserData/DataSync");
    play(0.1);
    picture("figures");
    int closed = -1;
    panel->closedCallback = [&](int reason) { closed = reason; };
    tap("充值");
    play(0.3);
    EXPECT_EQ(closed, panel::player_status::kCharge);
}

}  // namespace
