// The gallery: what the game has, what of it the player has met, and where the rest can be found.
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
    void onItemClicked(unsigned record);
    void askForArchive();
};

}  // namespace qorv::scene::gallery
