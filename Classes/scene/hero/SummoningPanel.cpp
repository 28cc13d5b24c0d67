#include "scene/hero/SummoningPanel.h"

#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"

namespace qorv::scene::hero {

LAYOUT_CLASS(SummoningParticleSystemNode);
LAYOUT_CLASS(SummoningUi);

void SummoningParticleSystemNode::onEnter() {
    LayoutWidget::onEnter();
    particleSystem_->reset();
}

void SummoningPanel::summonForHeroClassId(std::uint32_t classId) {
    using net::remote_api::contract::game::user_data::HeroSummon;
    heroClassId_ = classId;
    const auto summoned = [this](const HeroSummon& answer) {
        summonedHeroId_ = answer.summonedHeroId();
        view()->closeWithReason(kSummoned);
    };
    panel::callServer<HeroSummon>(this, "SUMMONING_HERO", summoned,
                                  {.cancelled = [this] { view()->closeWithReason(kCancelled); },
                                   .isPlaying = [this] { return !view()->isPopupOpen(); }},
                                  classId);
}

}  // namespace qorv::scene::hero
