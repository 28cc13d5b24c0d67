// Implements the `PlayerData` functions that apply the server's changes to the player's records.
#include "Entity/Game/Common/Diff.pb.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/Logger.h"

namespace qorv::user_data {
namespace {

using namespace diff;

/// Sets the quantity of a removed stack to 0, because a screen may still show it.
template <class Data>
void clearQuantity(const std::shared_ptr<Data>& stack) {
    if (stack) stack->message().set_quantity(0);
}

}  // namespace

void PlayerData::updateHeroWithDiff(const Diff_HeroDiff& diff) {
    switch (diff.method()) {
        case Diff_Method_ADD: {
            const bool hasReplaced = records::insertOrReplace(heroes_, std::make_shared<HeroData>(diff.hero()));
            if (hasReplaced) LOG_WARNING("hero exists! id:%u", diff.hero().hero_id());
            break;
        }
        case Diff_Method_REMOVE:
            records::remove(heroes_, diff.hero_id());
            break;
        case Diff_Method_REPLACE:
            if (const auto hero = heroForId(diff.hero().hero_id()))
                hero->updateWithHero(diff.hero());
            else
                LOG_WARNING("Can't update hero for id:%u", diff.hero().hero_id());
            break;
    }
}

void PlayerData::updateHeroWithUpdateDiff(const Diff_HeroUpdateDiff& diff) {
    if (const auto hero = heroForId(diff.hero_id()))
        hero->updateWithUpdateDiff(diff);
    else
        LOG_INFO("Can't find hero by id:%u", diff.hero_id());
}

void PlayerData::updateHeroSoulWithDiff(const Diff_HeroSoulDiff& diff) {
    const std::uint32_t id = diff.hero_souls().hero_class_id();
    switch (diff.method()) {
        case Diff_Method_ADD: {
            const bool hasReplaced =
                records::insertOrReplace(heroSouls_, std::make_shared<HeroSoulData>(diff.hero_souls()));
            if (hasReplaced) LOG_WARNING("soul exists! id:%u", id);
            break;
        }
        case Diff_Method_REMOVE:
            clearQuantity(records::remove(heroSouls_, diff.hero_class_id()));
            break;
        case Diff_Method_REPLACE:
            if (const auto soul = heroSoulForClassId(id))
                soul->updateWithHeroSoul(diff.hero_souls());
            else
                LOG_WARNING("Can't update hero soul for id:%u", id);
            break;
    }
}

void PlayerData::updateEquipmentWithDiff(const Diff_EquipmentDiff& diff) {
    switch (diff.method()) {
        case Diff_Method_ADD:
            insertEquipment(std::make_shared<EquipmentData>(diff.equipment()));
            break;
        case Diff_Method_REMOVE:
            for (auto& [category, list] : equipments_)
                if (records::remove(list, diff.equipment_id())) break;
            break;
        case Diff_Method_REPLACE:
            if (const auto equipment = equipmentForId(diff.equipment().equipment_id()))
                equipment->updateWithEquipment(diff.equipment());
            else
                LOG_WARNING("Can't update equipment for id:%u", diff.equipment().equipment_id());
            break;
    }
}

void PlayerData::updateEquipmentFragmentWithDiff(const Diff_EquipFragmentDiff& diff) {
    const std::uint32_t id = diff.equipment_class_id();
    switch (diff.method()) {
        case Diff_Method_ADD: {
            const bool hasReplaced = records::insertOrReplace(
                equipmentFragments_, std::make_shared<EquipmentFragmentData>(id, diff.quantity()));
            if (hasReplaced) LOG_WARNING("fragment exists! id:%u", id);
            break;
        }
        case Diff_Method_REMOVE:
            clearQuantity(records::remove(equipmentFragments_, id));
            break;
        case Diff_Method_REPLACE:
            if (const auto fragment = equipmentFragmentForClassId(id))
                fragment->message().set_quantity(diff.quantity());
            else
                LOG_WARNING("Can't update equipment fragment for id:%u", id);
            break;
    }
}

void PlayerData::updateAcquiredSkillWithDiff(const Diff_SkillDiff& diff) { updateSkillWithDiff(acquiredSkills_, diff); }
void PlayerData::updateHiddenSkillWithDiff(const Diff_SkillDiff& diff) { updateSkillWithDiff(hiddenSkills_, diff); }

void PlayerData::updateSkillWithDiff(RecordList<SkillData>& list, const Diff_SkillDiff& diff) {
    const std::uint32_t id = diff.skill().skill_id();
    switch (diff.method()) {
        case Diff_Method_ADD: {
            const bool hasReplaced = records::insertOrReplace(list, std::make_shared<SkillData>(diff.skill()));
            if (hasReplaced) LOG_WARNING("skill exists! id:%u", id);
            break;
        }
        case Diff_Method_REMOVE:
            records::remove(list, diff.skill_id());
            break;
        case Diff_Method_REPLACE:
            if (const auto skill = skillForSkillId(list, id))
                skill->updateWithSkill(diff.skill());
            else
                LOG_WARNING("Can't update skill for id:%u", id);
            break;
    }
}

void PlayerData::updateSkillFragmentWithDiff(const Diff_SkillFragmentDiff& diff) {
    const std::uint32_t id = diff.skill_class_id();
    switch (diff.method()) {
        case Diff_Method_ADD: {
            const bool hasReplaced = records::insertOrReplace(
                skillFragments_, std::make_shared<SkillFragmentData>(id, diff.quantity(), diff.section()));
            if (hasReplaced) LOG_WARNING("fragment exists! id:%u", id);
            break;
        }
        case Diff_Method_REMOVE:
            clearQuantity(records::remove(skillFragments_, id));
            break;
        case Diff_Method_REPLACE:
            if (const auto fragment = skillFragmentForClassId(id)) {
                fragment->message().set_quantity(diff.quantity());
                fragment->message().set_section(diff.section());
            } else {
                LOG_WARNING("Can't update skill fragment for id:%u", id);
            }
            break;
    }
}

void PlayerData::updateItemWithDiff(const Diff_MiscDiff& diff) {
    const std::uint32_t id = diff.misc_class_id();
    if (id == 0) return;
    const auto insert = [&](const ItemDataPtr& item) {
        const bool hasReplaced = records::insertOrReplace(items_, item);
        if (hasReplaced) LOG_WARNING("item exists! id:%u", id);
    };
    if (diff.method() == Diff_Method_ADD) {
        const auto item = ItemData::itemDataWithClassId(id);
        item->message().set_quantity(diff.quantity());
        insert(item);
        return;
    }
    // REMOVE doesn't delete the stack: `quantity` is the number of items that remain.
    const auto item = itemForClassId(id);
    item->message().set_quantity(diff.quantity());
    // If the player didn't have the item, `itemForClassId` returned a new stack, which must be added to the list.
    if (diff.method() == Diff_Method_REPLACE && !itemExists(id)) insert(item);
}

void PlayerData::updateSoulStarWithDiff(const Diff_SoulStarDiff& diff) {
    const auto star = soulStarForStatusType(diff.soul_star().type());
    if (!star) {
        LOG_INFO("Can't find soul star for type:%d", diff.soul_star().type());
        return;
    }
    star->message().set_level(diff.soul_star().level());
    star->message().set_count(diff.soul_star().count());
}

}  // namespace qorv::user_data
