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

constexpr std::uint32_t kFirstBox = 17014;
constexpr const char* kTimelines[] = {"golden", "silver", "bronze", "wooden"};  // in the order of the chests' class IDs

}  // namespace

LAYOUT_CLASS(OpeningBoxAnimationNode, kTimelines);
LAYOUT_CLASS(OpeningBoxUi);

void OpeningBoxAnimationNode::runAnimationForItemClassId(std::uint32_t classId, std::function<void()> finished) {
    const bool isKnown = classId - kFirstBox < std::size(kTimelines);
    setVisible(isKnown);
    if (!isKnown) return finished();
    playTimeline(kTimelines[classId - kFirstBox], std::move(finished));
}

void OpeningBoxUi::onEnter() {
    PopupView::onEnter();
    SoundManager::instance().playUiEffect(SoundManager::kOpenBox);
}

void OpeningBoxPanel::open(std::uint32_t boxClassId, std::uint32_t count) {
    isPlaying_ = true;
    view()->runAnimationForItemClassId(boxClassId, [this] { isPlaying_ = false; });
    const auto show = [this, boxClassId, count](const ItemUse& answer) {
        TalkingDataSdk::instance().itemUseFinished(boxClassId, count);
        showLoots(answer.result().items());
    };
    callServer<ItemUse>(
        this, "USING_ITEM", show,
        {.cancelled = [this] { view()->closeWithReason(kGivenUp); }, .isPlaying = [this] { return isPlaying_; }},
        boxClassId, count);
}

void OpeningBoxPanel::showLoots(const item_received::Loots& loots) {
    view()->hideBox();
    const auto close = [this] { view()->closeWithReason(kOpened); };
    if (!item_received::showRewardsInPopup(this, loots, close)) close();
}

}  // namespace qorv::panel::opening_box
