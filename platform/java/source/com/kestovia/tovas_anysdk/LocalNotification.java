package com.kestovia.tovas_anysdk;

import host.Device;

/** What the device will remind the player of. */
public final class LocalNotification {
    private LocalNotification() {}

    /** Repeats every so many milliseconds; 0: never. */
    public static void scheduleNotification(String text, int delayMilliseconds, int repeat, int id) {
        Device.tell("notification " + id + " in " + delayMilliseconds / 1000 + " s"
                + (repeat > 0 ? ", then every " + repeat / 1000 + " s" : "") + ": " + text);
    }

    public static void cancelNotification(int id) { Device.tell("notification " + id + " cancelled"); }
}
