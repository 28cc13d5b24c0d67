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

// Feeds each popup with hand-written data and checks its texts, its layout and the reason it
// closes with. Most of the data is protobuf text that `support::parseText()` turns into messages,
// while the player's own figures go straight into `PlayerData`. Some tests show the same panel
// twice with different data, to prove that nothing from the first showing is left. The status test
// has to control the clock and the server's answers itself, because it watches a countdown.
TEST_F(TownPopups, LevelUpShowsOnlyItsOwnRewards) {
    user_data::schema::Player_Status status;
    status.set_level(12);
    // The upgrade data below contains no level, so the 12 in the popup's title has to come from
    // the player's data.
    user_data::PlayerData::instance().updateWithStatus(status);
    const engine::Ref<panel::level_up::LevelUpPanel> panel = createNode<panel::level_up::LevelUpPanel>();
    using UpgradeData = pb::entity::game::user_data::PlayerUpgradeEventData;
    panel->setUpgradeData(support::parseText<UpgradeData>(R"(formation_length: 4 stamina: 64 morale: 10
        items { looted_type: ITEM item_class_id: 17001 quantity: 3000 }
        items { looted_type: ITEM item_class_id: 17002 quantity: 50 })"));
    openPopup(panel);
    saveScreenshot("level-up");
    EXPECT_TRUE(sees("升到 12 级"));
    EXPECT_TRUE(sees("+3,000"));
    tap(engine::Point{10, 10});
    EXPECT_EQ(closeReason, panel::level_up::LevelUpUi::kClosedByPlayer);

    // This upgrade has no items. A `+50` on the screen could only be left over from the second
    // item of the first upgrade.
    panel->setUpgradeData(support::parseText<UpgradeData>("formation_length: 4 stamina: 65 morale: 10"));
    openPopup(panel);
    EXPECT_FALSE(sees("+50"));
}

/// Login reward for one day, in protobuf text format. `%s` is replaced with the reward's status.
constexpr const char* kDayTemplate = R"(rewards_for_days { days: 1 status: %s
    loots { looted_type: ITEM item_class_id: 17001 quantity: 1500 }
    loots { looted_type: ITEM item_class_id: 17002 quantity: 20 }
    loots { looted_type: HERO item_class_id: 1001 quantity: 1 }
    loots { looted_type: SOUL item_class_id: 1001 quantity: 5 }
    loots { looted_type: EQUIPMENT_FRAGMENT item_class_id: 2001 quantity: 3 } })";

class LoginRewards : public TownPopups {
protected:
    // Builds one text block for each state and parses them together as a single message. The
    // blocks differ only in their status, and even `days` is 1 in each of them.
    engine::Ref<panel::login_reward::LoginRewardPanel> createRewardPanel(std::initializer_list<const char*> dayStates) {
        std::string days;
        for (const char* const state : dayStates) {
            // A fresh copy is needed for each day, because `replace()` edits the string in place.
            // It swaps the 2 characters of `%s` for a status name such as TAKEN, which must be a
            // value that the schema knows.
            std::string day = kDayTemplate;
            days += day.replace(day.find("%s"), 2, state);
        }
        return createNode<panel::login_reward::LoginRewardPanel>(
            std::make_shared<const pb::entity::game::reward_data::RewardLogin>(
                support::parseText<pb::entity::game::reward_data::RewardLogin>(days)));
    }
};

TEST_F(LoginRewards, ClosesAfterRewardIsClaimed) {
    const auto panel = createRewardPanel({"TAKEN", "AVAILABLE", "UNAVAILABLE", "UNAVAILABLE"});
    openPopup(panel);
    saveScreenshot("login-reward");
    EXPECT_TRUE(sees("1500"));
    EXPECT_TRUE(sees("x20"));
    // While a reward can be claimed, a tap near the corner must not close the popup, or the player
    // could miss the reward.
    tap(engine::Point{10, 10});
    EXPECT_EQ(closeReason, -1);
    tap("领取");
    EXPECT_TRUE(sees("奖励已领取"));
    play(2);
    EXPECT_EQ(closeReason, 0);
}

