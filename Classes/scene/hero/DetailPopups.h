// Popups with the details of a hero or of hero souls.
#pragma once
#include "control/HeroHeading.h"
#include "panel/DetailPopup.h"
#include "scene/hero/DetailContent.h"

namespace qorv::scene::hero {

/// Returns whether the player has unlocked hero training. If not, shows a message that explains why.
bool checkTrainingUnlocked(panel::message_box::MessageBoxContainer& messageBoxes);
/// Returns whether XP from another hero can be transferred to this hero. If not, shows a message that explains why.
bool checkCanInherit(panel::message_box::MessageBoxContainer& messageBoxes, const user_data::HeroData& hero);

/// Base class for the popup views of heroes and hero souls. Adds a heading to the scrollable page.
template <class Self>
class DetailUi : public panel::DetailPopup<Self, DetailContentPanel>, public control::HeroHeading {
protected:
    static void bindDetails(Binding<Self>& binding) {
        Self::bindPage(binding);
        Self::bindHeading(binding);
    }
    void initDetails(control::LevelLabel::Style levelStyle = control::LevelLabel::kNormal) {
        initHeading(levelStyle);
        this->initPage();
    }
};

enum HeroDetailPanelCloseReason { kHeroPanelExit, kReplace, kTrain, kInherit };

class HeroDetailUi : public DetailUi<HeroDetailUi> {
public:
    static constexpr auto kClass = "scene::hero::HeroDetailUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/hero_detail_ui";
    static void bind(Binding<HeroDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(experienceLabel_), LAYOUT_MEMBER(experienceNode_), LAYOUT_MEMBER(replaceButton_),
                         LAYOUT_MEMBER(inheritButton_)});
        binding.buttonHandlers(&HeroDetailUi::closeWithReason, {{"onReplaceButtonClicked", kReplace}});
        binding.handlers({{"onTrainButtonClicked", &HeroDetailUi::onTrainButtonClicked},
                          {"onInheritButtonClicked", &HeroDetailUi::onInheritButtonClicked},
                          {"onSourceButtonClicked", &HeroDetailUi::onSourceButtonClicked}});
        bindDetails(binding);
    }
    void onLayoutLoaded() { initDetails(control::LevelLabel::kDetail); }
    void setHero(const std::shared_ptr<user_data::HeroData>& hero);
    /// Returns null if the player no longer has the hero.
    std::shared_ptr<user_data::HeroData> hero() const;
    void hideReplaceButton() { replaceButton_->setVisible(false); }

private:
    void onTrainButtonClicked();
    void onInheritButtonClicked();
    void onSourceButtonClicked();

    std::weak_ptr<user_data::HeroData> hero_;
    Owned<engine::TextLabel> experienceLabel_;
    Owned<engine::Node> experienceNode_;
    Owned<engine::Node> replaceButton_;
    Owned<engine::Node> inheritButton_;
};
using HeroDetailPanel = control::popup_panel::DefaultPanel<HeroDetailUi, TouchPriority::kPopups>;

enum SoulDetailPanelCloseReason { kSoulPanelExit, kSummon, kSurmount };

class SoulDetailUi : public DetailUi<SoulDetailUi> {
public:
    static constexpr auto kClass = "scene::hero::SoulDetailUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/soul_detail_ui";
    static void bind(Binding<SoulDetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(summonButton_), LAYOUT_MEMBER(surmountButton_)});
        binding.buttonHandlers(&SoulDetailUi::closeWithReason,
                               {{"onSummonButtonClicked", kSummon}, {"onSurmountButtonClicked", kSurmount}});
        binding.handlers({{"onSourceButtonClicked", &SoulDetailUi::onSourceButtonClicked}});
        bindDetails(binding);
    }
    void onLayoutLoaded() { initDetails(); }
    void setHeroSoul(const std::shared_ptr<user_data::HeroSoulData>& soul);
    /// Returns null if the player has no souls of this hero left.
    std::shared_ptr<user_data::HeroSoulData> heroSoul() const;

private:
    void onSourceButtonClicked();

    std::weak_ptr<user_data::HeroSoulData> soul_;
    Owned<engine::Node> summonButton_;
    Owned<engine::Node> surmountButton_;
};
using SoulDetailPanel = control::popup_panel::DefaultPanel<SoulDetailUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::hero
