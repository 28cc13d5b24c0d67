#pragma once
#include "mission/MissionFlow.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Base class for scenes that show entries of the mission queue, such as rewards, level-ups and unlocked features.
/// Server responses add these entries to the queue. The scene shows one entry at a time, and only while no popup,
/// message box or tutorial step is open. If a server call shows its result in a popup, the entries from its response
/// therefore appear after that popup has closed.
class MissionScene : public MessageBoxScene, private mission::MissionDelegate {
public:
    using MessageBoxScene::MessageBoxScene;
    void onEnter() override;
    void onExit() override;

protected:
    /// Calls `preloadEntry` for the entries that are already queued. Call this function at the end of `init`.
    void preloadMissions();
    /// Starts showing the queued entries. After `endMissions`, the remaining entries stay in the queue for the next
    /// scene.
    void startMissions();
    void endMissions() { showsMissions_ = false; }

    /// Prepares the scene for an entry that it will show later. For example, the town shows a button as locked if a
    /// tutorial will unlock it. Returns whether the next entry should be prepared as well.
    virtual bool preloadEntry(const mission::Entry& entry) {
        (void)entry;
        return false;
    }
    /// Shows the entry in a popup or in another scene. Returns false if this scene can't show it. The entry then stays
    /// in the queue for another scene.
    virtual bool showEntry(const mission::Entry& entry) = 0;
    /// Shows an entry that can follow any battle: a new player level, a new formation slot, a gift or an unlocked
    /// feature. Returns false for all other entries. Subclasses call it in `showEntry`.
    bool showPostBattleEntry(const mission::Entry& entry);

private:
    bool showGift(std::uint32_t event);
    bool showFeature(int feature);
    /// Shows a message with a single button, which calls `openScene`.
    void showMessageThenOpen(const char* textKey, void (*openScene)());
    bool preloadMission(const std::shared_ptr<mission::Entry>& entry) final { return preloadEntry(*entry); }
    bool processMission(const std::shared_ptr<mission::Entry>& entry) final;
    void checkMissionQueue(float);

    bool showsMissions_ = false;
    bool isCheckingQueue_ = false;
    bool wasCovered_ = true;  // whether the scene has been covered since the last queue check
    unsigned addedEntryCountAtLastCheck_ = 0;
};

}  // namespace qorv::scene
