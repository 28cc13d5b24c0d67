#include "scene/activity/styx_ferry/StyxData.h"

#include <algorithm>

namespace qorv::scene::activity::styx_ferry {

using namespace pb::entity::game::activity;

namespace {

std::uint32_t less(std::uint32_t left, std::uint32_t seconds) { return left - std::min(left, seconds); }

}  // namespace

void SecondsTick::start(std::function<void(std::uint32_t seconds)> counted) {
    rest_ = 0;
    connection_ = utility::GlobalScheduler::instance()->tickSignal.connect([this, counted](float passed) {
        rest_ += passed;
        const auto whole = std::uint32_t(rest_);
        rest_ -= float(whole);
        if (whole > 0) counted(whole);
    });
}

// --- StyxDataManager

void StyxDataManager::set(const Data& data) {
    CachedResponse::set(data);
    tick_.start([this](std::uint32_t seconds) { updateData(seconds); });
}

void StyxDataManager::clear() {
    CachedResponse::clear();
    tick_.stop();
}

void StyxDataManager::setGoods(const StyxTreasureBoxGainOutputData& draw) {
    Data* const data = held();
    if (!data) return;
    data->set_remaining_free_box_count(draw.left_free_box_count());
    data->set_box_price(draw.box_gain_price());
    if (!draw.has_box()) return;
    data->set_box_type(draw.box().box_type());
    *data->mutable_items() = draw.box().items();
}

void StyxDataManager::updateData(std::uint32_t seconds) {
    Data* const data = held();
    if (!data) return tick_.stop();
    data->set_next_seconds(less(data->next_seconds(), seconds));
    data->set_remaining_seconds(less(data->remaining_seconds(), seconds));
    data->set_activity_left_seconds(less(data->activity_left_seconds(), seconds));
    data->set_ferry_close_left_seconds(less(data->ferry_close_left_seconds(), seconds));
    // A ferry without remaining time has arrived, even if the latest response still reported it as moving.
    if (data->remaining_seconds() == 0 && (data->ferry_status() & FERRYING)) data->set_ferry_status(ARRIVED);
}

// --- StyxLootTargetList

StyxLootTargetList::StyxLootTargetList() {
    utility::Session::onNewSession([this] { clear(); });
}

void StyxLootTargetList::set(const Boxes& boxes) {
    boxes_ = boxes;
    tick_.stop();
    if (!empty()) tick_.start([this](std::uint32_t seconds) { updateData(seconds); });
}

void StyxLootTargetList::updateData(std::uint32_t seconds) {
    for (auto& box : boxes_) box.set_remaining_seconds(less(box.remaining_seconds(), seconds));
}

}  // namespace qorv::scene::activity::styx_ferry
