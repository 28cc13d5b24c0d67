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

/// The system's library of sound tells the terminal what it has looked for in vain.
void quietSystem() {
    using SetHandler = int (*)(decltype(&ignoreMessage));
    if (const auto set = reinterpret_cast<SetHandler>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler")))
        set(ignoreMessage);
}

/// After which the machine is asked again for a card, which takes it some milliseconds.
constexpr auto kLookAgain = 5s;

/// The system's library of sound never hears of a card that came after it has looked for them.
void forgetCards() {
    if (const auto forget = reinterpret_cast<int (*)()>(dlsym(RTLD_DEFAULT, "snd_config_update_free_global"))) forget();
}

/// The machine's present card in place of one that has been pulled out, or was never there.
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

/// Any thread may call.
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
    // The libraries of sound clean up at the end of the process, whoever still uses them.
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
