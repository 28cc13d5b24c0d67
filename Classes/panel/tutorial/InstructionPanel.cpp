#include "panel/tutorial/InstructionPanel.h"

#include <map>

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/Avatars.h"
#include "utility/SoundManager.h"

namespace qorv::panel::tutorial {

LAYOUT_CLASS(InstructionUi);

using utility::SoundManager;

/// Shows the picture of an unlocked feature in the sprite `scene_`.
void InstructionUi::setFeature(int feature) {
    using namespace pb::entity::game::event_data;
    static const std::map<int, std::uint32_t> kPictureIds = {
        {EQUIPMENT_UPGRADE, 19001}, {SKILL_UPGRADE, 19002}, {SOUL_STAR, 19003}, {BLOOD_BATTLE, 19004}, {ARENA, 19005}};
    const auto pictureId = kPictureIds.find(feature);
    if (pictureId == kPictureIds.end() || !scene_) return;
    constexpr unsigned kCategory = 0;  // these pictures have only one variant
    auto& pictures = utility::Singleton<asset_mgr::InstructionAvatarManager>::instance();
    if (auto* const picture = pictures.avatarForId(pictureId->second, kCategory)) scene_->setFrame(picture);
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
