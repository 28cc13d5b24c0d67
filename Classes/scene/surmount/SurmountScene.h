// Scene in which the player uses a hero's souls to ascend the hero (`surmount` in the code). Each step adds a star and
// increases the hero's potential.
#pragma once
#include "control/ItemCard.h"
#include "control/NumberLabels.h"
#include "scene/StepwiseUpgradeScene.h"

namespace qorv::pb::entity::game::user_data {
class HeroSurmountOutputData;
}
namespace qorv::user_data {
class HeroData;
class HeroSoulData;
}  // namespace qorv::user_data

namespace qorv::scene::surmount {

using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
using HeroSoulDataPtr = std::shared_ptr<user_data::HeroSoulData>;

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kConfirm };
    static constexpr auto kClass = "scene::surmount::MainUi";
    static constexpr auto kLayout = "interface/%s/surmount_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(surmountLevelIncrementRating_),
                         LAYOUT_MEMBER(potentialIncrementLabel_), LAYOUT_MEMBER(potentialRequiredLabel_),
                         LAYOUT_MEMBER(potentialQuantityLabel_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onConfirmButtonClicked", kConfirm}});
        binding.widgetClasses<control::ItemCard, control::IncrementRating, control::IncrementLabel,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh(const HeroDataPtr& hero, std::uint32_t ownedSouls);

private:
    Owned<control::ItemCard> itemCard_;
    Owned<control::IncrementRating> surmountLevelIncrementRating_;
    Owned<control::IncrementLabel> potentialIncrementLabel_;
    Owned<engine::TextLabel> potentialRequiredLabel_;  // number of souls that the next step consumes
    Owned<engine::TextLabel> potentialQuantityLabel_;  // number of the hero's souls that the player has
};

/// View of the popup that shows how the hero has improved.
class ResultUi : public UpgradeResultUi<ResultUi> {
public:
    static constexpr auto kClass = "panel::surmount::ResultUi";
    static constexpr auto kLayout = "interface/%s/surmount_scene/result_ui";
    static void bind(Binding<ResultUi>& binding) {
        binding.members({LAYOUT_MEMBER(surmountRating_), LAYOUT_MEMBER(potentialIncrement_),
                         LAYOUT_MEMBER(healthIncrement_), LAYOUT_MEMBER(attackIncrement_),
                         LAYOUT_MEMBER(defenseIncrement_), LAYOUT_MEMBER(speedIncrement_),
                         LAYOUT_MEMBER(intelligenceIncrement_)});
        binding.widgetClasses<control::StarNumberRating, control::IncrementLabel>();
    }
    void onLayoutLoaded() { initWidget(surmountRating_); }
    void setResult(const pb::entity::game::user_data::HeroSurmountOutputData& result);

private:
    Owned<control::StarNumberRating> surmountRating_;
    Owned<control::IncrementLabel> potentialIncrement_, healthIncrement_, attackIncrement_, defenseIncrement_,
        speedIncrement_, intelligenceIncrement_;
};

class Scene : public StepwiseUpgradeScene<MainUi, ResultUi> {
public:
    Scene() : StepwiseUpgradeScene(Ident::kSurmount) {}
    using StepwiseUpgradeScene::init;
    bool init(Ident returnTo, const HeroSoulDataPtr& soul);

private:
    void onButtonClicked(int button);
    /// Uses souls to ascend the hero. If that isn't possible, shows a message that explains why.
    void surmountHero();
    void invokeHeroSurmount();
    void refresh();
    bool maxLevelReached() const override;
    void goBack() override;
    /// Returns how many souls of the hero are left. Returns 0 if the player's data no longer contains any.
    std::uint32_t ownedSouls() const;

    Ident returnIdent_ = Ident::kHeroManage;
    std::uint32_t heroClassId_ = 0;
    HeroDataPtr hero_;
};

}  // namespace qorv::scene::surmount
