#pragma once
#include "engine/Text.h"
#include "net/BackgroundSyncClient.h"
#include "utility/Binding.h"

namespace qorv::control {

/// News ticker that scrolls the server's announcements across the top of the screen. All scenes share one instance:
/// each new scene takes it over from the previous one, so that a scene change doesn't interrupt the text.
class AnnouncementBar : public LayoutWidget<AnnouncementBar>, private net::BackgroundSyncClient::Delegate {
public:
    static constexpr auto kClass = "control::AnnouncementBar";
    static constexpr auto kLayout = "interface/%s/common/world_news";
    static void bind(Binding<AnnouncementBar>& binding) { binding.members({LAYOUT_MEMBER(messageLabel_)}); }

    /// Returns null if the layout can't be loaded.
    static AnnouncementBar* instance();
    /// Detaches the bar from its current scene and returns it, so that the caller can add it to another one. Returns
    /// null if the layout can't be loaded.
    static AnnouncementBar* take();

    void onLayoutLoaded();
    void onEnter() override;
    void onEnterTransitionFinished() override;
    void onExit() override;

private:
    void update(float seconds);
    void takeMessageForScroll();
    void initMessageLabel(const std::string& text);
    void onDataSynchronized(const net::BackgroundSyncClient::SyncData&) override;

    Owned<engine::TextLabel> messageLabel_;
    bool isScrolling_ = false;
};

}  // namespace qorv::control
