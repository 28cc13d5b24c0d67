#include "panel/gallery/DetailPanels.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Routes.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/SkillInfoManager.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/StatusValues.h"

namespace qorv::panel::gallery {
namespace {

using namespace asset_mgr;
using namespace pb::entity::common;
using control::DisplayData;
using scene::gallery::GalleryCatalog;
using user_data::PlayerData;
using utility::formatText;

constexpr unsigned kSmallPicture = 0;
constexpr unsigned kLargePicture = 1;  // picture variant for equipment and skills
constexpr unsigned kLargeHeroPicture = HeroAvatar::kInformation;

/// Returns the row for `classId` from one of the game's tables, or an empty row if the table doesn't contain the ID.
template <class Table>
auto rowOf(std::uint32_t classId) {
    auto row = Table::instance()->informationForClassId(classId);
    return row ? row : std::make_shared<const typename Table::Information>();
}

/// Returns the display data (name, picture and so on) for a table row. An empty row has empty display data.
DisplayData displayDataOf(const auto& row, unsigned category) {
    return row.avatar_class_id() != 0 ? control::displayDataOf(row, category) : DisplayData();
}

void showPictureAndName(engine::Sprite* icon, engine::TextLabel* label, const DisplayData& displayData) {
    control::showPicture(icon, displayData.picture);
    label->setText(displayData.name);
}

/// Shows the icon of a hero class. Hides it if `vocation` is 0, which means that all hero classes can use the item.
void showVocation(control::VocationIcon& icon, int vocation) {
    const bool isForOneVocation = control::timelineForVocation(vocation) != nullptr;
    icon.setVisible(isForOneVocation);
    icon.setVocation(vocation);
}

/// Returns a text with the number of fragments that the player has and the number needed to assemble the item.
/// `fragmentType` is a value of `LootedType`.
std::string fragmentCountText(int fragmentType, std::uint32_t classId, std::uint32_t requiredCount) {
    const auto ownedCount = PlayerData::instance().quantityWithTypeForClassId(fragmentType, classId);
    return formatText("ASSEMBLE_REQUIREMENT", ownedCount, requiredCount);
}

}  // namespace

LAYOUT_CLASS(HeroDetailUi);
LAYOUT_CLASS(EquipmentDetailUi);
LAYOUT_CLASS(WeaponDetailUi);
LAYOUT_CLASS(SkillDetailUi);

// --- HeroDetailUi

void HeroDetailUi::setClassId(std::uint32_t classId) {
    const auto row = rowOf<HeroInfoManager>(classId);
    const DisplayData displayData = displayDataOf(*row, kLargeHeroPicture);
    showCard(classId, displayData);
    nameLabel_->setName(displayData.title, displayData.name, displayData.quality);
    showVocation(*vocationIcon_, row->vocation());
    showAttributes(row->initial_status());
    showSoulCount(classId, row->fragment_count());
    const auto talentSkill = rowOf<SkillInfoManager>(row->talent_skill_class_id());
    showPictureAndName(talentSkillIcon_.get(), talentSkillNameLabel_.get(), displayDataOf(*talentSkill, kSmallPicture));
}

void HeroDetailUi::showSoulCount(std::uint32_t classId, std::uint32_t soulsToSummon) {
    const std::uint32_t ownedSouls = PlayerData::instance().quantityWithTypeForClassId(SOUL, classId);
    const auto ownedHero = PlayerData::instance().heroForClassId(classId);
    if (!ownedHero)
        storeCountLabel_->setText(formatText("SUMMON_REQUIREMENT", ownedSouls, soulsToSummon));
    else if (ownedHero->maxSurmountLevelReached())
        setLabel(storeCountLabel_.get(), ownedSouls);
    else
        storeCountLabel_->setText(formatText("SURMOUNT_REQUIREMENT", ownedSouls, ownedHero->soulRequiredForSurmount()));
}

// --- EquipmentDetailUi and WeaponDetailUi

void EquipmentDetailUi::setClassId(std::uint32_t classId) {
    const auto row = rowOf<EquipmentInfoManager>(classId);
    showCard(classId, displayDataOf(*row, kLargePicture));
    nameLabel_->setText(row->name());
    const auto modifier = EquipmentInfoManager::baseModifierForInformation(*row);
    modifierTitleLabel_->setText(utility::getStatusTitle(modifier));
    setLabel(modifierValueLabel_.get(), utility::getStatusValue(row->initial_modifier(), modifier));
    storeCountLabel_->setText(fragmentCountText(EQUIPMENT_FRAGMENT, classId, row->fragment_count()));
    showSuit(*row);
}

void EquipmentDetailUi::showSuit(const EquipmentInfoManager::Information& row) {
    const bool hasSuit = row.suit_class_id() != 0;
    suitNode_->setVisible(hasSuit);
    suitIcon_->setVisible(hasSuit);
    if (!hasSuit) return;

    const auto [firstPart, secondPart] = EquipmentInfoManager::suitPartsForInformation(row);
    showPictureAndName(suitPartIcon1_.get(), suitPartLabel1_.get(),
                       firstPart ? displayDataOf(*firstPart, kSmallPicture) : DisplayData());
    showPictureAndName(suitPartIcon2_.get(), suitPartLabel2_.get(),
                       secondPart ? displayDataOf(*secondPart, kSmallPicture) : DisplayData());

    const auto suit = EquipmentInfoManager::instance()->suitForClassId(row.suit_class_id());
    const auto skill = suit ? SkillInfoManager::instance()->informationForClassId(suit->skill_class_no()) : nullptr;
    if (!suit)
        LOG_INFO("Invalid suit class id:%u for equipment id:%u", row.suit_class_id(), row.equipment_class_id());
    else if (!skill)
        LOG_INFO("Invalid skill class id:%u for suit id:%u", suit->skill_class_no(), suit->suit_class_id());
    showPictureAndName(suitSkillIcon_.get(), suitSkillLabel_.get(),
                       skill ? displayDataOf(*skill, kSmallPicture) : DisplayData{.name = "---"});
}

void WeaponDetailUi::setClassId(std::uint32_t classId) {
    EquipmentDetailUi::setClassId(classId);
    const auto row = rowOf<EquipmentInfoManager>(classId);
    weaponCategoryIcon_->setWeaponCategory(row->weapon_category());
    showVocation(*vocationIcon_, row->vocation());
}

// --- SkillDetailUi

void SkillDetailUi::setClassId(std::uint32_t classId) {
    const auto row = rowOf<SkillInfoManager>(classId);
    showCard(classId, displayDataOf(*row, kLargePicture));
    nameLabel_->setText(row->name());
    LOG_INFO("Is visible: %d", row->is_suit());
    suitIcon_->setVisible(row->is_suit());
    setLabel(manaLabel_.get(), row->mana_cost());
    descriptionLabel_->setText(row->description());
    effectLabel_->setText(user_data::descriptionOfNewSkill(*row));
    storeCountLabel_->setText(fragmentCountText(SKILL_FRAGMENT, classId, row->fragment_count()));
}

// --- Functions that open a popup

namespace {

/// Opens a detail popup. The popup's gallery button opens the gallery at `catalog`.
template <class Panel>
bool openPopup(engine::Node* owner, std::uint32_t classId, int buttons, GalleryCatalog catalog) {
    auto* const panel = createNode<Panel>();
    if (!panel) return false;
    panel->view()->setClassId(classId);
    panel->view()->showButtonWithMask(buttons);
    panel->closedCallback = [catalog](int reason) {
        if (reason == kGallery) routes::toGallery(catalog);
    };
    owner->addChild(panel);
    return true;
}

bool showEquipment(engine::Node* owner, std::uint32_t classId, int buttons) {
    const auto row = EquipmentInfoManager::instance()->informationForClassId(classId);
    if (!row) return false;  // unknown category, so it isn't clear which popup to open
    const bool isWeapon = row->category() == pb::entity::game::user_data::Equipment_Category_WEAPON;
    if (isWeapon) return openPopup<WeaponDetailPanel>(owner, classId, buttons, scene::gallery::kEquipments);
    return openPopup<EquipmentDetailPanel>(owner, classId, buttons, scene::gallery::kEquipments);
}

}  // namespace

bool showDetail(engine::Node* owner, const Looted& reward, int buttons) {
    switch (reward.looted_type()) {
        case HERO:
        case SOUL:
            return openPopup<HeroDetailPanel>(owner, reward.item_class_id(), buttons, scene::gallery::kHeroes);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return showEquipment(owner, reward.item_class_id(), buttons);
        case SKILL:
        case SKILL_FRAGMENT:
            return openPopup<SkillDetailPanel>(owner, reward.item_class_id(), buttons, scene::gallery::kSkills);
        default:
            return false;
    }
}

}  // namespace qorv::panel::gallery
