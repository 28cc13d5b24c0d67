// Row of a player ranking. The first three ranks have medals, and the player's own row is highlighted.
#pragma once
#include "Entity/Game/BattleData/ArenaRankData.pb.h"
#include "asset_mgr/Avatars.h"
#include "control/DisplayData.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/tableview/TableList.h"
#include "utility/Labels.h"

namespace qorv::scene::arena {

using pb::entity::game::battle_data::ArenaRankRecord;

/// Button of a ranking row, for example to challenge the listed player. Its mode is the button type in the server's
/// record, and is also passed to `buttonCallback`.
class PlayerListItemButton : public LayoutWidget<PlayerListItemButton> {
public:
    using Mode = ArenaRankRecord::ButtonType;
    static constexpr auto kClass = "scene::arena::PlayerListItemButton";
    static void bind(Binding<PlayerListItemButton>& binding) {
        binding.buttonHandlers(&PlayerListItemButton::buttonCallback,
                               {{"onRefreshButtonClicked", ArenaRankRecord::REFRESH},
                                {"onChallengeButtonClicked", ArenaRankRecord::CHALLEGE},
                                {"onRevengeButtonClicked", ArenaRankRecord::REVENGE},
                                {"onFormationButtonClicked", ArenaRankRecord::INSPECT},
                                {"onRewardButtonClicked", ArenaRankRecord::REWARD}});
    }
    std::function<void(int code)> buttonCallback;

    void onLayoutLoaded() { playTimeline("none"); }
    void setMode(int mode);
    int mode() const { return mode_; }

private:
    int mode_ = ArenaRankRecord::NONE;
};

template <class Self>
class RankedRow : public LayoutWidget<Self, engine::Layer> {
public:
    std::function<void(int code)> clickCallback;

    bool isMe() const { return isMe_; }
    bool canBeChallenged() const { return button_->mode() == ArenaRankRecord::CHALLEGE; }
    engine::Node* button() const { return button_.get(); }
    /// Highlights the row while it is touched or selected. Rows with a medal and the player's own row keep their
    /// background.
    void setItemState(control::tableview::Item::State state) {
        const bool canChangeBackground = rank_ > kLastMedalRank && !isMe_;
        if (!canChangeBackground) return;
        const bool isHighlighted = state != control::tableview::Item::kNormal;
        playTimelineOf(background_.get(), isHighlighted ? "selected" : "normal");
    }

protected:
    static void bindRankedRow(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(rankLabel_), LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(rankIcon_),
                         LAYOUT_MEMBER(button_)});
        binding.template widgetClasses<control::LevelLabel, control::RankIcon, PlayerListItemButton>();
    }
    void initRankedRow(unsigned maxLevel) {
        this->playTimeline("normal");
        initWidget(button_);
        initWidget(levelLabel_, control::LevelLabel::kNormal, maxLevel);
        initWidget(rankIcon_);
        button_->buttonCallback = [this](int code) { safeCallFunction(clickCallback, code); };
    }
    /// Shows a record in the row, with the portrait of the record's hero.
    void showRecord(const ArenaRankRecord& record, bool isMe, int buttonMode) {
        const auto portrait = utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForHeroClassId(
            record.hero_class_id(), asset_mgr::HeroAvatar::kList);
        showRecord(record, portrait, isMe, buttonMode);
    }
    void showRecord(const ArenaRankRecord& record, const asset_mgr::AvatarWithScaling& portrait, bool isMe,
                    int buttonMode) {
        constexpr const char* kRankTimelines[] = {"normal", "1st", "2nd", "3rd"};
        constexpr float kMaxRankWidth = 38;  // keeps `rankLabel_` clear of the portrait
        isMe_ = isMe;
        rank_ = record.rank();
        control::showPicture(icon_.get(), portrait);
        nameLabel_->setText(record.player_name());
        rankLabel_->setText(std::to_string(rank_));
        shrinkToWidth(kMaxRankWidth, rankLabel_.get());
        rankIcon_->setRank(rank_);
        levelLabel_->setLevel(record.player_level());
        levelLabel_->setStyleForRank(int(rank_));
        button_->setMode(buttonMode);
        const char* const rankTimeline = kRankTimelines[rank_ <= kLastMedalRank ? rank_ : 0];
        playTimelineOf(background_.get(), isMe ? "selected" : rankTimeline);
        this->playTimeline(isMe ? "normal" : rankTimeline);
    }

private:
    static constexpr std::uint32_t kLastMedalRank = 3;

    bool isMe_ = false;
    std::uint32_t rank_ = 0;
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_, rankLabel_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::RankIcon> rankIcon_;
    Owned<PlayerListItemButton> button_;
};

}  // namespace qorv::scene::arena
