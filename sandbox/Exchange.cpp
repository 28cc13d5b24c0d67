// Exchanges diamonds for coins, a limited number of times a day.
#include "Contract/Game/UserData/GoldExchangeInput.pb.h"
#include "Contract/Game/UserData/GoldExchangeOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::config;

namespace {

/// Returns the exchange rate for the day's first exchange (`exchangeNumber` is 1), second exchange, and so on. If the
/// table has no rate for this number, the last rate applies.
GoldExchangeRateConfig rateOf(const Tables& tables, unsigned exchangeNumber) {
    const auto& rates = tables.get<ConfigMisc>().gold_exchange_rate_config();
    const auto it = std::find_if(rates.begin(), rates.end(), [&](const GoldExchangeRateConfig& rate) {
        return rate.from() <= exchangeNumber && exchangeNumber <= rate.to();
    });
    if (it != rates.end()) return *it;
    return rates.empty() ? GoldExchangeRateConfig() : *rates.rbegin();
}

void exchangeDiamonds(CallContext& context, const GoldExchangeInput&, GoldExchangeOutput& output) {
    auto& status = *context.player->mutable_status();
    const unsigned exchangesToday = status.gold_exchange_times();
    if (exchangesToday >= status.gold_exchange_max_times())
        return context.fail(output, kInvalidRequest, "今天的兑换次数已用完 || No exchanges left today");
    const GoldExchangeRateConfig rate = rateOf(context.world.tables, exchangesToday + 1);
    const bool hasPaid = removeItems(*context.player, kDiamond, rate.diamond());
    if (!hasPaid) return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    giveItems(*context.player, kCoin, rate.gold());
    status.set_gold_exchange_times(exchangesToday + 1);
    *output.mutable_data()->add_items() = createReward(qorv::pb::entity::common::ITEM, kCoin, rate.gold());
}

}  // namespace

void registerExchangeHandlers(World& world) {
    world.registerPlayerHandler<GoldExchangeInput, GoldExchangeOutput>("UserData/GoldExchange", exchangeDiamonds);
}

}  // namespace sandbox
