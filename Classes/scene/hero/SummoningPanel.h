// Popup that summons a hero from souls. It plays an animation during the request and closes when both have finished.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::scene::hero {

/// Sparks that restart each time the popup opens.
class SummoningParticleSystemNode : public LayoutWidget<SummoningParticleSystemNode> {
public:
    static constexpr auto kClass = "scene::hero::SummoningParticleSystemNode";
    static void bind(Binding<SummoningParticleSystemNode>& binding) {
        binding.members({LAYOUT_MEMBER(particleSystem_)});
    }
    void onEnter() override;

private:
    Owned<engine::Particles> particleSystem_;
};

class SummoningUi : public control::popup_panel::PopupView<SummoningUi> {
public:
    static constexpr auto kClass = "scene::hero::SummoningUi";
    static constexpr auto kLayout = "interface/%s/hero_scene/summoning_panel";
    static void bind(Binding<SummoningUi>& binding) { binding.widgetClasses<SummoningParticleSystemNode>(); }
};

class SummoningPanel : public control::popup_panel::DefaultPanel<SummoningUi, TouchPriority::kPopups>,
                       public panel::message_box::MessageBoxContainer {
public:
    enum CloseReason { kCancelled = 10, kSummoned };

    SummoningPanel() : MessageBoxContainer(this) {}
    /// Prepares the summoning request, which is sent as soon as the popup is added to the scene.
    void summonForHeroClassId(std::uint32_t heroClassId);

    // Only valid if the panel closed with `kSummoned`.
    std::uint32_t heroClassId() const { return heroClassId_; }
    std::uint32_t summonedHeroId() const { return summonedHeroId_; }

private:
    std::uint32_t heroClassId_ = 0;
    std::uint32_t summonedHeroId_ = 0;
};

}  // namespace qorv::scene::hero
