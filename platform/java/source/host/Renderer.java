package host;

/**
 * Native methods of the game's library. Coordinates are in points (480 x 320), from the lower left corner.
 */
final class Renderer {
    static final int WIDTH = 960, HEIGHT = 640; // in pixels

    private Renderer() {}

    static native void setDevice(String packageFolder, String ownFolder, String language);
    /** Turns on the sound, which ends with the game. Without this call or a sound card, the game is silent. */
    static native void startSound();

    /**
     * The first call starts the game. Later calls notify it that the contents of graphics memory have been lost.
     * Returns false if nothing can be drawn.
     */
    static native boolean onSurfaceCreated(int width, int height);
    /** Runs a frame. `seconds` is the time since the start of the game. Returns false once the game has ended. */
    static native boolean runFrame(double seconds);
    static native void enterBackground();
    static native void enterForeground();
    static native void onDestroyed();

    static native void beginTouch(float x, float y);
    static native void moveTouch(float x, float y);
    static native void endTouch(float x, float y);
    static native void pressBackKey();
    static native void typeText(String text);
    static native void typeBackspace();
    static native void typeReturn();

    /** Returns x and y of the centre of the label that shows the text, or null if the player can't see one. */
    static native float[] findText(String text);
    static native boolean saveScreenshot(String path);
    /** Copies the pixels of the last frame, as 0xRRGGBB. */
    static native void readPixels(int[] pixels);
}
