// Labels for names, levels, ratings and other values.
#pragma once
#include <climits>

#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Label with bitmap digits of equal width. Neighbouring digits overlap slightly.
class LabelAtlasWithKerning : public engine::TextLabel {
public:
    bool init(const std::string& fontFile);
    using TextLabel::init;
    /// Overlap between adjacent digits, in points. A change takes effect on the next call to `setText`.
    unsigned indent_ = 5;
    void setText(const std::string& text) override;
};

/// Label for a level, in one of seven styles. For the maximum level, it shows the word "MAX" instead of the number.
class LevelLabel : public LayoutWidget<LevelLabel> {
public:
    enum Style { kNormal, kDetail, kUpdate, kLargest, kFirst, kSecond, kThird };
    static constexpr auto kClass = "control::LevelLabel";
    static void bind(Binding<LevelLabel>& binding) {
        binding.members({LAYOUT_MEMBER(smallValue_), LAYOUT_MEMBER(middleValue_), LAYOUT_MEMBER(largeValue_)});
    }
    void onLayoutLoaded(Style style = kNormal, unsigned maximum = 150);
    void setLevel(unsigned level);
    void setMaximum(unsigned maximum);
    void setStyle(Style style);
    /// Uses a special style for ranks 1 to 3, and the initial style for all other ranks.
    void setStyleForRank(int rank);
    void setHighlight(bool highlighted);

private:
    void refresh();
    const char* timelineName() const;
    engine::TextLabel* labelOfStyle() const;
    Owned<engine::TextLabel> smallValue_;
    Owned<engine::TextLabel> middleValue_;
    Owned<engine::TextLabel> largeValue_;
    Style style_ = kNormal;
    Style defaultStyle_ = kNormal;
    unsigned level_ = UINT_MAX;  // no level set yet
    unsigned maxLevel_ = 150;
    bool isHighlighted_ = false;
};

/// Label for a name with an optional title, in the colour of the hero's or item's quality. If the title and the name
/// don't both fit, only the name is shown, truncated if necessary.
class NameLabel : public LayoutWidget<NameLabel> {
public:
    static constexpr auto kClass = "control::NameLabel";
    static void bind(Binding<NameLabel>& binding) {
        binding.members({LAYOUT_MEMBER(prefixLabel_), LAYOUT_MEMBER(nameLabel_)});
    }
    void onLayoutLoaded() { maxWidth_ = contentSize().width; }
    /// Shows a name without a title, in the default colour.
    void setName(const std::string& name) { setName("", name, 0); }
    void setName(const std::string& prefix, const std::string& name, int quality);

private:
    float totalWidth() const;
    Owned<engine::TextLabel> prefixLabel_;
    Owned<engine::TextLabel> nameLabel_;
    DisplayedValue<int> quality_{-1};
    float maxWidth_ = 0;  // maximum width in points; 0 means unlimited
};

/// The player's level, drawn with up to three bitmap digits.
class PlayerLevel : public LayoutWidget<PlayerLevel> {
public:
    static constexpr auto kClass = "control::PlayerLevel";
    static void bind(Binding<PlayerLevel>& binding) {
        binding.members({LAYOUT_MEMBER(ones_), LAYOUT_MEMBER(tens_), LAYOUT_MEMBER(hundreds_)});
    }
    void onLayoutLoaded();
    void setLevel(unsigned level);

private:
    Owned<engine::Node> ones_;
    Owned<engine::Node> tens_;
    Owned<engine::Node> hundreds_;
};

/// Notification badge with a count. Hidden if the count is 0.
class NumberNotification : public LayoutWidget<NumberNotification> {
public:
    static constexpr auto kClass = "control::NumberNotification";
    static void bind(Binding<NumberNotification>& binding) { binding.members({LAYOUT_MEMBER(numberLabel_)}); }
    void onLayoutLoaded() { setNumber(0); }
    void setNumber(int number);

private:
    Owned<engine::TextLabel> numberLabel_;
};

/// Row of up to seven stars that shows a hero's ascension level.
class StarNumberRating : public LayoutWidget<StarNumberRating> {
public:
    static constexpr auto kClass = "control::StarNumberRating";
    void onLayoutLoaded();
    void setRating(unsigned rating);

private:
    unsigned rating_ = 0;
};

