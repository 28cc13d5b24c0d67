/*
 * Passes a web view's calls on to the Java activity through one shared bridge object, and passes
 * page requests back to the view's delegate. The bridge remembers the view last given to
 * `initWithInterface`, so a view must be initialized before its delegate can receive requests.
 * While no view is attached, `sendRequestToDelegate` allows the request.
 */
#include "WebView.h"

#include "JavaBridge.h"
#include "utility/Logger.h"

namespace qorv::native {

WebView::~WebView() { sharedWebViewImpl()->detach(this); }

bool WebView::init(float x, float y, float width, float height) {
    return sharedWebViewImpl()->initWithInterface(this, x, y, width, height);
}

void WebView::openUrl(const char* url) { sharedWebViewImpl()->openUrl(url); }
void WebView::close() { sharedWebViewImpl()->close(); }

bool WebView::sendRequestToDelegate(const char* request) {
    const engine::Ref<WebView> selfReference(this);  // the delegate may release this web view
    return !delegate || delegate->onRequest(request);
}

}  // namespace qorv::native

using qorv::android::callActivity;

bool WebViewImpl_android::initWithInterface(qorv::native::WebView* view, float x, float y, float width, float height) {
    view_ = view;
    engine::writeSystemLog(engine::LogLevel::kInfo, qorv::utility::kLogTag,
                           std::string("Java package name:") + qorv::android::kActivityClass);
    // The casts drop the fraction, so 10.9 becomes 10. The four integers must match the four `I`
    // in the signature.
    callActivity("openWebView", "(IIII)V",
                 {std::int32_t(x), std::int32_t(y), std::int32_t(width), std::int32_t(height)});
    return true;
}

void WebViewImpl_android::openUrl(const char* url) {
    callActivity("openUrl", "(Ljava/lang/String;)V", {std::string(url)});
}
void WebViewImpl_android::close() { callActivity("removeWebView", "()V"); }
bool WebViewImpl_android::sendRequestToDelegate(const char* request) {
    return !view_ || view_->sendRequestToDelegate(request);
}

void WebViewImpl_android::detach(const qorv::native::WebView* view) {
    // A newer view may already be attached. The comparison keeps the destruction of the old view
    // from disconnecting it.
    if (view_ == view) view_ = nullptr;
}

WebViewImpl_android* sharedWebViewImpl() {
    // Never deleted, so web views destroyed late during shutdown can still call `detach`.
    static auto* const implementation = new WebViewImpl_android;
    return implementation;
}
