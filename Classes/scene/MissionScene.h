// The base of the scenes that show what the server wants shown next.
#pragma once
#include "mission/MissionFlow.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// One thing after the other: while a popup, a box or a tutorial step stands on the scene, it takes no entry; once
/// nothing does, the queue is asked again from its first entry. So an answer's own result comes first.
class MissionScene : public MessageBoxScene, private mission::MissionDelegate {
public:
    using MessageBoxScene::MessageBoxScene;
    void onEnter() override;
    void onExit() override;

protected:
    /// Makes ready for the entries that wait already. For the end of `init`.
    void preloadMissions();
    /// From now on the scene shows entries, until it ends the chain: then they wait for the next scene.
    void startMissions();
    void endMissions() { shows_ = false; }

    /// Prepares for an entry; true to be told of the next one too.
    virtual bool preloadEntry(const mission::Entry& entry) {
        (void)entry;
        return false;
    }
    /// Shows the entry, by a popup or another scene; false leaves it for other scenes.
    virtual bool showEntry(const mission::Entry& entry) = 0;
    /// For that, what fights bring wherever they were fought: a new level, room in the formation, a gift, a feature
    /// that has opened. False for all else.
    bool showGain(const mission::Entry& entry);

private:
    bool announceGift(std::uint32_t event);
    bool introduceFeature(int feature);
    /// One thing to answer.
    void tellThenGo(const char* textKey, void (*go)());
    bool preloadMission(const std::shared_ptr<mission::Entry>& entry) final { return preloadEntry(*entry); }
    bool processMission(const std::shared_ptr<mission::Entry>& entry) final;
    void lookForMissions(float);

    bool shows_ = false;
    bool asks_ = false;       // only then is an entry taken
    bool wasCovered_ = true;  // since the queue was asked last
    unsigned arrivals_ = 0;   // that the queue had then
};

}  // namespace qorv::scene
