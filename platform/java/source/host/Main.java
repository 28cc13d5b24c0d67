package host;

import java.nio.file.Path;
import java.util.HashMap;
import java.util.Map;
import java.util.Optional;
import java.util.Set;

/** Runs the game on this machine instead of a phone. */
public final class Main {
    private static final String USAGE = """
            java -jar java_host.jar --library FILE --package FOLDER --device FOLDER [options]
              --library FILE     the game
              --package FOLDER   what ships with it
              --device FOLDER    what stays on the device from one run to the next
              --gateway URL      its servers; otherwise those of the configuration
              --language en      of the device; zh without it
              --script FILE      a player; "./play -h" lists its commands. Without a window the game ends with it
              --pictures FOLDER  where it keeps its pictures
              --headless         no window, and no sound unless ALSOFT_DRIVERS in the environment names a driver
              --fast             does not wait for the clock; no sound
            """;
    private static final Set<String> FLAGS = Set.of("--headless", "--fast");
    private static final Set<String> VALUES =
            Set.of("--library", "--package", "--device", "--gateway", "--language", "--script", "--pictures");
    private static final long STACK = 8 << 20; // in bytes; native code expects the stack size of a main thread

    private final Map<String, String> options = new HashMap<>();
    private int status = 1;

    private Main() {}

    public static void main(String[] arguments) { System.exit(run(arguments)); }

    /** Returns the exit status: 0 for success, 1 for a failure, 2 for invalid arguments. */
    public static int run(String[] arguments) {
        final Main main = new Main();
        try {
            main.readOptions(arguments);
            final String file = main.options.get("--script");
            final Script script = file == null ? new Script()
                    : new Script(Path.of(file), Path.of(main.options.getOrDefault("--pictures", "")));
            Device.start(Path.of(main.options.get("--device")), Optional.ofNullable(main.options.get("--gateway")));
            final Thread thread = new Thread(null, () -> main.play(script), "game", STACK);
            thread.start();
            thread.join();
        } catch (IllegalArgumentException fault) {
            System.err.println(fault.getMessage());
            return 2;
        } catch (Exception fault) {
            System.err.println(fault);
        }
        return main.status;
    }

    private void readOptions(String[] arguments) {
        for (int i = 0; i < arguments.length; ++i) {
            final boolean hasValue = VALUES.contains(arguments[i]) && i + 1 < arguments.length;
            if (!hasValue && !FLAGS.contains(arguments[i])) throw new IllegalArgumentException(USAGE);
            options.put(arguments[i], hasValue ? arguments[++i] : "");
        }
        if (!options.keySet().containsAll(Set.of("--library", "--package", "--device")))
            throw new IllegalArgumentException(USAGE);
    }

    private void play(Script script) {
        try {
            System.load(Path.of(options.get("--library")).toRealPath().toString());
            Renderer.setDevice(options.get("--package"), Device.ownFolder().toString(),
                    options.getOrDefault("--language", "zh"));
            if (isHeard()) Renderer.turnSoundOn();
            final Game game = new Game(script, options.containsKey("--fast"));
            final Game.Viewer viewer = viewer(game, script);
            if (viewer == null)
                System.err.println("Nobody can play without a window or a script. Try ./play --tour FOLDER.");
            else if (!game.run(viewer))
                System.err.println("The game could not start. With QORV_LOG=1 in the environment it tells why.");
            else if (!script.hasFailed()) status = 0;
        } catch (Exception | LinkageError fault) {
            System.err.println(fault);
        }
    }

    /** Whether to turn on the sound. Without a window, that is only done if the environment names a sound driver. */
    private boolean isHeard() {
        return !options.containsKey("--fast")
                && (!options.containsKey("--headless") || System.getenv("ALSOFT_DRIVERS") != null);
    }

    /**
     * Returns a window, if one can be shown. Otherwise returns a viewer that ends the game after the script, or null if
     * there is no script.
     */
    private Game.Viewer viewer(Game game, Script script) {
        if (!options.containsKey("--headless")) {
            try {
                return Window.open(game);
            } catch (Exception | LinkageError | java.awt.AWTError fault) {
                System.err.println("No window can be shown here.");
            }
        }
        if (!options.containsKey("--script")) return null;
        return () -> {
            if (script.isDone()) game.end();
        };
    }
}
