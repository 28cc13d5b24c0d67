#include "control/Icons.h"

#include <algorithm>

#include "engine/Texture.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

constexpr const char* kQualities[] = {"d", "c", "b", "a", "s"};
constexpr const char* kRanks[] = {"1st", "2nd", "3rd"};
constexpr const char* kCurrencies[] = {"coin", "diamond", "rmb", "score", "cyan_jade", "white_jade"};
constexpr const char* kSuits[] = {"normal", "highlight", "complete"};
constexpr const char* kVocations[] = {"soldier", "mage", "assassin", "barbarian", "hunter"};
constexpr const char* kWeapons[] = {"edge", "stave", "concealed", "blunt", "crossbow"};
constexpr unsigned kHighestNumber = 7;
constexpr unsigned kMostStars = 3;
constexpr const char* kFragmentMask = "shader/fragment_mask.png";

}  // namespace

const char* timelineForQuality(int quality) { return quality >= 1 && quality <= 5 ? kQualities[quality - 1] : nullptr; }
const char* timelineForVocation(int vocation) {
    return vocation >= 1 && vocation <= 5 ? kVocations[vocation - 1] : nullptr;
}

void QualityIcon::setQuality(int quality) {
    if (const char* const timeline = timelineForQuality(quality))
        run(timeline);
    else
        LOG_INFO("Invalid quality:%d", quality);
}

void RankIcon::setRank(unsigned rank) {
    const bool hasMedal = rank >= 1 && rank <= std::size(kRanks);
    setVisible(hasMedal);
    if (hasMedal) run(kRanks[rank - 1]);
}

void CurrencyIcon::onLayoutLoaded() {
    type_ = 0;
    run(kCurrencies[0]);
}

void CurrencyIcon::setCurrencyType(int type) {
    if (type == type_) return;
    type_ = std::clamp(type, 0, int(std::size(kCurrencies)) - 1);
    run(kCurrencies[type_]);
}

void ItemListNumber::setNumberWithState(unsigned number, State state) {
    number = std::min(number, kHighestNumber);
    if (number == number_ && state == state_) return;
    number_ = number;
    state_ = state;
    run(std::to_string(number + 1) + (state == kHighlight ? "h" : "n"));
}

void SuitIcon::onLayoutLoaded() { run(kSuits[state_]); }

void SuitIcon::setState(int state) {
    if (state == state_ || state < 0 || state >= int(std::size(kSuits))) return;
    state_ = state;
    run(kSuits[state]);
}

void VocationIcon::setVocation(int vocation) {
    vocation_ = vocation;
    run(kVocations[std::clamp(vocation, 1, int(std::size(kVocations))) - 1]);
}

void WeaponCategoryIcon::setWeaponCategory(int category) {
    run(kWeapons[std::clamp(category, 1, int(std::size(kWeapons))) - 1]);
}

void StarRating::onLayoutLoaded() { run(std::to_string(rating_)); }

void StarRating::setRating(unsigned rating) {
    if (rating == rating_) return;
    rating_ = std::min(rating, kMostStars);
    run(std::to_string(rating_));
}

void FragmentIcon::setIconAndQuality(engine::SpriteFrame* icon, int quality) {
    if (picture_) {
        picture_->changeObject(icon);
    } else if (auto* const mask = engine::Sprite::create(engine::TextureCache::instance().texture(kFragmentMask))) {
        auto* const picture = engine::Sprite::create(icon);
        picture->setPosition({mask->contentSize().width / 2, mask->contentSize().height / 2});
        picture_ = uniqued_from_object(MaskedSprite::create(mask, picture));
        if (picture_ && iconNode_) iconNode_->addChild(picture_.get());
    }
    if (frame_) frame_->setQuality(quality);
}

void ItemIcon::onLayoutLoaded() {
    finishLayout(rating_);
    finishLayout(qualityIcon_);
    finishLayout(suitIcon_);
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
void ItemIcon::showSuitIcon(bool shown) {
    if (suitIcon_) suitIcon_->setVisible(shown);
}
void ItemIcon::setSuitIcon(int state) {
    if (suitIcon_) suitIcon_->setState(state);
}

}  // namespace qorv::control
