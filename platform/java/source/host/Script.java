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
 * Plays the game by running the commands of a script file. "./play -h" lists the commands. Each one starts when the
 * previous one has finished.
 */
final class Script {
    private enum ArgumentType { NONE, SECONDS, POINT, TEXT, POINT_OR_TEXT }

    /** A command with its argument. `numbers` is null if the argument is text instead of a point or a time. */
    private record Step(String command, String text, float[] numbers) {}

    private static final Map<String, ArgumentType> COMMANDS = Map.ofEntries(
            Map.entry("wait", ArgumentType.SECONDS), Map.entry("see", ArgumentType.TEXT),
            Map.entry("tap", ArgumentType.POINT_OR_TEXT), Map.entry("touch", ArgumentType.POINT_OR_TEXT),
            Map.entry("move", ArgumentType.POINT), Map.entry("release", ArgumentType.NONE),
            Map.entry("type", ArgumentType.TEXT), Map.entry("return", ArgumentType.NONE),
            Map.entry("back", ArgumentType.NONE), Map.entry("picture", ArgumentType.TEXT),
            Map.entry("page", ArgumentType.TEXT), Map.entry("background", ArgumentType.NONE),
            Map.entry("foreground", ArgumentType.NONE), Map.entry("lose-context", ArgumentType.NONE),
            Map.entry("quit", ArgumentType.NONE));
    private static final Pattern POINT = Pattern.compile("-?[0-9.]+\\s+-?[0-9.]+");
    // Timeouts for text to appear on screen. The script fails when both have expired. At normal speed, 3600 frames take
    // two minutes, four times as long as a battle. With "--fast", they only take a few seconds, so the timeout in real
    // time gives the servers enough time to respond.
    private static final int TIMEOUT_FRAMES = 3600;
    private static final long TIMEOUT_NANOSECONDS = 30_000_000_000L;

    private final List<Step> steps = new ArrayList<>();
    private final Path pictures;
    private int nextStep;
    private double nextStepSeconds; // game time at which the next step is due
    private int waitedFrames; // number of frames that the script has waited for text to appear
    private long waitStartNanoseconds;
    private float touchX, touchY; // last position of the finger
    private boolean isDone;
    private boolean hasFailed;

    /** An empty script, for a game that the player controls. */
    Script() { pictures = Path.of(""); }

    /** Reads a script file. Throws an exception if any line is invalid, so a script with errors is never started. */
    Script(Path file, Path pictures) throws IOException {
        this.pictures = pictures;
        final List<String> lines = Files.readAllLines(file);
        for (int i = 0; i < lines.size(); ++i) {
            final String line = lines.get(i).strip();
            if (line.isEmpty() || line.startsWith("#")) continue;
            try {
                addCommand(line);
            } catch (IllegalArgumentException exception) {
                throw new IllegalArgumentException(file + ":" + (i + 1) + ": invalid command: " + line, exception);
            }
        }
    }

    private void addCommand(String line) {
        final String[] commandAndArgument = line.split("\\s+", 2);
        final String command = commandAndArgument[0];
        final String argument = commandAndArgument.length > 1 ? commandAndArgument[1] : "";
        final float[] numbers = parseArgument(COMMANDS.get(command), argument);
        if (command.equals("tap")) addTap(argument, numbers);
        else steps.add(new Step(command, argument, numbers));
    }

    /** Returns the numbers in the argument, or null if it is text. Throws an exception if the argument is invalid. */
    private static float[] parseArgument(ArgumentType type, String argument) {
        final boolean isUnknownCommand = type == null;
        if (isUnknownCommand || argument.isEmpty() != (type == ArgumentType.NONE)) throw new IllegalArgumentException();
        final boolean isPoint = POINT.matcher(argument).matches();
        return switch (type) {
            case SECONDS -> parseNumbers(argument);
            case POINT -> {
                if (!isPoint) throw new IllegalArgumentException();
                yield parseNumbers(argument);
            }
            case POINT_OR_TEXT -> isPoint ? parseNumbers(argument) : null;
            case TEXT, NONE -> null;
        };
    }

