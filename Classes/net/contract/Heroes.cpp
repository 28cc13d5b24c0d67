#include "net/contract/Heroes.h"

#include "Contract/Game/UserData/DrawCardUseInput.pb.h"
#include "Contract/Game/UserData/DrawCardUseNewOutput.pb.h"
#include "Contract/Game/UserData/HeroDevelopConfirmInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopConfirmOutput.pb.h"
#include "Contract/Game/UserData/HeroDevelopInput.pb.h"
#include "Contract/Game/UserData/HeroDevelopOutput.pb.h"
#include "Contract/Game/UserData/HeroDrawInput.pb.h"
#include "Contract/Game/UserData/HeroDrawNewOutput.pb.h"
#include "Contract/Game/UserData/HeroEquipInput.pb.h"
#include "Contract/Game/UserData/HeroEquipOutput.pb.h"
#include "Contract/Game/UserData/HeroExpItemUseInput.pb.h"
#include "Contract/Game/UserData/HeroExpItemUseOutput.pb.h"
#include "Contract/Game/UserData/HeroGetInput.pb.h"
#include "Contract/Game/UserData/HeroGetOutput.pb.h"
#include "Contract/Game/UserData/HeroInheritInput.pb.h"
#include "Contract/Game/UserData/HeroInheritOutput.pb.h"
#include "Contract/Game/UserData/HeroSummonInput.pb.h"
#include "Contract/Game/UserData/HeroSummonOutput.pb.h"
#include "Contract/Game/UserData/HeroSurmountInput.pb.h"
#include "Contract/Game/UserData/HeroSurmountOutput.pb.h"
#include "Contract/Game/UserData/HeroSwitchInput.pb.h"
#include "Contract/Game/UserData/HeroSwitchOutput.pb.h"
#include "Contract/Game/UserData/SkillEquipInput.pb.h"
#include "Contract/Game/UserData/SkillEquipOutput.pb.h"
#include "Contract/Game/UserData/SkillSynthesisInput.pb.h"
#include "Contract/Game/UserData/SkillSynthesisOutput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeInput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeOutput.pb.h"
#include "Contract/Game/UserData/SoulStarUpgradeInput.pb.h"
#include "Contract/Game/UserData/SoulStarUpgradeOutput.pb.h"
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/Server/BarPolicyData.pb.h"
#include "Entity/Game/UserData/DrawCardUseData.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/HeroDevelopConfirmData.pb.h"
#include "Entity/Game/UserData/HeroDevelopData.pb.h"
#include "Entity/Game/UserData/HeroDrawData.pb.h"
#include "Entity/Game/UserData/HeroDrawNewData.pb.h"
#include "Entity/Game/UserData/HeroEquipData.pb.h"
#include "Entity/Game/UserData/HeroExpItemUseData.pb.h"
#include "Entity/Game/UserData/HeroGetData.pb.h"
#include "Entity/Game/UserData/HeroInheritData.pb.h"
#include "Entity/Game/UserData/HeroSummonData.pb.h"
#include "Entity/Game/UserData/HeroSurmountData.pb.h"
#include "Entity/Game/UserData/HeroSwitchData.pb.h"
#include "Entity/Game/UserData/SkillEquipData.pb.h"
#include "Entity/Game/UserData/SkillSynthesisData.pb.h"
#include "Entity/Game/UserData/SkillUpgradeData.pb.h"
#include "Entity/Game/UserData/SoulStarUpgradeData.pb.h"
#include "net/contract/Messages.h"
#include "user_data/HeroData.h"
#include "utility/Logger.h"

