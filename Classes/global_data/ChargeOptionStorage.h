// The payment options that the server sent most recently. They are stored on the device, because the result of a
// payment may arrive before the next list of options.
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
    /// Adds an option that isn't part of the server's list. Called when the player starts to pay for it. Does nothing
    /// if the option already exists.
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