    /** Adds the steps of a tap at `point`, or on visible text if `point` is null. */
    private void addTap(String text, float[] point) {
        if (point == null) {
            steps.add(new Step("see", text, null));
            steps.add(createWait(0.5f)); // a node that has just appeared may not accept touches yet
        }
        steps.add(new Step("touch", text, point));
        steps.add(createWait(0.1f));
        steps.add(new Step("release", "", null));
    }

    private static Step createWait(float seconds) { return new Step("wait", "", new float[] {seconds}); }

    private static float[] parseNumbers(String text) {
        final String[] words = text.split("\\s+");
        final float[] numbers = new float[words.length];
        for (int i = 0; i < words.length; ++i) numbers[i] = Float.parseFloat(words[i]);
        return numbers;
    }

    /** Whether all commands have finished. */
    boolean isDone() { return isDone; }
    boolean hasFailed() { return hasFailed; }

    /** Runs the commands that are due. After the last one, the game continues until the caller ends it. */
    void play(Game game, double gameSeconds) {
        while (nextStep < steps.size() && gameSeconds >= nextStepSeconds) {
            final Step step = steps.get(nextStep);
            if (step.command.equals("see")) {
                final boolean isVisible = findAnyText(step.text) != null;
                if (!isVisible) {
                    countWaitedFrame(game, step.text);
                    return;
                }
                waitedFrames = 0;
            }
            ++nextStep;
            if (step.command.equals("wait")) nextStepSeconds = gameSeconds + step.numbers[0];
            else runStep(game, step);
        }
        isDone = nextStep == steps.size() && gameSeconds >= nextStepSeconds;
    }

    /** Called in each frame in which the script waits for text to appear. After the timeout, the script fails. */
    private void countWaitedFrame(Game game, String text) {
        final long now = System.nanoTime();
        if (waitedFrames == 0) waitStartNanoseconds = now;
        ++waitedFrames;
        if (waitedFrames > TIMEOUT_FRAMES && now - waitStartNanoseconds > TIMEOUT_NANOSECONDS)
            fail(game, "This text did not appear: " + text);
    }

    /** Returns the position of the first visible text in `texts` (separated by "||"), or null if none is visible. */
    private static float[] findAnyText(String texts) {
        for (String text : texts.split("\\s*\\|\\|\\s*")) {
            final float[] position = Renderer.findText(text);
            if (position != null) return position;
        }
        return null;
    }

    private void runStep(Game game, Step step) {
        switch (step.command) {
            case "see" -> { } // `play` has already waited for the text
            case "touch" -> {
                final float[] position = step.numbers != null ? step.numbers : findAnyText(step.text);
                if (position == null) {
                    fail(game, "This text is not visible: " + step.text);
                    return;
                }
                touchX = position[0];
                touchY = position[1];
                Renderer.beginTouch(touchX, touchY);
            }
            case "move" -> {
                touchX = step.numbers[0];
                touchY = step.numbers[1];
                Renderer.moveTouch(touchX, touchY);
            }
            case "release" -> Renderer.endTouch(touchX, touchY);
            case "type" -> Renderer.typeText(step.text);
            case "return" -> Renderer.typeReturn();
            case "back" -> Renderer.pressBackKey();
            case "picture" -> {
                final Path path = pictures.resolve(step.text);
                final boolean isSaved = saveScreenshot(path);
                if (!isSaved) fail(game, "The screenshot could not be saved: " + path);
            }
            case "page" -> tovas.onPageRequest(step.text);
            case "background" -> game.enterBackground();
            case "foreground" -> game.enterForeground();
            case "lose-context" -> Renderer.onSurfaceCreated(Renderer.WIDTH, Renderer.HEIGHT);
            case "quit" -> quit(game);
            default -> throw new AssertionError(step.command);
        }
    }

    private static boolean saveScreenshot(Path path) {
        try {
            Files.createDirectories(path.toAbsolutePath().getParent());
        } catch (IOException failure) {
            // Ignore the exception: without the folder, saving the screenshot fails, too, and the caller reports that.
        }
        return Renderer.saveScreenshot(path.toString());
    }

    private void quit(Game game) {
        nextStep = steps.size();
        game.end();
    }

    private void fail(Game game, String reason) {
        final Path screenshot = pictures.resolve("failed.png");
        final boolean isSaved = saveScreenshot(screenshot);
        System.err.println(reason + (isSaved ? ". Screenshot: " + screenshot : ""));
        hasFailed = true;
        quit(game);
    }
}
