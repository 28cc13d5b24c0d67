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

/// Returns the title with a space at the end, which separates it from the name that follows. Chinese titles need no
/// space.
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
    const float width = font() ? font()->glyph(U'0').advance : 0;
    if (float(indent_) >= width) {
        LOG_INFO("indent_ too large: %u, width of font:%u", indent_, unsigned(width));
        ASSERTION_LINE();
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
    if (level_ == UINT_MAX) return;
    if (level_ >= maxLevel_) return playTimeline("max");
    if (style_ < 0 || std::size_t(style_) >= std::size(kStyles)) return;
    playTimeline(timeline());
    const auto& label = style_ == kDetail ? middleValue_ : style_ == kLargest ? largeValue_ : smallValue_;
    if (label) setLabel(label.get(), level_);
}

const char* LevelLabel::timeline() const { return isHighlighted_ && style_ == kNormal ? "highlight" : kStyles[style_]; }

void LevelLabel::setLevel(unsigned level) {
    if (std::exchange(level_, level) != level) refresh();
}

void LevelLabel::setMaximum(unsigned maximum) {
    // Refresh the label even if the level is still the same: a recycled list row may now show an item with a different
    // maximum level.
    if (std::exchange(maxLevel_, maximum) != maximum) refresh();
}

void LevelLabel::setStyle(Style style) {
    if (std::exchange(style_, style) != style && level_ < maxLevel_) refresh();
}

void LevelLabel::setStyleForRank(int rank) {
    setStyle(rank >= 1 && rank <= 3 ? Style(kFirst + rank - 1) : defaultStyle_);
}

void LevelLabel::setHighlight(bool highlighted) {
    isHighlighted_ = highlighted;
    if (style_ == kNormal && level_ < maxLevel_) playTimeline(timeline());
}

// --- NameLabel

void NameLabel::setName(const std::string& prefix, const std::string& name, int quality) {
    if (!prefixLabel_ || !nameLabel_) return;
    const float oldPrefixWidth = prefixLabel_->contentSize().width;
    const auto width = [this] { return prefixLabel_->contentSize().width + nameLabel_->contentSize().width; };
    prefixLabel_->setText(withTrailingSpace(prefix));
    nameLabel_->setText(name);
    if (maxWidth_ > 0 && width() > maxWidth_) {
        prefixLabel_->setText("");
        nameLabel_->setText(elidedText(maxWidth_, name, nameLabel_->font()));
    }
    const float offsetX = prefixLabel_->contentSize().width - oldPrefixWidth;
    nameLabel_->setPosition(nameLabel_->position() + engine::Point{offsetX, 0});
    setContentSize({width(), contentSize().height});
    if (quality_.changeTo(quality)) playTimeline(timelineForQuality(quality));
}

// --- PlayerLevel

void PlayerLevel::onLayoutLoaded() {
    for (const auto* digit : {&ones_, &tens_, &hundreds_})
        if (!*digit) logMissingWidget(__PRETTY_FUNCTION__);
}

void PlayerLevel::setLevel(unsigned level) {
    const auto digit = [](unsigned value) { return std::to_string(value % 10); };
    playTimelineOf(ones_.get(), digit(level));
    playTimelineOf(tens_.get(), level >= 10 ? digit(level / 10) : "empty");
    playTimelineOf(hundreds_.get(), level >= 100 ? digit(level / 100) : "empty");
}

// --- NumberNotification and StarNumberRating

void NumberNotification::setNumber(int number) {
    number = std::clamp(number, 0, 99);
    setVisible(number > 0);
    if (number > 0 && numberLabel_) setLabel(numberLabel_.get(), number);
}

void StarNumberRating::onLayoutLoaded() { playTimeline(std::to_string(rating_ + 1)); }

void StarNumberRating::setRating(unsigned rating) {
    if (rating == rating_) return;
    rating_ = std::min(rating, kMaxStars);
    playTimeline(std::to_string(rating_ + 1));
}

// --- Labels that show a value before and after an upgrade

void IncrementLabel::setState(State state) {
    if (state_.changeTo(state)) playTimeline(kIncrements[state]);
}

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
    if (state_.changeTo(state)) playTimeline(kLevelIncrements[state]);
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
    fromLabel_->setLevel(kMaxLevel);
}

void IncrementRating::onLayoutLoaded() {
    initWidget(ratingFrom_);
    initWidget(ratingTo_);
}

void IncrementRating::setState(State state) {
    if (state_.changeTo(state)) playTimeline(state == kMax ? "max" : "normal");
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
    if (state_.changeTo(state)) playTimeline(kChangeTimelines[state]);
}

void ValueChangingLabel::setValue(const std::string& title, unsigned value) {
    setState(kNormal);
    titleLabel_->setText(title);
    setLabel(currentValueLabel_.get(), value);
}

void ValueChangingLabel::setValues(const std::string& title, unsigned before, unsigned now) {
    setState(now == before ? kNormal : now > before ? kIncreased : kDecreased);
    titleLabel_->setText(title);
    setLabel(currentValueLabel_.get(), before);
    setLabel(changedValueLabel_.get(), int(now > before ? now - before : before - now));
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
