// Popup in which the player selects a game server.
#pragma once
#include "Entity/System/Passport/GameServerSequence.pb.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::scene::main_menu {

using pb::entity::system::passport::GameServer;
using pb::entity::system::passport::GameServerSequence;

/// The game servers listed by the gateway, and the selected one.
class ServerGroup {
public:
    /// Selects the server in `lastUsedServer`. If this sequence is empty, selects the first recent server, or the first
    /// of all servers if there are no recent ones.
    ServerGroup(const GameServerSequence& allServerList, const GameServerSequence& lastUsedServer,
                const GameServerSequence& recentServerList);
    ServerGroup(const ServerGroup&) = delete;
    ServerGroup& operator=(const ServerGroup&) = delete;
    virtual ~ServerGroup() = default;
    /// Selects the server with this ID. Does nothing if there is no such server.
    void selectServer(std::uint32_t id);

    const GameServerSequence allServers;
    const GameServerSequence recentServers;
    GameServer selectedServer;
};

class ServerStatusIcon : public LayoutWidget<ServerStatusIcon, engine::Sprite> {
public:
    static constexpr auto kClass = "scene::main_menu::ServerStatusIcon";
    void onLayoutLoaded() { playStateTimeline(); }
    void setState(GameServer::State state);

private:
    void playStateTimeline();
    GameServer::State state_ = GameServer::NORMAL;
};

class ServerListItem : public LayoutWidget<ServerListItem, engine::Layer>, private engine::TimelineDelegate {
public:
    static constexpr auto kClass = "scene::main_menu::ServerListItem";
    static constexpr auto kLayout = "interface/%s/main_menu_scene/fragment/server_list_item";
    static void bind(Binding<ServerListItem>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(statusIcon_)});
        binding.handlersWithoutSound({{"onClicked", &ServerListItem::onClicked}});
        binding.widgetClasses<ServerStatusIcon, control::Buttons<TouchPriority::kSecondPopupControls>>();
    }
    std::function<void(ServerListItem* item)> clickCallback;

    void onLayoutLoaded();
    void onEnter() override;
    const GameServer& server() const { return server_; }
    void setGameServer(const GameServer& server);
    /// Like `setGameServer`, but with an animation.
    void changeGameServer(const GameServer& server);
    void setSelected(bool selected);

private:
    void refresh();
    void onClicked();
    void onAnimationSequenceCompleted(const std::string& timelineName) override;

    Owned<engine::TextLabel> nameLabel_;
    Owned<ServerStatusIcon> statusIcon_;
    GameServer server_;
    bool selected_ = false;
};

/// Content of the server list: a grid with the recent servers, and below it a grid with all servers. Both grids have
/// two columns.
class ServerListContent : public LayoutWidget<ServerListContent, engine::Layer> {
public:
    static constexpr auto kClass = "scene::main_menu::ServerListContent";
    static void bind(Binding<ServerListContent>& binding) {
        binding.members({LAYOUT_MEMBER(recentServerListRoot_), LAYOUT_MEMBER(recentServerListTitle_),
                         LAYOUT_MEMBER(recentServerListItemNode_), LAYOUT_MEMBER(allServerListRoot_),
                         LAYOUT_MEMBER(allServerListTitle_), LAYOUT_MEMBER(allServerListItemNode_)});
    }
    std::function<void(const GameServer& server)> selectionCallback;

    void onLayoutLoaded();
    void setServerGroup(const ServerGroup& group, const GameServer& selectedServer);

private:
    struct Grid {
        engine::Node* title;
        engine::Node* itemNode;
        std::vector<engine::Ref<ServerListItem>> items;
    };
    void fillGrid(Grid& grid, const GameServerSequence& servers, const GameServer& selectedServer);
    void resizeGrid(const Grid& grid, float newHeight);
    void onServerListItemSelected(ServerListItem* selectedItem);

    Owned<engine::Node> recentServerListRoot_;
    Owned<engine::Node> recentServerListTitle_;
    Owned<engine::Node> recentServerListItemNode_;
    Owned<engine::Node> allServerListRoot_;
    Owned<engine::Node> allServerListTitle_;
    Owned<engine::Node> allServerListItemNode_;
    Grid recentGrid_;
    Grid allGrid_;
    float rowHeight_ = 0;
};

class ServerListUi : public control::popup_panel::PopupView<ServerListUi> {
public:
    static constexpr auto kClass = "scene::main_menu::ServerListPanel";
    static constexpr auto kLayout = "interface/%s/main_menu_scene/server_list_panel";
    static void bind(Binding<ServerListUi>& binding) {
        binding.members({LAYOUT_MEMBER(serverListView_), LAYOUT_MEMBER(currentServerNode_)});
        binding.buttonHandlers(&ServerListUi::closeWithReason, {{"onConfirmButtonClicked", 0}});
        binding.widgetClasses<ServerListContent, control::ScrollViewWithTouchPriority<TouchPriority::kPopupControls>,
                              control::Buttons<TouchPriority::kSecondPopupControls>>();
    }
    void onLayoutLoaded();
    void setServerGroup(const ServerGroup& group);
    const GameServer& currentServer() const { return currentItem_->server(); }

private:
    ServerListContent* content() const;
    Owned<engine::ScrollView> serverListView_;
    Owned<engine::Node> currentServerNode_;
    Owned<ServerListItem> currentItem_;
};

/// Popup with the server list. When it closes, it stores the selected server in the `ServerGroup`.
class ServerListPanel : public control::popup_panel::DefaultPanel<ServerListUi, TouchPriority::kPopups> {
public:
    using DefaultPanel::init;
    bool init(const std::shared_ptr<ServerGroup>& group);

protected:
    void onClosed(int reason) override;

private:
    std::weak_ptr<ServerGroup> serverGroup_;
};

}  // namespace qorv::scene::main_menu
