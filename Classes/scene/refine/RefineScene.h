// Scene in which the player refines a piece of equipment. Each refinement adds a star. Only equipment of the two
// highest qualities can be refined.
#pragma once
#include "control/ItemCard.h"
#include "scene/StepwiseUpgradeScene.h"

namespace qorv::pb::entity::game::user_data {
class EquipmentRefineOutputData;
}

namespace qorv::scene::refine {

using EquipmentDataPtr = std::shared_ptr<user_data::EquipmentData>;

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kRefine };
    static constexpr auto kClass = "scene::refine::MainUi";
    static constexpr auto kLayout = "interface/%s/refine_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(rating_), LAYOUT_MEMBER(currentMedicineLabel_),
                         LAYOUT_MEMBER(medicineRequirementLabel_), LAYOUT_MEMBER(incrementLabel_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onRefineButtonClicked", kRefine}});
        binding.widgetClasses<control::ItemCard, control::StarRating, control::IncrementLabel,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh(const EquipmentDataPtr& equipment);

private:
    Owned<control::ItemCard> itemCard_;
    Owned<control::StarRating> rating_;
    Owned<engine::TextLabel> currentMedicineLabel_;      // number of tears that the player has
    Owned<engine::TextLabel> medicineRequirementLabel_;  // number of tears that the next refinement consumes
    Owned<control::IncrementLabel> incrementLabel_;
};

class ResultUi : public UpgradeResultUi<ResultUi> {
public:
    static constexpr auto kClass = "panel::refine::ResultUi";
    static constexpr auto kLayout = "interface/%s/refine_scene/result_ui";
    static void bind(Binding<ResultUi>& binding) {
        binding.members({LAYOUT_MEMBER(rating_), LAYOUT_MEMBER(incrementLabel_)});
        binding.widgetClasses<control::StarRating, control::IncrementLabel,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded() { initWidget(rating_); }
    void setResult(const pb::entity::game::user_data::EquipmentRefineOutputData& result);

private:
    Owned<control::StarRating> rating_;
    Owned<control::IncrementLabel> incrementLabel_;
};

class Scene : public StepwiseUpgradeScene<MainUi, ResultUi> {
public:
    Scene() : StepwiseUpgradeScene(Ident::kRefine) {}
    using StepwiseUpgradeScene::init;
    bool init(Ident returnTo, const EquipmentDataPtr& equipment);

private:
    void onButtonClicked(int button);
    /// Refines the equipment. If that isn't possible, shows a message that explains why.
    void refineEquipment();
    void invokeEquipmentRefine();
    bool maxLevelReached() const override;
    void goBack() override;

    Ident returnIdent_ = Ident::kEquipmentManage;
    EquipmentDataPtr equipment_;
};

}  // namespace qorv::scene::refine
