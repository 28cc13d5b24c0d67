// Tests the player's rank in the activity hub's campaigns, which depends on the highest damage dealt in a single
// battle.
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignInfoInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignInfoOutput.pb.h"
#include "sandbox/Battles.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::conditional_campaign;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;

namespace {

using TrialRanks = InWorld;

// Finds the damage needed for the first rank by adding up the health of the last level's monsters,
// then checks the ranks on both sides of this limit.
TEST_F(TrialRanks, FirstRankRequiresDefeatingLastLevel) {
    for (const unsigned activityId : {95021, 95022, 95023}) {
        SCOPED_TRACE(activityId);
        ConditionalCampaignInfoInput input;
        input.mutable_data()->set_activity_id(activityId);
        const auto requestCampaign = [&] {
            return call<ConditionalCampaignInfoOutput>("ConditionalCampaign/Info", input).data().conditional_campaign();
        };
        // Stores the damage in the last progress entry and requests the campaign again, so that
        // the ranking is calculated from the new value. An entry must exist, which is why the
        // levels are requested first. Returns 0, which is no valid rank, if the player isn't
        // listed.
        const auto rankForDamage = [&](unsigned damage) {
            state->mutable_trial_progress()->rbegin()->set_best_damage(damage);
            const auto campaign = requestCampaign();
            const auto* const ownRecord = sandbox::find(campaign.records_player(), &ArenaRankRecord::is_me, true);
            return ownRecord ? ownRecord->rank() : 0;
        };
        // Copies the levels, because the response is a temporary object and guardClassIds refers
        // into them.
        const auto levels = requestCampaign().campaign().all_level_informations();
        const auto& guardClassIds = levels.rbegin()->monster_class_id();
        unsigned totalHealth = 0;
        for (const auto& guard : armyOfMonsters({guardClassIds.begin(), guardClassIds.end()}, world.tables).fighters)
            totalHealth += unsigned(guard.member.health());
        // The exact total is enough for the first rank, and a single point less is not.
        EXPECT_EQ(rankForDamage(totalHealth), 1u);
        EXPECT_EQ(rankForDamage(totalHealth - 1), 2u);
        EXPECT_EQ(rankForDamage(0), 10u);
    }
}

}  // namespace
