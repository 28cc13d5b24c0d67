#pragma once
#include "panel/newsboard/NewsboardPanel.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Shows the news board in a scene, which must own this object. The announcement bar is hidden while the news board is
/// open.
class NewsController {
public:
    explicit NewsController(MessageBoxScene* scene) : scene_(scene) {}
    /// Returns false if the news board can't be created.
    bool init();
    /// Requests the news from the server and shows it.
    void requestNews();
    void show(const pb::entity::game::server::Newsboard& news);

private:
    void onClosed(int reason);

    MessageBoxScene* scene_;
    Owned<panel::newsboard::NewsboardPanel> newsboardPanel_;
};

}  // namespace qorv::scene
