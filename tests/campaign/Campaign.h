// Fixture for tests of the campaign scene. Each test defines the player's progress and resources.
#pragma once
#include "Contract/Game/CampaignData/CampaignGetInput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetOutput.pb.h"
#include "campaign_data/CampaignData.h"
#include "scene/campaign/CampaignScene.h"
#include "town/Town.h"

class InCampaign : public InTown {
protected:
    static constexpr unsigned kCampaign = 20001, kFirstLevel = 21001;
    static constexpr engine::Point kExitButton{20, 237}, kScreenCenter{240, 160};
    // Buttons of the first level.
    static constexpr engine::Point kBattleButton{101, 58}, kSweepButton{101, 27};
    using Level = qorv::pb::entity::game::campaign_data::Level;
    using SceneOptions = qorv::scene::campaign::SceneOptions;

    /// Changes the player's data and one campaign level on the server. The client doesn't receive the changes until
    /// `enter()` is called.
    void changeLevel(const std::function<void(sandbox::Player&, Level&)>& changeData,
                     unsigned levelClassId = kFirstLevel) {
        using namespace qorv::pb::contract::game::campaign_data;
        support::server().updateWorld([&](sandbox::World& world) {
            auto& account = *world.findAccount("tester");
            auto& state = *world.findPlayer(account, 1);
            sandbox::CallContext context{world, 1, &account, &state, state.mutable_player()};
            CampaignGetInput input;
            CampaignGetOutput output;
            input.mutable_data()->set_campaign_id(kCampaign);
            // This request creates the player's campaign progress if there is none.
            world.handleRequest("Game/CampaignGet", context, input, output);
            // Record that today's daily reset has already happened, so that it doesn't overwrite the test's values.
            state.set_day(sandbox::calendarDay(world.now()));
            for (auto& chapter : *state.mutable_player()->mutable_campaign()->mutable_chapters())
                for (auto& level : *chapter.mutable_levels())
                    if (level.level_class_id() == levelClassId) changeData(*state.mutable_player(), level);
            player = state.player();
        });
    }
    static void setItems(sandbox::Player& player, unsigned itemClassId, unsigned count) {
        EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
        sandbox::giveItems(player, itemClassId, count);
    }

    /// Opens the campaign scene as if for the first time after a login, so that the client requests the player's
    /// progress from the server.
    void enter(SceneOptions options = {
                   .campaignClassId = kCampaign, .chapterClassId = 20101, .levelClassId = kFirstLevel}) {
        qorv::user_data::PlayerData::instance().setPlayer(player);
        qorv::campaign_data::CampaignData::reset();
        qorv::mission::MissionFlow::instance().reset();  // removes queued events from earlier battles
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<qorv::scene::campaign::Scene>(options));
        play(1);
    }
    void enterAtLevel(unsigned playerLevel) {
        InTown::updatePlayerState(
            [&](auto& state) { state.mutable_player()->mutable_status()->set_level(playerLevel); });
        enter();
    }
    /// Wins the first level's battle on the server, but drops the response. Returns once the client offers a retry.
    void loseResponseToFirstVictory() {
        enterAtLevel(1);
        support::server().loseNextResponse("Battle/LevelChallenge");
        tap(kBattleButton);
        play(0.5);
        for (int i = 0; i < 8; ++i) tap(kScreenCenter);  // skips the story
        ASSERT_TRUE(waitFor("重试"));
    }
};
