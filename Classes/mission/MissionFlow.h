// Turns the events of server answers into changes of the player model, at once, and into steps that scenes show in
// turn.
#pragma once
#include <list>
#include <memory>
#include <vector>

#include "mission/Entry.h"
#include "utility/Singleton.h"

namespace qorv::pb::entity::game::event_data {
class EventList;
class EventList_EventData;
}  // namespace qorv::pb::entity::game::event_data

namespace qorv::mission {

/// The scene that can show entries now.
class MissionDelegate {
public:
    /// True: it is being shown, and the delegate calls `checkNext` when that is over. False: it stays queued.
    virtual bool processMission(const std::shared_ptr<Entry>& entry) = 0;
    /// Prepares for an entry; true to be offered the next one too.
    virtual bool preloadMission(const std::shared_ptr<Entry>& entry) {
        (void)entry;
        return false;
    }

protected:
    ~MissionDelegate() = default;
};

/// The queue outlives scenes: what nobody can show now waits for the next delegate.
class MissionFlow : public utility::Singleton<MissionFlow> {
public:
    MissionFlow();

    /// Not owned. A scene sets itself when it starts, and clears it on leaving if it still stands here
    /// (scene/MissionScene.h).
    MissionDelegate* delegate = nullptr;

    void putMissionsWithEventList(const pb::entity::game::event_data::EventList& list, bool checkNow);
    void put(const std::shared_ptr<Entry>& entry, bool checkNow);
    /// Offers all entries again, from the first one.
    void checkFirst();
    /// Offers the entries after the last one offered; at most one is taken.
    void checkNext();
    void preload();
    void reset();
    void processDiffData(const pb::entity::game::event_data::EventList_EventData& event);

    const std::list<std::shared_ptr<Entry>>& queue() const { return queue_; }
    /// Grows with each entry that comes.
    unsigned arrivals() const { return arrivals_; }

private:
    void enqueue(const pb::entity::game::event_data::EventList_EventData& event);
    void advanceAndCheck();

    std::list<std::shared_ptr<Entry>> queue_;
    std::list<std::shared_ptr<Entry>>::iterator cursor_ = queue_.end();
    unsigned arrivals_ = 0;
    std::vector<std::shared_ptr<Entry>> offered_;  // while the delegate decides about them, the innermost last
};

}  // namespace qorv::mission
