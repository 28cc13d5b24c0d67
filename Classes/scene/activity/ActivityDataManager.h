#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "utility/CachedResponse.h"
#include "utility/Singleton.h"

namespace qorv::scene::activity {

namespace golden_apple {
/// Goddesses of the golden apple activity. The misspelling "Godness" also occurs in other names of this activity.
enum class Godness { kHera, kAthena, kAphrodite };

/// Returns the server's ID for the goddess.
constexpr pb::entity::game::activity::GoldenAppleOption goldenAppleOptionOf(Godness godness) {
    using namespace pb::entity::game::activity;
    constexpr GoldenAppleOption kOptions[] = {Hera, Athena, Aphrodite};  // indexed by `Godness`
    return kOptions[int(godness)];
}
}  // namespace golden_apple

/// Cache of the latest server data about all activities (limited-time events). The activity hub stores each response
/// here. Each panel reads the state of its activity, and updates it after a server call. Before the first response, the
/// getters return default values and the setters do nothing. The hub clears the data when it closes.
class ActivityDataManager : public utility::Singleton<ActivityDataManager>,
                            public utility::CachedResponse<pb::entity::game::activity::ActivityRefreshOutputData> {
public:
    using HolyWine = pb::entity::game::activity::HolyWineDrinkActivity;
    using SoulSacrifice = pb::entity::game::activity::SoulSacrificeActivity;
    using CardLottery = pb::entity::game::activity::CardLotteryActivity;
    using GoldenApple = pb::entity::game::activity::GoldenAppleActivity;
    using GoldenAppleProgress = pb::entity::game::activity::GoldenAppleProgress;
    using MonthlyCard = pb::entity::game::user_data::MonthlyCardStatus;
    using Market = pb::entity::game::activity::MarketActivity;
    using Campaign = pb::entity::game::activity::ConditionalCampaignActivity;

    const HolyWine& holyWineActivity() const { return dataOrDefault().holy_wine_drink_activity(); }
    const SoulSacrifice& soulSacrificeActivity() const { return dataOrDefault().soul_sacrifice_activity(); }
    const CardLottery& cardLotteryActivity() const { return dataOrDefault().card_lottery_activity(); }
    const GoldenApple& goldenAppleActivity() const { return dataOrDefault().golden_apple_activity(); }
    const MonthlyCard& monthlyCardStatus() const { return dataOrDefault().monthly_card_status(); }
    const Market& normalMarketActivity() const { return dataOrDefault().normal_market_activity(); }
    const Market& blackMarketActivity() const { return dataOrDefault().black_market_activity(); }
    const Market& wanderMarketActivity() const { return dataOrDefault().wander_market_activity(); }
    const Campaign& raceCampaignActivity() const { return dataOrDefault().race_campaign_activity(); }
    const Campaign& vocationCampaignActivity() const { return dataOrDefault().vocation_campaign_activity(); }
    const Campaign& expeditionCampaignActivity() const { return dataOrDefault().expedition_activity(); }

    /// Returns a default instance if the server's response doesn't contain this goddess.
    const GoldenAppleProgress& goldenAppleProgressForGodness(golden_apple::Godness godness) const {
        for (const GoldenAppleProgress& progress : goldenAppleActivity().progress_list())
            if (progress.option() == goldenAppleOptionOf(godness)) return progress;
        return GoldenAppleProgress::default_instance();
    }

    void setHolyWineActivity(const HolyWine& data) { put(&Data::mutable_holy_wine_drink_activity, data); }
    void setSoulSacrificeActivity(const SoulSacrifice& data) { put(&Data::mutable_soul_sacrifice_activity, data); }
    void setCardLotteryActivity(const CardLottery& data) { put(&Data::mutable_card_lottery_activity, data); }
    void setGoldenAppleActivity(const GoldenApple& data) { put(&Data::mutable_golden_apple_activity, data); }
    void setMonthlyCardStatus(const MonthlyCard& data) { put(&Data::mutable_monthly_card_status, data); }
    void setNormalMarketActivity(const Market& data) { put(&Data::mutable_normal_market_activity, data); }
    void setBlackMarketActivity(const Market& data) { put(&Data::mutable_black_market_activity, data); }
    void setWanderMarketActivity(const Market& data) { put(&Data::mutable_wander_market_activity, data); }
    void setRaceCampaignActivity(const Campaign& data) { put(&Data::mutable_race_campaign_activity, data); }
    void setVocationCampaignActivity(const Campaign& data) { put(&Data::mutable_vocation_campaign_activity, data); }
    void setExpeditionCampaignActivity(const Campaign& data) { put(&Data::mutable_expedition_activity, data); }

private:
    /// Replaces the data of one activity. `mutableField` is the protobuf accessor of the field that contains it.
    template <class ActivityData>
    void put(ActivityData* (Data::*mutableField)(), const ActivityData& data) {
        if (mutableData()) *(mutableData()->*mutableField)() = data;
    }
};

}  // namespace qorv::scene::activity
