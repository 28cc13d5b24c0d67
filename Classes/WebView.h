// A web page that the host shows over the game. No screen uses it.
#pragma once
#include "engine/Object.h"

namespace qorv::native {

class WebViewDelegate {
public:
    /// What the page asks for; false: it was dealt with here.
    virtual bool onRequest(const char* request) = 0;

protected:
    ~WebViewDelegate() = default;
};

/// One at a time: a new one takes the place of the one before.
class WebView : public engine::Object {
public:
    WebViewDelegate* delegate = nullptr;  // not owned

    WebView() = default;
    ~WebView() override;
    bool init(float x, float y, float width, float height);
    void openUrl(const char* url);
    void close();
    /// True without a delegate.
    bool sendRequestToDelegate(const char* request);
};

}  // namespace qorv::native

/// The host's side of the web view.
class WebViewImpl_android {
public:
    bool initWithInterface(qorv::native::WebView* view, float x, float y, float width, float height);
    void openUrl(const char* url);
    void close();
    bool sendRequestToDelegate(const char* request);
    /// Only if it is the attached one.
    void detach(const qorv::native::WebView* view);

private:
    qorv::native::WebView* view_ = nullptr;  // the attached one
};

WebViewImpl_android* sharedWebViewImpl();
