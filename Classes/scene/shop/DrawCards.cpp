#include "scene/shop/DrawCards.h"

#include "Entity/Game/Server/BarPolicyData.pb.h"
#include "control/DisplayData.h"
#include "utility/Duration.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::scene::shop {

using asset_mgr::HeroAvatar;
using asset_mgr::HeroAvatarManager;
using pb::entity::game::server::BarPolicy;

namespace {

// Indexed by `DrawInfoControl::Mode`.
constexpr const char* kInfoTimelines[] = {"times", "cooldown", "run_out", "purchase"};
constexpr const char* kCardTimelines[] = {"warrior", "elite", "king", "ten"};  // the index is the draw type minus 1
constexpr std::uint32_t kFreePrice = 0;

}  // namespace

LAYOUT_CLASS(DrawInfoControl, kInfoTimelines);
LAYOUT_CLASS(CardPanel, kCardTimelines);
LAYOUT_CLASS(DrawCardPanel);

// --- Price and free draws

void DrawInfoControl::onLayoutLoaded() { setMode(kFreeTimes, kFreePrice); }

void DrawInfoControl::setFreeTimes(std::uint32_t remainingFreeDraws, std::uint32_t maxFreeDraws) {
    setMode(kFreeTimes, kFreePrice);
    setLabel(remainedTimesLabel_.get(), remainingFreeDraws);
    setLabel(totalTimesLabel_.get(), maxFreeDraws);
}

void DrawInfoControl::setCooldown(std::uint32_t seconds, std::uint32_t price, std::uint32_t remainingFreeDraws,
                                  std::uint32_t maxFreeDraws) {
    setMode(kCooldown, price);
    // Wait one second longer, because the server charges for draws that arrive too early.
    remainingSeconds_ = float(seconds) + 1;
    remainingFreeDraws_ = remainingFreeDraws;
    maxFreeDraws_ = maxFreeDraws;
    cooldownLabel_->setText(utility::formatDuration(seconds));
    countdown_ = utility::GlobalScheduler::instance()->tickSignal.connect(
        [this](float elapsedSeconds) { updateCooldown(elapsedSeconds); });
}

void DrawInfoControl::setRunOut(std::uint32_t price) { setMode(kRunOut, price); }
void DrawInfoControl::setPurchase(std::uint32_t price) { setMode(kPurchase, price); }

void DrawInfoControl::setMode(Mode mode, std::uint32_t price) {
    // Stop the previous countdown. Otherwise, the card would offer a free draw when it ends, but the server would
    // charge for that draw.
    countdown_ = {};
    price_ = price;
    setLabel(priceLabel_.get(), price);
    if (mode_.setIfDifferent(mode)) playTimeline(kInfoTimelines[mode]);
}

void DrawInfoControl::updateCooldown(float elapsedSeconds) {
    remainingSeconds_ -= elapsedSeconds;
    const bool hasEnded = remainingSeconds_ <= 0;
    if (hasEnded && remainingFreeDraws_ == 0) return setRunOut(price_);
    if (hasEnded) return setFreeTimes(remainingFreeDraws_, maxFreeDraws_);
    cooldownLabel_->setText(utility::formatDuration(std::int64_t(remainingSeconds_)));
}

// --- Card

void CardPanel::onLayoutLoaded(int drawType) {
    drawType_ = drawType;
    playTimeline(kCardTimelines[drawType - 1]);
    initWidget(drawInfoControl_);
    drawInfoControl_->setVisible(false);          // until the server has sent the price
    setQualities(BarPolicy::default_instance());  // hides all quality icons
}

void CardPanel::setBarPolicyData(const BarPolicy& policy) {
    if (policy.draw_type() == pb::entity::game::user_data::TEN) setSoulIcons(policy);
    setQualities(policy);
    setDrawInfoControl(policy);
}

