/*
 * Connects the gallery's view to the server and to the other scenes. The first tab is chosen
 * before the request for the archive goes out, so entries look undiscovered until the response
 * reaches the list. A tap on a discovered entry opens its details. The exit button and a cancelled
 * request both lead back to town.
 */
#include "scene/gallery/GalleryScene.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Routes.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "panel/gallery/DetailPanels.h"
#include "scene/loading/LoadingScene.h"

namespace qorv::scene::gallery {

Scene::Scene() : ViewScene(Ident::kGallery) { releaseUnusedResources(); }

bool Scene::init(GalleryCatalog catalog) {
    if (!ViewScene::init()) return false;
    mainUi_->setInitialTab(catalog);
    mainUi_->buttonClickedCallback = [](int) { routes::toTown(); };
    mainUi_->list().itemClickedCallback = [this](unsigned recordIndex, int) { onItemClicked(recordIndex); };
    requestArchive();
    return true;
}

void Scene::onItemClicked(unsigned recordIndex) {
    IconListView& list = mainUi_->list();
    // Taps on undiscovered entries are ignored: no details and no scrolling.
    if (!list.isDiscovered(recordIndex)) return;
    panel::gallery::showDetail(this, list.rewardOf(recordIndex), panel::gallery::kSourceButton);
    // Integer division turns the entry's position into its row: with four per row, entry 9 is in
    // row 2, counted from 0.
    const unsigned rowIndex = recordIndex / IconListView::kInRow;
    list.verticalCenterForIndex(rowIndex);  // scrolls to the tapped row
}

void Scene::requestArchive() {
    using net::remote_api::contract::game::user_data::Archive;
    const auto showArchive = [this](const Archive& response) { mainUi_->list().refresh(response.result()); };
    panel::callServer<Archive>(this, "GETTING_GALLERY", showArchive, {.onCancelled = [] { routes::toTown(); }});
}

}  // namespace qorv::scene::gallery

void qorv::routes::toGallery() { toGallery(scene::gallery::kHeroes); }
void qorv::routes::toGallery(scene::gallery::GalleryCatalog catalog) {
    scene::loading::goTo<scene::gallery::Scene>(catalog);
}
