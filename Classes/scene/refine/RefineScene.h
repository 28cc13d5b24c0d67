// Scene in which the player refines a piece of equipment. Each refinement adds a star. Only equipment of the two best
// qualities can be refined.
#pragma once
#include "control/ItemCard.h"
#include "scene/RaisingScene.h"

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
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(itemCard_), BOUND(rating_), BOUND(currentMedicineLabel_), BOUND(medicineRequirementLabel_),
                   BOUND(incrementLabel_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit}, {"onRefineButtonClicked", kRefine}});
        b.embeds<control::ItemCard, control::StarRating, control::IncrementLabel, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh(const EquipmentDataPtr& equipment);

private:
    Owned<control::ItemCard> itemCard_;
    Owned<control::StarRating> rating_;
    Owned<engine::TextLabel> currentMedicineLabel_, medicineRequirementLabel_;
    Owned<control::IncrementLabel> incrementLabel_;
};

class ResultUi : public StepResultUi<ResultUi> {
public:
    static constexpr auto kClass = "panel::refine::ResultUi";
    static constexpr auto kLayout = "interface/%s/refine_scene/result_ui";
    static void bind(Binding<ResultUi>& b) {
        b.members({BOUND(rating_), BOUND(incrementLabel_)});
        b.embeds<control::StarRating, control::IncrementLabel, control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded() { initWidget(rating_); }
    void setResult(const pb::entity::game::user_data::EquipmentRefineOutputData& result);

private:
    Owned<control::StarRating> rating_;
    Owned<control::IncrementLabel> incrementLabel_;
};

class Scene : public RaisingScene<MainUi, ResultUi> {
public:
    Scene() : RaisingScene(Ident::kRefine) {}
    using RaisingScene::init;
    bool init(Ident returnTo, const EquipmentDataPtr& equipment);

private:
    void onButtonClicked(int button);
    /// Displays the equipment and the price of the next refinement.
    void refresh();
    void invokeEquipmentRefine();
    bool maxLevelReached() const override;
    void goBack() override;

    Ident returnTo_ = Ident::kEquipmentManage;
    EquipmentDataPtr equipment_;
    /// In tears. The request contains this price: after a lost response, a background sync may change the actual one.
    std::uint32_t displayedPrice_ = 0;
};

}  // namespace qorv::scene::refine
