#include "scene/SceneSwitcher.h"

#include "Routes.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "scene/GameScene.h"
#include "utility/Localization.h"

namespace qorv::utility {
namespace {

constexpr float kReplaceFadeSeconds = 0.15f;
constexpr float kPushFadeSeconds = 0.25f;

/// Shows message boxes in the current scene.
struct SceneMessageBoxes : panel::message_box::MessageBoxContainer {
    SceneMessageBoxes() : MessageBoxContainer(engine::Director::instance().runningScene()) {}
};

/// Tells the player that the scene couldn't be opened. Then returns to the title screen, where the game's files can be
/// repaired.
void showMissingSceneMessage() {
    auto* const box = SceneMessageBoxes().showConfirmMessageBox(localizedString("SCENE_NOT_AVAILABLE"));
    if (box)
        box->setButtons("CONFIRM", nullptr, [](auto) { routes::toTitle(); });
    else
        routes::toTitleWithoutFade();  // the message box couldn't be created either
}

}  // namespace

void SceneSwitcher::replace(scene::GameScene* scene) {
    if (scene) return engine::Director::instance().replace(scene, kReplaceFadeSeconds);
    LOG_FAILED_ASSERTION();
    showMissingSceneMessage();
}

void SceneSwitcher::push(scene::GameScene* scene, bool animated) {
    if (scene) return engine::Director::instance().push(scene, animated ? kPushFadeSeconds : 0);
    LOG_FAILED_ASSERTION();
    showMissingSceneMessage();
}

void SceneSwitcher::pop() { engine::Director::instance().pop(); }

}  // namespace qorv::utility
