#include "scene/NewsController.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/Server/Newsboard.pb.h"
#include "Routes.h"
#include "net/contract/Server.h"
#include "panel/FeatureCheck.h"
#include "panel/ServerCall.h"
#include "utility/Localization.h"

namespace qorv::scene {

bool NewsController::init() {
    newsboardPanel_ = uniqued_from_object(createNode<panel::newsboard::NewsboardPanel>());
    if (!newsboardPanel_) {
        LOG_ERROR("can't create the newsboard");
        return false;
    }
    newsboardPanel_->closedCallback = [this](int reason) { onClosed(reason); };
    return true;
}

void NewsController::requestNews() {
    using net::remote_api::contract::game::server::GetNewsboard;
    const auto showNews = [this](const GetNewsboard& response) {
        if (response.result().news_item_list().empty())
            scene_->showNotification(utility::localizedString("NO_AVAILABLE_NEWS"));
        else
            show(response.result());
    };
    panel::callServer<GetNewsboard>(scene_, "UPDATING_NEWSBOARD", showNews, {});
}

void NewsController::show(const pb::entity::game::server::Newsboard& news) {
    scene_->showAnnouncementBar(false);
    newsboardPanel_->setNews(news);
    if (!newsboardPanel_->parent()) scene_->addChild(newsboardPanel_.get());
}

/// Called when the news board closes. If the player tapped a button in a news item, opens the screen that the button
/// links to. `reason` identifies the button.
void NewsController::onClosed(int reason) {
    using namespace pb::entity::game::event_data;
    using namespace panel::newsboard;
    scene_->showAnnouncementBar(true);
    if (reason == kEquipmentStorage && panel::checkFeatureUnlocked(*scene_, EQUIPMENT)) routes::toEquipment();
    if (reason == kSkillStorage && panel::checkFeatureUnlocked(*scene_, SKILL)) routes::toSkills();
    if (reason == kHeroStorage) routes::toHeroes(kHeroes);
}

}  // namespace qorv::scene