namespace qorv::net::remote_api::contract::game::user_data {

using namespace pb::contract::game::user_data;

namespace {

entity::SkillEquipInputData::Index skillIndexOf(SkillSlot slot) {
    if (slot == kSecondSlot) return entity::SkillEquipInputData::SecondSkill;
    if (slot != kThirdSlot) {
        LOG_INFO("Invalid slot value:%u", unsigned(slot));
        LOG_FAILED_ASSERTION();
    }
    return entity::SkillEquipInputData::ThirdSkill;
}

}  // namespace

HeroSwitch::HeroSwitch(Callback callback, std::uint32_t selectedHeroId, std::uint32_t slot)
    : GameContract(kHeroSwitch, kMessageTypes<HeroSwitchInput, HeroSwitchOutput>, std::move(callback)) {
    auto& data = *input<HeroSwitchInput>().mutable_data();
    data.set_selected_hero_id(selectedHeroId);
    data.set_position(slot);
}

HeroEquip::HeroEquip(Callback callback, std::uint32_t heroId, std::uint32_t equipmentId, bool shouldUnequip)
    : GameContract(kHeroEquip, kMessageTypes<HeroEquipInput, HeroEquipOutput>, std::move(callback)) {
    auto& data = *input<HeroEquipInput>().mutable_data();
    data.set_hero_id(heroId);
    data.set_equipment_id(equipmentId);
    data.set_is_undress(shouldUnequip);
}

HeroInherit::HeroInherit(Callback callback, std::uint32_t sourceHeroId, std::uint32_t destHeroId,
                         std::uint32_t itemClassId)
    : GameContract(kHeroInherit, kMessageTypes<HeroInheritInput, HeroInheritOutput>, std::move(callback)) {
    auto& data = *input<HeroInheritInput>().mutable_data();
    data.set_source_hero_id(sourceHeroId);
    data.set_dest_hero_id(destHeroId);
    data.set_item_class_id(itemClassId);
}
const entity::HeroInheritOutputData& HeroInherit::result() const { return output<HeroInheritOutput>().data(); }

HeroSummon::HeroSummon(Callback callback, std::uint32_t heroClassId)
    : GameContract(kHeroSummon, kMessageTypes<HeroSummonInput, HeroSummonOutput>, std::move(callback)) {
    input<HeroSummonInput>().mutable_data()->set_hero_class_id(heroClassId);
}
std::uint32_t HeroSummon::summonedHeroId() const { return output<HeroSummonOutput>().hero_id(); }

HeroSurmount::HeroSurmount(Callback callback, std::uint32_t heroId)
    : GameContract(kHeroSurmount, kMessageTypes<HeroSurmountInput, HeroSurmountOutput>, std::move(callback)) {
    input<HeroSurmountInput>().mutable_data()->set_hero_id(heroId);
}
const entity::HeroSurmountOutputData& HeroSurmount::result() const { return output<HeroSurmountOutput>().data(); }

HeroDraw::HeroDraw(Callback callback, int drawType)
    : GameContract(kHeroDraw, kMessageTypes<HeroDrawInput, HeroDrawNewOutput>, std::move(callback)) {
    input<HeroDrawInput>().mutable_data()->set_type(entity::HeroDrawType(drawType));
}
const entity::HeroDrawNewOutputData& HeroDraw::result() const { return output<HeroDrawNewOutput>().data(); }
const pb::entity::game::server::BarPolicyOutputData& HeroDraw::barPolicyData() const {
    return output<HeroDrawNewOutput>().bar_policy_data();
}

DrawCardUse::DrawCardUse(Callback callback, std::uint32_t cardClassId)
    : GameContract(kDrawCardUse, kMessageTypes<DrawCardUseInput, DrawCardUseNewOutput>, std::move(callback)) {
    input<DrawCardUseInput>().mutable_data()->set_misc_class_id(cardClassId);
}
const entity::HeroDrawNewOutputData& DrawCardUse::data() const { return output<DrawCardUseNewOutput>().data(); }

HeroDevelop::HeroDevelop(Callback callback, std::uint32_t heroId, int developType)
    : GameContract(kHeroDevelop, kMessageTypes<HeroDevelopInput, HeroDevelopOutput>, std::move(callback)) {
    auto& data = *input<HeroDevelopInput>().mutable_data();
    data.set_hero_id(heroId);
    data.set_develop_type(entity::HeroDevelopInputData_DevelopType(developType));
}
const entity::HeroDevelopOutputData& HeroDevelop::result() const { return output<HeroDevelopOutput>().data(); }

HeroDevelopConfirm::HeroDevelopConfirm(Callback callback, std::uint32_t heroId,
                                       const std::shared_ptr<const entity::HeroDevelopOutputData>& proposal)
    : GameContract(kHeroDevelopConfirm, kMessageTypes<HeroDevelopConfirmInput, HeroDevelopConfirmOutput>,
                   std::move(callback)) {
    auto& data = *input<HeroDevelopConfirmInput>().mutable_data();
    data.set_hero_id(heroId);
    *data.mutable_modifier_changes() = proposal->modifier_changes();
}

HeroExpItemUse::HeroExpItemUse(Callback callback, const std::vector<entity::HeroExpItemUseRecord>& records)
    : GameContract(kHeroExpItemUse, kMessageTypes<HeroExpItemUseInput, HeroExpItemUseOutput>, std::move(callback)) {
    input<HeroExpItemUseInput>().mutable_data()->mutable_records()->Add(records.begin(), records.end());
}

HeroGet::HeroGet(Callback callback, std::uint32_t heroId)
    : GameQuery(kHeroGet, kMessageTypes<HeroGetInput, HeroGetOutput>, std::move(callback)) {
    input<HeroGetInput>().mutable_data()->set_hero_id(heroId);
}
const entity::Hero& HeroGet::hero() const { return output<HeroGetOutput>().data().basic_hero(); }

SkillEquip::SkillEquip(Callback callback, std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot,
                       bool shouldUnequip)
    : GameContract(kSkillEquip, kMessageTypes<SkillEquipInput, SkillEquipOutput>, std::move(callback)) {
    auto& data = *input<SkillEquipInput>().mutable_data();
    data.set_hero_id(heroId);
    data.set_skill_id(skillId);
    data.set_skill_index(skillIndexOf(slot));
    data.set_is_undress(shouldUnequip);
}

SkillUpgrade::SkillUpgrade(Callback callback, std::uint32_t skillId, const std::vector<std::uint32_t>& consumedSkillIds)
    : GameContract(kSkillUpgrade, kMessageTypes<SkillUpgradeInput, SkillUpgradeOutput>, std::move(callback)) {
    auto& data = *input<SkillUpgradeInput>().mutable_skill_info();
    data.set_skill_id(skillId);
    data.mutable_consumable_skill_ids()->Add(consumedSkillIds.begin(), consumedSkillIds.end());
}
const entity::SkillUpgradeOutputData& SkillUpgrade::result() const { return output<SkillUpgradeOutput>().result(); }

SkillSynthesis::SkillSynthesis(Callback callback, std::uint32_t skillClassId)
    : GameContract(kSkillSynthesis, kMessageTypes<SkillSynthesisInput, SkillSynthesisOutput>, std::move(callback)) {
    input<SkillSynthesisInput>().mutable_skill_info()->set_skill_class_id(skillClassId);
}
const entity::SkillSynthesisOutputData& SkillSynthesis::result() const { return output<SkillSynthesisOutput>().data(); }

SoulStarUpgrade::SoulStarUpgrade(Callback callback, pb::entity::common::StatusType soulType,
                                 const std::map<std::uint32_t, std::uint32_t>& heroes,
                                 const std::map<std::uint32_t, std::uint32_t>& souls)
    : GameContract(kSoulStarUpgrade, kMessageTypes<SoulStarUpgradeInput, SoulStarUpgradeOutput>, std::move(callback)) {
    auto& data = *input<SoulStarUpgradeInput>().mutable_data();
    data.set_soul_type(soulType);
    for (const auto& [heroId, classId] : heroes) data.add_consumed_hero_ids(heroId);
    for (const auto& [classId, quantity] : souls) {
        auto& soul = *data.add_consumed_souls();
        soul.set_hero_class_id(classId);
        soul.set_quantity(quantity);
    }
}

}  // namespace qorv::net::remote_api::contract::game::user_data
