#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "utility/CachedResponse.h"
#include "utility/Singleton.h"

namespace qorv::scene::activity {

namespace golden_apple {
enum class Godness { kHera, kAthena, kAphrodite };
}

/// Latest server data about all activities. The activity hub stores the server's response here. Each panel reads the
/// state of its activity and updates it after its own server calls. Before the first response, the getters return
/// default values and the setters do nothing. The hub clears the data when it closes.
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
            if (progress.option() == pb::entity::game::activity::Hera + int(godness)) return progress;
        return GoldenAppleProgress::default_instance();
    }

    void setHolyWineActivity(const HolyWine& now) { put(&Data::mutable_holy_wine_drink_activity, now); }
    void setSoulSacrificeActivity(const SoulSacrifice& now) { put(&Data::mutable_soul_sacrifice_activity, now); }
    void setCardLotteryActivity(const CardLottery& now) { put(&Data::mutable_card_lottery_activity, now); }
    void setGoldenAppleActivity(const GoldenApple& now) { put(&Data::mutable_golden_apple_activity, now); }
    void setMonthlyCardStatus(const MonthlyCard& now) { put(&Data::mutable_monthly_card_status, now); }
    void setNormalMarketActivity(const Market& now) { put(&Data::mutable_normal_market_activity, now); }
    void setBlackMarketActivity(const Market& now) { put(&Data::mutable_black_market_activity, now); }
    void setWanderMarketActivity(const Market& now) { put(&Data::mutable_wander_market_activity, now); }
    void setRaceCampaignActivity(const Campaign& now) { put(&Data::mutable_race_campaign_activity, now); }
    void setVocationCampaignActivity(const Campaign& now) { put(&Data::mutable_vocation_campaign_activity, now); }
    void setExpeditionCampaignActivity(const Campaign& now) { put(&Data::mutable_expedition_activity, now); }

private:
    template <class Record>
    void put(Record* (Data::*field)(), const Record& now) {
        if (held()) *(held()->*field)() = now;
    }
};

}  // namespace qorv::scene::activity
