// Implements the `PlayerData` functions for items, currencies and soul stars.
#include "Entity/Common/CommonTypes.pb.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/Logger.h"

namespace qorv::user_data {

using namespace pb::entity::common;

PlayerData::ItemDataPtr PlayerData::itemForClassId(std::uint32_t classId) const {
    if (classId == 0) return nullptr;
    if (auto item = records::find(items_, classId)) return item;
    LOG_WARNING("can't find item for id:%u", classId);
    return ItemData::itemDataWithClassId(classId);
}

std::uint32_t PlayerData::itemQuantityForClassId(std::uint32_t classId) const {
    const auto item = records::find(items_, classId);
    return item ? item->message().quantity() : 0;
}

void PlayerData::setItemQuantityForClassId(std::uint32_t classId, std::uint32_t quantity) {
    if (classId == 0) return;
    auto item = records::find(items_, classId);
    if (!item) {
        item = ItemData::itemDataWithClassId(classId);
        records::insertOrReplace(items_, item);
    }
    item->message().set_quantity(quantity);
}

bool PlayerData::itemExists(std::uint32_t classId) const {
    constexpr std::uint32_t kInvalidClassId = UINT32_MAX;
    return classId != kInvalidClassId && itemQuantityForClassId(classId) != 0;
}

RecordList<ItemData> PlayerData::items() const {
    RecordList<ItemData> visibleItems;
    std::copy_if(items_.begin(), items_.end(), std::back_inserter(visibleItems),
                 [](const ItemDataPtr& item) { return item->visibleForBackpack(); });
    return visibleItems;
}

std::uint32_t PlayerData::amountForCurrencyType(int currency) const {
    switch (currency) {
        case COIN:
            return itemQuantityForClassId(kCoin);
        case DIAMOND:
            return itemQuantityForClassId(kDiamond);
        case ArenaScore:
            return itemQuantityForClassId(kArenaScore);
        case Jasper:
            return itemQuantityForClassId(kJasper);
        case Jade:
            return itemQuantityForClassId(kJade);
        default:
            return 0;
    }
}

std::uint32_t PlayerData::quantityWithTypeForClassId(int rewardType, std::uint32_t classId) const {
    const auto quantityOf = [](const auto& stack) { return stack ? stack->message().quantity() : 0; };
    switch (rewardType) {
        case SOUL:
            return quantityOf(heroSoulForClassId(classId));
        case EQUIPMENT:
            return numberOfEquipmentsForClassId(classId);
        case ITEM:
            return itemQuantityForClassId(classId);
        case SKILL_FRAGMENT:
            return quantityOf(skillFragmentForClassId(classId));
        case EQUIPMENT_FRAGMENT:
            return quantityOf(equipmentFragmentForClassId(classId));
        default:
            return 0;
    }
}

PlayerData::SoulStarDataPtr PlayerData::soulStarForStatusType(StatusType type) const {
    for (const auto& star : soulStars_)
        if (star->message().type() == type) return star;
    LOG_WARNING("can't find soul star for type:%u", unsigned(type));
    return nullptr;
}

}  // namespace qorv::user_data
