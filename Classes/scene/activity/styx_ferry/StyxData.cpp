#include "scene/activity/styx_ferry/StyxData.h"

#include <algorithm>

namespace qorv::scene::activity::styx_ferry {

using namespace pb::entity::game::activity;

namespace {

/// Subtracts `elapsedSeconds` from the remaining time. The result is never negative.
std::uint32_t countDown(std::uint32_t remainingSeconds, std::uint32_t elapsedSeconds) {
    return remainingSeconds - std::min(remainingSeconds, elapsedSeconds);
}

}  // namespace

void SecondsTimer::start(std::function<void(std::uint32_t elapsedSeconds)> onSecondsElapsed) {
    unreportedSeconds_ = 0;
    connection_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this, onSecondsElapsed](float elapsedSeconds) {
            unreportedSeconds_ += elapsedSeconds;
            const auto wholeSeconds = std::uint32_t(unreportedSeconds_);
            unreportedSeconds_ -= float(wholeSeconds);
            if (wholeSeconds > 0) onSecondsElapsed(wholeSeconds);
        });
}

// --- StyxDataManager

void StyxDataManager::set(const Data& data) {
    CachedResponse::set(data);
    timer_.start([this](std::uint32_t elapsedSeconds) { updateData(elapsedSeconds); });
}

void StyxDataManager::clear() {
    CachedResponse::clear();
    timer_.stop();
}

void StyxDataManager::updateGoods(const StyxTreasureBoxGainOutputData& output) {
    Data* const data = mutableData();
    if (!data) return;
    data->set_remaining_free_box_count(output.left_free_box_count());
    data->set_box_price(output.box_gain_price());
    if (!output.has_box()) return;
    data->set_box_type(output.box().box_type());
    *data->mutable_items() = output.box().items();
}

void StyxDataManager::updateData(std::uint32_t elapsedSeconds) {
    Data* const data = mutableData();
    if (!data) return timer_.stop();
    data->set_next_seconds(countDown(data->next_seconds(), elapsedSeconds));
    data->set_remaining_seconds(countDown(data->remaining_seconds(), elapsedSeconds));
    data->set_activity_left_seconds(countDown(data->activity_left_seconds(), elapsedSeconds));
    data->set_ferry_close_left_seconds(countDown(data->ferry_close_left_seconds(), elapsedSeconds));
    // The ferry has arrived once no time remains, even if the latest response still reported it as moving.
    const bool hasArrived = data->remaining_seconds() == 0 && (data->ferry_status() & FERRYING);
    if (hasArrived) data->set_ferry_status(ARRIVED);
}

// --- StyxLootTargetList

StyxLootTargetList::StyxLootTargetList() {
    utility::Session::onNewSession([this] { clear(); });
}

void StyxLootTargetList::set(const Boxes& boxes) {
    boxes_ = boxes;
    timer_.stop();
    if (!empty()) timer_.start([this](std::uint32_t elapsedSeconds) { updateData(elapsedSeconds); });
}

void StyxLootTargetList::updateData(std::uint32_t elapsedSeconds) {
    for (auto& box : boxes_) box.set_remaining_seconds(countDown(box.remaining_seconds(), elapsedSeconds));
}

}  // namespace qorv::scene::activity::styx_ferry
