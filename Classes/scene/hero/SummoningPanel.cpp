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

void SummoningPanel::summonForHeroClassId(std::uint32_t heroClassId) {
    using net::remote_api::contract::game::user_data::HeroSummon;
    heroClassId_ = heroClassId;
    const auto closeWithNewHero = [this](const HeroSummon& response) {
        summonedHeroId_ = response.summonedHeroId();
        view()->closeWithReason(kSummoned);
    };
    const auto closeWithoutHero = [this] { view()->closeWithReason(kCancelled); };
    const auto isPlayingTimeline = [this] { return !view()->isPopupOpen(); };
    panel::callServer<HeroSummon>(this, "SUMMONING_HERO", closeWithNewHero,
                                  {.onCancelled = closeWithoutHero, .isAnimating = isPlayingTimeline}, heroClassId);
}

}  // namespace qorv::scene::hero
