/*
 * Fills the views for creating a player with hero data and reports the player's actions through
 * callbacks. A tap on a hero panel passes its class ID through `MainUi` to the scene, which hands
 * it to `DetailPanel` and opens that popup. `MainUi` switches between hero selection and name
 * input by playing a timeline, and reports the new mode when the timeline has ended. The name is
 * checked when the player finishes editing. Hero and skill texts come from information tables, and
 * their pictures are looked up by the avatar IDs in these tables.
 */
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

// The two names are timelines. `setDisplayMode` plays them and `onAnimationSequenceCompleted`
// compares against them, so a renamed timeline must be changed in all three places.
LAYOUT_CLASS(MainUi, "choose_hero", "input_nickname");
LAYOUT_CLASS(HeroInfoPanel);
LAYOUT_CLASS(DetailUi);

using asset_mgr::HeroAvatar;
using utility::Singleton;

namespace {

constexpr unsigned kMaxNameLength = 8;  // in characters
// Both ends of the range are included, which gives six pictures. Preloading and the cycle in
// `randomScene` both rely on the IDs having no gaps.
constexpr std::uint32_t kFirstBackgroundId = 18001;
constexpr std::uint32_t kLastBackgroundId = 18006;

void showHeroPicture(engine::Sprite& icon, std::uint32_t avatarId, HeroAvatar::Category category) {
    control::showPicture(&icon, Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(avatarId, category));
}

engine::SpriteFrame* loadBackgroundPicture(std::uint32_t id) {
    constexpr unsigned kPictureCategory = 0;  // background pictures have only one variant
    return Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(id, kPictureCategory);
}

}  // namespace

// The ID is stored before the lookup, so a tap reports it even if the table has no such hero. In
// that case the name and the icons stay as they were.
void HeroInfoPanel::setHeroClassId(std::uint32_t heroClassId) {
    heroClassId_ = heroClassId;
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(heroClassId);
    if (!hero) return;
    nameLabel_->setText(hero->name());
    vocationIcon_->setVocation(hero->vocation());
    showHeroPicture(*icon_, hero->avatar_class_id(), HeroAvatar::kAward);
}

// --- Main view

void MainUi::onLayoutLoaded() {
    // The lambda reads `heroClickedCallback` at the time of the tap, so the scene may assign it
    // after the layout has been loaded. Panels that are null are skipped.
    for (int index = 0; index < kHeroCount; ++index)
        if (HeroInfoPanel* const panel = heroInfoPanel(index))
            panel->clickCallback = [this](std::uint32_t heroClassId) {
                safeCallFunction(heroClickedCallback, heroClassId);
            };

    // The text box isn't part of the layout. It takes the place of the bound background sprite, so
    // that sprite must exist by now.
    nameEditBox_ =
        uniqued_from_object(control::replaceByEditBox(nameEditBoxBackground_.get(), TouchPriority::kDefaultButtons));
    // Don't limit the length in the text box, because it would truncate long names silently. `onEditingEnded` truncates
    // them and shows a message.
    constexpr unsigned kUnlimited = 0;
    nameEditBox_->setMaxLength(kUnlimited);
    nameEditBox_->setPlaceholder(utility::localizedString("INPUT_NAME"));
}

// `index` must be from 0 to `kHeroCount - 1`, because it isn't checked. Index 0 gives
// `heroInfoPanel1_` and index 4 gives `heroInfoPanel5_`. The array holds only addresses, so the
// view remains the owner.
HeroInfoPanel* MainUi::heroInfoPanel(int index) const {
    const Owned<HeroInfoPanel>* const panels[] = {&heroInfoPanel1_, &heroInfoPanel2_, &heroInfoPanel3_,
                                                  &heroInfoPanel4_, &heroInfoPanel5_};
    return panels[index]->get();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    setTimelineDelegate(this);
    nameEditBox_->setDelegate(this);
}

// Undoes the registration from `onEnter`, so the text box has this view as its delegate only while
// the view is entered.
void MainUi::onExit() {
    LayoutWidget::onExit();
    nameEditBox_->setDelegate(nullptr);
}

// The scene blocks touches when it starts a mode and unblocks them on this report. If a mode's
// timeline had another name here, the report would be missing and the touches would stay blocked.
void MainUi::onAnimationSequenceCompleted(const std::string& timelineName) {
    if (timelineName == "choose_hero") safeCallFunction(displayModeChangedCallback, int(kChooseHero));
    if (timelineName == "input_nickname") safeCallFunction(displayModeChangedCallback, int(kInputName));
}

// Counts characters, not bytes: 8 characters are accepted, while 10 are cut to the first 8. The
// shortened text is put into the box before the callback runs, so the message appears with the
// final name already visible.
void MainUi::onEditingEnded(engine::EditBox* box) {
    std::string name = box->text();
    if (utility::Utf8String::length(name) <= kMaxNameLength) return;
    utility::Utf8String::resize(name, kMaxNameLength);
    box->setText(name);
    safeCallFunction(nameTooLongCallback);
}

// --- Hero details

void DetailUi::onLayoutLoaded() {
    if (!racialTraits_) logMissingWidget(__PRETTY_FUNCTION__);
    // Load the background pictures now, so that they are cached when the popup opens.
    for (std::uint32_t id = kFirstBackgroundId; id <= kLastBackgroundId; ++id) loadBackgroundPicture(id);
}

void DetailUi::onEnter() {
    randomScene();  // shows the next background picture
    PopupView::onEnter();
}

// Steps through the range and wraps at its end: 18005 is followed by 18006, and 18006 by 18001.
void DetailUi::randomScene() {
    backgroundId_ = backgroundId_ == kLastBackgroundId ? kFirstBackgroundId : backgroundId_ + 1;
    scene_->setFrame(loadBackgroundPicture(backgroundId_));
}

void DetailUi::setHeroClassId(std::uint32_t heroClassId) {
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(heroClassId);
    if (!hero) return;
    nameLabel_->setText(hero->name());
    // A vocation without a timeline yields null. Then the traits aren't animated, and the rest of
    // the details is still filled in.
    if (const char* const timelineName = control::timelineForVocation(hero->vocation()))
        playTimelineOf(racialTraits_.get(), timelineName);
    qualityIcon_->setQuality(hero->quality());
    vocationIcon_->setVocation(hero->vocation());
    showHeroPicture(*icon_, hero->avatar_class_id(), HeroAvatar::kInformation);

    // The skill comes last because its ID is taken from the hero. The hero's own details are
    // already set if this lookup finds nothing.
    const auto skill = asset_mgr::SkillInfoManager::instance()->informationForClassId(hero->talent_skill_class_id());
    if (!skill) return;
    skillNameLabel_->setText(skill->name());
    constexpr unsigned kSmallPicture = 0;  // picture variant
    skillIcon_->setFrame(
        Singleton<asset_mgr::SkillAvatarManager>::instance().avatarForId(skill->avatar_class_id(), kSmallPicture));
}

void DetailPanel::setHeroClassId(std::uint32_t heroClassId) {
    // Opening the same hero again needs no new lookups, because the view still shows its details.
    if (heroClassId == heroClassId_) return;
    heroClassId_ = heroClassId;
    view()->setHeroClassId(heroClassId);
}

}  // namespace qorv::scene::create_player
