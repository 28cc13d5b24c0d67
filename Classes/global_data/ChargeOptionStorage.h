// What can be bought for real money, as the server told it last: a payment's answer may come before the next list.
#pragma once
#include <optional>

#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "global_data/LoginFile.h"

namespace qorv::global_data {

class ChargeOptionStorage : private LoginFile {
public:
    using ChargeOptionsOutputData = pb::entity::game::shop_data::ChargeOptionsOutputData;

    using Information = ChargeOptionsOutputData::Information;

    /// That of the game server which the player has entered.
    static ChargeOptionStorage& instance();
    void set(const ChargeOptionsOutputData& options);
    /// One that was offered outside the list, unless that has it.
    void add(const Information& option);
    /// Null when there is none.
    const Information* itemForPayId(std::uint32_t payId) const;
    /// The same for any login.
    static std::optional<Information> itemForLogin(const Login& login, std::uint32_t payId);

private:
    ChargeOptionStorage() : LoginFile(options_) {}
    void open(const Login& login) { openFile(nameForServer(".", login, ".co")); }

    ChargeOptionsOutputData options_;
};

}  // namespace qorv::global_data
