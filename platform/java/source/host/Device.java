package host;

import java.io.IOException;
import java.io.UncheckedIOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Optional;
import java.util.UUID;

/** The simulated device on which the game runs. Thread-safe. */
public final class Device {
    private static Path folder;
    private static Optional<String> gateway;

    private Device() {}

    static void start(Path folder, Optional<String> gateway) throws IOException {
        // On a real device, these folders are created when the game is installed.
        Files.createDirectories(folder.resolve(".com.kestovia.tovas/library"));
        Files.createDirectories(folder.resolve("own"));
        Device.folder = folder.toRealPath();
        Device.gateway = gateway;
    }

    /** The folder for all data that persists between runs. */
    public static Path folder() { return folder; }
    /** The game's private folder, which other applications can't read. */
    static Path ownFolder() { return folder.resolve("own"); }
    /** The address of the gateway server, if the host was started with one. */
    public static Optional<String> gateway() { return gateway; }

    /** Returns the device ID. It persists between runs, because guest accounts are bound to it. */
    public static synchronized String id() {
        try {
            final Path file = folder.resolve("device-id");
            if (!Files.exists(file)) Files.writeString(file, UUID.randomUUID().toString());
            return Files.readString(file);
        } catch (IOException failure) {
            throw new UncheckedIOException(failure);
        }
    }

    /** Prints an action that a real phone would perform outside the game, such as showing a notification. */
    public static void print(String line) { System.out.println(line); }
}
