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
    static void bind(Binding<RewardItem>& b) {
        b.members({BOUND(icon_), BOUND(nameLabel_), BOUND(quantityLabel_), BOUND(qualityIcon_), BOUND(qualityParent_),
                   BOUND(soulIcon_), BOUND(fragmentIcon_)});
        b.embeds<control::QualityIcon, control::FragmentIcon>();
    }
    void onLayoutLoaded();

    void setLooted(const pb::entity::common::Looted& looted);
    void setItemClassId(std::uint32_t classId, std::uint32_t quantity);

    /// Plays the enter animation, then calls `shown`.
    void enter(std::function<void()> shown);
    void showAtOnce() { playTimeline("enter_no_ani"); }

private:
    void show(const control::DisplayData& look, bool isSoul);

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
    static void bind(Binding<RewardListPanel>& b) {
        b.members({BOUND(item1_), BOUND(item2_), BOUND(item3_), BOUND(item4_)}).embeds<RewardItem>();
    }
    /// Called after each call to `displayNextItem`: when the item is shown, or immediately if no slot is free.
    std::function<void()> displayItemCallback;

    void onLayoutLoaded();
    void setBattleResult(const pb::entity::game::battle_data::Result& result, bool animate);
    void displayNextItem();

private:
    std::array<RewardItem*, 4> places() const { return {item1_.get(), item2_.get(), item3_.get(), item4_.get()}; }

    unsigned next_ = UINT_MAX;
    Owned<RewardItem> item1_, item2_, item3_, item4_;
};

}  // namespace qorv::scene::battle_result
