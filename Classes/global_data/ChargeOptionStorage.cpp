/*
 * Holds the payment options of one game server in memory and in a file named after the server's
 * ID. Access through `instance` first switches to the current server's file, and both ways of
 * changing the list save it at once. Options of another server are read through a temporary
 * storage object.
 */
#include "global_data/ChargeOptionStorage.h"

namespace qorv::global_data {

ChargeOptionStorage& ChargeOptionStorage::instance() {
    static ChargeOptionStorage storage;
    storage.open(Login::current());  // has no effect if this server's file is already open
    return storage;
}

void ChargeOptionStorage::set(const ChargeOptionsOutputData& options) {
    options_ = options;
    saveFile();
}

void ChargeOptionStorage::add(const Information& option) {
    // The first entry for an ID wins: a repeated one neither updates the stored option nor saves
    // the file.
    if (itemForPayId(option.pay_id())) return;
    *options_.add_items() = option;
    // Assign the required fields to themselves to mark them as set. Otherwise, the saved file couldn't be parsed.
    options_.set_is_first_time_charge(options_.is_first_time_charge());
    options_.set_exchange_rate(options_.exchange_rate());
    options_.set_next_vip_level(options_.next_vip_level());
    saveFile();
}

// The pointer refers to an element of `options_`, so don't keep it across `set` or a change of
// server.
const ChargeOptionStorage::Information* ChargeOptionStorage::itemForPayId(std::uint32_t payId) const {
    for (const auto& item : options_.items())
        if (item.pay_id() == payId) return &item;
    return nullptr;
}

std::optional<ChargeOptionStorage::Information> ChargeOptionStorage::itemForLogin(const Login& login,
                                                                                  std::uint32_t payId) {
    const auto findItem = [payId](const ChargeOptionStorage& storage) {
        const Information* const item = storage.itemForPayId(payId);
        // Copies the option, because a pointer into the temporary storage below would dangle after
        // the return.
        return item ? std::optional(*item) : std::nullopt;
    };
    const bool isCurrentServer = login.serverId == Login::current().serverId;
    if (isCurrentServer) return findItem(instance());
    ChargeOptionStorage otherServerStorage;
    otherServerStorage.open(login);
    const std::optional<Information> item = findItem(otherServerStorage);
    // Opening may have taken this server's unsaved data out of the shared map. Closing writes it
    // or puts it back; without this call it would be lost with the local object.
    otherServerStorage.closeFile();
    return item;
}

}  // namespace qorv::global_data
