// Gallery scene, which lists all heroes, equipment and skills in the game. For entries that the player has discovered,
// it shows the details and where to get more of them.
#pragma once
#include "scene/ViewScene.h"
#include "scene/gallery/GalleryViews.h"

namespace qorv::scene::gallery {

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(GalleryCatalog catalog);

private:
    void onItemClicked(unsigned recordIndex);
    /// Requests the list of heroes, equipment and skills that the player has discovered.
    void requestArchive();
};

}  // namespace qorv::scene::gallery
