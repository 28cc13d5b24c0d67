#include "scene/main_menu/ServerList.h"

#include "utility/Labels.h"
#include "utility/SoundManager.h"

namespace qorv::scene::main_menu {

LAYOUT_CLASS(ServerListUi);
LAYOUT_CLASS(ServerListContent);
LAYOUT_CLASS(ServerListItem, "normal", "selected", "begin_change", "end_change");
LAYOUT_CLASS(ServerStatusIcon, "normal", "busy", "unavailable");

ServerGroup::ServerGroup(const GameServerSequence& allServerList, const GameServerSequence& lastUsedServer,
                         const GameServerSequence& recentServerList)
    : allServers(allServerList), recentServers(recentServerList) {
    if (allServerList.servers().empty()) LOG_WARNING("No game server!");
    for (const GameServerSequence* list : {&lastUsedServer, &recentServerList, &allServerList}) {
        if (list->servers().empty()) continue;
        selectedServer = list->servers(0);
        break;
    }
}

void ServerGroup::selectServer(std::uint32_t id) {
    for (const GameServer& server : allServers.servers())
        if (server.unique_id() == id) selectedServer = server;
}

// --- Server status and server item

void ServerStatusIcon::setState(GameServer::State state) {
    if (state == state_) return;
    state_ = state;
    playStateTimeline();
}

void ServerStatusIcon::playStateTimeline() {
    if (state_ == GameServer::BUSY)
        playTimeline("busy");
    else if (state_ == GameServer::UNAVAILABLE)
        playTimeline("unavailable");
    else
        playTimeline("normal");
}

void ServerListItem::onLayoutLoaded() {
    playTimeline("normal");
    initWidget(statusIcon_);
}

void ServerListItem::onEnter() {
    LayoutWidget::onEnter();
    // Show the current server. If the list was closed during the animation of `changeGameServer`, the item still shows
    // the previous one.
    refresh();
    playTimeline(selected_ ? "selected" : "normal");
}

void ServerListItem::setGameServer(const GameServer& server) {
    server_ = server;
    refresh();
}

void ServerListItem::refresh() {
    constexpr float kMargin = 8;
    const float maxNameWidth = contentSize().width - kMargin - nameLabel_->position().x;
    nameLabel_->setText(elidedText(maxNameWidth, server_.name(), nameLabel_->font()));
    statusIcon_->setState(server_.state());
}

void ServerListItem::changeGameServer(const GameServer& server) {
    server_ = server;
    setTimelineDelegate(this);
    playTimeline("begin_change");  // `onAnimationSequenceCompleted` then displays the new server
}

void ServerListItem::onAnimationSequenceCompleted(const std::string& timelineName) {
    if (timelineName != "begin_change") return;
    setTimelineDelegate(nullptr);
    refresh();
    playTimeline("end_change");
}

void ServerListItem::setSelected(bool selected) {
    if (selected == selected_) return;
    selected_ = selected;
    playTimeline(selected ? "selected" : "normal");
}

void ServerListItem::onClicked() {
    if (selected_) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    setSelected(true);
    safeCallFunction(clickCallback, this);
}

// --- Server grids

void ServerListContent::onLayoutLoaded() {
    recentGrid_ = {recentServerListTitle_.get(), recentServerListItemNode_.get(), {}};
    allGrid_ = {allServerListTitle_.get(), allServerListItemNode_.get(), {}};
    rowHeight_ = allServerListItemNode_->contentSize().height;
}

void ServerListContent::setServerGroup(const ServerGroup& group, const GameServer& selectedServer) {
    LOG_INFO("Number of recent servers:%d", group.recentServers.servers_size());
    fillGrid(recentGrid_, group.recentServers, selectedServer);
    LOG_INFO("Number of all servers:%d", group.allServers.servers_size());
    fillGrid(allGrid_, group.allServers, selectedServer);

    // If the player hasn't played on any server yet, hide the list of recent servers, and remove its space at the top
    // of the content.
    const bool hasRecentServers = !group.recentServers.servers().empty();
    recentServerListRoot_->setVisible(hasRecentServers);
    if (!hasRecentServers) setContentSize({contentSize().width, recentServerListRoot_->position().y});
}

void ServerListContent::fillGrid(Grid& grid, const GameServerSequence& servers, const GameServer& selectedServer) {
    constexpr int kColumns = 2;
    const int rowCount = (servers.servers_size() + kColumns - 1) / kColumns;
    resizeGrid(grid, float(rowCount) * rowHeight_);
    for (const auto& item : grid.items) item->removeFromParent();
    grid.items.clear();
    const float gridWidth = grid.itemNode->contentSize().width;
    for (int index = 0; index < servers.servers_size(); ++index) {
        const engine::Ref<ServerListItem> item = ServerListItem::load();
        if (!item) return;
        item->setGameServer(servers.servers(index));
        item->clickCallback = [this](ServerListItem* clickedItem) { onServerListItemSelected(clickedItem); };
        item->setSelected(item->server().unique_id() == selectedServer.unique_id());
        const bool isInLeftColumn = index % kColumns == 0;
        const float centerX = gridWidth * (isInLeftColumn ? 0.25f : 0.75f);
        const int rowFromBottom = rowCount - (index / kColumns + 1);
        const float centerY = (float(rowFromBottom) + 0.5f) * rowHeight_;
        item->setPosition({centerX, centerY});
        grid.itemNode->addChild(item.get());
        grid.items.push_back(item);
    }
}

/// Changes the height of a grid and moves everything above it accordingly.
void ServerListContent::resizeGrid(const Grid& grid, float newHeight) {
    const float heightDecrease = grid.itemNode->contentSize().height - newHeight;
    if (heightDecrease == 0) return;
    const auto moveDown = [heightDecrease](engine::Node* node) {
        node->setPosition({node->position().x, node->position().y - heightDecrease});
    };
    grid.itemNode->setContentSize({grid.itemNode->contentSize().width, newHeight});
    moveDown(grid.title);
    if (&grid == &allGrid_) moveDown(recentServerListRoot_.get());
    setContentSize({contentSize().width, contentSize().height - heightDecrease});
}

/// Marks all items of the selected server: a server that was recently used has an item in both grids.
void ServerListContent::onServerListItemSelected(ServerListItem* selectedItem) {
    const GameServer server = selectedItem->server();
    for (const Grid* grid : {&recentGrid_, &allGrid_})
        for (const auto& item : grid->items) item->setSelected(item->server().unique_id() == server.unique_id());
    safeCallFunction(selectionCallback, server);
}

// --- Popup

ServerListContent* ServerListUi::content() const {
    return dynamic_cast<ServerListContent*>(serverListView_->container());
}

void ServerListUi::onLayoutLoaded() {
    currentItem_ = uniqued_from_object(ServerListItem::load());
    const engine::Size nodeSize = currentServerNode_->contentSize();
    currentItem_->setPosition({nodeSize.width / 2, nodeSize.height / 2});
    currentItem_->setVisible(false);
    currentItem_->setSelected(true);
    currentServerNode_->addChild(currentItem_.get());
    content()->onLayoutLoaded();
    content()->selectionCallback = [this](const GameServer& server) { currentItem_->changeGameServer(server); };
}

void ServerListUi::setServerGroup(const ServerGroup& group) {
    currentItem_->setVisible(group.selectedServer.has_unique_id());
    currentItem_->setGameServer(group.selectedServer);
    content()->setServerGroup(group, group.selectedServer);
    serverListView_->setOffset(serverListView_->minOffset());  // scrolls to the top
}

bool ServerListPanel::init(const std::shared_ptr<ServerGroup>& group) {
    if (!DefaultPanel::init()) return false;
    serverGroup_ = group;
    view()->setServerGroup(*group);
    return true;
}

void ServerListPanel::onClosed(int reason) {
    if (const auto group = serverGroup_.lock()) group->selectedServer = view()->currentServer();
    DefaultPanel::onClosed(reason);
}

}  // namespace qorv::scene::main_menu
