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

struct SoundThread {
    std::mutex mutex;
    std::condition_variable wakeUp;
    std::vector<Task> tasks;
    bool isPlaying = false;
    std::thread thread;
};

SoundThread& soundThread() {
    static auto* const instance = new SoundThread;
    return *instance;
}

void ignoreMessage(const char*, int, const char*, int, const char*, ...) {}

/// Suppresses the messages that the system's sound library prints to the terminal when it doesn't find a sound card.
void suppressSystemMessages() {
    using SetHandler = int (*)(decltype(&ignoreMessage));
    const auto setHandler = reinterpret_cast<SetHandler>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler"));
    if (setHandler) setHandler(ignoreMessage);
}

/// Interval between checks for a new sound card while none is connected. Each check takes a few milliseconds.
constexpr auto kCardCheckInterval = 5s;

/// Clears the configuration that the system's sound library has cached, so that the library finds newly connected sound
/// cards.
void clearCardConfiguration() {
    const auto clear = reinterpret_cast<int (*)()>(dlsym(RTLD_DEFAULT, "snd_config_update_free_global"));
    if (clear) clear();
}

/// Replaces `card`, which has been disconnected or is only a placeholder, with the machine's current sound card. Does
/// nothing if there is none.
void replaceCard(std::unique_ptr<SoundCard>& card) {
    clearCardConfiguration();
    auto newCard = SoundCard::open();
    if (!newCard) return;
    newCard->copyStateOf(*card);
    card = std::move(newCard);
}

void runSoundThread() {
    SoundThread& state = soundThread();
    suppressSystemMessages();
    // Start with a placeholder, which remembers the requested music until a sound card is connected.
    auto card = std::make_unique<SoundCard>(/*device=*/nullptr);
    replaceCard(card);
    auto lastAdvance = Clock::now(), lastCardCheck = lastAdvance;
    std::unique_lock lock(state.mutex);
    while (state.isPlaying) {
        const auto maxIdleTime = card->isConnected() ? card->maxIdleTime() : kCardCheckInterval;
        state.wakeUp.wait_for(lock, maxIdleTime, [&] { return !state.isPlaying || !state.tasks.empty(); });
        const auto tasks = std::exchange(state.tasks, {});
        lock.unlock();
        const auto now = Clock::now();
        if (!card->isConnected() && now - lastCardCheck >= kCardCheckInterval) {
            lastCardCheck = now;
            replaceCard(card);
        }
        const float seconds = std::chrono::duration<float>(now - lastAdvance).count();
        lastAdvance = now;
        // Advance before running the tasks, so that the time before a task doesn't count towards a fade that the task
        // starts.
        if (card->isConnected()) card->advance(seconds);
        for (const Task& task : tasks) task(*card);
        lock.lock();
    }
    state.tasks.clear();
}

void postTask(Task task) {
    SoundThread& state = soundThread();
    {
        const std::lock_guard lock(state.mutex);
        if (!state.isPlaying) return;
        state.tasks.push_back(std::move(task));
    }
    state.wakeUp.notify_one();
}

/// Ends the sound thread and waits for it. Thread-safe.
void endThread() {
    SoundThread& state = soundThread();
    std::thread thread;
    {
        const std::lock_guard lock(state.mutex);
        state.isPlaying = false;
        thread.swap(state.thread);
    }
    state.wakeUp.notify_one();
    if (thread.joinable()) thread.join();
}

}  // namespace

void startSound() {
    stopSound();
    // End the thread before the sound libraries free their data at exit. `status` is static, so that `endThread` is
    // only registered once.
    [[maybe_unused]] static const int status = std::atexit(endThread);
    soundThread().isPlaying = true;
    soundThread().thread = std::thread(runSoundThread);
    Audio::instance().setOutput(postTask);
}

void stopSound() {
    Audio::instance().setOutput(nullptr);
    endThread();
}

}  // namespace engine
