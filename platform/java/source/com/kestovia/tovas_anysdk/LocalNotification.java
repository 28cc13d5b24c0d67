package com.kestovia.tovas_anysdk;

import host.Device;

/** Scheduled notifications that remind the player of the game. */
public final class LocalNotification {
    private LocalNotification() {}

    /** `repeat` is the repeat interval in milliseconds, or 0 if the notification is only shown once. */
    public static void scheduleNotification(String text, int delayMilliseconds, int repeat, int id) {
        Device.tell("notification " + id + " in " + delayMilliseconds / 1000 + " s"
                + (repeat > 0 ? ", then every " + repeat / 1000 + " s" : "") + ": " + text);
    }

    public static void cancelNotification(int id) { Device.tell("notification " + id + " cancelled"); }
}
