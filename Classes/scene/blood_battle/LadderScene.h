// Base class for the blood battle's scenes (it plays their music), and a mixin for views that show the player's boosts.
#pragma once
#include "Entity/Common/CommonTypes.pb.h"
#include "scene/ViewScene.h"
#include "scene/blood_battle/BattleDataManager.h"
#include "utility/Labels.h"
#include "utility/SoundManager.h"

namespace qorv::scene::blood_battle {

using Status = pb::entity::game::activity::BloodBattleStatusData;

template <class Ui>
class LadderScene : public ViewScene<Ui> {
public:
    explicit LadderScene(GameScene::Ident ident) : ViewScene<Ui>(ident) { this->releaseUnusedResources(); }
    void onEnter() override {
        ViewScene<Ui>::onEnter();
        constexpr bool kLoops = true;
        utility::SoundManager::instance().playMusic("media/music/campaign.mp3", kLoops);
    }
};

/// Mixin for views that show the player's current boosts. Binds the layout's labels for the boosted attributes.
class AdditionLabels {
protected:
    template <class Self>
    static void bindAdditions(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(attackLabel_), LAYOUT_MEMBER(defenseLabel_), LAYOUT_MEMBER(speedLabel_),
                         LAYOUT_MEMBER(intelligenceLabel_)});
    }
    void refreshStatusAdditions(const google::protobuf::RepeatedPtrField<Status::StatusAddition>& additions) {
        using namespace pb::entity::common;
        const std::pair<int, engine::TextLabel*> attributeLabels[] = {{ATTACK, attackLabel_.get()},
                                                                      {DEFENSE, defenseLabel_.get()},
                                                                      {SPEED, speedLabel_.get()},
                                                                      {INTELLIGENCE, intelligenceLabel_.get()}};
        for (const auto& addition : additions)
            if (addition.target() < ATTACK || addition.target() > INTELLIGENCE)
                LOG_INFO("Invalid addition target:%d", addition.target());
        for (const auto& [attribute, label] : attributeLabels) {
            std::uint32_t percent = 0;
            for (const auto& addition : additions)
                if (addition.target() == attribute) percent = addition.addition_percent();
            setLabel(label, percent, "+", "%");
        }
    }

private:
    Owned<engine::TextLabel> attackLabel_, defenseLabel_, speedLabel_, intelligenceLabel_;
};

}  // namespace qorv::scene::blood_battle