// --- Labels that show a value before and after an upgrade

/// Label for an attribute and its increase. In the state `kMax`, it shows that the attribute can't increase further.
class IncrementLabel : public LayoutWidget<IncrementLabel> {
public:
    enum State { kNormal, kMax, kPlus };
    static constexpr auto kClass = "control::IncrementLabel";
    static void bind(Binding<IncrementLabel>& binding) {
        binding.members(
            {LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(currentValueLabel_), LAYOUT_MEMBER(increasedValueLabel_)});
    }
    void setState(State state);
    void setValue(const std::string& title, unsigned value);
    void setValues(const std::string& title, unsigned current, unsigned increase);

private:
    DisplayedValue<State> state_{State(3)};
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::TextLabel> currentValueLabel_;
    Owned<engine::TextLabel> increasedValueLabel_;
};

/// Label for the levels before and after an upgrade.
class IncrementLevel : public LayoutWidget<IncrementLevel> {
public:
    enum State { kNormal, kMax, kEmpty };
    static constexpr auto kClass = "control::IncrementLevel";
    static void bind(Binding<IncrementLevel>& binding) {
        binding.members({LAYOUT_MEMBER(fromLabel_), LAYOUT_MEMBER(toLabel_)}).widgetClasses<LevelLabel>();
    }
    void onLayoutLoaded(unsigned maximum);
    void setState(State state);
    void setValues(unsigned from, unsigned to);
    void setEmpty(unsigned level);
    void setMaximum();

private:
    DisplayedValue<State> state_{State(3)};
    Owned<LevelLabel> fromLabel_;
    Owned<LevelLabel> toLabel_;
};

/// Label for a hero's stars before and after ascending.
class IncrementRating : public LayoutWidget<IncrementRating> {
public:
    enum State : int { kNormal, kMax };
    static constexpr auto kClass = "control::IncrementRating";
    static void bind(Binding<IncrementRating>& binding) {
        binding.members({LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(ratingFrom_), LAYOUT_MEMBER(ratingTo_)})
            .widgetClasses<StarNumberRating>();
    }
    void onLayoutLoaded();
    void setState(State state);
    void setValues(const std::string& title, unsigned from, unsigned to);
    void setMaximum(const std::string& title);

private:
    DisplayedValue<State> state_{State(2)};
    Owned<engine::TextLabel> titleLabel_;
    Owned<StarNumberRating> ratingFrom_;
    Owned<StarNumberRating> ratingTo_;
};

/// Label for a value and the amount by which it increases or decreases.
class ValueChangingLabel : public LayoutWidget<ValueChangingLabel> {
public:
    enum State { kNormal, kIncreased, kDecreased };
    static constexpr auto kClass = "control::ValueChangingLabel";
    static void bind(Binding<ValueChangingLabel>& binding) {
        binding.members(
            {LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(currentValueLabel_), LAYOUT_MEMBER(changedValueLabel_)});
    }
    void setState(State state);
    void setValue(const std::string& title, unsigned value);
    void setValues(const std::string& title, unsigned oldValue, unsigned newValue);

private:
    DisplayedValue<State> state_{State(3)};
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::TextLabel> currentValueLabel_;
    Owned<engine::TextLabel> changedValueLabel_;
};

class VipLabel : public LayoutWidget<VipLabel> {
public:
    static constexpr auto kClass = "control::VipLabel";
    static void bind(Binding<VipLabel>& binding) { binding.members({LAYOUT_MEMBER(levelLabel_)}); }
    void setLevel(unsigned level);

private:
    Owned<engine::TextLabel> levelLabel_;
};

class TalentLabel : public LayoutWidget<TalentLabel> {
public:
    static constexpr auto kClass = "control::TalentLabel";
    static void bind(Binding<TalentLabel>& binding) {
        binding.members({LAYOUT_MEMBER(textLabel_), LAYOUT_MEMBER(highlightIcon_)});
    }
    void setActivated(bool activated) { playTimeline(activated ? "highlight" : "normal"); }
    void setText(const std::string& text);

private:
    Owned<engine::TextLabel> textLabel_;
    Owned<engine::Node> highlightIcon_;
};

}  // namespace qorv::control
