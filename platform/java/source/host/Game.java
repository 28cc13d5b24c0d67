package host;

import com.kestovia.tovas_anysdk.tovas;
import java.util.Queue;
import java.util.concurrent.ConcurrentLinkedQueue;

/** The game loop. It runs on a single thread, the game's thread. */
final class Game {
    private static final double FRAME = 1.0 / 30; // length of a frame in seconds

    /** Displays the game. The method is called on the game's thread after each frame. */
    interface Viewer {
        void frameDrawn();
    }

    private final Queue<Runnable> events = new ConcurrentLinkedQueue<>();
    private final Script script;
    private final boolean fast;
    private double now;
    private boolean inBackground;
    private boolean ending;

    /** If `fast` is true, frames follow each other without waiting for the clock. */
    Game(Script script, boolean fast) {
        this.script = script;
        this.fast = fast;
    }

    /** Runs an event on the game's thread, before the next frame. Thread-safe. */
    void post(Runnable event) { events.add(event); }

    /**
     * Runs the game until the game itself, the script or the player ends it. Returns false if the game could not start.
     */
    boolean run(Viewer viewer) throws InterruptedException {
        tovas.created();
        if (!Renderer.surfaceCreated(Renderer.WIDTH, Renderer.HEIGHT)) return false;
        tovas.started();
        final long start = System.nanoTime();
        while (!ending && !tovas.isFinishing() && Renderer.frame(now)) {
            viewer.frameDrawn();
            for (Runnable event = events.poll(); event != null; event = events.poll()) event.run();
            script.play(this, now);
            final double clock = (System.nanoTime() - start) / 1e9;
            if (!fast && clock < now + FRAME) Thread.sleep((long) ((now + FRAME - clock) * 1000));
            now = fast ? now + FRAME : Math.max(now + FRAME, clock);
        }
        tovas.destroyed();
        Renderer.destroyed();
        return true;
    }

    void end() { ending = true; }

    void background() {
        if (inBackground) return;
        inBackground = true;
        tovas.paused();
        Renderer.enterBackground();
    }

    void foreground() {
        if (!inBackground) return;
        inBackground = false;
        Renderer.enterForeground();
    }
}
