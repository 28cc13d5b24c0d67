package host;

import com.kestovia.tovas_anysdk.tovas;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import java.util.Map;
import java.util.regex.Pattern;

/**
 * Plays the game by carrying out the commands of a script file. "./play -h" lists them. Each command begins as soon as
 * the previous one has finished.
 */
final class Script {
    private enum Kind { NOTHING, SECONDS, POINT, TEXT, PLACE }

    /** A command with its argument: `numbers` if they are not null, otherwise `text`. */
    private record Step(String command, String text, float[] numbers) {}

    private static final Map<String, Kind> COMMANDS = Map.ofEntries(Map.entry("wait", Kind.SECONDS),
            Map.entry("see", Kind.TEXT), Map.entry("tap", Kind.PLACE), Map.entry("touch", Kind.PLACE),
            Map.entry("move", Kind.POINT), Map.entry("release", Kind.NOTHING), Map.entry("type", Kind.TEXT),
            Map.entry("return", Kind.NOTHING), Map.entry("back", Kind.NOTHING), Map.entry("picture", Kind.TEXT),
            Map.entry("page", Kind.TEXT), Map.entry("background", Kind.NOTHING), Map.entry("foreground", Kind.NOTHING),
            Map.entry("lose-context", Kind.NOTHING), Map.entry("quit", Kind.NOTHING));
    private static final Pattern POINT = Pattern.compile("-?[0-9.]+\\s+-?[0-9.]+");
    // A script fails once it has waited for a text for this many frames and for this much real time. At normal speed,
    // the frames take two minutes, which is four times as long as a battle. With "--fast", they take only a few
    // seconds, so the second limit gives the servers enough time to respond.
    private static final int TIMEOUT_FRAMES = 3600;
    private static final long TIMEOUT_NANOSECONDS = 30_000_000_000L;

    private final List<Step> steps = new ArrayList<>();
    private final Path pictures;
    private int next;
    private double dueAt;
    private int framesWaited;
    private long waitingSince;
    private float x, y;
    private boolean done;
    private boolean failed;

    /** An empty script, for a game that the player controls. */
    Script() { pictures = Path.of(""); }

    /** Reads a script file. Throws an exception if any line is invalid, so scripts are never played only in part. */
    Script(Path file, Path pictures) throws IOException {
        this.pictures = pictures;
        final List<String> lines = Files.readAllLines(file);
        for (int i = 0; i < lines.size(); ++i) {
            final String line = lines.get(i).strip();
            if (line.isEmpty() || line.startsWith("#")) continue;
            try {
                read(line);
            } catch (IllegalArgumentException fault) {
                throw new IllegalArgumentException(file + ":" + (i + 1) + ": invalid command: " + line, fault);
            }
        }
    }

    private void read(String line) {
        final String[] parts = line.split("\\s+", 2);
        final String text = parts.length > 1 ? parts[1] : "";
        final Kind kind = COMMANDS.get(parts[0]);
        final boolean isPoint = POINT.matcher(text).matches();
        if (kind == null || text.isEmpty() != (kind == Kind.NOTHING) || kind == Kind.POINT && !isPoint)
            throw new IllegalArgumentException();
        final boolean hasNumbers = kind == Kind.SECONDS || isPoint && (kind == Kind.POINT || kind == Kind.PLACE);
        final Step step = new Step(parts[0], text, hasNumbers ? numbersOf(text) : null);
        if (!step.command.equals("tap")) {
            steps.add(step);
            return;
        }
        if (!hasNumbers) {
            steps.add(new Step("see", text, null));
            steps.add(pause(0.5f)); // a node that has just appeared may not accept touches yet
        }
        steps.add(new Step("touch", text, step.numbers));
        steps.add(pause(0.1f));
        steps.add(new Step("release", "", null));
    }

    private static Step pause(float seconds) { return new Step("wait", "", new float[] {seconds}); }

    private static float[] numbersOf(String text) {
        final String[] words = text.split("\\s+");
        final float[] numbers = new float[words.length];
        for (int i = 0; i < words.length; ++i) numbers[i] = Float.parseFloat(words[i]);
        return numbers;
    }

    /** Whether all commands have been carried out. */
    boolean isDone() { return done; }
    boolean hasFailed() { return failed; }

    /** Carries out the commands that are due. After the last one, the game continues until the caller ends it. */
    void play(Game game, double now) {
        while (next < steps.size() && now >= dueAt) {
            final Step step = steps.get(next);
            if (step.command.equals("see") && !sees(game, step.text)) return;
            ++next;
            if (step.command.equals("wait")) dueAt = now + step.numbers[0];
            else perform(game, step);
        }
        done = next == steps.size() && now >= dueAt;
    }

    private boolean sees(Game game, String text) {
        final long now = System.nanoTime();
        if (framesWaited++ == 0) waitingSince = now;
        final boolean found = find(text) != null;
        if (found) framesWaited = 0;
        else if (framesWaited > TIMEOUT_FRAMES && now - waitingSince > TIMEOUT_NANOSECONDS)
            fail(game, "This text did not appear: " + text);
        return found;
    }

    private static float[] find(String texts) {
        for (String text : texts.split("\\s*\\|\\|\\s*")) {
            final float[] place = Renderer.find(text);
            if (place != null) return place;
        }
        return null;
    }

    private void perform(Game game, Step step) {
        switch (step.command) {
            case "see" -> { }
            case "touch" -> {
                final float[] place = step.numbers != null ? step.numbers : find(step.text);
                if (place == null) fail(game, "This text is not visible: " + step.text);
                else Renderer.touchBegan(x = place[0], y = place[1]);
            }
            case "move" -> Renderer.touchMoved(x = step.numbers[0], y = step.numbers[1]);
            case "release" -> Renderer.touchEnded(x, y);
            case "type" -> Renderer.type(step.text);
            case "return" -> Renderer.typeReturn();
            case "back" -> Renderer.backKey();
            case "picture" -> {
                final Path path = pictures.resolve(step.text);
                if (!savePicture(path)) fail(game, "The screenshot could not be saved: " + path);
            }
            case "page" -> tovas.pageRequested(step.text);
            case "background" -> game.background();
            case "foreground" -> game.foreground();
            case "lose-context" -> Renderer.surfaceCreated(Renderer.WIDTH, Renderer.HEIGHT);
            case "quit" -> quit(game);
            default -> throw new AssertionError(step.command);
        }
    }

    private static boolean savePicture(Path path) {
        try {
            Files.createDirectories(path.toAbsolutePath().getParent());
        } catch (IOException failure) {
            // Saving the picture then fails, too, and the caller reports that.
        }
        return Renderer.savePicture(path.toString());
    }

    private void quit(Game game) {
        next = steps.size();
        game.end();
    }

    private void fail(Game game, String reason) {
        final Path picture = pictures.resolve("failed.png");
        System.err.println(reason + (savePicture(picture) ? ". Screenshot: " + picture : ""));
        failed = true;
        quit(game);
    }
}
