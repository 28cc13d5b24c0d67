// The news, for scenes in which the player can read them.
#pragma once
#include "panel/newsboard/NewsboardPanel.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// A part of its scene. While the news stand there, the bar of world news is away.
class News {
public:
    explicit News(MessageBoxScene* scene) : scene_(scene) {}
    /// False when they cannot be shown.
    bool init();
    /// Asks the server for them.
    void ask();
    void show(const pb::entity::game::server::Newsboard& news);

private:
    void onClosed(int reason);

    MessageBoxScene* scene_;
    Owned<panel::newsboard::NewsboardPanel> newsboardPanel_;
};

}  // namespace qorv::scene
