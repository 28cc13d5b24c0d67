package com.kestovia.tovas_anysdk;

import host.Device;

/**
 * The application's activity, which represents its window on the device. All methods are called on the game's thread.
 */
public final class tovas {
    private static final tovas activity = new tovas();
    private static boolean isFinishing;

    private tovas() {}

    public static Object getJavaActivity() { return activity; }

    /** Ends the game after the current frame. */
    static void finish() { isFinishing = true; }
    public static boolean isFinishing() { return isFinishing; }

    // These methods forward lifecycle events to the client's native code. The engine receives them separately, through
    // `Renderer`.
    public static void onCreated() { activity.nativeInitPlugins(); }
    /** Reports the ID for push notifications. On a real phone, the push service assigns it. */
    public static void onStarted() { activity.onPushIdReceived(Device.id()); }
    public static void onPaused() { activity.nativePause(); }
    public static void onDestroyed() {
        activity.nativeDestroy();
        activity.nativeUnLoadPlugins();
    }
    /** Handles a request from a page in the web view. */
    public static void onPageRequest(String request) {
        final boolean isLoaded = activity.onRequest(request);
        Device.print("web view: " + (isLoaded ? "loads " : "the game handles ") + request);
    }

    public void enableIdleTimer() { Device.print("screen: may turn off"); }
    public void disableIdleTimer() { Device.print("screen: stays on"); }

    public void openWebView(int x, int y, int width, int height) {
        Device.print("web view: " + width + " x " + height + " at " + x + ", " + y);
    }
    public void openUrl(String url) { Device.print("web view: " + url); }
    public void removeWebView() { Device.print("web view: removed"); }

    private native void nativeInitPlugins();
    private native void nativeUnLoadPlugins();
    private native void nativePause();
    private native void nativeExit();
    private native void nativeDestroy();
    private native String getUserId();
    private native void onPushIdReceived(String id);
    private native boolean onRequest(String request);
}
