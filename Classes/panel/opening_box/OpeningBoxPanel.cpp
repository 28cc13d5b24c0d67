#include "panel/opening_box/OpeningBoxPanel.h"

#include "Entity/Game/UserData/ItemUseData.pb.h"
#include "TalkingDataSdk.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "utility/SoundManager.h"

namespace qorv::panel::opening_box {
namespace {

using net::remote_api::contract::game::user_data::ItemUse;
using utility::SoundManager;

constexpr std::uint32_t kFirstChestClassId = 17014;
constexpr const char* kTimelines[] = {"golden", "silver", "bronze", "wooden"};  // in the order of the chests' class IDs

}  // namespace

LAYOUT_CLASS(OpeningBoxAnimationNode, kTimelines);
LAYOUT_CLASS(OpeningBoxUi);

void OpeningBoxAnimationNode::runAnimationForItemClassId(std::uint32_t classId, std::function<void()> onFinished) {
    // For lower class IDs, the index wraps around to a huge number, so that no timeline is found.
    const std::uint32_t timelineIndex = classId - kFirstChestClassId;
    const bool hasAnimation = timelineIndex < std::size(kTimelines);
    setVisible(hasAnimation);
    if (hasAnimation)
        playTimeline(kTimelines[timelineIndex], std::move(onFinished));
    else
        onFinished();
}

void OpeningBoxUi::onEnter() {
    PopupView::onEnter();
    SoundManager::instance().playUiEffect(SoundManager::kOpenBox);
}

void OpeningBoxPanel::open(std::uint32_t boxClassId, std::uint32_t count) {
    isAnimationPlaying_ = true;
    view()->runAnimationForItemClassId(boxClassId, [this] { isAnimationPlaying_ = false; });
    const auto showContents = [this, boxClassId, count](const ItemUse& response) {
        TalkingDataSdk::instance().itemUseFinished(boxClassId, count);
        showLoots(response.result().items());
    };
    callServer<ItemUse>(this, "USING_ITEM", showContents,
                        {.onCancelled = [this] { view()->closeWithReason(kCancelled); },
                         .isAnimating = [this] { return isAnimationPlaying_; }},
                        boxClassId, count);
}

void OpeningBoxPanel::showLoots(const item_received::Loots& loots) {
    view()->hideBox();
    const auto close = [this] { view()->closeWithReason(kOpened); };
    const bool hasRewards = item_received::showRewardsInPopup(this, loots, close);
    if (!hasRewards) close();
}

}  // namespace qorv::panel::opening_box
