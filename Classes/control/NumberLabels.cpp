#include "control/NumberLabels.h"

#include <algorithm>

#include "control/Icons.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

constexpr const char* kStyles[] = {"normal", "detail", "update", "largest", "1st", "2nd", "3rd"};
constexpr unsigned kMaxStars = 7;
constexpr unsigned kMaxLevel = 150;
constexpr unsigned kMaxVipLevel = 12;
constexpr const char* kIncrements[] = {"normal", "max", "plus"};
constexpr const char* kLevelIncrements[] = {"normal", "max", "empty"};
constexpr const char* kChangeTimelines[] = {"normal", "increased", "decreased"};

/// Appends a space that separates the title from the name after it. Chinese titles need no space, so they stay
/// unchanged.
std::string withTrailingSpace(const std::string& title) {
    const bool isAlphabetic = !title.empty() && static_cast<unsigned char>(title.back()) < 0x80;
    return isAlphabetic ? title + " " : title;
}

}  // namespace

LAYOUT_CLASS(LevelLabel, kStyles, "max", "highlight");
LAYOUT_CLASS(NameLabel, "none", "d", "c", "b", "a", "s");
LAYOUT_CLASS(PlayerLevel);
LAYOUT_CLASS(NumberNotification);
LAYOUT_CLASS(StarNumberRating, "1", "2", "3", "4", "5", "6", "7", "8");
LAYOUT_CLASS(IncrementLabel, kIncrements);
LAYOUT_CLASS(IncrementLevel, kLevelIncrements);
LAYOUT_CLASS(IncrementRating, "normal", "max");
LAYOUT_CLASS(ValueChangingLabel, kChangeTimelines);
LAYOUT_CLASS(VipLabel);
LAYOUT_CLASS(TalentLabel, "normal", "highlight");

// --- LabelAtlasWithKerning

bool LabelAtlasWithKerning::init(const std::string& fontFile) {
    if (!TextLabel::init()) return false;
    setAnchor({0, 0});
    engine::Font* const font = engine::Font::load(fontFile, 0);
    if (!font) return false;
    setFont(font);
    return true;
}

void LabelAtlasWithKerning::setText(const std::string& text) {
    const float digitWidth = font() ? font()->glyph(U'0').advance : 0;
    if (float(indent_) >= digitWidth) {
        LOG_INFO("indent_ too large: %u, width of font:%u", indent_, unsigned(digitWidth));
        LOG_FAILED_ASSERTION();
    }
    setLetterSpacing(-float(indent_));
    TextLabel::setText(text);
}

// --- LevelLabel

void LevelLabel::onLayoutLoaded(Style style, unsigned maximum) {
    maxLevel_ = maximum;
    defaultStyle_ = style_ = style;
}

void LevelLabel::refresh() {
    const bool hasLevel = level_ != UINT_MAX;
    if (!hasLevel) return;
    if (level_ >= maxLevel_) return playTimeline("max");
    const bool isStyleValid = style_ >= 0 && std::size_t(style_) < std::size(kStyles);
    if (!isStyleValid) return;
    playTimeline(timelineName());
    if (engine::TextLabel* const label = labelOfStyle()) setLabel(label, level_);
}

const char* LevelLabel::timelineName() const {
    return isHighlighted_ && style_ == kNormal ? "highlight" : kStyles[style_];
}

engine::TextLabel* LevelLabel::labelOfStyle() const {
    if (style_ == kDetail) return middleValue_.get();
    if (style_ == kLargest) return largeValue_.get();
    return smallValue_.get();
}

void LevelLabel::setLevel(unsigned level) {
    if (level == level_) return;
    level_ = level;
    refresh();
}

void LevelLabel::setMaximum(unsigned maximum) {
    if (maximum == maxLevel_) return;
    maxLevel_ = maximum;
    // Refresh the label even if the level is still the same: a recycled list row may now show an item with a different
    // maximum level.
    refresh();
}

void LevelLabel::setStyle(Style style) {
    if (style == style_) return;
    style_ = style;
    if (level_ < maxLevel_) refresh();  // the maximum level looks the same in all styles, so it needs no refresh
}

void LevelLabel::setStyleForRank(int rank) {
    constexpr Style kRankStyles[] = {kFirst, kSecond, kThird};
    const bool hasRankStyle = rank >= 1 && rank <= 3;
    setStyle(hasRankStyle ? kRankStyles[rank - 1] : defaultStyle_);
}

void LevelLabel::setHighlight(bool highlighted) {
    isHighlighted_ = highlighted;
    // Only the normal style has a highlighted version.
    if (style_ == kNormal && level_ < maxLevel_) playTimeline(timelineName());
}

// --- NameLabel

void NameLabel::setName(const std::string& prefix, const std::string& name, int quality) {
    if (!prefixLabel_ || !nameLabel_) return;
    const float oldPrefixWidth = prefixLabel_->contentSize().width;
    prefixLabel_->setText(withTrailingSpace(prefix));
    nameLabel_->setText(name);
    if (maxWidth_ > 0 && totalWidth() > maxWidth_) {
        prefixLabel_->setText("");
        nameLabel_->setText(elidedText(maxWidth_, name, nameLabel_->font()));
    }
    // Move the name, so that it still follows directly after the prefix.
    const float prefixWidthChange = prefixLabel_->contentSize().width - oldPrefixWidth;
    nameLabel_->setPosition(nameLabel_->position() + engine::Point{prefixWidthChange, 0});
    setContentSize({totalWidth(), contentSize().height});
    if (quality_.setIfDifferent(quality)) playTimeline(timelineForQuality(quality));
}

