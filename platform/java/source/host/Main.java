package host;

import java.nio.file.Path;
import java.util.HashMap;
import java.util.Map;
import java.util.Optional;
import java.util.Set;

/** Runs the game on this machine instead of on a phone. */
public final class Main {
    private static final String USAGE = """
            Usage: java -jar java_host.jar --library FILE --package FOLDER --device FOLDER [OPTION...]
              --library FILE      The game's shared library
              --package FOLDER    The files that ship with the game
              --device FOLDER     Folder of the simulated phone
              --gateway URL       Address of the gateway. Without it, the game uses the one in its configuration.
              --language LANGUAGE zh (default) or en
              --script FILE       Let a script play. "./play -h" lists its commands.
              --pictures FOLDER   Folder for the script's screenshots
              --headless          Run a script without a window. The game ends with the script. It is silent unless the
                                  environment variable ALSOFT_DRIVERS selects a sound driver.
              --fast              Run as fast as possible, without sound.
            """;
    private static final Set<String> FLAGS_WITHOUT_VALUE = Set.of("--headless", "--fast");
    private static final Set<String> OPTIONS_WITH_VALUE =
            Set.of("--library", "--package", "--device", "--gateway", "--language", "--script", "--pictures");
    private static final long STACK_BYTES = 8 << 20; // native code expects the stack size of a main thread

    private final Map<String, String> options = new HashMap<>();
    private int exitStatus = 1;

    private Main() {}

    public static void main(String[] arguments) { System.exit(run(arguments)); }

    /** Returns the exit status: 0 for success, 1 for a failure, 2 for invalid arguments. */
    public static int run(String[] arguments) {
        final Main main = new Main();
        try {
            main.parseOptions(arguments);
            final String scriptFile = main.options.get("--script");
            final Path pictures = Path.of(main.options.getOrDefault("--pictures", ""));
            final Script script = scriptFile == null ? new Script() : new Script(Path.of(scriptFile), pictures);
            Device.start(Path.of(main.options.get("--device")), Optional.ofNullable(main.options.get("--gateway")));
            final Thread thread = new Thread(null, () -> main.playGame(script), "game", STACK_BYTES);
            thread.start();
            thread.join();
        } catch (IllegalArgumentException exception) {
            System.err.println(exception.getMessage());
            return 2;
        } catch (Exception exception) {
            System.err.println(exception);
        }
        return main.exitStatus;
    }

    private void parseOptions(String[] arguments) {
        for (int i = 0; i < arguments.length; ++i) {
            final boolean hasValue = OPTIONS_WITH_VALUE.contains(arguments[i]) && i + 1 < arguments.length;
            if (!hasValue && !FLAGS_WITHOUT_VALUE.contains(arguments[i])) throw new IllegalArgumentException(USAGE);
            options.put(arguments[i], hasValue ? arguments[++i] : "");
        }
        if (!options.keySet().containsAll(Set.of("--library", "--package", "--device")))
            throw new IllegalArgumentException(USAGE);
    }

    private void playGame(Script script) {
        try {
            System.load(Path.of(options.get("--library")).toRealPath().toString());
            Renderer.setDevice(options.get("--package"), Device.ownFolder().toString(),
                    options.getOrDefault("--language", "zh"));
            if (needsSound()) Renderer.startSound();
            final Game game = new Game(script, options.containsKey("--fast"));
            final Game.Viewer viewer = createViewer(game, script);
            if (viewer == null)
                System.err.println("Without a window, the game needs a script. Try ./play --tour FOLDER");
            else if (!game.run(viewer))
                System.err.println("The game could not be started. Set QORV_LOG=1 to see its log.");
            else if (!script.hasFailed()) exitStatus = 0;
        } catch (Exception | LinkageError exception) {
            System.err.println(exception);
        }
    }

    /** Whether to play sound. Without a window, it is only played if ALSOFT_DRIVERS selects a driver. */
    private boolean needsSound() {
        final boolean hasWindow = !options.containsKey("--headless");
        final boolean hasSoundDriver = System.getenv("ALSOFT_DRIVERS") != null;
        return !options.containsKey("--fast") && (hasWindow || hasSoundDriver);
    }

    /**
     * Returns a window if one can be opened. Without a window, returns a viewer that ends the game when the script is
     * done, or null if there is no script.
     */
    private Game.Viewer createViewer(Game game, Script script) {
        if (!options.containsKey("--headless")) {
            try {
                return Window.open(game);
            } catch (Exception | LinkageError | java.awt.AWTError exception) {
                System.err.println("The window could not be opened.");
            }
        }
        if (!options.containsKey("--script")) return null;
        return () -> {
            if (script.isDone()) game.end();
        };
    }
}
