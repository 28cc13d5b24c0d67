package host;

import java.io.IOException;
import java.io.UncheckedIOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Optional;
import java.util.UUID;

/** The device that the game believes to run on. Any thread may ask. */
public final class Device {
    private static Path folder;
    private static Optional<String> gateway;

    private Device() {}

    static void start(Path folder, Optional<String> gateway) throws IOException {
        // As the game's installation leaves it.
        Files.createDirectories(folder.resolve(".com.kestovia.tovas/library"));
        Files.createDirectories(folder.resolve("own"));
        Device.folder = folder.toRealPath();
        Device.gateway = gateway;
    }

    /** All that stays on the device from one run to the next. */
    public static Path folder() { return folder; }
    /** The game's own part of it, which no other application reads. */
    static Path ownFolder() { return folder.resolve("own"); }
    /** The address of the servers, when the host was given one. */
    public static Optional<String> gateway() { return gateway; }

    /** The same in each run: guest accounts hang on it. */
    public static synchronized String id() {
        try {
            final Path file = folder.resolve("device-id");
            if (!Files.exists(file)) Files.writeString(file, UUID.randomUUID().toString());
            return Files.readString(file);
        } catch (IOException failure) {
            throw new UncheckedIOException(failure);
        }
    }

    /** What a phone would show the player outside the game. */
    public static void tell(String line) { System.out.println(line); }
}
