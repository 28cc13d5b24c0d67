// Requests from the settings screen: redeeming gift codes and deleting the player.
#include "Contract/Game/Promotion/CodeRedeemInput.pb.h"
#include "Contract/Game/Promotion/CodeRedeemOutput.pb.h"
#include "Contract/Game/UserData/PlayerDeleteInput.pb.h"
#include "Contract/Game/UserData/PlayerDeleteOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::promotion;
using namespace qorv::pb::contract::game::user_data;

namespace {

struct Gift {
    unsigned itemClassId;
    unsigned count;
};
constexpr unsigned kHolyWine = 17007;

/// Gift codes for testing. Each one can be redeemed any number of times.
const std::map<std::string, std::vector<Gift>> kGiftsByCode = {
    {"ECHO", {}},
    {"NECTAR", {{kHolyWine, 1}}},
    {"OLYMPUS", {{kCoin, 5000}, {kDiamond, 100}, {kHolyWine, 3}}},
};

void redeemGiftCode(CallContext& context, const CodeRedeemInput& input, CodeRedeemOutput& output) {
    const auto it = kGiftsByCode.find(input.data().code());
    if (it == kGiftsByCode.end()) return context.fail(output, kInvalidRequest, "礼包码无效 || Invalid gift code");
    for (const Gift& gift : it->second) {
        giveItems(*context.player, gift.itemClassId, gift.count);
        *output.mutable_data()->add_items() =
            createReward(qorv::pb::entity::common::ITEM, gift.itemClassId, gift.count);
    }
}

void deletePlayer(CallContext& context, const PlayerDeleteInput&, PlayerDeleteOutput&) {
    auto& players = *context.account->mutable_players();
    const auto it = std::find_if(players.begin(), players.end(),
                                 [&](const PlayerState& player) { return &player == context.playerState; });
    players.erase(it);
    context.playerState = nullptr;
    context.player = nullptr;
}

}  // namespace

void registerSettingsHandlers(World& world) {
    world.registerPlayerHandler<CodeRedeemInput, CodeRedeemOutput>("Promotion/CodeRedeem", redeemGiftCode);
    world.registerPlayerHandler<PlayerDeleteInput, PlayerDeleteOutput>("UserData/PlayerDelete", deletePlayer);
}

}  // namespace sandbox
