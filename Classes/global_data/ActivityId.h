// IDs of the activities (limited-time events), as defined by the server.
#pragma once
#include <cstdint>

namespace qorv {

enum ActivityId : std::uint32_t {
    kSoulSacrifice = 95001,
    kHolyWine = 95002,
    kCardLottery = 95003,
    kTreasureChests = 95004,
    kLevelGifts = 95005,
    kGoldenApple = 95006,
    kStyxFerry = 95008,
    kMonthlyCard = 95009,
    kNormalMarket = 95011,
    kBlackMarket = 95012,
    kWanderingMarket = 95013,
    kRaceCampaign = 95021,
    kVocationCampaign = 95022,
    kExpeditionCampaign = 95023,
};

}  // namespace qorv
