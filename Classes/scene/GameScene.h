#pragma once
#include "control/TouchPriority.h"
#include "engine/Director.h"
#include "scene/Ident.h"
#include "utility/Logger.h"
#include "utility/Nodes.h"

namespace qorv::scene {

/// Base class for the game's scenes. Shows the announcement bar, unless the scene has disabled it. There is only one
/// bar: each scene takes it from the previous one.
class GameScene : public engine::Scene {
public:
    using Ident = scene::Ident;

    explicit GameScene(Ident ident, bool announcementBarShown = true)
        : ident_(ident), announcementBarShown_(announcementBarShown) {}

    Ident ident() const { return ident_; }
    void showAnnouncementBar(bool shown);
    /// Returns to the title screen, where the player logs in again.
    static void gotoMainMenuScene();

    void onEnter() override;
    void onExit() override;

protected:
    /// Frees memory by releasing unused game tables and pictures. Most scenes call this function in their constructor.
    static void releaseUnusedResources();
    /// Blocks or unblocks all touches in the scene, including those on message boxes. Used while an animation is
    /// playing.
    void setTouchesBlocked(bool blocked);
    /// Creates a popup that the scene owns and can show later. Logs an error and returns false if the popup can't be
    /// created.
    template <class Panel>
    bool createPopup(Owned<Panel>& popup, const char* name) {
        popup = uniqued_from_object(createNode<Panel>());
        if (!popup) LOG_ERROR("can't create the %s", name);
        return popup != nullptr;
    }
    /// Overload that also sets the method to call when the popup closes. The method receives the close reason.
    template <class Panel, class Scene>
    bool createPopup(Owned<Panel>& popup, void (Scene::*onClosed)(int reason), const char* name) {
        if (!createPopup(popup, name)) return false;
        popup->closedCallback = [this, onClosed](int reason) { (static_cast<Scene*>(this)->*onClosed)(reason); };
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
