// The base of the game's scenes.
#pragma once
#include "control/TouchPriority.h"
#include "engine/Director.h"
#include "scene/Ident.h"
#include "utility/Logger.h"
#include "utility/Nodes.h"

namespace qorv::scene {

/// Tells what it is, and carries the one bar of world news from scene to scene.
class GameScene : public engine::Scene {
public:
    using Ident = scene::Ident;

    explicit GameScene(Ident ident, bool announcementBarShown = true)
        : ident_(ident), announcementBarShown_(announcementBarShown) {}

    Ident ident() const { return ident_; }
    void showAnnouncementBar(bool shown);
    /// Where the player logs in again.
    static void gotoMainMenuScene();

    void onEnter() override;
    void onExit() override;

protected:
    /// Tables and pictures. For the constructor of every scene that replaces another.
    static void releaseUnused();
    /// While a show plays, nothing answers, message boxes included.
    void blockTouches(bool blocked);
    /// Makes a popup that the scene keeps, and shows when it is needed. False, with a line in the log, when it cannot
    /// be made.
    template <class Panel>
    bool makePopup(Owned<Panel>& popup, const char* name) {
        popup = uniqued_from_object(createNode<Panel>());
        if (!popup) LOG_ERROR("can't create the %s", name);
        return popup != nullptr;
    }
    /// The same for one that has something to tell.
    template <class Panel, class Scene>
    bool makePopup(Owned<Panel>& popup, void (Scene::*closed)(int reason), const char* name) {
        if (!makePopup(popup, name)) return false;
        popup->closedCallback = [this, closed](int reason) { (static_cast<Scene*>(this)->*closed)(reason); };
        return true;
    }

    Ident ident_;
    bool announcementBarShown_;

private:
    void addAnnouncementBar();
    void removeAnnouncementBar();
    Owned<control::TouchSwallower> blocker_;
};

}  // namespace qorv::scene
