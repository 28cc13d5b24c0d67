#pragma once
#include "control/DisplayData.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "panel/DetailPopup.h"
#include "utility/Localization.h"

namespace qorv::panel {

/// Close reasons shared by the equipment popup and the skill popup. Each popup defines additional reasons, whose values
/// follow these.
enum PossessionPanelCloseReason { kSeen, kReplace, kUnequip };

/// Base class for the popups that show details of equipment, skills and their fragments.
template <class Self, class Page>
class PossessionPopup : public DetailPopup<Self, Page> {
public:
    /// Shows or hides the buttons that replace or unequip the item. Show them only if a hero is using the item.
    void setModifiable(bool modifiable) {
        replaceButton_->setVisible(modifiable);
        unequipButton_->setVisible(modifiable);
    }
    std::uint32_t classId() const { return classId_; }

protected:
    static void bindPossession(Binding<Self>& b) {
        b.members({{"icon_", &PossessionPopup::icon_},
                   {"nameLabel_", &PossessionPopup::nameLabel_},
                   {"qualityIcon_", &PossessionPopup::qualityIcon_},
                   {"levelLabel_", &PossessionPopup::levelLabel_},
                   {"suitIcon_", &PossessionPopup::suitIcon_},
                   {"storeCountLabel_", &PossessionPopup::storeCountLabel_},
                   {"replaceButton_", &PossessionPopup::replaceButton_},
                   {"unequipButton_", &PossessionPopup::unequipButton_}});
        b.codes(&Self::closeWithReason, {{"onReplaceButtonClicked", kReplace}, {"onUnequipButtonClicked", kUnequip}});
        b.template embeds<control::QualityIcon, control::SuitIcon, control::LevelLabel>();
        Self::bindPage(b);
    }
    void initPossession(unsigned maxLevel) {
        this->initPage();
        initWidget(suitIcon_);
        initWidget(levelLabel_, control::LevelLabel::kDetail, maxLevel);
    }
    /// Shows the data that an item and its fragments have in common. `row` is their entry in the game's tables.
    /// `fragments` is the number of fragments that the player has.
    template <class Row>
    void showClass(const Row& row, std::uint32_t classId, bool isOfSuit, std::uint32_t fragments) {
        classId_ = classId;
        control::showPicture(icon_.get(), control::displayDataOf(row, 1).picture);
        nameLabel_->setText(row.name());
        qualityIcon_->setQuality(row.quality());
        suitIcon_->setVisible(isOfSuit);
        storeCountLabel_->setText(utility::formatText("ASSEMBLE_REQUIREMENT", fragments, row.fragment_count()));
    }
    void showLevel(unsigned level) { levelLabel_->setLevel(level); }
    control::SuitIcon* suitIcon() const { return suitIcon_.get(); }
    /// Closes the popup with `reason` if the player has enough fragments to assemble a new item. Otherwise shows a
    /// notification; `tooFew` is the key of its text. Does nothing if `stack` is null, which means that the player has
    /// no fragments left.
    template <class Stack>
    void assemble(const Stack& stack, int reason, const char* tooFew) {
        if (!stack) return;
        if (!stack->canAssemble()) return void(this->showNotification(utility::localizedString(tooFew)));
        this->closeWithReason(reason);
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
