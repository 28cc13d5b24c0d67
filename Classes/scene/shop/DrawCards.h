// Cards in the shop, one for each type of hero draw (random recruitment). A card shows which qualities or heroes can be
// drawn, and the price of the next draw.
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

/// Shows the number of free draws left, the time until the next free draw, or the price of a draw. The countdown
/// continues while another scene covers this one.
class DrawInfoControl : public LayoutWidget<DrawInfoControl> {
public:
    static constexpr auto kClass = "scene::shop::DrawInfoControl";
    static void bind(Binding<DrawInfoControl>& binding) {
        binding.members({LAYOUT_MEMBER(remainedTimesLabel_), LAYOUT_MEMBER(totalTimesLabel_),
                         LAYOUT_MEMBER(cooldownLabel_), LAYOUT_MEMBER(priceLabel_)});
    }
    void onLayoutLoaded();

    void setFreeTimes(std::uint32_t remainingFreeDraws, std::uint32_t maxFreeDraws);
    /// Starts a countdown of `seconds`. Until it ends, a draw costs `price`. Afterwards, `remainingFreeDraws` of
    /// `maxFreeDraws` free draws are available.
    void setCooldown(std::uint32_t seconds, std::uint32_t price, std::uint32_t remainingFreeDraws,
                     std::uint32_t maxFreeDraws);
    /// Shows that no free draws are left, and the price of a draw.
    void setRunOut(std::uint32_t price);
    /// Shows the price of a draw that is never free.
    void setPurchase(std::uint32_t price);

    /// Returns the current price of a draw, in diamonds.
    std::uint32_t price() const { return price_; }

private:
    enum Mode : int { kNone = -1, kFreeTimes, kCooldown, kRunOut, kPurchase };

    void setMode(Mode mode, std::uint32_t price);
    void updateCooldown(float elapsedSeconds);

    DisplayedValue<Mode> mode_{kNone};
    std::uint32_t price_ = 0;
    float remainingSeconds_ = 0;  // until the next free draw
    // Free draws available after the countdown, and their maximum number.
    std::uint32_t remainingFreeDraws_ = 0, maxFreeDraws_ = 0;
    utility::TickConnection countdown_;
    Owned<engine::TextLabel> remainedTimesLabel_, totalTimesLabel_, cooldownLabel_, priceLabel_;
};

/// Card that offers one type of hero draw. Its draw button does nothing until the server has sent the price.
class CardPanel : public LayoutWidget<CardPanel> {
public:
    static constexpr auto kClass = "scene::shop::CardPanel";
    static void bind(Binding<CardPanel>& binding) {
        binding.members({LAYOUT_MEMBER(drawInfoControl_), LAYOUT_MEMBER(drawButton_), LAYOUT_MEMBER(qualityIcon1_),
                         LAYOUT_MEMBER(qualityIcon2_), LAYOUT_MEMBER(qualityIcon3_), LAYOUT_MEMBER(qualityIcon4_),
                         LAYOUT_MEMBER(qualityIcon5_), LAYOUT_MEMBER(soulIcon1_), LAYOUT_MEMBER(soulIcon2_),
                         LAYOUT_MEMBER(soulIcon3_), LAYOUT_MEMBER(soulIcon4_)});
        binding.handlers({{"onDrawButtonClicked", &CardPanel::onDrawButtonClicked}});
        binding.buttonHandlers(&CardPanel::onSoulIconClicked, {{"onSoulIcon1ButtonClicked", 0},
                                                               {"onSoulIcon2ButtonClicked", 1},
                                                               {"onSoulIcon3ButtonClicked", 2},
                                                               {"onSoulIcon4ButtonClicked", 3}});
        binding.widgetClasses<DrawInfoControl, control::QualityIcon, control::Buttons<TouchPriority::kSceneButtons>>();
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
    static void bind(Binding<DrawCardPanel>& binding) {
        binding.members({LAYOUT_MEMBER(warriorDrawPanel_), LAYOUT_MEMBER(eliteDrawPanel_),
                         LAYOUT_MEMBER(kingDrawPanel_), LAYOUT_MEMBER(tenDrawPanel_)});
        binding.widgetClasses<CardPanel>();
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
    CardPanel* findCard(int drawType) const;

    Owned<CardPanel> warriorDrawPanel_, eliteDrawPanel_, kingDrawPanel_, tenDrawPanel_;
};

}  // namespace qorv::scene::shop
