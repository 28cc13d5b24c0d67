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
    static constexpr engine::Point kExit{20, 237};
    static constexpr engine::Point kFight{101, 58}, kSweep{101, 27};  // positions of the first level's buttons
    using Level = qorv::pb::entity::game::campaign_data::Level;
    using Visit = qorv::scene::campaign::Visit;

    /// Changes the player's data and one campaign level on the server. The client receives the changes with the next
    /// call to `enter()`.
    void change(const std::function<void(sandbox::Player&, Level&)>& function, unsigned levelClassId = kFirstLevel) {
        using namespace qorv::pb::contract::game::campaign_data;
        support::server().changeWorld([&](sandbox::World& world) {
            auto& account = *world.findAccount("tester");
            auto& state = *world.findPlayer(account, 1);
            sandbox::CallContext context{world, 1, &account, &state, state.mutable_player()};
            CampaignGetInput input;
            CampaignGetOutput output;
            input.mutable_data()->set_campaign_id(kCampaign);
            world.handleRequest("Game/CampaignGet", context, input,
                                output);                       // creates the player's progress if there is none
            state.set_day(sandbox::calendarDay(world.now()));  // prevents a reset of the daily limits
            for (auto& chapter : *state.mutable_player()->mutable_campaign()->mutable_chapters())
                for (auto& level : *chapter.mutable_levels())
                    if (level.level_class_id() == levelClassId) function(*state.mutable_player(), level);
            player = state.player();
        });
    }
    static void setItems(sandbox::Player& player, unsigned itemClassId, unsigned count) {
        EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
        sandbox::giveItems(player, itemClassId, count);
    }

    /// Opens the campaign scene as on the first visit after a login: the client requests the player's progress from the
    /// server.
    void enter(Visit visit = {.campaignClassId = kCampaign, .chapterClassId = 20101, .levelClassId = kFirstLevel}) {
        qorv::user_data::PlayerData::instance().setPlayer(player);
        qorv::campaign_data::CampaignData::reset();
        qorv::mission::MissionFlow::instance().reset();  // removes queued events from earlier battles
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<qorv::scene::campaign::Scene>(visit));
        play(1);
    }
    void enterAtLevel(unsigned playerLevel) {
        InTown::change([&](auto& state) { state.mutable_player()->mutable_status()->set_level(playerLevel); });
        enter();
    }
    /// Wins the first level's battle on the server, but loses the response. Returns once the client offers a retry.
    void loseFirstVictory() {
        enterAtLevel(1);
        support::server().loseNextResponse("Battle/LevelChallenge");
        tap(kFight);
        play(0.5);
        for (int i = 0; i < 8; ++i) tap(engine::Point{240, 160});
        ASSERT_TRUE(waitFor("重试"));
    }
};
