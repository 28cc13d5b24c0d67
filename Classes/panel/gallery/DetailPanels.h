// Popups with the details of a hero, piece of equipment or skill. They show the initial values from the game's tables,
// not the values of the player's own hero or item.
#pragma once
#include <cstdint>

#include "control/DisplayData.h"
#include "control/HeroAttributes.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"
#include "panel/material_source/MaterialSourcePanel.h"

namespace qorv::panel::gallery {

enum DetailPanelCloseReason { kExit, kGallery };
/// Bit flags for the optional buttons in a detail popup.
enum DetailButton { kNoButtons = 0, kSourceButton = 1, kGalleryButton = 2 };

/// Opens the detail popup for `reward`, which the player can win or buy. For souls and fragments, shows the hero,
/// equipment or skill that the player can get with them. `buttons` is a combination of `DetailButton` values. Returns
/// false if there is no popup for the reward, for example if it is an item.
bool showDetail(engine::Node* owner, const pb::entity::common::Looted& reward, int buttons = kNoButtons);

/// Base class for the detail views. A subclass defines its layout, binds its widgets, and fills them in `setClassId`.
/// If the game's tables don't contain the class ID, the widgets stay empty.
template <class Self>
class DetailUi : public control::popup_panel::PopupView<Self> {
public:
    /// Shows the optional buttons in `mask`, which is a combination of `DetailButton` values, and hides the others.
    void showButtonWithMask(int mask) {
        sourceButton_->setVisible(mask & kSourceButton);
        galleryButton_->setVisible(mask & kGalleryButton);
    }

protected:
    static void bindCard(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(storeCountLabel_),
                         LAYOUT_MEMBER(sourceButton_), LAYOUT_MEMBER(galleryButton_)});
        binding.buttonHandlers(&Self::closeWithReason,
                               {{"onExitButtonClicked", kExit}, {"onGalleryButtonClicked", kGallery}});
        binding.handlers({{"onSourceButtonClicked", &DetailUi::onSourceButtonClicked}});
        binding.template widgetClasses<control::QualityIcon, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void showCard(std::uint32_t classId, const control::DisplayData& displayData) {
        classId_ = classId;
        control::showPicture(icon_.get(), displayData.picture);
        qualityIcon_->setQuality(displayData.quality);
    }

    Owned<engine::TextLabel> storeCountLabel_;

private:
    void onSourceButtonClicked() { sourcePopup_.show(*this, Self::kMaterial, classId_); }

    std::uint32_t classId_ = 0;
    Owned<engine::Sprite> icon_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<engine::Button> sourceButton_;
    Owned<engine::Button> galleryButton_;
    material_source::SourcePopup sourcePopup_;
};

class HeroDetailUi : public DetailUi<HeroDetailUi>, public control::HeroAttributes {
public:
    static constexpr auto kClass = "scene::gallery::HeroDetailUi";
    static constexpr auto kLayout = "interface/%s/gallery_scene/hero_detail_ui";
    static constexpr auto kMaterial = material_source::kHero;
    static void bind(Binding<HeroDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(vocationIcon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(talentSkillNameLabel_),
                         LAYOUT_MEMBER(talentSkillIcon_)});
        binding.widgetClasses<control::VocationIcon, control::NameLabel>();
        bindCard(binding);
        bindAttributes(binding);
    }
    void onLayoutLoaded() { initWidget(nameLabel_); }
    void setClassId(std::uint32_t classId);

private:
    void showSoulCount(std::uint32_t classId, std::uint32_t soulsToSummon);

    Owned<control::VocationIcon> vocationIcon_;
    Owned<control::NameLabel> nameLabel_;
    Owned<engine::TextLabel> talentSkillNameLabel_;
    Owned<engine::Sprite> talentSkillIcon_;
};

/// View with the details of a piece of armour or an accessory.
class EquipmentDetailUi : public DetailUi<EquipmentDetailUi> {
public:
    static constexpr auto kClass = "scene::gallery::EquipmentDetailUi";
    static constexpr auto kLayout = "interface/%s/gallery_scene/armor_acc_detail_ui";
    static constexpr auto kMaterial = material_source::kEquipment;
    static void bind(Binding<EquipmentDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(suitIcon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(modifierTitleLabel_),
                         LAYOUT_MEMBER(modifierValueLabel_), LAYOUT_MEMBER(suitNode_), LAYOUT_MEMBER(suitPartLabel1_),
                         LAYOUT_MEMBER(suitPartIcon1_), LAYOUT_MEMBER(suitPartLabel2_), LAYOUT_MEMBER(suitPartIcon2_),
                         LAYOUT_MEMBER(suitSkillIcon_), LAYOUT_MEMBER(suitSkillLabel_)});
        binding.widgetClasses<control::SuitIcon>();
        bindCard(binding);
    }
    void onLayoutLoaded() { initWidget(suitIcon_); }
    void setClassId(std::uint32_t classId);

private:
    void showSuit(const pb::entity::game::user_data::Equipment_Information& row);

    Owned<control::SuitIcon> suitIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> modifierTitleLabel_, modifierValueLabel_;
    Owned<engine::Node> suitNode_;
    Owned<engine::TextLabel> suitPartLabel1_, suitPartLabel2_, suitSkillLabel_;
    Owned<engine::Sprite> suitPartIcon1_, suitPartIcon2_, suitSkillIcon_;
};

/// View with the details of a weapon. Also shows the weapon's category and the hero class that can use it.
class WeaponDetailUi : public LayoutWidget<WeaponDetailUi, EquipmentDetailUi> {
public:
    static constexpr auto kClass = "scene::gallery::WeaponDetailUi";
    static constexpr auto kLayout = "interface/%s/gallery_scene/weapon_detail_ui";
    static void bind(Binding<WeaponDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(weaponCategoryIcon_), LAYOUT_MEMBER(vocationIcon_)});
        binding.widgetClasses<control::WeaponCategoryIcon, control::VocationIcon>();
    }
    void setClassId(std::uint32_t classId);

private:
    Owned<control::WeaponCategoryIcon> weaponCategoryIcon_;
    Owned<control::VocationIcon> vocationIcon_;
};

class SkillDetailUi : public DetailUi<SkillDetailUi> {
public:
    static constexpr auto kClass = "scene::gallery::SkillDetailUi";
    static constexpr auto kLayout = "interface/%s/gallery_scene/skill_detail_ui";
    static constexpr auto kMaterial = material_source::kSkill;
    static void bind(Binding<SkillDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(suitIcon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(manaLabel_),
                         LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(effectLabel_)});
        binding.widgetClasses<control::SuitIcon>();
        bindCard(binding);
    }
    void onLayoutLoaded() { initWidget(suitIcon_); }
    void setClassId(std::uint32_t classId);

private:
    Owned<control::SuitIcon> suitIcon_;
    Owned<engine::TextLabel> nameLabel_, manaLabel_, descriptionLabel_, effectLabel_;
};

using HeroDetailPanel = control::popup_panel::DefaultPanel<HeroDetailUi, TouchPriority::kPopups>;
using EquipmentDetailPanel = control::popup_panel::DefaultPanel<EquipmentDetailUi, TouchPriority::kPopups>;
using WeaponDetailPanel = control::popup_panel::DefaultPanel<WeaponDetailUi, TouchPriority::kPopups>;
using SkillDetailPanel = control::popup_panel::DefaultPanel<SkillDetailUi, TouchPriority::kPopups>;

}  // namespace qorv::panel::gallery
