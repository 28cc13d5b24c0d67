/*
 * Implements the labels that appear during a battle: effect words and amounts, skill names, and
 * the class advantage display. `displayDataOf` translates a label message into a timeline, a
 * number style and a text, which `EffectLabel::setLabel` stores and applies. The timeline only
 * starts in `onEnter`, so the content has to be set before the label is added to the scene.
 * `RestrainLabel` instead stays in place and picks a new timeline each time one of its two classes
 * changes.
 */
#include "scene/battle/BattleLabels.h"

#include <iterator>

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Action.pb.h"
#include "utility/Logger.h"

namespace qorv::scene::battle {
namespace {

// The order matters: `displayDataOf` uses the label type minus 1 as the index. `EffectLabel` also
// registers this array as its list of timelines, so a name added here is covered in both places.
constexpr const char* kLabelTimelines[] = {
    "attack_buff",   "attack_debuff", "defense_buff", "defense_debuff",    "health_buff",
    "health_debuff", "speed_buff",    "speed_debuff", "intelligence_buff", "intelligence_debuff",
    "mana_buff",     "mana_debuff",   "critical",     "first_blood",       "invincible",
};

/// Style of a label's number. Selects a font in `kNumberFonts`.
enum NumberStyle { kGain, kLoss, kCriticalLoss, kNoNumber };
// Indexed by `NumberStyle`, so the entries must follow the order gain, loss, critical loss.
// `kNoNumber` comes last in the enum because it has no entry here.
constexpr struct {
    const char* font;
    unsigned digitOverlap;  // overlap of adjacent digits, in points
} kNumberFonts[] = {{"font/num_07.fnt", 6}, {"font/num_06.fnt", 6}, {"font/num_15.fnt", 9}};

struct LabelDisplayData {
    const char* timeline;
    NumberStyle numberStyle;
    std::string number;
};

LabelDisplayData displayDataOf(const Label& label) {
    const int type = label.type();
    // Health labels contain the amount as text, mana labels as a number.
    switch (type) {
        case Label::HEALTH_BUFF:
            return {"health_buff", kGain, label.text_value()};
        case Label::HEALTH_DEBUFF:
            return {"health_debuff", kLoss, label.text_value()};
        case Label::HEALTH_DEBUFF_CRITICAL:
            return {"critical", kCriticalLoss, label.text_value()};
        case Label::MANA_BUFF:
            // Only the gain gets an explicit sign. A value of 30 becomes "+30" here, while the
            // loss below shows the value exactly as it was sent.
            return {"mana_buff", kGain, "+" + std::to_string(label.value())};
        case Label::MANA_DEBUFF:
            return {"mana_debuff", kLoss, std::to_string(label.value())};
        default: {
            // Label types start at 1, in the same order as the timelines. `TEXT` has no timeline; for this type, `%`
            // keeps the index in range.
            const std::size_t timelineIndex = std::size_t(type - 1) % std::size(kLabelTimelines);
            // For example, type 1 gives index 0, "attack_buff". With 15 timelines, type 16 would
            // give 15 % 15 = 0 and wrap around to the same entry instead of reading past the end.
            return {kLabelTimelines[timelineIndex], kNoNumber, ""};
        }
    }
}

/// Returns the hero class over which `vocation` has the advantage, or 0 if there is none.
int weakerVocationOf(int vocation) {
    using namespace pb::entity::common;
    // The five classes form a closed cycle, so two different classes can't each have the advantage
    // over the other.
    switch (vocation) {
        case SOLDIER:
            return ASSASSIN;
        case ASSASSIN:
            return BARBARIAN;
        case BARBARIAN:
            return HUNTER;
        case HUNTER:
            return MAGE;
        case MAGE:
            return SOLDIER;
        default:
            return 0;
    }
}
bool hasAdvantageOver(int vocation, int otherVocation) {
    // The check for 0 is needed because `weakerVocationOf` also returns 0 for an unknown class.
    // Without it, two empty sides would compare as 0 == 0 and count as an advantage.
    return otherVocation != 0 && weakerVocationOf(vocation) == otherVocation;
}

}  // namespace

LAYOUT_CLASS(EffectLabel, kLabelTimelines);
LAYOUT_CLASS(PopupLabel, "enter");
LAYOUT_CLASS(SkillNameLabel, "left", "right");
LAYOUT_CLASS(RestrainLabel, "left_win", "right_win", "no_restrain");

// --- EffectLabel

bool EffectLabel::init() {
    if (!LayoutWidget::init()) return false;
    for (std::size_t i = 0; i < numberLabels_.size(); ++i) {
        const auto& [font, digitOverlap] = kNumberFonts[i];
        auto& numberLabel = numberLabels_[i];
        numberLabel = uniqued_from_object(createNode<control::LabelAtlasWithKerning>(font));
        // One missing font makes the whole label fail, because the other methods use all three
        // number labels without checking for null.
        if (!numberLabel) {
            LOG_INFO("Can't create label with font:%s", font);
            return false;
        }
        numberLabel->indent_ = digitOverlap;
        numberLabel->setAnchor({0.5f, 0.5f});
    }
    return true;
}

void EffectLabel::onLayoutLoaded() {
    for (const auto& numberLabel : numberLabels_) {
        // All numbers share the same parent node and would overlap, so they stay hidden until
        // `setLabel` selects one.
        numberLabel->setVisible(false);
        textNode_->addChild(numberLabel.get());
    }
}

void EffectLabel::setLabel(const Label& label) {
    const LabelDisplayData displayData = displayDataOf(label);
    // Storing the bare pointer is fine because the timeline names are string literals, which
    // outlive `displayData`.
    timelineName_ = displayData.timeline;  // played when the label appears
    // Hide the number of an earlier call first, since the new label may use a different style or
    // none.
    for (const auto& numberLabel : numberLabels_) numberLabel->setVisible(false);
    // This return also protects the array access below: `kNoNumber` is 3, one past the last number
    // label.
    if (displayData.numberStyle == kNoNumber) return;
    auto& numberLabel = numberLabels_[displayData.numberStyle];
    numberLabel->setText(displayData.number);
    numberLabel->setVisible(true);
}

void EffectLabel::onEnter() {
    LayoutWidget::onEnter();
    playTimeline(timelineName_);
}

// --- PopupLabel, SkillNameLabel

void PopupLabel::onEnter() {
    OneShot::onEnter();
    playTimeline("enter", [this] { removeFromParent(); });
}

void SkillNameLabel::setSkill(Side side, const std::string& name) {
    side_ = side;
    nameLabel_->setText(name);
}

void SkillNameLabel::onEnter() {
    OneShot::onEnter();
    playTimeline(side_ == Side::kRight ? "right" : "left", [this] { removeFromParent(); });
}

// --- RestrainLabel

void RestrainLabel::onLayoutLoaded() {
    // Setting both sides to 0 hides the icons and puts the label into its neutral state before any
    // hero is known.
    setVocation(Side::kLeft, 0);
    setVocation(Side::kRight, 0);
}

void RestrainLabel::setVocation(Side side, int vocation) {
    const bool isLeft = side == Side::kLeft;
    const auto& icon = isLeft ? leftVocationIcon_ : rightVocationIcon_;
    const bool hasHero = vocation != 0;
    icon->setVisible(hasHero);
    if (hasHero) icon->setVocation(vocation);
    int& storedVocation = isLeft ? leftVocation_ : rightVocation_;
    storedVocation = vocation;

    // Compare the stored classes of both sides, not just the changed one. A soldier on the left
    // and an assassin on the right play "left_win"; equal classes, classes that aren't adjacent in
    // the cycle, or an empty side play "no_restrain".
    if (hasAdvantageOver(leftVocation_, rightVocation_))
        playTimeline("left_win");
    else if (hasAdvantageOver(rightVocation_, leftVocation_))
        playTimeline("right_win");
    else
        playTimeline("no_restrain");
}

}  // namespace qorv::scene::battle
