// The rankings of the arena, and of whatever else ranks players by a score.
#pragma once
#include "scene/arena/RankedRow.h"

namespace qorv::scene::arena {

using Ranks = google::protobuf::RepeatedPtrField<ArenaRankRecord>;

/// What the score of a row is: what the rank brings in an hour, or the damage that was done.
enum RankingScoreTitle { kAward, kDamage };

/// In an hour; the record tells it for a minute.
std::uint32_t scoreAnHour(const ArenaRankRecord& record);
/// The player's own one; -1 when he is not among them.
int ownIndex(const Ranks& ranks);

class PlayerListItemLayer : public RankedRow<PlayerListItemLayer> {
public:
    static constexpr auto kClass = "scene::arena::PlayerListItemLayer";
    static constexpr auto kLayout = "interface/%s/arena_scene/fragment/player_list_item";
    static void bind(Binding<PlayerListItemLayer>& b) {
        b.members({BOUND(scoreTitleLabel_), BOUND(scoreLabel_)});
        b.embeds<control::Buttons<kActivityButtons>>();
        bindRanked(b);
    }
    void onLayoutLoaded();
    void setRecord(const ArenaRankRecord& record, RankingScoreTitle title, bool rewardButtonForMe);

private:
    Owned<engine::TextLabel> scoreTitleLabel_, scoreLabel_;
};

/// The list is shared with the owner, who replaces it and changes nothing in it.
class PlayerListView
    : public control::tableview::SharedRowList<PlayerListView, PlayerListItemLayer, const Ranks, kActivityLists> {
public:
    static constexpr auto kClass = "scene::arena::PlayerListView";
    static void bind(Binding<PlayerListView>& b) {
        b.optionalMembers({BOUND(scrollBar_)}).embeds<control::ScrollBar>();
    }

    // Set before the first list.
    RankingScoreTitle scoreTitle_ = kAward;
    bool rewardButtonForMe_ = true;

    /// With the player himself in the middle.
    void refreshWithRecordList(std::shared_ptr<const Ranks> records);
    void showRow(PlayerListItemLayer& row, unsigned index);
};

}  // namespace qorv::scene::arena
