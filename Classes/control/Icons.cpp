#include "control/Icons.h"

#include <algorithm>

#include "engine/Texture.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

constexpr const char* kQualities[] = {"none", "d", "c", "b", "a", "s"};
constexpr const char* kRanks[] = {"1st", "2nd", "3rd"};
constexpr const char* kCurrencies[] = {"coin", "diamond", "rmb", "score", "cyan_jade", "white_jade"};
constexpr const char* kSuits[] = {"normal", "highlight", "complete"};
constexpr const char* kVocations[] = {"soldier", "mage", "assassin", "barbarian", "hunter"};
constexpr const char* kWeapons[] = {"edge", "stave", "concealed", "blunt", "crossbow"};
// Two timelines for each number: normal (n) and highlighted (h)
constexpr const char* kNumbers[] = {"1n", "1h", "2n", "2h", "3n", "3h", "4n", "4h",
                                    "5n", "5h", "6n", "6h", "7n", "7h", "8n", "8h"};
constexpr unsigned kMaxNumber = 7;  // zero-based, so it is shown as 8
constexpr unsigned kMaxStars = 3;
constexpr const char* kFragmentMask = "shader/fragment_mask.png";

}  // namespace

LAYOUT_CLASS(QualityIcon, kQualities);
LAYOUT_CLASS(RankIcon, kRanks);
LAYOUT_CLASS(CurrencyIcon, kCurrencies);
LAYOUT_CLASS(ItemListNumber, kNumbers);
LAYOUT_CLASS(SuitIcon, kSuits);
LAYOUT_CLASS(VocationIcon, kVocations);
LAYOUT_CLASS(WeaponCategoryIcon, kWeapons);
LAYOUT_CLASS(StarRating, "0", "1", "2", "3");
LAYOUT_CLASS(FragmentIcon);
LAYOUT_CLASS(ItemIcon);

const char* timelineForQuality(int quality) {
    const bool isValid = quality >= 1 && quality < int(std::size(kQualities));
    return isValid ? kQualities[quality] : "none";
}
const char* timelineForVocation(int vocation) {
    const bool isValid = vocation >= 1 && vocation <= int(std::size(kVocations));
    return isValid ? kVocations[vocation - 1] : nullptr;
}

void QualityIcon::setQuality(int quality) {
    if (quality < 1 || quality > 5) LOG_INFO("Invalid quality:%d", quality);
    playTimeline(timelineForQuality(quality));
}

void QualityIcon::showQuality(int quality) {
    setVisible(quality != 0);
    if (quality != 0) setQuality(quality);
}

void RankIcon::setRank(unsigned rank) {
    const bool hasMedal = rank >= 1 && rank <= std::size(kRanks);
    setVisible(hasMedal);
    if (hasMedal) playTimeline(kRanks[rank - 1]);
}

void CurrencyIcon::onLayoutLoaded() {
    type_ = 0;
    playTimeline(kCurrencies[0]);
}

void CurrencyIcon::setCurrencyType(int type) {
    if (type == type_) return;
    type_ = std::clamp(type, 0, int(std::size(kCurrencies)) - 1);
    playTimeline(kCurrencies[type_]);
}

void ItemListNumber::setNumberWithState(unsigned number, State state) {
    number = std::min(number, kMaxNumber);
    if (number == number_ && state == state_) return;
    number_ = number;
    state_ = state;
    const unsigned timelineIndex = 2 * number + (state == kHighlight ? 1 : 0);
    playTimeline(kNumbers[timelineIndex]);
}

void SuitIcon::onLayoutLoaded() { playTimeline(kSuits[state_]); }

void SuitIcon::setState(int state) {
    if (state < 0 || state >= int(std::size(kSuits))) state = kNormal;
    if (state == state_) return;
    state_ = state;
    playTimeline(kSuits[state]);
}

void VocationIcon::setVocation(int vocation) {
    vocation_ = vocation;
    playTimeline(kVocations[std::clamp(vocation, 1, int(std::size(kVocations))) - 1]);
}

void WeaponCategoryIcon::setWeaponCategory(int category) {
    playTimeline(kWeapons[std::clamp(category, 1, int(std::size(kWeapons))) - 1]);
}

void StarRating::onLayoutLoaded() { playTimeline(std::to_string(rating_)); }

void StarRating::setRating(unsigned rating) {
    if (rating == rating_) return;
    rating_ = std::min(rating, kMaxStars);
    playTimeline(std::to_string(rating_));
}

void FragmentIcon::setIconAndQuality(engine::SpriteFrame* icon, int quality) {
    if (picture_)
        picture_->changeObject(icon);
    else
        createPicture(icon);
    if (frame_) frame_->setQuality(quality);
}

void FragmentIcon::createPicture(engine::SpriteFrame* icon) {
    auto* const mask = engine::Sprite::create(engine::TextureCache::instance().texture(kFragmentMask));
    if (!mask) return;
    auto* const picture = engine::Sprite::create(icon);
    picture->setPosition({mask->contentSize().width / 2, mask->contentSize().height / 2});
    picture_ = uniqued_from_object(MaskedSprite::create(mask, picture));
    if (picture_ && iconNode_) iconNode_->addChild(picture_.get());
}

void ItemIcon::onLayoutLoaded() {
    initWidget(rating_);
    initWidget(qualityIcon_);
    initWidget(suitIcon_);
}

void ItemIcon::setIcon(engine::SpriteFrame* frame) {
    if (icon_) icon_->setFrame(frame);
}
void ItemIcon::setName(const std::string& name) {
    if (nameLabel_) nameLabel_->setText(name);
}
void ItemIcon::setRating(unsigned stars) {
    if (rating_) rating_->setRating(stars);
}
void ItemIcon::setQuality(int quality) {
    if (qualityIcon_) qualityIcon_->setQuality(quality);
}
void ItemIcon::showSuitIcon(bool visible) {
    if (suitIcon_) suitIcon_->setVisible(visible);
}
void ItemIcon::setSuitIcon(int state) {
    if (suitIcon_) suitIcon_->setState(state);
}

}  // namespace qorv::control
