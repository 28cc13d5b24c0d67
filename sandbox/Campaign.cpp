// How far a player has come in the main campaign.
#include "Contract/Game/CampaignData/CampaignGetInput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::campaign_data;
using namespace qorv::pb::entity::game::campaign_data;

namespace {

constexpr unsigned kMainCampaign = 20001;

/// Open, and never fought yet.
void openLevel(Chapter& chapter, unsigned levelClassId) {
    Level& level = *chapter.add_levels();
    level.set_level_class_id(levelClassId);
    level.set_chapter_class_id(chapter.chapter_class_id());
    level.set_campaign_class_id(kMainCampaign);
    level.set_state(Level::NORMAL);
    level.set_first_time_challenge(true);
}

/// As far as a player of his level can be.
void begin(const Tables& tables, Player& player) {
    const auto* const campaign =
        find(tables.get<Campaign::All>().campaigns(), &Campaign::Information::campaign_class_id, kMainCampaign);
    if (!campaign) return;
    for (const auto& row : campaign->all_chapter_informations()) {
        Chapter& chapter = *player.mutable_campaign()->add_chapters();
        chapter.set_chapter_class_id(row.chapter_class_id());
        for (const unsigned id : row.level_class_id_list()) {
            const auto* const level = find(campaign->all_level_informations(), &Level::Information::level_class_id, id);
            if (level && level->player_level_allowed() <= player.status().level()) openLevel(chapter, id);
        }
        chapter.set_state(chapter.levels().empty() ? Chapter::LOCKED : Chapter::NORMAL);
    }
}

void getCampaign(Session& session, const CampaignGetInput& input, CampaignGetOutput& output) {
    if (input.data().campaign_id() != kMainCampaign) return;
    if (session.player->campaign().chapters().empty()) begin(session.world.tables, *session.player);
    *output.mutable_campaign() = session.player->campaign();
}

}  // namespace

void addCampaign(World& world) {
    world.handleForPlayer<CampaignGetInput, CampaignGetOutput>("Game/CampaignGet", getCampaign);
}

}  // namespace sandbox
