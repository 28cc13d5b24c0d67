#include "engine/sound/SoundThread.h"

#include <dlfcn.h>

#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/Audio.h"
#include "engine/sound/SoundCard.h"

namespace engine {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Task = std::function<void(SoundCard&)>;

struct Player {
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Task> tasks;
    bool isPlaying = false;
    std::thread thread;
};

Player& player() {
    static auto* const only = new Player;
    return *only;
}

void ignoreMessage(const char*, int, const char*, int, const char*, ...) {}

/// Suppresses the messages that the system's sound library prints to the terminal when it doesn't find a sound card.
void quietSystem() {
    using SetHandler = int (*)(decltype(&ignoreMessage));
    if (const auto set = reinterpret_cast<SetHandler>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler")))
        set(ignoreMessage);
}

/// Interval between checks for a new sound card while none is connected. Each check takes a few milliseconds.
constexpr auto kLookAgain = 5s;

/// Clears the configuration that the system's sound library has cached. Otherwise, the library wouldn't find newly
/// connected sound cards.
void forgetCards() {
    if (const auto forget = reinterpret_cast<int (*)()>(dlsym(RTLD_DEFAULT, "snd_config_update_free_global"))) forget();
}

/// Opens the machine's current sound card, if there is one, to replace `card`, which has been disconnected or is only a
/// placeholder.
void replaceLost(std::unique_ptr<SoundCard>& card) {
    forgetCards();
    auto present = SoundCard::open();
    if (!present) return;
    present->takeOver(*card);
    card = std::move(present);
}

void play() {
    Player& p = player();
    quietSystem();
    auto card = std::make_unique<SoundCard>(nullptr);
    replaceLost(card);
    auto then = Clock::now(), looked = then;
    std::unique_lock lock(p.mutex);
    while (p.isPlaying) {
        const auto rest = card->isConnected() ? card->rest() : kLookAgain;
        p.changed.wait_for(lock, rest, [&] { return !p.isPlaying || !p.tasks.empty(); });
        const auto tasks = std::exchange(p.tasks, {});
        lock.unlock();
        const auto now = Clock::now();
        if (!card->isConnected() && now - looked >= kLookAgain) {
            looked = now;
            replaceLost(card);
        }
        const float passed = std::chrono::duration<float>(now - std::exchange(then, now)).count();
        if (card->isConnected()) card->advance(passed);
        for (const Task& task : tasks) task(*card);
        lock.lock();
    }
    p.isPlaying = false;
    p.tasks.clear();
}

void post(Task task) {
    Player& p = player();
    {
        const std::lock_guard lock(p.mutex);
        if (!p.isPlaying) return;
        p.tasks.push_back(std::move(task));
    }
    p.changed.notify_one();
}

/// Ends the sound thread and waits for it. Thread-safe.
void stop() {
    Player& p = player();
    std::thread ending;
    {
        const std::lock_guard lock(p.mutex);
        p.isPlaying = false;
        ending.swap(p.thread);
    }
    p.changed.notify_one();
    if (ending.joinable()) ending.join();
}

}  // namespace

void startSound() {
    endSound();
    // End the thread before the sound libraries free their data at exit.
    [[maybe_unused]] static const int registered = std::atexit(stop);
    player().isPlaying = true;
    player().thread = std::thread(play);
    Audio::instance().setOutput(post);
}

void endSound() {
    Audio::instance().setOutput(nullptr);
    stop();
}

}  // namespace engine
