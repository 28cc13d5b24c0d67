// The payment options (in-app purchases) that the server sent most recently. Stored on the device, because the result
// of a payment may arrive before the server has sent the options again.
#pragma once
#include <optional>

#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "global_data/PerLoginFile.h"

namespace qorv::global_data {

class ChargeOptionStorage : private PerLoginFile {
public:
    using ChargeOptionsOutputData = pb::entity::game::shop_data::ChargeOptionsOutputData;

    using Information = ChargeOptionsOutputData::Information;

    /// Returns the payment options of the current game server.
    static ChargeOptionStorage& instance();
    void set(const ChargeOptionsOutputData& options);
    /// Adds an option if the list doesn't contain it yet, such as a monthly card. Called when the player starts to pay
    /// for the option, because the payment's result identifies it only by its ID.
    void add(const Information& option);
    /// Returns null if there is no option with this ID.
    const Information* itemForPayId(std::uint32_t payId) const;
    /// Like `itemForPayId`, but for the game server in `login`, which may not be the current one.
    static std::optional<Information> itemForLogin(const Login& login, std::uint32_t payId);

private:
    ChargeOptionStorage() : PerLoginFile(options_) {}
    void open(const Login& login) { openFile(nameForServer(".", login, ".co")); }

    ChargeOptionsOutputData options_;
};

}  // namespace qorv::global_data
