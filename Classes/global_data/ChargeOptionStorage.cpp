#include "global_data/ChargeOptionStorage.h"

namespace qorv::global_data {

ChargeOptionStorage& ChargeOptionStorage::instance() {
    static ChargeOptionStorage storage;
    if (storage.follow(nameForServer(".", ".co"))) storage.valid_ = storage.readFile();
    return storage;
}

void ChargeOptionStorage::set(const ChargeOptionsOutputData& options) {
    valid_ = true;
    options_ = options;
    save();
}

void ChargeOptionStorage::save() const {
    if (valid_) writeFile();
}

const ChargeOptionStorage::ChargeOptionsOutputData::Information* ChargeOptionStorage::itemForPayId(
    std::uint32_t payId) const {
    if (!valid_) return nullptr;
    for (const auto& item : options_.items())
        if (item.pay_id() == payId) return &item;
    return nullptr;
}

}  // namespace qorv::global_data
