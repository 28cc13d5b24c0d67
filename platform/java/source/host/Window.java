package host;

import java.awt.Dimension;
import java.awt.Graphics;
import java.awt.event.KeyAdapter;
import java.awt.event.KeyEvent;
import java.awt.event.MouseAdapter;
import java.awt.event.MouseEvent;
import java.awt.event.WindowAdapter;
import java.awt.event.WindowEvent;
import java.awt.image.BufferedImage;
import java.awt.image.DataBufferInt;
import javax.swing.JFrame;
import javax.swing.JPanel;
import javax.swing.SwingUtilities;

/** Window that shows the frames. The mouse acts as a finger, Escape as the back key, and the keyboard types text. */
final class Window extends JPanel implements Game.Viewer {
    private static final long serialVersionUID = 1;
    private static final float STAGE_WIDTH = 480, STAGE_HEIGHT = 320;

    private interface TouchEvent {
        void send(float x, float y);
    }

    private final transient Game game;
    private final transient BufferedImage image =
            new BufferedImage(Renderer.WIDTH, Renderer.HEIGHT, BufferedImage.TYPE_INT_RGB);
    private final int[] pixels = ((DataBufferInt) image.getRaster().getDataBuffer()).getData();
    private char highSurrogate; // first half of a UTF-16 surrogate pair

    private Window(Game game) {
        this.game = game;
        setPreferredSize(new Dimension(Renderer.WIDTH, Renderer.HEIGHT));
        setFocusable(true);
        final MouseAdapter finger = new MouseAdapter() {
            @Override public void mousePressed(MouseEvent event) { touch(event, Renderer::beginTouch); }
            @Override public void mouseDragged(MouseEvent event) { touch(event, Renderer::moveTouch); }
            @Override public void mouseReleased(MouseEvent event) { touch(event, Renderer::endTouch); }
        };
        addMouseListener(finger);
        addMouseMotionListener(finger);
        addKeyListener(new KeyAdapter() {
            @Override public void keyTyped(KeyEvent event) { typeKey(event.getKeyChar()); }
        });
    }

    /**
     * Opens the window. Throws an exception if there is no display, or if this Java installation doesn't support
     * windows.
     */
    static Window open(Game game) throws Exception {
        final Window[] window = new Window[1];
        SwingUtilities.invokeAndWait(() -> {
            final JFrame frame = new JFrame("tovas");
            window[0] = new Window(game);
            frame.add(window[0]);
            frame.pack();
            frame.setLocationByPlatform(true);
            frame.addWindowListener(new WindowAdapter() {
                @Override public void windowClosing(WindowEvent event) { game.post(game::end); }
                @Override public void windowIconified(WindowEvent event) { game.post(game::enterBackground); }
                @Override public void windowDeiconified(WindowEvent event) { game.post(game::enterForeground); }
            });
            frame.setVisible(true);
            window[0].requestFocusInWindow();
        });
        return window[0];
    }

    private void touch(MouseEvent event, TouchEvent touch) {
        final float x = event.getX() * STAGE_WIDTH / getWidth();
        final float y = STAGE_HEIGHT - event.getY() * STAGE_HEIGHT / getHeight();
        game.post(() -> touch.send(x, y));
    }

    private void typeKey(char key) {
        if (Character.isHighSurrogate(key)) {
            highSurrogate = key;
            return;
        }
        final String text = Character.isLowSurrogate(key) ? "" + highSurrogate + key : String.valueOf(key);
        game.post(switch (key) {
            case KeyEvent.VK_ESCAPE -> Renderer::pressBackKey;
            case '\b' -> Renderer::typeBackspace;
            case '\n' -> Renderer::typeReturn;
            default -> () -> Renderer.typeText(text);
        });
    }

    @Override public void onFrameDrawn() {
        synchronized (image) {
            Renderer.readPixels(pixels);
        }
        repaint();
    }

    @Override protected void paintComponent(Graphics graphics) {
        synchronized (image) {
            graphics.drawImage(image, 0, 0, getWidth(), getHeight(), null);
        }
    }
}
