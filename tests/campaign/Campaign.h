// The campaign of a player who has come as far as a test says.
#pragma once
#include "Contract/Game/BattleData/LevelChallengeInput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeOutput.pb.h"
#include "Contract/Game/BattleData/LevelResetInput.pb.h"
#include "Contract/Game/BattleData/LevelResetOutput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetInput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetOutput.pb.h"
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "campaign_data/CampaignData.h"
#include "sandbox/Battles.h"
#include "scene/campaign/CampaignScene.h"
#include "town/Town.h"

class InCampaign : public InTown {
protected:
    static constexpr unsigned kCampaign = 20001, kFirstLevel = 21001;
    static constexpr engine::Point kExit{20, 237};
    static constexpr engine::Point kFight{101, 58}, kSweep{101, 27};  // of the first level
    using Level = qorv::pb::entity::game::campaign_data::Level;
    using Visit = qorv::scene::campaign::Visit;

    /// What the server knows of the player and of a level, changed.
    void change(const std::function<void(sandbox::Player&, Level&)>& function, unsigned levelClassId = kFirstLevel) {
        using namespace qorv::pb::contract::game::campaign_data;
        support::server().change([&](sandbox::World& world) {
            auto& account = *world.findAccount("tester");
            auto& state = *world.findPlayer(account, 1);
            sandbox::Session session{world, 1, &account, &state, state.mutable_player()};
            CampaignGetInput input;
            CampaignGetOutput output;
            input.mutable_data()->set_campaign_id(kCampaign);
            world.run("Game/CampaignGet", session, input, output);  // which may be the beginning
            state.set_day(sandbox::dayOf(world.now()));
            for (auto& chapter : *state.mutable_player()->mutable_campaign()->mutable_chapters())
                for (auto& level : *chapter.mutable_levels())
                    if (level.level_class_id() == levelClassId) function(*state.mutable_player(), level);
            player = state.player();
        });
    }
    static void setItems(sandbox::Player& player, unsigned itemClassId, unsigned count) {
        EXPECT_TRUE(sandbox::takeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
        sandbox::giveItems(player, itemClassId, count);
    }

    /// Whatever it costs.
    static void sellEverything() {
        using namespace qorv::pb::contract::game;
        using sandbox::Session;
        constexpr unsigned kWine = 17007, kGain = 50;
        auto& server = support::server();
        server.handle<shop_data::PurchaseInput, shop_data::PurchaseOutput>(
            "UserData/Purchase", [](Session& session, const auto& input, auto&) {
                auto& status = *session.player->mutable_status();
                if (input.data().instant_consume())
                    status.set_energy(status.energy() + kGain);
                else
                    sandbox::giveItems(*session.player, input.data().item_class_id(), input.data().count());
            });
        server.handle<user_data::ItemUseInput, user_data::ItemUseOutput>(
            "UserData/ItemUse", [](Session& session, const auto&, auto&) {
                EXPECT_TRUE(sandbox::takeItems(*session.player, kWine, 1));
                session.player->mutable_status()->set_energy(session.player->status().energy() + kGain);
            });
        server.handle<battle_data::LevelResetInput, battle_data::LevelResetOutput>(
            "Battle/LevelReset", [](Session& session, const auto&, auto&) {
                session.player->mutable_campaign()->mutable_chapters(0)->mutable_levels(0)->set_times(0);
            });
    }

    /// Every battle is a victory with three stars, which opens the next level.
    static void fightEverything() {
        using namespace qorv::pb::contract::game::battle_data;
        support::server().handle<LevelChallengeInput, LevelChallengeOutput>(
            "Battle/LevelChallenge", [](sandbox::Session& session, const auto& input, auto& output) {
                const auto& tables = session.world.tables;
                auto replay = sandbox::fight(sandbox::armyOf(*session.player, tables),
                                             sandbox::armyOfMonsters({60002}, tables), 18001, 1);
                replay.mutable_result()->set_title(qorv::pb::entity::game::battle_data::Result::VICTORY_L);
                *output.mutable_data()->mutable_replay() = replay;
                for (auto& level : *session.player->mutable_campaign()->mutable_chapters(0)->mutable_levels()) {
                    if (level.level_class_id() == input.data().level_class_id() + 1) level.set_state(Level::NORMAL);
                    if (level.level_class_id() != input.data().level_class_id()) continue;
                    level.set_rating(3);
                    level.set_times(level.times() + 1);
                    level.set_first_time_challenge(false);
                }
            });
    }

    /// The scene asks for the progress first, as on the first visit after a login.
    void enter(Visit visit = {.campaignClassId = kCampaign, .chapterClassId = 20101, .levelClassId = kFirstLevel}) {
        qorv::user_data::PlayerData::instance().setPlayer(player);
        qorv::campaign_data::CampaignData::reset();
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<qorv::scene::campaign::Scene>(visit));
        play(1);
    }
    void enterAtLevel(unsigned playerLevel) {
        InTown::change([&](auto& state) { state.mutable_player()->mutable_status()->set_level(playerLevel); });
        enter();
    }
};
