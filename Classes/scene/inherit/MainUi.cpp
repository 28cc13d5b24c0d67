#include "scene/inherit/MainUi.h"

#include "asset_mgr/MiscConfig.h"
#include "user_data/HeroData.h"
#include "user_data/ItemData.h"
#include "utility/Labels.h"

namespace qorv::scene::inherit {

LAYOUT_CLASS(ClickableItemCard, "normal", "empty");
LAYOUT_CLASS(MainUi, "enter");

void ClickableItemCard::onLayoutLoaded() {
    initWidget(itemCard_);
    setHero(nullptr);
}

void ClickableItemCard::setHero(const HeroDataPtr& hero) {
    hero_ = hero;
    playTimeline(hero ? "normal" : "empty");
    if (hero)
        itemCard_->setHero(hero);
    else
        itemCard_->setEmpty();
}

void MainUi::onLayoutLoaded() {
    initWidget(consumeItemCard_);
    consumeItemCard_->clickedCallback = [this] { safeCallFunction(buttonCallback, kSelectConsumedHero); };
    initWidget(targetItemCard_, /*mirrorsHeroes=*/true);  // so that the two heroes face each other
    initWidget(incrementLevel_, asset_mgr::MiscConfig::instance()->maxHeroLevel());
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::setTargetHero(const HeroDataPtr& hero) {
    targetHero_ = hero;
    targetItemCard_->setHero(hero);
    incrementLevel_->setValues(hero->message().level(), hero->message().level());  // same level twice: no increase yet
}

void MainUi::setConsumeHero(const HeroDataPtr& hero) {
    consumeItemCard_->setHero(hero);
    refreshExperienceLabel();
}

void MainUi::setPotion(const ItemDataPtr& potion) {
    constexpr unsigned kSmallPicture = 0;
    potion_ = potion;
    potionIcon_->setFrame(potion->avatar(kSmallPicture));
    setLabel(potionQuantityLabel_.get(), potion->message().quantity());
    refreshExperienceLabel();
}

void MainUi::refreshExperienceLabel() {
    const HeroDataPtr targetHero = targetHero_.lock();
    if (!consumeHero()) {
        experienceLabel_->setText("");
        if (targetHero) incrementLevel_->setEmpty(targetHero->message().level());
        return;
    }
    // Calculated in single precision, as on the server. This is only a preview: the response contains the actual XP.
    const bool isOrdinaryPotion = potion_ && potion_->key() == kInheritPotion;
    const float transferredShare = isOrdinaryPotion ? 0.8f : 1.0f;
    const auto transferredExperience = std::uint64_t(float(consumeHero()->totalExperience()) * transferredShare);
    setLabel(experienceLabel_.get(), transferredExperience);
    if (!targetHero) return;
    const auto newLevel = targetHero->levelForExperienceGained(transferredExperience);
    incrementLevel_->setValues(targetHero->message().level(), newLevel);
}

}  // namespace qorv::scene::inherit
