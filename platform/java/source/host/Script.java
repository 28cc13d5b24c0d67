package host;

import com.kestovia.tovas_anysdk.tovas;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import java.util.Map;

/**
 * A player who follows a text, a command a line; Main lists them. Commands follow each other at once, and only "wait" and
 * "tap" let time pass.
 */
final class Script {
    private record Step(String command, String rest, float[] numbers) {}

    /** How many numbers each command takes; -1: a text. */
    private static final Map<String, Integer> COMMANDS = Map.ofEntries(Map.entry("wait", 1), Map.entry("touch", 2),
            Map.entry("move", 2), Map.entry("release", 0), Map.entry("tap", 2), Map.entry("type", -1),
            Map.entry("return", 0), Map.entry("back", 0), Map.entry("picture", -1), Map.entry("background", 0),
            Map.entry("foreground", 0), Map.entry("lose-context", 0), Map.entry("page", -1), Map.entry("quit", 0));

    private final List<Step> steps = new ArrayList<>();
    private int next;
    private double dueAt;
    private float x, y;
    private boolean done;
    private boolean failed;

    /** Nobody plays. */
    Script() {}

    /** Throws when a line says nothing that it knows, so that nothing is played by halves. */
    Script(Path file) throws IOException {
        final List<String> lines = Files.readAllLines(file);
        for (int i = 0; i < lines.size(); ++i) {
            final String line = lines.get(i).strip();
            if (line.isEmpty() || line.startsWith("#")) continue;
            try {
                read(line);
            } catch (IllegalArgumentException fault) {
                throw new IllegalArgumentException(file + ":" + (i + 1) + ": what is \"" + line + "\"?", fault);
            }
        }
    }

    private void read(String line) {
        final String[] parts = line.split("\\s+", 2);
        final String rest = parts.length > 1 ? parts[1] : "";
        final Integer count = COMMANDS.get(parts[0]);
        if (count == null || count == -1 && rest.isEmpty()) throw new IllegalArgumentException();
        final String[] words = count == -1 || rest.isEmpty() ? new String[0] : rest.split("\\s+");
        if (count != -1 && words.length != count) throw new IllegalArgumentException();
        final float[] numbers = new float[words.length];
        for (int i = 0; i < words.length; ++i) numbers[i] = Float.parseFloat(words[i]);
        if (!parts[0].equals("tap")) {
            steps.add(new Step(parts[0], rest, numbers));
            return;
        }
        steps.add(new Step("touch", rest, numbers));
        steps.add(new Step("wait", "", new float[] {0.1f}));
        steps.add(new Step("release", "", new float[0]));
    }

    /** A picture could not be saved. */
    boolean hasFailed() { return failed; }

    /** Does what is due. A script that has come to its end leaves the game to whoever looks at it. */
    void play(Game game, double now) {
        while (next < steps.size() && now >= dueAt) {
            final Step step = steps.get(next++);
            if (step.command.equals("wait")) dueAt = now + step.numbers[0];
            else perform(game, step);
        }
        done = next == steps.size() && now >= dueAt;
    }

    boolean isDone() { return done; }

    private void perform(Game game, Step step) {
        if (step.numbers.length == 2) {
            x = step.numbers[0];
            y = step.numbers[1];
        }
        switch (step.command) {
            case "touch" -> Renderer.touchBegan(x, y);
            case "move" -> Renderer.touchMoved(x, y);
            case "release" -> Renderer.touchEnded(x, y);
            case "type" -> Renderer.type(step.rest);
            case "return" -> Renderer.typeReturn();
            case "back" -> Renderer.backKey();
            case "picture" -> savePicture(step.rest);
            case "background" -> game.background();
            case "foreground" -> game.foreground();
            case "lose-context" -> Renderer.surfaceCreated(Renderer.WIDTH, Renderer.HEIGHT);
            case "page" -> tovas.pageRequested(step.rest);
            case "quit" -> {
                next = steps.size();
                game.end();
            }
            default -> throw new AssertionError(step.command);
        }
    }

    private void savePicture(String path) {
        if (Renderer.savePicture(path)) return;
        System.err.println("The picture could not be saved: " + path);
        failed = true;
    }
}
