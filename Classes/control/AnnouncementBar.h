// The line of world news at the top of the screen.
#pragma once
#include "engine/Text.h"
#include "net/BackgroundSyncClient.h"
#include "utility/Binding.h"

namespace qorv::control {

/// There is one bar, which goes from scene to scene, so that its text runs on.
class AnnouncementBar : public LayoutWidget<AnnouncementBar>, private net::BackgroundSyncClient::Delegate {
public:
    static constexpr auto kClass = "control::AnnouncementBar";
    static constexpr auto kLayout = "interface/%s/common/world_news";
    static void bind(Binding<AnnouncementBar>& b) { b.members({BOUND(messageLabel_)}); }

    /// Null while its layout cannot be loaded.
    static AnnouncementBar* instance();
    /// The bar without a parent, for the caller to show.
    static AnnouncementBar* take();

    void onLayoutLoaded();
    void onEnter() override;
    void onEnterTransitionFinished() override;
    void onExit() override;

private:
    void update(float seconds);
    void takeMessageForScroll();
    void initMessageLabel(const std::string& text);
    void onDataSynchronized(const net::BackgroundSyncClient::Answer&) override;

    Owned<engine::TextLabel> messageLabel_;
    bool scrolling_ = false;
};

}  // namespace qorv::control
