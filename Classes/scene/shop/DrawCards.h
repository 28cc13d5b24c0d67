// Cards for the different ways to recruit heroes (`draw` in the code). Each card shows which qualities or heroes are
// possible, and the price of the next draw.
#pragma once
#include <array>
#include <optional>

#include "control/Icons.h"
#include "control/TouchPriority.h"
#include "utility/GlobalScheduler.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}
namespace qorv::pb::entity::game::server {
class BarPolicy;
}

namespace qorv::scene::shop {

/// Shows how many free draws are left, the time until the next free draw, or the price of a draw. The countdown
/// continues while another scene covers this one.
class DrawInfoControl : public LayoutWidget<DrawInfoControl> {
public:
    static constexpr auto kClass = "scene::shop::DrawInfoControl";
    static void bind(Binding<DrawInfoControl>& b) {
        b.members({BOUND(remainedTimesLabel_), BOUND(totalTimesLabel_), BOUND(cooldownLabel_), BOUND(priceLabel_)});
    }
    void onLayoutLoaded();

    void setFreeTimes(std::uint32_t left, std::uint32_t limit);
    /// Starts a countdown of `seconds`. Until it ends, a draw costs `cost`. Afterwards, `left` of `limit` free draws
    /// are available.
    void setCooldown(std::uint32_t seconds, std::uint32_t cost, std::uint32_t left, std::uint32_t limit);
    void setRunOut(std::uint32_t cost);
    void setPurchase(std::uint32_t cost);

    /// Returns the current price of a draw, in diamonds.
    std::uint32_t price() const { return price_; }

private:
    enum Mode : int { kNone = -1, kFreeTimes, kCooldown, kRunOut, kPurchase };

    void setMode(Mode mode, std::uint32_t price);
    void updateCooldown(float seconds);

    ShownValue<Mode> mode_{kNone};
    std::uint32_t price_ = 0;
    float remaining_ = 0;
    std::uint32_t savedLeft_ = 0, savedLimit_ = 0;
    utility::TickConnection countdown_;
    Owned<engine::TextLabel> remainedTimesLabel_, totalTimesLabel_, cooldownLabel_, priceLabel_;
};

/// Card for one kind of draw. Its draw button has no effect until the server has sent the price.
class CardPanel : public LayoutWidget<CardPanel> {
public:
    static constexpr auto kClass = "scene::shop::CardPanel";
    static void bind(Binding<CardPanel>& b) {
        b.members({BOUND(drawInfoControl_), BOUND(drawButton_), BOUND(qualityIcon1_), BOUND(qualityIcon2_),
                   BOUND(qualityIcon3_), BOUND(qualityIcon4_), BOUND(qualityIcon5_), BOUND(soulIcon1_),
                   BOUND(soulIcon2_), BOUND(soulIcon3_), BOUND(soulIcon4_)});
        b.handlers({{"onDrawButtonClicked", &CardPanel::onDrawButtonClicked}});
        b.codes(&CardPanel::onSoulIconClicked, {{"onSoulIcon1ButtonClicked", 0},
                                                {"onSoulIcon2ButtonClicked", 1},
                                                {"onSoulIcon3ButtonClicked", 2},
                                                {"onSoulIcon4ButtonClicked", 3}});
        b.embeds<DrawInfoControl, control::QualityIcon, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int drawType)> drawButtonCallback;
    std::function<void(std::uint32_t heroClassId)> showHeroDetailCallback;

    void onLayoutLoaded(int drawType);
    void setBarPolicyData(const pb::entity::game::server::BarPolicy& policy);
    /// Returns the price in diamonds, or no value before the first call to `setBarPolicyData`.
    std::optional<std::uint32_t> price() const;
    engine::Node* drawButton() const { return drawButton_.get(); }

private:
    void onDrawButtonClicked();
    void onSoulIconClicked(int index);
    void setQualities(const pb::entity::game::server::BarPolicy& policy);
    void setSoulIcons(const pb::entity::game::server::BarPolicy& policy);
    void setDrawInfoControl(const pb::entity::game::server::BarPolicy& policy);

    int drawType_ = 0;
    std::array<std::uint32_t, 4> heroClassIds_{};  // heroes that the soul icons show; 0 for an empty icon
    Owned<DrawInfoControl> drawInfoControl_;
    Owned<engine::Node> drawButton_;
    Owned<control::QualityIcon> qualityIcon1_, qualityIcon2_, qualityIcon3_, qualityIcon4_, qualityIcon5_;
    Owned<engine::Sprite> soulIcon1_, soulIcon2_, soulIcon3_, soulIcon4_;
};

class DrawCardPanel : public LayoutWidget<DrawCardPanel> {
public:
    using Policies = google::protobuf::RepeatedPtrField<pb::entity::game::server::BarPolicy>;

    static constexpr auto kClass = "scene::shop::DrawCardPanel";
    static void bind(Binding<DrawCardPanel>& b) {
        b.members({BOUND(warriorDrawPanel_), BOUND(eliteDrawPanel_), BOUND(kingDrawPanel_), BOUND(tenDrawPanel_)});
        b.embeds<CardPanel>();
    }
    std::function<void(int drawType)> drawButtonCallback;
    std::function<void(std::uint32_t heroClassId)> showHeroDetailCallback;

    void onLayoutLoaded();
    /// Updates the cards for which `policies` contains an entry. All other cards stay unchanged.
    void setBarPolicyDataList(const Policies& policies);
    /// Returns the price in diamonds, or no value if the server hasn't sent it yet.
    std::optional<std::uint32_t> currentPriceForDraw(int drawType) const;
    std::vector<engine::Node*> drawButtons() const;

private:
    /// Returns the cards in the order of their draw types, which start at 1.
    std::array<CardPanel*, 4> cards() const;
    /// Returns null if there is no card for this draw type.
    CardPanel* cardFor(int drawType) const;

    Owned<CardPanel> warriorDrawPanel_, eliteDrawPanel_, kingDrawPanel_, tenDrawPanel_;
};

}  // namespace qorv::scene::shop
