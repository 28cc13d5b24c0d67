package host;

import com.kestovia.tovas_anysdk.tovas;
import java.util.Queue;
import java.util.concurrent.ConcurrentLinkedQueue;

/** The game loop. Everything except `post` runs on a single thread, the game's thread. */
final class Game {
    private static final double FRAME_SECONDS = 1.0 / 30;

    /** Displays the game. `onFrameDrawn` is called on the game's thread after each frame. */
    interface Viewer {
        void onFrameDrawn();
    }

    private final Queue<Runnable> events = new ConcurrentLinkedQueue<>();
    private final Script script;
    private final boolean isFast;
    private double gameSeconds; // time since the start of the game
    private boolean isInBackground;
    private boolean isEnding;

    /** If `isFast` is true, the game runs as fast as possible instead of in real time. */
    Game(Script script, boolean isFast) {
        this.script = script;
        this.isFast = isFast;
    }

    /** Runs an event on the game's thread, before the next frame. Thread-safe. */
    void post(Runnable event) { events.add(event); }

    /**
     * Runs the game until the game itself, the script or the player ends it. Returns false if the game could not start.
     */
    boolean run(Viewer viewer) throws InterruptedException {
        tovas.onCreated();
        if (!Renderer.onSurfaceCreated(Renderer.WIDTH, Renderer.HEIGHT)) return false;
        tovas.onStarted();
        final long startNanoseconds = System.nanoTime();
        while (!isEnding && !tovas.isFinishing() && Renderer.runFrame(gameSeconds)) {
            viewer.onFrameDrawn();
            for (Runnable event = events.poll(); event != null; event = events.poll()) event.run();
            script.play(this, gameSeconds);
            final double nextFrame = gameSeconds + FRAME_SECONDS;
            final double realSeconds = (System.nanoTime() - startNanoseconds) / 1e9;
            if (!isFast && realSeconds < nextFrame) Thread.sleep((long) ((nextFrame - realSeconds) * 1000));
            gameSeconds = isFast ? nextFrame : Math.max(nextFrame, realSeconds); // catches up after a slow frame
        }
        tovas.onDestroyed();
        Renderer.onDestroyed();
        return true;
    }

    void end() { isEnding = true; }

    void enterBackground() {
        if (isInBackground) return;
        isInBackground = true;
        tovas.onPaused();
        Renderer.enterBackground();
    }

    void enterForeground() {
        if (!isInBackground) return;
        isInBackground = false;
        Renderer.enterForeground();
    }
}
