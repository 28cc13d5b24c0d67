// The forge's heat: it rises with use, and cools down with time.
#pragma once
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::game::user_data {
class ForgeData;
}

namespace qorv::scene::enhance {

/// Counts down by itself between the server's answers. What is drawn drops at once, and rises within half a second.
class CooldownFrame : public LayoutWidget<CooldownFrame> {
public:
    static constexpr auto kClass = "scene::enhance::CooldownFrame";
    static void bind(Binding<CooldownFrame>& b) {
        b.members(
            {BOUND(normalProgressBar_), BOUND(cooldownProgressBar_), BOUND(durationLabel_), BOUND(nextDurationLabel_)});
    }
    void onLayoutLoaded();
    void onEnter() override;

    /// What the next use would add.
    void setNextDuration(std::uint32_t seconds);
    void refreshWithData(const pb::entity::game::user_data::ForgeData& data);
    /// While it is not, the picture stands still, and the forge cools on.
    void setUpdatable(bool updatable) { updatable_ = updatable; }
    std::uint32_t minutesLeft() const;

private:
    enum Mode : int { kNormal, kCooldown };

    void update(float seconds);
    void refresh();
    float percentOf(float seconds) const;
    void setMode(Mode mode);

    Owned<engine::Sprite> normalProgressBar_, cooldownProgressBar_;
    Owned<engine::TextLabel> durationLabel_, nextDurationLabel_;
    engine::Ref<engine::ProgressBar> bars_[2];  // by mode
    ShownValue<Mode> mode_{Mode(2)};
    ShownValue<int> shownSeconds_{-1};
    bool updatable_ = true;
    bool isOverheating_ = false;
    std::int64_t coldAt_ = 0;  // by the monotonic clock: it cools also while the game sleeps or another scene covers it

    // In seconds.
    float capacity_ = 0;
    float heat_ = 0;
    float shown_ = 0;
    float speed_ = 0;  // a second, towards the heat
};

}  // namespace qorv::scene::enhance
