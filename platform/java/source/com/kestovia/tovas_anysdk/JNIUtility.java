package com.kestovia.tovas_anysdk;

import host.Device;

/** What the game asks about the device, and what it wants done there. All is called by name from the native side. */
public final class JNIUtility {
    private JNIUtility() {}

    public static String getSdPath() { return Device.folder().toString(); }
    public static String getDeviceId() { return Device.id(); }
    public static String getDeviceModel() { return "Java host"; }
    public static String getDeviceSystemName() { return System.getProperty("os.name"); }
    public static String getDeviceSystemVersion() { return System.getProperty("os.version"); }
    public static String getHardwareName() { return System.getProperty("os.arch"); }

    // It has no telephone, and shows its network address to nobody.
    public static String getWifiMacAddress() { return ""; }
    public static String getImei() { return ""; }
    public static String getImsi() { return ""; }

    public static int getVersionMajor() { return 1; }
    public static int getVersionMinor() { return 0; }
    public static int getVersionBuild() { return 0; }

    // The distribution channel.
    public static int getChannelId() { return 0; }
    public static String getAccountDisplayString() { return ""; }
    public static String getLoginFailedNotification() { return ""; }
    public static String getPaymentNotification() { return ""; }
    public static int getShowContactInfo() { return 1; }
    public static int getShowPaymentFailedNotification() { return 1; }

    /** Without an address of its own this call fails, and the game takes the one of its configuration. */
    public static String getGatewayServerUrl() { return Device.gateway().orElseThrow(); }

    public static void openUrl(String url) { Device.tell("browser: " + url); }
    public static void installPackage(String path) { Device.tell("install: " + path); }
    public static void shutdown() { tovas.finish(); }
}
