package com.kestovia.tovas_anysdk;

import host.Device;

/** Provides information about the device, and access to its functions. The native code calls these methods by name. */
public final class JNIUtility {
    private JNIUtility() {}

    public static String getSdPath() { return Device.folder().toString(); }
    public static String getDeviceId() { return Device.id(); }
    public static String getDeviceModel() { return "Java host"; }
    public static String getDeviceSystemName() { return System.getProperty("os.name"); }
    public static String getDeviceSystemVersion() { return System.getProperty("os.version"); }
    public static String getHardwareName() { return System.getProperty("os.arch"); }

    // The simulated device has no IMEI or IMSI and doesn't disclose its MAC address.
    public static String getWifiMacAddress() { return ""; }
    public static String getImei() { return ""; }
    public static String getImsi() { return ""; }

    public static int getVersionMajor() { return 1; }
    public static int getVersionMinor() { return 0; }
    public static int getVersionBuild() { return 0; }

    // Settings of the distribution channel (app store).
    public static int getChannelId() { return 0; }
    public static String getAccountDisplayString() { return ""; }
    public static String getLoginFailedNotification() { return ""; }
    public static String getPaymentNotification() { return ""; }
    public static int getShowContactInfo() { return 1; }
    public static int getShowPaymentFailedNotification() { return 1; }

    /**
     * Returns the address of the gateway, the server that the game contacts first. Throws an exception if the host was
     * started without one; the game then uses the address in its configuration.
     */
    public static String getGatewayServerUrl() { return Device.gateway().orElseThrow(); }

    public static void openUrl(String url) { Device.print("browser: " + url); }
    public static void installPackage(String path) { Device.print("install: " + path); }
    public static void shutdown() { tovas.finish(); }
}
