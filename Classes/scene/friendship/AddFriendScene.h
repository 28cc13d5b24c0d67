// Scene in which the player searches for other players by name or level and invites them to become friends.
#pragma once
#include "control/TextInputBox.h"
#include "panel/send_message/SendMessagePanel.h"
#include "scene/ViewScene.h"
#include "scene/friendship/FriendViews.h"

namespace qorv::scene::friendship {

class AddFriendUi : public LayoutWidget<AddFriendUi, engine::Layer> {
public:
    enum Button { kExit, kSearch };
    static constexpr auto kClass = "scene::friendship::AddFriendUi";
    static constexpr auto kLayout = "interface/%s/friendship_scene/add_friend_ui";
    static void bind(Binding<AddFriendUi>& binding) {
        binding.members({LAYOUT_MEMBER(textInputBox_), LAYOUT_MEMBER(searchButton_), LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&AddFriendUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onSearchButtonClicked", kSearch}});
        binding.widgetClasses<ListView, control::TextInputBox, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    const std::string& criteria() const { return textInputBox_->editBox()->text(); }
    ListView& list() const { return *listView_; }

private:
    Owned<control::TextInputBox> textInputBox_;
    Owned<engine::Button> searchButton_;
    Owned<ListView> listView_;
};

/// Scene for finding new friends. It is pushed on top of the friends scene, which reloads its list when the player
/// returns.
class AddFriendScene : public ViewScene<AddFriendUi> {
public:
    AddFriendScene() : ViewScene(Ident::kAddFriend) { releaseUnusedResources(); }
    bool init() override;
    /// Searches for players at the player's own level, so that the list isn't empty at first.
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button);
    void onItemClicked(unsigned index, int action);
    void invokeFriendFind(const std::string& criteria);
    void invokeFriendRequest(std::uint32_t playerId);

    Owned<panel::send_message::SendMessagePanel> messagePanel_;
};

}  // namespace qorv::scene::friendship
