#include "scene/battle/BattleLabels.h"

#include <iterator>

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Action.pb.h"
#include "utility/Logger.h"

namespace qorv::scene::battle {
namespace {

constexpr const char* kLabelTimelines[] = {
    "attack_buff",   "attack_debuff", "defense_buff", "defense_debuff",    "health_buff",
    "health_debuff", "speed_buff",    "speed_debuff", "intelligence_buff", "intelligence_debuff",
    "mana_buff",     "mana_debuff",   "critical",     "first_blood",       "invincible",
};

enum Number { kGain, kLoss, kCriticalLoss, kNoNumber };
constexpr struct {
    const char* font;
    unsigned indent;  // overlap of adjacent digits, in points
} kNumbers[] = {{"font/num_07.fnt", 6}, {"font/num_06.fnt", 6}, {"font/num_15.fnt", 9}};

struct LabelLook {
    const char* timeline;
    Number number;
    std::string text;
};

LabelLook displayDataOf(const Label& label) {
    const int type = label.type();
    switch (type) {
        case Label::HEALTH_BUFF:
            return {"health_buff", kGain, label.text_value()};
        case Label::HEALTH_DEBUFF:
            return {"health_debuff", kLoss, label.text_value()};
        case Label::HEALTH_DEBUFF_CRITICAL:
            return {"critical", kCriticalLoss, label.text_value()};
        case Label::MANA_BUFF:
            return {"mana_buff", kGain, "+" + std::to_string(label.value())};
        case Label::MANA_DEBUFF:
            return {"mana_debuff", kLoss, std::to_string(label.value())};
        default:
            return {kLabelTimelines[std::size_t(type - 1) % std::size(kLabelTimelines)], kNoNumber, ""};
    }
}

/// Returns the hero class over which `vocation` has the advantage, or 0 if there is none.
int restrainedBy(int vocation) {
    using namespace pb::entity::common;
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
bool restrains(int vocation, int other) { return other != 0 && restrainedBy(vocation) == other; }

}  // namespace

LAYOUT_CLASS(EffectLabel, kLabelTimelines);
LAYOUT_CLASS(PopupLabel, "enter");
LAYOUT_CLASS(SkillNameLabel, "left", "right");
LAYOUT_CLASS(RestrainLabel, "left_win", "right_win", "no_restrain");

// --- EffectLabel

bool EffectLabel::init() {
    if (!LayoutWidget::init()) return false;
    for (std::size_t i = 0; i < numbers_.size(); ++i) {
        numbers_[i] = uniqued_from_object(createNode<control::LabelAtlasWithKerning>(kNumbers[i].font));
        if (!numbers_[i]) {
            LOG_INFO("Can't create label with font:%s", kNumbers[i].font);
            return false;
        }
        numbers_[i]->indent_ = kNumbers[i].indent;
        numbers_[i]->setAnchor({0.5f, 0.5f});
    }
    return true;
}

void EffectLabel::onLayoutLoaded() {
    for (const auto& number : numbers_) {
        number->setVisible(false);
        textNode_->addChild(number.get());
    }
}

void EffectLabel::setLabel(const Label& label) {
    const LabelLook look = displayDataOf(label);
    timeline_ = look.timeline;
    for (const auto& number : numbers_) number->setVisible(false);
    if (look.number == kNoNumber) return;
    numbers_[look.number]->setText(look.text);
    numbers_[look.number]->setVisible(true);
}

void EffectLabel::onEnter() {
    LayoutWidget::onEnter();
    playTimeline(timeline_);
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
    setVocation(Side::kLeft, 0);
    setVocation(Side::kRight, 0);
}

void RestrainLabel::setVocation(Side side, int vocation) {
    const auto& icon = side == Side::kLeft ? leftVocationIcon_ : rightVocationIcon_;
    icon->setVisible(vocation != 0);
    if (vocation != 0) icon->setVocation(vocation);
    vocations_[side == Side::kLeft ? 0 : 1] = vocation;

    const auto [left, right] = vocations_;
    constexpr const char* kTimelines[] = {"no_restrain", "left_win", "right_win"};
    playTimeline(kTimelines[restrains(left, right) ? 1 : restrains(right, left) ? 2 : 0]);
}

}  // namespace qorv::scene::battle
