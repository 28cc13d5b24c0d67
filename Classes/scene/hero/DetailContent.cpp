/*
 * Fills the page that the popups for heroes and hero souls share. `setHero` and `setHeroSoul` go
 * through the same steps but take their data from different places: a hero brings its current
 * attributes and active talents, while a soul uses the initial attributes from the hero table and
 * has no active talents. The page owns a fixed set of six talent lines, hides those it doesn't
 * need and changes its height to match.
 */
#include "scene/hero/DetailContent.h"

#include <algorithm>

#include "Entity/Game/UserData/HeroAffection.pb.h"
#include "asset_mgr/HeroTables.h"
#include "control/DisplayData.h"
#include "user_data/HeroData.h"
#include "utility/Logger.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(TalentItemPanel, "normal", "highlight");
LAYOUT_CLASS(DetailContentPanel);

// --- Line for one talent

void TalentItemPanel::onLayoutLoaded(int index) {
    constexpr const char* kOrdinals[] = {"1st", "2nd", "3rd", "4th", "5th", "6th"};
    // `index` isn't checked, so it must stay within the six ordinals. `talentPanels` returns the
    // same number of lines.
    indexLabel_->setText(kOrdinals[index]);
    setTalent(/*name=*/"", /*description=*/"");
    setActivated(false);
}

void TalentItemPanel::setTalent(const std::string& name, const std::string& description) {
    nameLabel_->setText(name);
    descriptionLabel_->setText(description);
}

// --- Page

std::array<TalentItemPanel*, 6> DetailContentPanel::talentPanels() const {
    // The order matters: the line at position i gets ordinal i and the hero's talent i.
    return {talent1_.get(), talent2_.get(), talent3_.get(), talent4_.get(), talent5_.get(), talent6_.get()};
}

void DetailContentPanel::onLayoutLoaded() {
    constexpr int kNoVocation = 0;
    highlightVocation(kNoVocation);
    int talentIndex = 0;
    // The lines need their position, which only the page knows, so it passes the index on here.
    for (TalentItemPanel* const panel : talentPanels()) panel->onLayoutLoaded(talentIndex++);
}

void DetailContentPanel::setHero(const user_data::HeroData& hero) {
    showStoryAndVocation(hero.information());
    showAttributes(hero.message().status());
    setTalentSkillIcon(hero.talentSkillClassId());
    showTalents(hero.information(), hero.message().active_affection_id());
}

void DetailContentPanel::setHeroSoul(const user_data::HeroSoulData& soul) {
    showStoryAndVocation(soul.information());
    showAttributes(soul.information().initial_status());
    setTalentSkillIcon(soul.information().talent_skill_class_id());
    const TalentIds noActiveTalents;
    showTalents(soul.information(), noActiveTalents);
}

void DetailContentPanel::showStoryAndVocation(const HeroRow& heroRow) {
    descriptionLabel_->setText(heroRow.legendary());
    highlightVocation(heroRow.vocation());
}

void DetailContentPanel::setTalentSkillIcon(std::uint32_t skillClassId) {
    // The local variable keeps the picture alive while `show` works with the raw pointer.
    const control::DisplayData skillData = control::displayDataOfSkill(skillClassId);
    talentSkillIcon_->show(skillData.picture.first.get(), skillData.name);
}

void DetailContentPanel::showTalents(const HeroRow& heroRow, const TalentIds& activeTalentIds) {
    const auto* const talentTable = asset_mgr::HeroAffections::instance();
    const auto panels = talentPanels();
    // A hero with eight talents in the table would show the first six; one with four leaves two
    // lines hidden.
    const int talentCount = std::min(heroRow.affection_id_size(), int(panels.size()));
    for (int index = 0; index < int(panels.size()); ++index) {
        TalentItemPanel& panel = *panels[std::size_t(index)];
        const bool hasTalent = index < talentCount;
        panel.setVisible(hasTalent);
        // A hidden line keeps its old text, which is replaced before the line becomes visible
        // again.
        if (!hasTalent) continue;
        const std::uint32_t talentId = heroRow.affection_id(index);
        const auto talentRow = talentTable->informationForClassId(talentId);
        const auto* const heroBonus =
            talentRow ? talentTable->affectionForHeroClassId(talentRow, heroRow.hero_class_id()) : nullptr;
        // If the talent or its entry for this hero is missing, the text stays empty, but the line
        // still takes up space and counts towards the height.
        panel.setTalent(talentRow ? talentRow->name() : "", heroBonus ? heroBonus->description() : "");
        const bool isActive =
            std::find(activeTalentIds.begin(), activeTalentIds.end(), talentId) != activeTalentIds.end();
        panel.setActivated(isActive);
    }
    // Uses the capped count, so the height matches the visible lines.
    adjustTalentCount(talentCount);
}

/// Adjusts the height of the page to the number of talents. The parts above the hero's story move up or down
/// accordingly.
void DetailContentPanel::adjustTalentCount(int newCount) {
    const float heightReduction = float(talentCount_ - newCount) * talent1_->contentSize().height;
    talentCount_ = newCount;
    for (engine::Node* const nodeAboveStory : {infoNode_.get(), talentNode_.get()})
        nodeAboveStory->setPosition(nodeAboveStory->position() - engine::Point{0, heightReduction});
    setContentSize({contentSize().width, contentSize().height - heightReduction});
}

}  // namespace qorv::scene::hero
