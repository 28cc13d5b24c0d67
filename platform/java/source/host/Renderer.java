package host;

/**
 * Native methods of the game's library. Coordinates are in points (480 x 320), measured from the lower left corner.
 */
final class Renderer {
    static final int WIDTH = 960, HEIGHT = 640; // in pixels

    private Renderer() {}

    static native void setDevice(String packageFolder, String ownFolder, String language);
    /** Starts the sound output, which stops when the game ends. Without a sound card, the game is silent. */
    static native void startSound();

    /**
     * Starts the game on the first call. Later calls report that the contents of graphics memory have been lost.
     * Returns false if the game can't start or can't draw.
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

    /** Returns the centre (x, y) of the visible label that contains the text, or null if there is none. */
    static native float[] findText(String text);
    static native boolean saveScreenshot(String path);
    /** Copies the last frame to `pixels`, as 0xRRGGBB with the top row first. */
    static native void readPixels(int[] pixels);
}
