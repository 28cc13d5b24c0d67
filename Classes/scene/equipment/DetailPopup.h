// What the player reads of one of his pieces of equipment, or of the fragments of one, and where he goes on from there.
#pragma once
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "panel/DetailPopup.h"
#include "scene/equipment/DetailContent.h"

namespace qorv::scene::equipment {

enum DetailPanelCloseReason { kEquipmentSeen, kReplace, kUnequip, kEnhance, kRefine, kAssemble };

class DetailUi : public panel::DetailPopup<DetailUi, DetailContentPanel> {
public:
    using Category = pb::entity::game::user_data::Equipment_Category;

    static constexpr auto kClass = "scene::equipment::DetailUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/detail_ui";
    static void bind(Binding<DetailUi>& b) {
        b.members({BOUND(icon_), BOUND(qualityIcon_), BOUND(nameLabel_), BOUND(levelLabel_), BOUND(suitIcon_),
                   BOUND(storeCountLabel_), BOUND(weaponCategoryIcon_), BOUND(refineButton_), BOUND(enhanceButton_),
                   BOUND(replaceButton_), BOUND(unequipButton_)});
        b.codes(&DetailUi::closeWithReason,
                {{"onReplaceButtonClicked", kReplace}, {"onUnequipButtonClicked", kUnequip}});
        b.handlers({{"onEnhanceButtonClicked", &DetailUi::onEnhanceButtonClicked},
                    {"onRefineButtonClicked", &DetailUi::onRefineButtonClicked},
                    {"onAssembleButtonClicked", &DetailUi::onAssembleButtonClicked},
                    {"onSourceButtonClicked", &DetailUi::onSourceButtonClicked}});
        b.embeds<control::QualityIcon, control::SuitIcon, control::LevelLabel, control::WeaponCategoryIcon>();
        bindPage(b);
    }
    void onLayoutLoaded();

    /// The place of the hero who wears it is handed back by `category`.
    void setEquipment(const std::shared_ptr<user_data::EquipmentData>& equipment, Category category = {});
    void setFragment(const std::shared_ptr<user_data::EquipmentFragmentData>& fragment);
    /// Whether a hero wears it here, who can take another one or take it off.
    void setModifiable(bool modifiable);

    // For the owner, once it has closed.
    /// Null when the player has it no more.
    std::shared_ptr<user_data::EquipmentData> equipment() const;
    Category category() const { return category_; }
    std::uint32_t classId() const { return classId_; }

private:
    void showClass(const pb::entity::game::user_data::Equipment_Information& row);
    const char* enterTimeline() const override { return isFragment_ ? "enter_fragment" : "enter_equipment"; }
    const char* exitTimeline() const override { return isFragment_ ? "exit_fragment" : "exit_equipment"; }

    void onEnhanceButtonClicked();
    void onRefineButtonClicked();
    void onAssembleButtonClicked();
    void onSourceButtonClicked();

    bool isFragment_ = false;
    Category category_ = {};
    std::uint32_t classId_ = 0;
    std::weak_ptr<user_data::EquipmentData> equipment_;
    Owned<engine::Sprite> icon_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::SuitIcon> suitIcon_;
    Owned<engine::TextLabel> storeCountLabel_;
    Owned<control::WeaponCategoryIcon> weaponCategoryIcon_;
    Owned<engine::Button> refineButton_, enhanceButton_, replaceButton_, unequipButton_;
};
using DetailPanel = control::popup_panel::DefaultPanel<DetailUi, kPopups>;

}  // namespace qorv::scene::equipment
