package com.kestovia.tovas_anysdk;

import host.Device;

/** Notifications that the device shows later, to remind the player of the game. */
public final class LocalNotification {
    private LocalNotification() {}

    /** `repeat` is the interval in milliseconds at which the notification is repeated; 0 means that it isn't. */
    public static void scheduleNotification(String text, int delayMilliseconds, int repeat, int id) {
        Device.tell("notification " + id + " in " + delayMilliseconds / 1000 + " s"
                + (repeat > 0 ? ", then every " + repeat / 1000 + " s" : "") + ": " + text);
    }

    public static void cancelNotification(int id) { Device.tell("notification " + id + " cancelled"); }
}
