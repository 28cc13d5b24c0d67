#include "utility/SceneSwitcher.h"

#include "engine/Director.h"
#include "engine/SystemLog.h"
#include "scene/GameScene.h"

namespace qorv::utility {
namespace {
constexpr float kReplaceFade = 0.15f;
constexpr float kPushFade = 0.25f;
}  // namespace

void SceneSwitcher::replace(scene::GameScene* scene) {
    if (!scene) return ASSERTION_LINE();
    engine::Director::instance().replace(scene, kReplaceFade);
}

void SceneSwitcher::push(scene::GameScene* scene, bool animated) {
    if (!scene) return ASSERTION_LINE();
    engine::Director::instance().push(scene, animated ? kPushFade : 0);
}

void SceneSwitcher::pop() { engine::Director::instance().pop(); }

}  // namespace qorv::utility
