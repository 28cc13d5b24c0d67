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

}  // namespace

LAYOUT_CLASS(DrawInfoControl, kInfoTimelines);
LAYOUT_CLASS(CardPanel, kCardTimelines);
LAYOUT_CLASS(DrawCardPanel);

// --- Price and free draws

void DrawInfoControl::onLayoutLoaded() { setMode(kFreeTimes, 0); }

void DrawInfoControl::setFreeTimes(std::uint32_t left, std::uint32_t limit) {
    setMode(kFreeTimes, 0);
    setLabel(remainedTimesLabel_.get(), left);
    setLabel(totalTimesLabel_.get(), limit);
}

void DrawInfoControl::setCooldown(std::uint32_t seconds, std::uint32_t cost, std::uint32_t left, std::uint32_t limit) {
    setMode(kCooldown, cost);
    remaining_ = float(seconds) + 1;  // one second longer, because the server charges for draws that arrive too early
    savedLeft_ = left;
    savedLimit_ = limit;
    cooldownLabel_->setText(utility::durationText(seconds));
    countdown_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this](float passed) { updateCooldown(passed); });
}

void DrawInfoControl::setRunOut(std::uint32_t cost) { setMode(kRunOut, cost); }
void DrawInfoControl::setPurchase(std::uint32_t cost) { setMode(kPurchase, cost); }

void DrawInfoControl::setMode(Mode mode, std::uint32_t price) {
    // Stop the previous countdown. Otherwise, the card would offer a free draw when it ends, but the server would
    // charge for that draw.
    countdown_ = {};
    price_ = price;
    setLabel(priceLabel_.get(), price);
    if (mode_.changeTo(mode)) playTimeline(kInfoTimelines[mode]);
}

void DrawInfoControl::updateCooldown(float seconds) {
    remaining_ -= seconds;
    if (remaining_ <= 0 && savedLeft_ == 0) return setRunOut(price_);  // no free draw is left
    if (remaining_ <= 0) return setFreeTimes(savedLeft_, savedLimit_);
    cooldownLabel_->setText(utility::durationText(std::int64_t(remaining_)));
}

// --- Card

void CardPanel::onLayoutLoaded(int drawType) {
    drawType_ = drawType;
    playTimeline(kCardTimelines[drawType - 1]);
    initWidget(drawInfoControl_);
    drawInfoControl_->setVisible(false);
    setQualities(BarPolicy::default_instance());
}

void CardPanel::setBarPolicyData(const BarPolicy& policy) {
    if (policy.draw_type() == pb::entity::game::user_data::TEN) setSoulIcons(policy);
    setQualities(policy);
    setDrawInfoControl(policy);
}

void CardPanel::setSoulIcons(const BarPolicy& policy) {
    int index = 0;
    for (const auto* icon : {&soulIcon1_, &soulIcon2_, &soulIcon3_, &soulIcon4_}) {
        const bool isShown = index < policy.ghost_box_hero_class_id_size();
        const std::uint32_t classId = isShown ? policy.ghost_box_hero_class_id(index) : 0;
        heroClassIds_[index++] = classId;
        control::showPicture(
            icon->get(),
            classId ? utility::Singleton<HeroAvatarManager>::instance().avatarForHeroClassId(classId, HeroAvatar::kList)
                    : asset_mgr::AvatarWithScaling{});
    }
}

void CardPanel::setQualities(const BarPolicy& policy) {
    int index = 0;
    for (const auto* icon : {&qualityIcon1_, &qualityIcon2_, &qualityIcon3_, &qualityIcon4_, &qualityIcon5_}) {
        const bool isShown = index < policy.qualitypossibilities_size();
        (*icon)->setVisible(isShown);
        if (isShown) (*icon)->setQuality(policy.qualitypossibilities(index));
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
    return drawInfoControl_->isVisible() ? std::optional(drawInfoControl_->price()) : std::nullopt;
}

void CardPanel::onDrawButtonClicked() { safeCallFunction(drawButtonCallback, drawType_); }

void CardPanel::onSoulIconClicked(int index) {
    if (heroClassIds_[index] != 0) safeCallFunction(showHeroDetailCallback, heroClassIds_[index]);
}

// --- Panel with all cards

void DrawCardPanel::onLayoutLoaded() {
    int drawType = 0;
    for (CardPanel* const card : cards()) {
        card->onLayoutLoaded(++drawType);
        card->drawButtonCallback = [this](int type) { safeCallFunction(drawButtonCallback, type); };
        card->showHeroDetailCallback = [this](std::uint32_t classId) {
            safeCallFunction(showHeroDetailCallback, classId);
        };
    }
}

std::array<CardPanel*, 4> DrawCardPanel::cards() const {
    return {warriorDrawPanel_.get(), eliteDrawPanel_.get(), kingDrawPanel_.get(), tenDrawPanel_.get()};
}

CardPanel* DrawCardPanel::cardFor(int drawType) const {
    return drawType >= 1 && drawType <= 4 ? cards()[drawType - 1] : nullptr;
}

void DrawCardPanel::setBarPolicyDataList(const Policies& policies) {
    for (const BarPolicy& policy : policies)
        if (CardPanel* const card = cardFor(policy.draw_type())) card->setBarPolicyData(policy);
}

std::optional<std::uint32_t> DrawCardPanel::currentPriceForDraw(int drawType) const {
    if (const CardPanel* const card = cardFor(drawType)) return card->price();
    LOG_ERROR("Invalid type:%d", drawType);
    ASSERTION_LINE();
    return std::nullopt;
}

std::vector<engine::Node*> DrawCardPanel::drawButtons() const {
    std::vector<engine::Node*> buttons;
    for (const CardPanel* const card : cards()) buttons.push_back(card->drawButton());
    return buttons;
}

}  // namespace qorv::scene::shop
