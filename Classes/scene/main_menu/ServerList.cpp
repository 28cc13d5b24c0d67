#include "scene/main_menu/ServerList.h"

#include "utility/Labels.h"
#include "utility/SoundManager.h"

namespace qorv::scene::main_menu {

LAYOUT_CLASS(ServerListUi);
LAYOUT_CLASS(ServerListContent);
LAYOUT_CLASS(ServerListItem, "normal", "selected", "begin_change", "end_change");
LAYOUT_CLASS(ServerStatusIcon, "normal", "busy", "unavailable");

ServerGroup::ServerGroup(const GameServerSequence& all, const GameServerSequence& current,
                         const GameServerSequence& recent)
    : allServers(all), recentServers(recent) {
    if (all.servers().empty()) LOG_WARNING("No game server!");
    for (const GameServerSequence* list : {&current, &recent, &all}) {
        if (list->servers().empty()) continue;
        chosen = list->servers(0);
        break;
    }
}

void ServerGroup::choose(std::uint32_t id) {
    for (const GameServer& server : allServers.servers())
        if (server.unique_id() == id) chosen = server;
}

// --- Server status and server item

void ServerStatusIcon::setState(GameServer::State state) {
    if (std::exchange(state_, state) != state) showState();
}

void ServerStatusIcon::showState() {
    playTimeline(state_ == GameServer::BUSY ? "busy" : state_ == GameServer::UNAVAILABLE ? "unavailable" : "normal");
}

void ServerListItem::onLayoutLoaded() {
    playTimeline("normal");
    initWidget(statusIcon_);
}

void ServerListItem::onEnter() {
    LayoutWidget::onEnter();
    // The list may have been closed during the animation of `changeGameServer`.
    setGameServer(GameServer(server_));
    playTimeline(selected_ ? "selected" : "normal");
}

void ServerListItem::setGameServer(const GameServer& server) {
    server_ = server;
    constexpr float kRim = 8;
    const float width = contentSize().width - kRim - nameLabel_->position().x;
    nameLabel_->setText(elidedText(width, server.name(), nameLabel_->font()));
    statusIcon_->setState(server.state());
}

void ServerListItem::changeGameServer(const GameServer& server) {
    server_ = server;
    setTimelineDelegate(this);
    playTimeline("begin_change");
}

void ServerListItem::onAnimationSequenceCompleted(const std::string& name) {
    if (name != "begin_change") return;
    setTimelineDelegate(nullptr);
    setGameServer(GameServer(server_));
    playTimeline("end_change");
}

void ServerListItem::setSelected(bool selected) {
    if (std::exchange(selected_, selected) != selected) playTimeline(selected ? "selected" : "normal");
}

void ServerListItem::onClicked() {
    if (selected_) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    setSelected(true);
    safeCallFunction(clickCallback, this);
}

// --- Server grids

void ServerListContent::onLayoutLoaded() {
    recent_ = {recentServerListTitle_.get(), recentServerListItemNode_.get(), {}};
    all_ = {allServerListTitle_.get(), allServerListItemNode_.get(), {}};
    rowHeight_ = allServerListItemNode_->contentSize().height;
}

void ServerListContent::setServerGroup(const ServerGroup& group, const GameServer& current) {
    LOG_INFO("Number of recent servers:%d", group.recentServers.servers_size());
    fill(recent_, group.recentServers, current);
    LOG_INFO("Number of all servers:%d", group.allServers.servers_size());
    fill(all_, group.allServers, current);

    // Hide the list of recent servers if the player hasn't played on any server yet.
    const bool hasRecent = !group.recentServers.servers().empty();
    recentServerListRoot_->setVisible(hasRecent);
    if (!hasRecent) setContentSize({contentSize().width, recentServerListRoot_->position().y});
}

void ServerListContent::fill(Grid& grid, const GameServerSequence& servers, const GameServer& current) {
    const int rows = (servers.servers_size() + 1) / 2;
    resize(grid, float(rows) * rowHeight_);
    for (const auto& item : grid.items) item->removeFromParent();
    grid.items.clear();
    const float width = grid.itemNode->contentSize().width;
    for (int index = 0; index < servers.servers_size(); ++index) {
        const engine::Ref<ServerListItem> item = ServerListItem::load();
        if (!item) return;
        item->setGameServer(servers.servers(index));
        item->clickCallback = [this](ServerListItem* clicked) { onServerListItemSelected(clicked); };
        item->setSelected(item->server().unique_id() == current.unique_id());
        const int rowFromBelow = rows - (index / 2 + 1);
        item->setPosition({width * (index % 2 == 0 ? 0.25f : 0.75f), (float(rowFromBelow) + 0.5f) * rowHeight_});
        grid.itemNode->addChild(item.get());
        grid.items.push_back(item);
    }
}

/// Changes the height of a grid and moves everything above it accordingly.
void ServerListContent::resize(const Grid& grid, float height) {
    const float shrunk = grid.itemNode->contentSize().height - height;
    if (shrunk == 0) return;
    const auto lower = [shrunk](engine::Node* node) {
        node->setPosition({node->position().x, node->position().y - shrunk});
    };
    grid.itemNode->setContentSize({grid.itemNode->contentSize().width, height});
    lower(grid.title);
    if (&grid == &all_) lower(recentServerListRoot_.get());
    setContentSize({contentSize().width, contentSize().height - shrunk});
}

void ServerListContent::onServerListItemSelected(ServerListItem* selected) {
    const GameServer server = selected->server();
    for (const Grid* grid : {&recent_, &all_})
        for (const auto& item : grid->items)
            item->setSelected(item == selected || item->server().unique_id() == server.unique_id());
    safeCallFunction(selectionCallback, server);
}

// --- Popup

ServerListContent* ServerListUi::content() const {
    return dynamic_cast<ServerListContent*>(serverListView_->container());
}

void ServerListUi::onLayoutLoaded() {
    currentItem_ = uniqued_from_object(ServerListItem::load());
    const engine::Size size = currentServerNode_->contentSize();
    currentItem_->setPosition({size.width / 2, size.height / 2});
    currentItem_->setVisible(false);
    currentItem_->setSelected(true);
    currentServerNode_->addChild(currentItem_.get());
    content()->onLayoutLoaded();
    content()->selectionCallback = [this](const GameServer& server) { currentItem_->changeGameServer(server); };
}

void ServerListUi::setServerGroup(const ServerGroup& group) {
    currentItem_->setVisible(group.chosen.has_unique_id());
    currentItem_->setGameServer(group.chosen);
    content()->setServerGroup(group, group.chosen);
    serverListView_->setOffset(serverListView_->minOffset());
}

bool ServerListPanel::init(const std::shared_ptr<ServerGroup>& group) {
    if (!DefaultPanel::init()) return false;
    group_ = group;
    view()->setServerGroup(*group);
    return true;
}

void ServerListPanel::onClosed(int reason) {
    if (const auto group = group_.lock()) group->chosen = view()->currentServer();
    DefaultPanel::onClosed(reason);
}

}  // namespace qorv::scene::main_menu
