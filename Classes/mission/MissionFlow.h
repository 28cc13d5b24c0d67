// Handles the events in server responses: applies changes to the player's data immediately, and keeps popups and
// tutorials in a queue until a scene shows them.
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

/// Interface for the scene that currently shows entries from the queue.
class MissionDelegate {
public:
    /// Shows an entry. Returns true if the scene has accepted it; the entry is then removed from the queue, and the
    /// delegate must call `checkNext` or `checkFirst` to receive another one. Returns false to leave the entry in the
    /// queue.
    virtual bool processMission(const std::shared_ptr<Entry>& entry) = 0;
    /// Prepares the scene for an entry that it will show later. Returns whether to prepare it for the next entry, too.
    virtual bool preloadMission(const std::shared_ptr<Entry>& entry) {
        (void)entry;
        return false;
    }

protected:
    ~MissionDelegate() = default;
};

/// Queue of entries that are waiting to be shown. If the current scene can't show an entry, the entry stays in the
/// queue for another scene.
class MissionFlow : public utility::Singleton<MissionFlow> {
public:
    MissionFlow();

    /// Scene that currently shows the entries; not owned. Each scene registers itself here when it starts. On exit it
    /// resets the pointer, unless another scene has already registered (see scene/MissionScene.h).
    MissionDelegate* delegate = nullptr;

    // Add entries to the queue. If `checkNow` is true, the queued entries are then offered to the delegate.
    void putMissionsWithEventList(const pb::entity::game::event_data::EventList& list, bool checkNow);
    void put(const std::shared_ptr<Entry>& entry, bool checkNow);
    /// Offers the queued entries to the delegate, starting with the first one, until the delegate accepts one.
    void checkFirst();
    /// Like `checkFirst`, but starts after the entry that was offered last.
    void checkNext();
    void preload();
    void reset();
    void processDiffData(const pb::entity::game::event_data::EventList_EventData& event);

    const std::list<std::shared_ptr<Entry>>& queue() const { return queue_; }
    /// Total number of entries that have ever been added. Scenes compare it with an earlier value to detect new
    /// entries.
    unsigned addedEntryCount() const { return addedEntryCount_; }

private:
    /// Applies a change to the player's data, or adds an entry to the queue.
    void handleEvent(const pb::entity::game::event_data::EventList_EventData& event);
    /// Offers the entries that follow the one at the cursor, or all entries if the cursor is at the end of the queue.
    void checkAfterCursor();

    std::list<std::shared_ptr<Entry>> queue_;
    std::list<std::shared_ptr<Entry>>::iterator cursor_ = queue_.end();  // entry that `checkNext` offers next
    unsigned addedEntryCount_ = 0;
    std::vector<std::shared_ptr<Entry>> offeredEntries_;  // entries whose `processMission` call hasn't returned yet
};

}  // namespace qorv::mission
