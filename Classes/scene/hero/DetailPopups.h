// Popups with the details of a hero or of hero souls.
#pragma once
#include "control/HeroHeading.h"
#include "panel/DetailPopup.h"
#include "scene/hero/DetailContent.h"

namespace qorv::scene::hero {

/// Returns whether the player has unlocked hero training. If not, shows a message with the reason.
bool mayTrain(panel::message_box::MessageBoxContainer& boxes);
/// Returns whether XP from another hero can be transferred to this hero. If not, shows a message with the reason.
bool mayInherit(panel::message_box::MessageBoxContainer& boxes, const user_data::HeroData& hero);

/// Base class of the popup views for heroes and for hero souls. Adds a heading to the scrollable page.
template <class Self>
class DetailUi : public panel::DetailPopup<Self, DetailContentPanel>, public control::HeroHeading {
protected:
    static void bindDetails(Binding<Self>& b) {
        Self::bindPage(b);
        Self::bindHeading(b);
    }
    void finishDetails(control::LevelLabel::Style level = control::LevelLabel::kNormal) {
        initHeading(level);
        this->initPage();
    }
};

enum HeroDetailPanelCloseReason { kHeroSeen, kReplace, kTrain, kInherit };

class HeroDetailUi : public DetailUi<HeroDetailUi> {
public:
    static constexpr auto kClass = "scene::hero::HeroDetailUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/hero_detail_ui";
    static void bind(Binding<HeroDetailUi>& b) {
        b.members({BOUND(experienceLabel_), BOUND(experienceNode_), BOUND(replaceButton_), BOUND(inheritButton_)});
        b.codes(&HeroDetailUi::closeWithReason, {{"onReplaceButtonClicked", kReplace}});
        b.handlers({{"onTrainButtonClicked", &HeroDetailUi::onTrainButtonClicked},
                    {"onInheritButtonClicked", &HeroDetailUi::onInheritButtonClicked},
                    {"onSourceButtonClicked", &HeroDetailUi::onSourceButtonClicked}});
        bindDetails(b);
    }
    void onLayoutLoaded() { finishDetails(control::LevelLabel::kDetail); }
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
using HeroDetailPanel = control::popup_panel::DefaultPanel<HeroDetailUi, kPopups>;

enum SoulDetailPanelCloseReason { kSoulSeen, kSummon, kSurmount };

class SoulDetailUi : public DetailUi<SoulDetailUi> {
public:
    static constexpr auto kClass = "scene::hero::SoulDetailUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/soul_detail_ui";
    static void bind(Binding<SoulDetailUi>& b) {
        b.members({BOUND(summonButton_), BOUND(surmountButton_)});
        b.codes(&SoulDetailUi::closeWithReason,
                {{"onSummonButtonClicked", kSummon}, {"onSurmountButtonClicked", kSurmount}});
        b.handlers({{"onSourceButtonClicked", &SoulDetailUi::onSourceButtonClicked}});
        bindDetails(b);
    }
    void onLayoutLoaded() { finishDetails(); }
    void setHeroSoul(const std::shared_ptr<user_data::HeroSoulData>& soul);
    /// Returns null if the player has no souls of this hero left.
    std::shared_ptr<user_data::HeroSoulData> heroSoul() const;

private:
    void onSourceButtonClicked();

    std::weak_ptr<user_data::HeroSoulData> soul_;
    Owned<engine::Node> summonButton_;
    Owned<engine::Node> surmountButton_;
};
using SoulDetailPanel = control::popup_panel::DefaultPanel<SoulDetailUi, kPopups>;

}  // namespace qorv::scene::hero
