#include "scene/SceneSwitcher.h"

#include "Routes.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "scene/GameScene.h"
#include "utility/Localization.h"

namespace qorv::utility {
namespace {

constexpr float kReplaceFade = 0.15f;
constexpr float kPushFade = 0.25f;

/// Shows message boxes in the current scene.
struct Boxes : panel::message_box::MessageBoxContainer {
    Boxes() : MessageBoxContainer(engine::Director::instance().runningScene()) {}
};

void leadToRepair() {
    if (auto* const box = Boxes().showConfirmMessageBox(localizedString("SCENE_NOT_AVAILABLE")))
        box->setAnswers("CONFIRM", nullptr, [](auto) { routes::toTitle(); });
    else
        routes::toTitleAtOnce();  // the message box couldn't be created either
}

}  // namespace

void SceneSwitcher::replace(scene::GameScene* scene) {
    if (scene) return engine::Director::instance().replace(scene, kReplaceFade);
    ASSERTION_LINE();
    leadToRepair();
}

void SceneSwitcher::push(scene::GameScene* scene, bool animated) {
    if (scene) return engine::Director::instance().push(scene, animated ? kPushFade : 0);
    ASSERTION_LINE();
    leadToRepair();
}

void SceneSwitcher::pop() { engine::Director::instance().pop(); }

}  // namespace qorv::utility
