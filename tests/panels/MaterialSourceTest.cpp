// Tests for the popup that shows where the player can get an item. Its contents depend on the game tables and the
// player's progress.
#include "campaign_data/CampaignData.h"
#include "panel/material_source/MaterialSourcePanel.h"
#include "panels/Popups.h"
#include "scene/campaign/CampaignScene.h"

using namespace qorv;
using namespace qorv::panel::material_source;
using support::server;

namespace {

// Opens one reusable panel for several items against the sandbox server and checks the texts it
// draws. `refresh()` selects the item, then `openPopup()` puts the panel on the screen and waits
// for it to open. The client keeps the campaign it has loaded, so a test that changes progress on
// the server after an opening must reset that copy and take the panel off the screen before it
// opens it again.
constexpr const char* kGetCampaign = "Game/CampaignGet";

class MaterialSource : public Popups {
protected:
    MaterialSource() {
        changePlayer([](auto& player) { player.mutable_status()->set_level(6); });
    }
    void openSourcesOf(MaterialType type, std::uint32_t classId) {
        panel->refresh(type, classId);
        openPopup(panel);
    }
    /// Returns the log entry about the campaign level that the popup has opened, or an empty string if it hasn't opened
    /// one.
    static std::string loggedNavigation() {
        for (const std::string& line : engine::systemLogLines())
            if (const auto position = line.find("campaign at"); position != std::string::npos)
                return line.substr(position);
        return "";
    }
    const engine::Ref<MaterialSourcePanel> panel = createNode<MaterialSourcePanel>();
};

TEST_F(MaterialSource, TapOpensUnlockedCampaignLevel) {
    openSourcesOf(kHero, 1001);
    play(0.3);
    saveScreenshot("source");
    EXPECT_TRUE(sees("赤焰剑士"));
    EXPECT_TRUE(sees("10/10"));
    EXPECT_TRUE(sees("晨雾山道"));
    tap("断桥");
    EXPECT_TRUE(playUntil([] { return scene<scene::campaign::Scene>() != nullptr; }));
}

TEST_F(MaterialSource, ShowsLockedLevelsAndRemainingAttempts) {
    openSourcesOf(kEquipment, 2004);  // dropped by the first chapter's boss
    // This changes the server only, unlike `changePlayer()`, so the open popup still shows 3/3.
    // The value 5 is above the limit of 3, and the reopened popup must stop at 0/3.
    support::server().updateTestPlayer([](sandbox::PlayerState& state) {
        state.mutable_player()->mutable_campaign()->mutable_chapters(0)->mutable_levels(4)->set_times(5);
    });
    EXPECT_TRUE(sees("3/3"));
    campaign_data::CampaignData::reset();
    panel->removeFromParent();
    openSourcesOf(kEquipment, 2004);
    EXPECT_TRUE(sees("0/3"));
    EXPECT_TRUE(sees("稀有"));
    panel->removeFromParent();

    openSourcesOf(kEquipment, 2005);
    saveScreenshot("source-closed");
    EXPECT_TRUE(sees("未开放"));
    tap("酒馆废墟");
    // An empty result means that the tap on the locked level started no navigation.
    EXPECT_EQ(loggedNavigation(), "");
}

TEST_F(MaterialSource, ShowsAttemptsSharedByConditionalLevels) {
    changePlayer([](auto& player) { player.mutable_status()->set_conditional_campaign_challenge_times_left(1); });
    openSourcesOf(kHeroSoul, 1008);
    EXPECT_TRUE(sees("1/3"));
}

TEST_F(MaterialSource, LoadsCampaignOnceAndCanRetry) {
    // Two errors are queued for the first two requests. The first opening fails and is cancelled,
    // the second fails and its retry succeeds, and the third uses the loaded campaign. This makes
    // 3 requests in total.
    server().setNextError(kGetCampaign, 9, "服务器正忙");
    server().setNextError(kGetCampaign, 9, "服务器正忙");
    openSourcesOf(kSkill, 4012);
    EXPECT_FALSE(sees("战役中不会掉落"));
    tap("取消");
    play(0.5);
    EXPECT_EQ(closeReason, 0);

    openSourcesOf(kSkill, 4012);
    tap("重试");
    play(0.5);
    EXPECT_TRUE(sees("战役中不会掉落"));
    panel->removeFromParent();
    openSourcesOf(kEquipment, 2007);
    saveScreenshot("source-arena");
    EXPECT_TRUE(sees("可以在竞技场商店兑换。"));
    EXPECT_FALSE(sees("战役中不会掉落"));
    EXPECT_EQ(server().countRequests(kGetCampaign), 3u);
}

}  // namespace
