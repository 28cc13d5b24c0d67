#include "panel/tutorial/InstructionPanel.h"

#include <map>

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/Avatars.h"
#include "utility/SoundManager.h"

namespace qorv::panel::tutorial {

LAYOUT_CLASS(InstructionUi);

using utility::SoundManager;

void InstructionUi::setFeature(int feature) {
    using namespace pb::entity::game::event_data;
    static const std::map<int, std::uint32_t> kPictures = {
        {EQUIPMENT_UPGRADE, 19001}, {SKILL_UPGRADE, 19002}, {SOUL_STAR, 19003}, {BLOOD_BATTLE, 19004}, {ARENA, 19005}};
    const auto picture = kPictures.find(feature);
    if (picture == kPictures.end() || !scene_) return;
    if (auto* const frame =
            utility::Singleton<asset_mgr::InstructionAvatarManager>::instance().avatarForId(picture->second, 0))
        scene_->setFrame(frame);
}

void InstructionUi::onEnter() {
    PopupView::onEnter();
    if (particleSystem_) particleSystem_->reset();
}

void InstructionUi::onEnterTransitionFinished() {
    PopupView::onEnterTransitionFinished();
    SoundManager::instance().playUiEffect(SoundManager::kUpgrade);
}

void InstructionUi::close() {
    if (!isPopupOpen()) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    closeWithReason(kConfirmed);
}

bool InstructionPanel::init(int feature) {
    if (!DefaultPanel::init()) return false;
    view()->setFeature(feature);
    return true;
}

}  // namespace qorv::panel::tutorial