void CardPanel::setSoulIcons(const BarPolicy& policy) {
    // In the policy message, "ghost box" means the hero souls that this card offers.
    auto& avatars = utility::Singleton<HeroAvatarManager>::instance();
    int index = 0;
    for (engine::Sprite* const icon : {soulIcon1_.get(), soulIcon2_.get(), soulIcon3_.get(), soulIcon4_.get()}) {
        const bool hasHero = index < policy.ghost_box_hero_class_id_size();
        const std::uint32_t classId = hasHero ? policy.ghost_box_hero_class_id(index) : 0;
        heroClassIds_[index] = classId;
        control::showPicture(icon, classId != 0 ? avatars.avatarForHeroClassId(classId, HeroAvatar::kList)
                                                : asset_mgr::AvatarWithScaling{});
        ++index;
    }
}

void CardPanel::setQualities(const BarPolicy& policy) {
    int index = 0;
    for (control::QualityIcon* const icon :
         {qualityIcon1_.get(), qualityIcon2_.get(), qualityIcon3_.get(), qualityIcon4_.get(), qualityIcon5_.get()}) {
        const bool hasQuality = index < policy.qualitypossibilities_size();
        icon->setVisible(hasQuality);
        if (hasQuality) icon->setQuality(policy.qualitypossibilities(index));
        ++index;
    }
}

void CardPanel::setDrawInfoControl(const BarPolicy& policy) {
    if (policy.draw_type() == pb::entity::game::user_data::TEN)
        drawInfoControl_->setPurchase(policy.cost());
    else if (policy.left_seconds() != 0)
        drawInfoControl_->setCooldown(policy.left_seconds(), policy.cost(), policy.left_times(), policy.limit_times());
    else if (policy.left_times() != 0)
        drawInfoControl_->setFreeTimes(policy.left_times(), policy.limit_times());
    else
        drawInfoControl_->setRunOut(policy.cost());
    drawInfoControl_->setVisible(true);
}

std::optional<std::uint32_t> CardPanel::price() const {
    const bool hasPrice = drawInfoControl_->isVisible();
    return hasPrice ? std::optional(drawInfoControl_->price()) : std::nullopt;
}

void CardPanel::onDrawButtonClicked() { safeCallFunction(drawButtonCallback, drawType_); }

void CardPanel::onSoulIconClicked(int index) {
    const std::uint32_t heroClassId = heroClassIds_[index];
    if (heroClassId != 0) safeCallFunction(showHeroDetailCallback, heroClassId);
}

// --- Panel with all cards

void DrawCardPanel::onLayoutLoaded() {
    int drawType = 1;
    for (CardPanel* const card : cards()) {
        card->onLayoutLoaded(drawType++);
        card->drawButtonCallback = [this](int type) { safeCallFunction(drawButtonCallback, type); };
        card->showHeroDetailCallback = [this](std::uint32_t heroClassId) {
            safeCallFunction(showHeroDetailCallback, heroClassId);
        };
    }
}

std::array<CardPanel*, 4> DrawCardPanel::cards() const {
    return {warriorDrawPanel_.get(), eliteDrawPanel_.get(), kingDrawPanel_.get(), tenDrawPanel_.get()};
}

CardPanel* DrawCardPanel::findCard(int drawType) const {
    const auto allCards = cards();
    const bool hasCard = drawType >= 1 && drawType <= int(allCards.size());
    return hasCard ? allCards[drawType - 1] : nullptr;
}

void DrawCardPanel::setBarPolicyDataList(const Policies& policies) {
    for (const BarPolicy& policy : policies)
        if (CardPanel* const card = findCard(policy.draw_type())) card->setBarPolicyData(policy);
}

std::optional<std::uint32_t> DrawCardPanel::currentPriceForDraw(int drawType) const {
    if (const CardPanel* const card = findCard(drawType)) return card->price();
    LOG_ERROR("Invalid type:%d", drawType);
    LOG_FAILED_ASSERTION();
    return std::nullopt;
}

std::vector<engine::Node*> DrawCardPanel::drawButtons() const {
    std::vector<engine::Node*> buttons;
    for (const CardPanel* const card : cards()) buttons.push_back(card->drawButton());
    return buttons;
}

}  // namespace qorv::scene::shop