TEST_F(LoginRewards, TapClosesPopupIfNoRewardIsAvailable) {
    openPopup(createRewardPanel({"TAKEN", "UNAVAILABLE"}));
    tap(engine::Point{10, 10});
    play(0.3);
    EXPECT_EQ(closeReason, 0);
}

TEST_F(TownPopups, NewsItemHeightFitsItsText) {
    const engine::Ref<panel::newsboard::NewsboardPanel> panel = createNode<panel::newsboard::NewsboardPanel>();
    // Searches the panel again on each call, so that the result reflects the latest `setNews()`.
    const auto currentItemHeights = [&] {
        std::vector<float> heights;
        for (const auto* const newsItem : findNodes<panel::newsboard::NewsItem>(panel.get()))
            heights.push_back(newsItem->contentSize().height);
        return heights;
    };
    std::string longText;
    for (int i = 0; i < 12; ++i) longText += "铁匠铺的炉火重新点燃。";
    // The strings are placed between single quotes without escaping, so a title or text must not
    // contain a single quote, a backslash or a line break.
    const auto newsItem = [](const std::string& title, const std::string& text, int button) {
        return "news_item_list { title: '" + title + "' content: '" + text + "' button: " + std::to_string(button) +
               " }";
    };
    // The items vary one cause of height at a time. Items 0 and 1 have short texts, items 2 and 3
    // long ones, and only 1 and 2 have a button. Item 0 must be lower than item 1 despite its long
    // title, so the title adds no lines.
    panel->setNews(support::parseText<pb::entity::game::server::Newsboard>(
        newsItem(longText, "短", 0) + newsItem("二", "短", 2) + newsItem("三", longText, 1) +
        newsItem("四", longText, 0)));
    openPopup(panel);
    saveScreenshot("news");
    const auto itemHeights = currentItemHeights();
    // Stops the test here if the count is wrong, since the checks below index up to 3.
    ASSERT_EQ(itemHeights.size(), 4u);
    EXPECT_LT(itemHeights[0], itemHeights[1]);
    EXPECT_GT(itemHeights[2], itemHeights[1] + 30);
    EXPECT_EQ(itemHeights[1] - itemHeights[0], itemHeights[2] - itemHeights[3])
        << "a button adds the same height to every item";
    EXPECT_TRUE(sees("...")) << "a long title is shortened to one line";
    tap("前往");
    play(0.3);
    EXPECT_EQ(closeReason, panel::newsboard::kSkillStorage);

    panel->setNews({});
    openPopup(panel);
    EXPECT_TRUE(currentItemHeights().empty());
}

TEST_F(TownPopups, PlayerStatusShowsEnergyRegeneration) {
    // The sync is held so that no answer from the server can replace the figures set below while
    // the countdown is being checked.
    support::server().holdRequests("UserData/DataSync");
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
    // `openPopup()` would also play 0.6 seconds, but here the clock must advance only through
    // `playSeconds()`.
    startOpeningPopup(panel);
    // Steps of a whole second keep the number of frames low, as the test has to pass a full
    // regeneration interval.
    const auto playSeconds = [](int seconds) {
        for (int i = 0; i < seconds; ++i) engine::Director::instance().step(1);
    };
    playSeconds(1);
    EXPECT_TRUE(sees("47/50"));
    EXPECT_TRUE(sees("00:00:00")) << "morale is full, so its countdown shows zero";
    // The extra second makes sure that the interval has passed, so that energy rises by one point
    // from 47 to 48.
    playSeconds(int(user_data::PlayerData::instance().energy().interval_) + 1);
    EXPECT_TRUE(sees("48/50"));
    support::server().releaseRequests("UserData/DataSync");
    play(0.1);
    saveScreenshot("figures");
    tap("充值");
    play(0.3);
    EXPECT_EQ(closeReason, panel::player_status::kCharge);
}

}  // namespace
