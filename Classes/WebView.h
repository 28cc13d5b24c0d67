// Web page that the Java application shows on top of the game. Currently unused.
#pragma once
#include "engine/Object.h"

namespace qorv::native {

class WebViewDelegate {
public:
    /// Called when the page requests a URL. Returns whether the web view should load it; false means that the delegate
    /// has handled the request itself.
    virtual bool onRequest(const char* request) = 0;

protected:
    ~WebViewDelegate() = default;
};

/// There is only one web view at a time: a new one replaces the previous one.
class WebView : public engine::Object {
public:
    WebViewDelegate* delegate = nullptr;  // not owned

    WebView() = default;
    ~WebView() override;
    bool init(float x, float y, float width, float height);
    void openUrl(const char* url);
    void close();
    /// Asks the delegate whether the page may load the URL `request`. Returns true if there is no delegate.
    bool sendRequestToDelegate(const char* request);
};

}  // namespace qorv::native

/// Connects the current web view to the Java application.
class WebViewImpl_android {
public:
    bool initWithInterface(qorv::native::WebView* view, float x, float y, float width, float height);
    void openUrl(const char* url);
    void close();
    bool sendRequestToDelegate(const char* request);
    /// Clears the reference to the current web view if it is `view`.
    void detach(const qorv::native::WebView* view);

private:
    qorv::native::WebView* view_ = nullptr;  // the current web view, or null
};

WebViewImpl_android* sharedWebViewImpl();
