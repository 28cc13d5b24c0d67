#include "scene/gallery/GalleryScene.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Routes.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "panel/gallery/DetailPanels.h"
#include "scene/loading/LoadingScene.h"

namespace qorv::scene::gallery {

Scene::Scene() : ViewScene(Ident::kGallery) { releaseUnused(); }

bool Scene::init(GalleryCatalog catalog) {
    if (!ViewScene::init()) return false;
    mainUi_->startWith(catalog);
    mainUi_->buttonClickedCallback = [](int) { routes::toTown(); };
    mainUi_->list().itemClickedCallback = [this](unsigned record, int) { onItemClicked(record); };
    askForArchive();
    return true;
}

void Scene::onItemClicked(unsigned record) {
    IconListView& list = mainUi_->list();
    if (!list.isMet(record)) return;
    panel::gallery::showDetail(this, list.thing(record), panel::gallery::kSourceButton);
    list.verticalCenterForIndex(record / IconListView::kInRow);
}

void Scene::askForArchive() {
    using net::remote_api::contract::game::user_data::Archive;
    panel::callServer<Archive>(this, "GETTING_GALLERY",
                               [this](const Archive& answer) { mainUi_->list().refresh(answer.result()); },
                               {.cancelled = [] { routes::toTown(); }});
}

}  // namespace qorv::scene::gallery

void qorv::routes::toGallery() { toGallery(scene::gallery::kHeroes); }
void qorv::routes::toGallery(scene::gallery::GalleryCatalog catalog) {
    scene::loading::goTo<scene::gallery::Scene>(catalog);
}