float NameLabel::totalWidth() const { return prefixLabel_->contentSize().width + nameLabel_->contentSize().width; }

// --- PlayerLevel

void PlayerLevel::onLayoutLoaded() {
    for (const auto* digit : {&ones_, &tens_, &hundreds_})
        if (!*digit) logMissingWidget(__PRETTY_FUNCTION__);
}

void PlayerLevel::setLevel(unsigned level) {
    const auto lastDigitOf = [](unsigned number) { return std::to_string(number % 10); };
    playTimelineOf(ones_.get(), lastDigitOf(level));
    playTimelineOf(tens_.get(), level >= 10 ? lastDigitOf(level / 10) : "empty");
    playTimelineOf(hundreds_.get(), level >= 100 ? lastDigitOf(level / 100) : "empty");
}

// --- NumberNotification and StarNumberRating

void NumberNotification::setNumber(int number) {
    number = std::clamp(number, 0, 99);
    setVisible(number > 0);
    if (number > 0 && numberLabel_) setLabel(numberLabel_.get(), number);
}

// The timeline "1" shows no stars, "2" shows one star, and so on.
void StarNumberRating::onLayoutLoaded() { playTimeline(std::to_string(rating_ + 1)); }

void StarNumberRating::setRating(unsigned rating) {
    if (rating == rating_) return;
    rating_ = std::min(rating, kMaxStars);
    playTimeline(std::to_string(rating_ + 1));
}

// --- Labels that show a value before and after an upgrade

void IncrementLabel::setState(State state) {
    if (state_.setIfDifferent(state)) playTimeline(kIncrements[state]);
}

/// Shows the value without an increase, as "value + 0".
void IncrementLabel::setValue(const std::string& title, unsigned value) {
    setState(kPlus);
    titleLabel_->setText(title);
    setLabel(currentValueLabel_.get(), value);
    increasedValueLabel_->setText("0");
}

void IncrementLabel::setValues(const std::string& title, unsigned current, unsigned increase) {
    setState(kNormal);
    titleLabel_->setText(title);
    setLabel(currentValueLabel_.get(), current);
    setLabel(increasedValueLabel_.get(), increase);
}

void IncrementLevel::onLayoutLoaded(unsigned maximum) {
    initWidget(fromLabel_, LevelLabel::kNormal, maximum);
    initWidget(toLabel_, LevelLabel::kUpdate, maximum);
}

void IncrementLevel::setState(State state) {
    if (state_.setIfDifferent(state)) playTimeline(kLevelIncrements[state]);
}

void IncrementLevel::setValues(unsigned from, unsigned to) {
    setState(kNormal);
    fromLabel_->setLevel(from);
    toLabel_->setLevel(to);
}

void IncrementLevel::setEmpty(unsigned level) {
    setState(kEmpty);
    fromLabel_->setLevel(level);
}

void IncrementLevel::setMaximum() {
    setState(kMax);
    fromLabel_->setLevel(kMaxLevel);  // shown as "MAX"
}

void IncrementRating::onLayoutLoaded() {
    initWidget(ratingFrom_);
    initWidget(ratingTo_);
}

void IncrementRating::setState(State state) {
    if (state_.setIfDifferent(state)) playTimeline(state == kMax ? "max" : "normal");
}

void IncrementRating::setValues(const std::string& title, unsigned from, unsigned to) {
    setState(kNormal);
    titleLabel_->setText(title);
    ratingFrom_->setRating(from);
    ratingTo_->setRating(to);
}

void IncrementRating::setMaximum(const std::string& title) {
    setState(kMax);
    titleLabel_->setText(title);
}

void ValueChangingLabel::setState(State state) {
    if (state_.setIfDifferent(state)) playTimeline(kChangeTimelines[state]);
}

void ValueChangingLabel::setValue(const std::string& title, unsigned value) {
    setState(kNormal);
    titleLabel_->setText(title);
    setLabel(currentValueLabel_.get(), value);
}

void ValueChangingLabel::setValues(const std::string& title, unsigned oldValue, unsigned newValue) {
    if (newValue == oldValue)
        setState(kNormal);
    else
        setState(newValue > oldValue ? kIncreased : kDecreased);
    titleLabel_->setText(title);
    setLabel(currentValueLabel_.get(), oldValue);
    const unsigned difference = newValue > oldValue ? newValue - oldValue : oldValue - newValue;
    setLabel(changedValueLabel_.get(), int(difference));
}

// --- VipLabel and TalentLabel

void VipLabel::setLevel(unsigned level) {
    setLabel(levelLabel_.get(), std::min(level, kMaxVipLevel), utility::localizedString("VIP"));
}

void TalentLabel::setText(const std::string& text) {
    textLabel_->setText(text);
    highlightIcon_->setVisible(!text.empty());
}

}  // namespace qorv::control
