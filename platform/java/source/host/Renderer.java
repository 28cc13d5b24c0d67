package host;

/** The game, as its library offers it. Points are those of the stage: 480 x 320, from the lower left. */
final class Renderer {
    static final int WIDTH = 960, HEIGHT = 640; // pixels

    private Renderer() {}

    static native void setDevice(String packageFolder, String ownFolder, String language);
    /** Without it the game is silent, as it is without a sound card. It ends with the game. */
    static native void turnSoundOn();

    /** The first time it starts the game. Later ones tell that all graphics were lost. False: nothing can be shown. */
    static native boolean surfaceCreated(int width, int height);
    /** Plays up to a time since the start. False once the game has ended. */
    static native boolean frame(double seconds);
    static native void enterBackground();
    static native void enterForeground();
    static native void destroyed();

    static native void touchBegan(float x, float y);
    static native void touchMoved(float x, float y);
    static native void touchEnded(float x, float y);
    static native void backKey();
    static native void type(String text);
    static native void typeBackspace();
    static native void typeReturn();

    /** The middle of a text on the screen: x and y. Null when the player cannot see it. */
    static native float[] find(String text);
    static native boolean savePicture(String path);
    /** The last frame as 0xRRGGBB. */
    static native void readPixels(int[] pixels);
}
