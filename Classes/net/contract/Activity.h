// Server calls for activities (limited-time events).
#pragma once
#include <cstdint>
#include <utility>
#include <vector>

#include "net/Contract.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}  // namespace google::protobuf
namespace qorv::pb::entity::common {
class Looted;
}  // namespace qorv::pb::entity::common
namespace qorv::pb::entity::game::activity {
class ActivityRefreshOutputData;
class BloodBattleData;
class BloodBattleRankData;
class CardLotteryOutputData;
class GoldenAppleActivity;
class GoldenAppleRankOutputData;
class HolyWineDrinkOutputData;
class SoulSacrificeOutputData;
class StyxEnterData;
class StyxRobOutputData;
class StyxTreasureBox;
class StyxTreasureBoxGainOutputData;
}  // namespace qorv::pb::entity::game::activity
namespace qorv::pb::entity::game::battle_data {
class Replay;
}  // namespace qorv::pb::entity::game::battle_data
namespace qorv::pb::entity::game::user_data {
class MonthlyCardUseOutputData;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::net::remote_api::contract::game::activity {

namespace entity = pb::entity::game::activity;

struct ActivityRefresh : GameQuery {
    explicit ActivityRefresh(Callback callback);
    const entity::ActivityRefreshOutputData& result() const;

private:
    void updateInput() override;
};

struct HolyWineDrink : GameContract {
    explicit HolyWineDrink(Callback callback);
    const entity::HolyWineDrinkOutputData& result() const;
};

struct SoulSacrifice : GameContract {
    explicit SoulSacrifice(Callback callback);
    const entity::SoulSacrificeOutputData& result() const;
};

struct CardLottery : GameContract {
    explicit CardLottery(Callback callback);
    const entity::CardLotteryOutputData& result() const;
};

struct BloodBattleEnter : GameQuery {
    explicit BloodBattleEnter(Callback callback);
    const entity::BloodBattleData& bloodBattleData() const;
};

/// `difficulty` is a value of the enum `DifficultyType`.
struct BloodBattleFight : GameContract {
    BloodBattleFight(Callback callback, int difficulty);
    const entity::BloodBattleData& bloodBattleData() const;
    const pb::entity::game::battle_data::Replay& replay() const;
};

struct BloodBattleAdditionChoose : GameContract {
    BloodBattleAdditionChoose(Callback callback, int bonusPosition);
    const entity::BloodBattleData& bloodBattleData() const;
};

struct BloodBattleDailyRank : GameQuery {
    explicit BloodBattleDailyRank(Callback callback);
    const google::protobuf::RepeatedPtrField<entity::BloodBattleRankData>& rankDataRepeatedField() const;
};

/// Offers hero souls or golden apples to one of the goddesses in the golden apple activity. Each entry of `souls` is a
/// pair of hero class ID and soul count. `option` selects the goddess (see `GoldenAppleOption`).
struct GoldenApple : GameContract {
    GoldenApple(Callback callback, const std::vector<std::pair<std::uint32_t, std::uint32_t>>& souls, int option);
    GoldenApple(Callback callback, std::uint32_t appleCount, int option);
    const entity::GoldenAppleActivity& goldenAppleActivity() const;
};

struct GoldenAppleLottery : GameContract {
    GoldenAppleLottery(Callback callback, int option);
    const entity::GoldenAppleActivity& goldenAppleActivity() const;
    const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& loots() const;
};

struct GoldenAppleRank : GameQuery {
    GoldenAppleRank(Callback callback, bool isLastWeek);
    const entity::GoldenAppleRankOutputData& result() const;
};

struct StyxEnter : GameQuery {
    explicit StyxEnter(Callback callback);
    const entity::StyxEnterData& result() const;
};

struct StyxFerry : GameContract {
    explicit StyxFerry(Callback callback);
    const entity::StyxEnterData& result() const;
};

struct StyxFerryRank : GameQuery {
    explicit StyxFerryRank(Callback callback);
};

struct StyxRob : GameContract {
    StyxRob(Callback callback, std::uint32_t targetId);
    const entity::StyxRobOutputData& result() const;
    const pb::entity::game::battle_data::Replay& replay() const;
};

struct StyxTreasureBoxGain : GameContract {
    explicit StyxTreasureBoxGain(Callback callback);
    const entity::StyxTreasureBoxGainOutputData& result() const;
};

struct StyxTreasureBoxList : GameQuery {
    explicit StyxTreasureBoxList(Callback callback);
    const google::protobuf::RepeatedPtrField<entity::StyxTreasureBox>& treasureBoxes() const;
};

struct StyxReach : GameContract {
    explicit StyxReach(Callback callback);
    const entity::StyxEnterData& result() const;
};

struct StyxTreasureBoxOpen : GameContract {
    explicit StyxTreasureBoxOpen(Callback callback);
    const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& looteds() const;
};

struct MonthlyCardUse : GameContract {
    explicit MonthlyCardUse(Callback callback);
    const pb::entity::game::user_data::MonthlyCardUseOutputData& result() const;

private:
    void updateInput() override;
};

}  // namespace qorv::net::remote_api::contract::game::activity
