// Rewards from a battle. Coins and diamonds are shown immediately, then the other rewards appear one by one.
#pragma once
#include <array>
#include <cstdint>
#include <functional>

#include "control/DisplayData.h"
#include "control/Icons.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::game::battle_data {
class Result;
}

namespace qorv::scene::battle_result {

class RewardItem : public LayoutWidget<RewardItem> {
public:
    static constexpr auto kClass = "scene::battle_result::RewardItem";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/fragment/reward_item";
    static void bind(Binding<RewardItem>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(quantityLabel_),
                         LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(qualityParent_), LAYOUT_MEMBER(soulIcon_),
                         LAYOUT_MEMBER(fragmentIcon_)});
        binding.widgetClasses<control::QualityIcon, control::FragmentIcon>();
    }
    void onLayoutLoaded();

    void setLooted(const pb::entity::common::Looted& looted);
    void setItemClassId(std::uint32_t classId, std::uint32_t quantity);

    void playEnterAnimation(std::function<void()> finishedCallback);
    void showWithoutAnimation() { playTimeline("enter_no_ani"); }

private:
    void show(const control::DisplayData& displayData, bool isSoul);

    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    engine::Ref<engine::Font> nameFont_;  // original font; long names use a smaller one
    Owned<engine::TextLabel> quantityLabel_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<engine::Node> qualityParent_;
    Owned<engine::Node> soulIcon_;
    Owned<control::FragmentIcon> fragmentIcon_;
};

class RewardListPanel : public LayoutWidget<RewardListPanel> {
public:
    static constexpr auto kClass = "scene::battle_result::RewardListPanel";
    static void bind(Binding<RewardListPanel>& binding) {
        binding.members({LAYOUT_MEMBER(item1_), LAYOUT_MEMBER(item2_), LAYOUT_MEMBER(item3_), LAYOUT_MEMBER(item4_)})
            .widgetClasses<RewardItem>();
    }
    /// Called after each call to `displayNextItem`, once the item is shown, or immediately if no slot is free.
    std::function<void()> displayItemCallback;

    void onLayoutLoaded();
    void setBattleResult(const pb::entity::game::battle_data::Result& result, bool isAnimated);
    /// Shows the next reward with an animation.
    void displayNextItem();

private:
    std::array<RewardItem*, 4> itemSlots() const { return {item1_.get(), item2_.get(), item3_.get(), item4_.get()}; }

    // Index of the slot for the next reward. Until `setBattleResult` is called, there is no free slot, so
    // `displayNextItem` only calls its callback.
    unsigned nextSlotIndex_ = UINT_MAX;
    Owned<RewardItem> item1_, item2_, item3_, item4_;
};

}  // namespace qorv::scene::battle_result
