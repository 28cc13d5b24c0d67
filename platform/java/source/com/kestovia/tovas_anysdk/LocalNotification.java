package com.kestovia.tovas_anysdk;

import host.Device;

/** Scheduled notifications that remind players to return to the game. */
public final class LocalNotification {
    private LocalNotification() {}

    /** If `repeatMilliseconds` is 0, the notification is only shown once. */
    public static void scheduleNotification(String text, int delayMilliseconds, int repeatMilliseconds, int id) {
        Device.print("notification " + id + " in " + delayMilliseconds / 1000 + " s"
                + (repeatMilliseconds > 0 ? ", then every " + repeatMilliseconds / 1000 + " s" : "") + ": " + text);
    }

    public static void cancelNotification(int id) { Device.print("notification " + id + " cancelled"); }
}
