package host;

import java.io.IOException;
import java.net.HttpURLConnection;
import java.net.URI;
import java.nio.charset.StandardCharsets;

/** Simulated app store server that notifies the game servers of payments. */
public final class ChannelServer {
    private ChannelServer() {}

    /**
     * Notifies the game servers of a payment. Must be called before the game receives the payment result, because the
     * game may then immediately ask its servers about the payment.
     */
    public static void reportPayment(String payment) throws IOException {
        final URI address = URI.create(Device.gateway().orElseThrow()).resolve("/channel/payment");
        final HttpURLConnection connection = (HttpURLConnection) address.toURL().openConnection();
        connection.setDoOutput(true);
        connection.getOutputStream().write(payment.getBytes(StandardCharsets.UTF_8));
        if (connection.getResponseCode() != 200) throw new IOException(connection.getResponseMessage());
    }
}
