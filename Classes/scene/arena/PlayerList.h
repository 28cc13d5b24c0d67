// List of players with their ranks and scores. Used by the arena and by other rankings.
#pragma once
#include "scene/arena/RankedRow.h"

namespace qorv::scene::arena {

using Ranks = google::protobuf::RepeatedPtrField<ArenaRankRecord>;

/// Meaning of the scores in a ranking: the Arena Points that the rank earns per hour, or the damage dealt.
enum RankingScoreTitle { kAward, kDamage };

/// Returns the Arena Points that the player earns per hour. The record contains the value per minute.
std::uint32_t hourlyScoreOf(const ArenaRankRecord& record);
/// Returns the index of the player's own record, or -1 if the list doesn't contain it.
int findOwnIndex(const Ranks& ranks);

class PlayerListItemLayer : public RankedRow<PlayerListItemLayer> {
public:
    static constexpr auto kClass = "scene::arena::PlayerListItemLayer";
    static constexpr auto kLayout = "interface/%s/arena_scene/fragment/player_list_item";
    static void bind(Binding<PlayerListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(scoreTitleLabel_), LAYOUT_MEMBER(scoreLabel_)});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
        bindRankedRow(binding);
    }
    void onLayoutLoaded();
    void setRecord(const ArenaRankRecord& record, RankingScoreTitle title, bool rewardButtonForMe);

private:
    Owned<engine::TextLabel> scoreTitleLabel_, scoreLabel_;
};

/// List of players in a ranking. It doesn't copy the records, so don't modify them after passing them to the list. To
/// update the list, pass new records.
class PlayerListView : public control::tableview::SharedRowList<PlayerListView, PlayerListItemLayer, const Ranks,
                                                                TouchPriority::kActivityLists> {
public:
    static constexpr auto kClass = "scene::arena::PlayerListView";
    static void bind(Binding<PlayerListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }

    // Set these members before the first call to `refreshWithRecordList`. `rewardButtonForMe_` adds a reward button to
    // the player's own row.
    RankingScoreTitle scoreTitle_ = kAward;
    bool rewardButtonForMe_ = true;

    /// Shows the records and scrolls to the player's own record.
    void refreshWithRecordList(std::shared_ptr<const Ranks> records);
    void showRow(PlayerListItemLayer& row, unsigned index);
};

}  // namespace qorv::scene::arena
