#pragma once
#include "control/DisplayData.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "panel/DetailPopup.h"
#include "utility/Localization.h"

namespace qorv::panel {

/// Close reasons shared by the equipment popup and the skill popup. Each popup defines additional reasons with higher
/// values.
enum PossessionPanelCloseReason { kNoChange, kReplace, kUnequip };

/// Base class for the popups that show details of equipment, skills and their fragments.
template <class Self, class Page>
class PossessionPopup : public DetailPopup<Self, Page> {
public:
    /// Shows or hides the buttons that replace or unequip the item. Show them only if a hero has equipped the item.
    void setModifiable(bool modifiable) {
        replaceButton_->setVisible(modifiable);
        unequipButton_->setVisible(modifiable);
    }
    std::uint32_t classId() const { return classId_; }

protected:
    static void bindPossession(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(qualityIcon_),
                         LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(suitIcon_), LAYOUT_MEMBER(storeCountLabel_),
                         LAYOUT_MEMBER(replaceButton_), LAYOUT_MEMBER(unequipButton_)});
        binding.buttonHandlers(&Self::closeWithReason,
                               {{"onReplaceButtonClicked", kReplace}, {"onUnequipButtonClicked", kUnequip}});
        binding.template widgetClasses<control::QualityIcon, control::SuitIcon, control::LevelLabel>();
        Self::bindPage(binding);
    }
    void initPossession(unsigned maxLevel) {
        this->initPage();
        initWidget(suitIcon_);
        initWidget(levelLabel_, control::LevelLabel::kDetail, maxLevel);
    }
    /// Shows the data that an item and its fragments have in common. `row` is their row in the game's tables.
    /// `fragmentCount` is the number of fragments that the player has.
    template <class Row>
    void showCommonData(const Row& row, std::uint32_t classId, bool belongsToSuit, std::uint32_t fragmentCount) {
        classId_ = classId;
        constexpr unsigned kLargePicture = 1;
        control::showPicture(icon_.get(), control::displayDataOf(row, kLargePicture).picture);
        nameLabel_->setText(row.name());
        qualityIcon_->setQuality(row.quality());
        suitIcon_->setVisible(belongsToSuit);
        storeCountLabel_->setText(utility::formatText("ASSEMBLE_REQUIREMENT", fragmentCount, row.fragment_count()));
    }
    void showLevel(unsigned level) { levelLabel_->setLevel(level); }
    control::SuitIcon* suitIcon() const { return suitIcon_.get(); }
    /// Closes the popup with `reason` if the player has enough fragments to assemble a new item. Otherwise shows a
    /// notification; `notEnoughKey` is the key of its text. Does nothing if `stack` is null, which means that the
    /// player has no fragments left.
    template <class Stack>
    void closeToAssemble(const Stack& stack, int reason, const char* notEnoughKey) {
        if (!stack) return;
        if (stack->canAssemble())
            this->closeWithReason(reason);
        else
            this->showNotification(utility::localizedString(notEnoughKey));
    }

private:
    std::uint32_t classId_ = 0;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::SuitIcon> suitIcon_;
    Owned<engine::TextLabel> storeCountLabel_;
    Owned<engine::Button> replaceButton_, unequipButton_;
};

}  // namespace qorv::panel
