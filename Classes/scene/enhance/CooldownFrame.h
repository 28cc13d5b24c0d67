#pragma once
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::pb::entity::game::user_data {
class ForgeData;
}

namespace qorv::scene::enhance {

/// Gauge that shows the forge's heat as the time until the forge has cooled down. Counts down between server responses.
/// When a response changes the value, the gauge drops immediately or rises within half a second.
class CooldownFrame : public LayoutWidget<CooldownFrame> {
public:
    static constexpr auto kClass = "scene::enhance::CooldownFrame";
    static void bind(Binding<CooldownFrame>& binding) {
        binding.members({LAYOUT_MEMBER(normalProgressBar_), LAYOUT_MEMBER(cooldownProgressBar_),
                         LAYOUT_MEMBER(durationLabel_), LAYOUT_MEMBER(nextDurationLabel_)});
    }
    void onLayoutLoaded();
    void onEnter() override;

    /// Shows how many seconds the next enhancement adds to the cooldown.
    void setNextDuration(std::uint32_t seconds);
    void refreshWithData(const pb::entity::game::user_data::ForgeData& data);
    /// Pauses the gauge if `updatable` is false. The forge itself continues to cool down.
    void setUpdatable(bool updatable) { isPaused_ = !updatable; }
    /// Returns the time until the forge has cooled down, rounded up.
    std::uint32_t remainingMinutes() const;

private:
    enum Mode : int { kNormal, kCooldown };

    void update(float seconds);
    void refresh();
    float percentOfCapacity(float cooldownSeconds) const;
    void setMode(Mode mode);

    Owned<engine::Sprite> normalProgressBar_, cooldownProgressBar_;
    Owned<engine::TextLabel> durationLabel_, nextDurationLabel_;
    engine::Ref<engine::ProgressBar> bars_[2];  // indexed by `Mode`
    // Invalid initial values, so that the first mode and the first duration always count as changed and are displayed.
    DisplayedValue<Mode> mode_{Mode(2)};
    DisplayedValue<int> labelSeconds_{-1};
    bool isPaused_ = false;
    bool isOverheating_ = false;
    // Time on the monotonic clock, in milliseconds, at which the forge will have cooled down. This clock also advances
    // while the game is suspended or another scene covers this one.
    std::int64_t cooldownEndMilliseconds_ = 0;

    float capacitySeconds_ = 0;   // cooldown at which the gauge is full
    float remainingSeconds_ = 0;  // until the forge has cooled down
    float displayedSeconds_ = 0;  // follows `remainingSeconds_`, but rises gradually
    float risePerSecond_ = 0;     // increase of `displayedSeconds_` per second until it reaches `remainingSeconds_`
};

}  // namespace qorv::scene::enhance
