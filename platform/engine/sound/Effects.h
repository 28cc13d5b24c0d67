// The short sounds, which overlap.
#pragma once
#include <array>
#include <chrono>
#include <map>
#include <string>
#include <vector>

namespace engine {

/// An effect is read as a whole, when it is loaded or first played, and kept until it is unloaded.
class Effects {
public:
    /// Needs a current sound card, as all here does. Whatever the card has goes with it.
    Effects();

    void load(const std::string& file);
    /// What sounds is heard to its end.
    void unload(const std::string& file);
    void unloadAll();

    /// While they are paused, none begins.
    void play(const std::string& file);
    void stop();
    void pause();
    void resume();
    bool arePaused() const { return isPaused_; }

    void advance();
    /// After which `advance` is due, if nothing else happens.
    std::chrono::milliseconds rest() const;

private:
    void silence(void (*then)(int count, const unsigned* voices));
    void forgetUnloaded();

    std::array<unsigned, 12> voices_{};       // what began first stands first
    std::map<std::string, unsigned> loaded_;  // buffers; 0 for what cannot be played
    std::vector<unsigned> unloaded_;          // buffers that may still sound
    bool isPaused_ = false;
    void (*due_)(int count, const unsigned* voices) = nullptr;  // for voices that are silent by now
};

}  // namespace engine
