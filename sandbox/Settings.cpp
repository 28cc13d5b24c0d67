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
const std::map<std::string, std::vector<Gift>> kCodes = {
    {"ECHO", {}},
    {"NECTAR", {{kHolyWine, 1}}},
    {"OLYMPUS", {{kCoin, 5000}, {kDiamond, 100}, {kHolyWine, 3}}},
};

void redeem(CallContext& context, const CodeRedeemInput& input, CodeRedeemOutput& output) {
    const auto gifts = kCodes.find(input.data().code());
    if (gifts == kCodes.end()) return context.refuse(output, kNotPossible, "礼包码无效 || Invalid gift code");
    for (const Gift& gift : gifts->second) {
        auto& told = *output.mutable_data()->add_items();
        told.set_looted_type(qorv::pb::entity::common::ITEM);
        told.set_item_class_id(gift.itemClassId);
        told.set_quantity(gift.count);
        give(*context.player, context.world.tables, told);
    }
}

/// Deletes the player. Also succeeds if there is none, because the client repeats the request if the first response was
/// lost.
void deletePlayer(CallContext& context, const PlayerDeleteInput&, PlayerDeleteOutput&) {
    if (!context.state) return;
    auto& players = *context.account->mutable_players();
    players.erase(std::find_if(players.begin(), players.end(),
                               [&](const PlayerState& player) { return &player == context.state; }));
    context.state = nullptr;
    context.player = nullptr;
}

}  // namespace

void addSettings(World& world) {
    world.handleForPlayer<CodeRedeemInput, CodeRedeemOutput>("Promotion/CodeRedeem", redeem);
    world.handle<PlayerDeleteInput, PlayerDeleteOutput>("UserData/PlayerDelete", deletePlayer);
}

}  // namespace sandbox
