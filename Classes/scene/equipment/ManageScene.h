// Scene in which the player enhances, refines or sells equipment, or assembles new pieces from fragments.
#pragma once
#include "net/contract/Items.h"
#include "scene/FragmentScene.h"
#include "scene/equipment/DetailPopup.h"
#include "scene/equipment/ManageUi.h"

namespace qorv::scene::equipment {

class ManageScene
    : public FragmentScene<ManageUi, DetailPanel, net::remote_api::contract::game::user_data::EquipmentSynthesis> {
public:
    ManageScene();
    bool init() override;
    void onEnter() override;

protected:
    virtual void gotoEnhanceScene(const EquipmentDataPtr& equipment);

private:
    void onButtonClicked(int button);
    void onEquipmentClicked(unsigned index, int action);
    void onDetailPanelClosed(int reason) override;
    void gotoSellScene();
    void gotoRefineScene(const EquipmentDataPtr& equipment);
    /// Shows a notification if the selected tab's list is empty. Removes the notification of the previous tab.
    void checkEmptyList();

    panel::message_box::MessageBoxHandle emptyListNotification_;
};

/// Equipment scene with a tutorial that points at the first equipment that can be enhanced.
class ManageSceneWithTutorial : public ManageScene {
public:
    bool init() override;

private:
    void gotoEnhanceScene(const EquipmentDataPtr& equipment) override;
};

}  // namespace qorv::scene::equipment
