#include "scene/create_player/CreatePlayerViews.h"

#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/SkillInfoManager.h"
#include "control/DisplayData.h"
#include "control/SpriteReplacements.h"
#include "utility/Localization.h"
#include "utility/Utf8String.h"

namespace qorv::scene::create_player {

LAYOUT_CLASS(MainUi, "choose_hero", "input_nickname");
LAYOUT_CLASS(HeroInfoPanel);
LAYOUT_CLASS(DetailUi);

using asset_mgr::HeroAvatar;
using utility::Singleton;

namespace {

constexpr unsigned kLongestName = 8;  // in characters
constexpr std::uint32_t kFirstScene = 18001;
constexpr std::uint32_t kLastScene = 18006;

void showHero(engine::Sprite& icon, std::uint32_t avatarId, HeroAvatar::Category category) {
    control::showPicture(&icon, Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(avatarId, category));
}

engine::SpriteFrame* scenery(std::uint32_t id) {
    return Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(id, 0);
}

}  // namespace

void HeroInfoPanel::setHeroClassId(std::uint32_t heroClassId) {
    heroClassId_ = heroClassId;
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(heroClassId);
    if (!hero) return;
    nameLabel_->setText(hero->name());
    vocationIcon_->setVocation(hero->vocation());
    showHero(*icon_, hero->avatar_class_id(), HeroAvatar::kAward);
}

// --- Main view

void MainUi::onLayoutLoaded() {
    for (int index = 0; index < 5; ++index)
        if (HeroInfoPanel* const panel = heroPanel(index))
            panel->clickCallback = [this](std::uint32_t id) { safeCallFunction(heroClickedCallback, id); };

    nameBox_ = uniqued_from_object(control::replaceByEditBox(nameEditBoxBackground_.get(), kDefaultButtons));
    nameBox_->setMaxLength(0);
    nameBox_->setPlaceholder(utility::localizedString("INPUT_NAME"));
}

HeroInfoPanel* MainUi::heroPanel(int index) const {
    const Owned<HeroInfoPanel>* const panels[] = {&heroInfoPanel1_, &heroInfoPanel2_, &heroInfoPanel3_,
                                                  &heroInfoPanel4_, &heroInfoPanel5_};
    return panels[index]->get();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    setTimelineDelegate(this);
    nameBox_->setDelegate(this);
}

void MainUi::onExit() {
    LayoutWidget::onExit();
    nameBox_->setDelegate(nullptr);
}

void MainUi::onAnimationSequenceCompleted(const std::string& name) {
    if (name == "choose_hero") safeCallFunction(displayModeChangedCallback, int(kChooseHero));
    if (name == "input_nickname") safeCallFunction(displayModeChangedCallback, int(kInputName));
}

void MainUi::onEditingEnded(engine::EditBox* box) {
    std::string name = box->text();
    if (utility::Utf8String::length(name) <= kLongestName) return;
    utility::Utf8String::resize(name, kLongestName);
    box->setText(name);
    safeCallFunction(nameTooLongCallback);
}

// --- Hero details

void DetailUi::onLayoutLoaded() {
    if (!racialTraits_) logMissingWidget(__PRETTY_FUNCTION__);
    // Preload the background pictures.
    for (std::uint32_t id = kFirstScene; id <= kLastScene; ++id) scenery(id);
}

void DetailUi::onEnter() {
    randomScene();
    PopupView::onEnter();
}

void DetailUi::randomScene() {
    sceneId_ = sceneId_ == kLastScene ? kFirstScene : sceneId_ + 1;
    scene_->setFrame(scenery(sceneId_));
}

void DetailUi::setHeroClassId(std::uint32_t heroClassId) {
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(heroClassId);
    if (!hero) return;
    nameLabel_->setText(hero->name());
    if (const char* const traits = control::timelineForVocation(hero->vocation()))
        playTimelineOf(racialTraits_.get(), traits);
    qualityIcon_->setQuality(hero->quality());
    vocationIcon_->setVocation(hero->vocation());
    showHero(*icon_, hero->avatar_class_id(), HeroAvatar::kInformation);

    const auto skill = asset_mgr::SkillInfoManager::instance()->informationForClassId(hero->talent_skill_class_id());
    if (!skill) return;
    skillNameLabel_->setText(skill->name());
    skillIcon_->setFrame(Singleton<asset_mgr::SkillAvatarManager>::instance().avatarForId(skill->avatar_class_id(), 0));
}

void DetailPanel::setHeroClassId(std::uint32_t heroClassId) {
    if (std::exchange(heroClassId_, heroClassId) != heroClassId) view()->setHeroClassId(heroClassId);
}

}  // namespace qorv::scene::create_player
