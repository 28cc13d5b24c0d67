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

// --- Talent

void TalentItemPanel::onLayoutLoaded(int index) {
    constexpr const char* kOrdinals[] = {"1st", "2nd", "3rd", "4th", "5th", "6th"};
    indexLabel_->setText(kOrdinals[index]);
    setTalent("", "");
    setActivated(false);
}

void TalentItemPanel::setTalent(const std::string& name, const std::string& description) {
    nameLabel_->setText(name);
    descriptionLabel_->setText(description);
}

// --- Page

std::array<TalentItemPanel*, 6> DetailContentPanel::talents() const {
    return {talent1_.get(), talent2_.get(), talent3_.get(), talent4_.get(), talent5_.get(), talent6_.get()};
}

void DetailContentPanel::onLayoutLoaded() {
    highlightVocation(0);
    int index = 0;
    for (TalentItemPanel* const talent : talents()) talent->onLayoutLoaded(index++);
}

void DetailContentPanel::setHero(const user_data::HeroData& hero) {
    setClass(hero.information());
    showAttributes(hero.message().status());
    setTalentSkillIcon(hero.talentSkillClassId());
    setTalents(hero.information(), hero.message().active_affection_id());
}

void DetailContentPanel::setHeroSoul(const user_data::HeroSoulData& soul) {
    setClass(soul.information());
    showAttributes(soul.information().initial_status());
    setTalentSkillIcon(soul.information().talent_skill_class_id());
    setTalents(soul.information(), {});
}

void DetailContentPanel::setClass(const Row& row) {
    descriptionLabel_->setText(row.legendary());
    highlightVocation(row.vocation());
}

void DetailContentPanel::setTalentSkillIcon(std::uint32_t skillClassId) {
    const control::DisplayData look = control::displayDataOfSkill(skillClassId);
    talentSkillIcon_->show(look.picture.first.get(), look.name);
}

void DetailContentPanel::setTalents(const Row& row, const TalentIds& activeOnes) {
    const auto* const affections = asset_mgr::HeroAffections::instance();
    const int count = std::min(row.affection_id_size(), int(talents().size()));
    for (int at = 0; at < int(talents().size()); ++at) {
        TalentItemPanel& talent = *talents()[std::size_t(at)];
        talent.setVisible(at < count);
        if (at >= count) continue;
        const std::uint32_t id = row.affection_id(at);
        const auto affection = affections->informationForClassId(id);
        const auto* const own =
            affection ? affections->affectionForHeroClassId(affection, row.hero_class_id()) : nullptr;
        talent.setTalent(affection ? affection->name() : "", own ? own->description() : "");
        talent.setActivated(std::find(activeOnes.begin(), activeOnes.end(), id) != activeOnes.end());
    }
    adjustTalentCount(count);
}

/// Adjusts the height of the page to the number of talents. The parts above the hero's story move up or down
/// accordingly.
void DetailContentPanel::adjustTalentCount(int count) {
    const float fall = float(talentCount_ - count) * talent1_->contentSize().height;
    talentCount_ = count;
    for (engine::Node* const part : {infoNode_.get(), talentNode_.get()})
        part->setPosition(part->position() - engine::Point{0, fall});
    setContentSize({contentSize().width, contentSize().height - fall});
}

}  // namespace qorv::scene::hero
