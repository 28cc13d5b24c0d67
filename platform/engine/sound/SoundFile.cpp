#include "engine/sound/SoundFile.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <set>
#include <vector>

#include "engine/Files.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {

void report(const std::string& name, const std::string& fault) {
    static auto& reported = *new std::set<std::string>;
    if (reported.insert(name).second) writeSystemLog(LogLevel::kWarning, "sound", name + " is silent: " + fault);
}

/// Content of a sound file in memory. The decoder reads it with these functions.
struct Memory {
    std::string bytes;
    sf_count_t at = 0;

    sf_count_t size() const { return sf_count_t(bytes.size()); }
    sf_count_t seek(sf_count_t offset, int from) {
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? at : size();
        return at = std::clamp(start + offset, sf_count_t(0), size());
    }
    sf_count_t read(void* target, sf_count_t count) {
        count = std::min(count, size() - at);
        std::memcpy(target, bytes.data() + at, std::size_t(count));
        at += count;
        return count;
    }
};

Memory& in(void* memory) { return *static_cast<Memory*>(memory); }

SF_VIRTUAL_IO kFromMemory = {
    [](void* memory) { return in(memory).size(); },
    [](sf_count_t offset, int from, void* memory) { return in(memory).seek(offset, from); },
    [](void* target, sf_count_t count, void* memory) { return in(memory).read(target, count); },
    nullptr,  // for writing, which is not needed
    [](void* memory) { return in(memory).at; },
};

}  // namespace

struct SoundFile::State {
    std::string name;
    Memory memory;
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, sf_close};
    sf_count_t frame = 0;
    bool isDamaged = false;
};

SoundFile::SoundFile(std::unique_ptr<State> state) : state_(std::move(state)) {}
SoundFile::~SoundFile() = default;

std::unique_ptr<SoundFile> SoundFile::open(const std::string& name) {
    auto bytes = Files::instance().read(name);
    if (!bytes) {
        report(name, "there is no such file");
        return nullptr;
    }
    auto state = std::make_unique<State>();
    state->name = name;
    state->memory.bytes = std::move(*bytes);
    state->file.reset(sf_open_virtual(&kFromMemory, SFM_READ, &state->info, &state->memory));
    if (!state->file) {
        report(name, sf_strerror(nullptr));
        return nullptr;
    }
    return std::unique_ptr<SoundFile>(new SoundFile(std::move(state)));
}

int SoundFile::rate() const { return state_->info.samplerate; }
bool SoundFile::isDamaged() const { return state_->isDamaged; }

std::size_t SoundFile::read(std::span<float> values) {
    const auto channels = std::size_t(state_->info.channels);
    std::vector<float> raw(values.size() / 2 * channels);
    const sf_count_t frames = sf_readf_float(state_->file.get(), raw.data(), sf_count_t(values.size() / 2));
    for (std::size_t i = 0; i < std::size_t(frames); ++i) {
        values[2 * i] = raw[i * channels];
        values[2 * i + 1] = raw[i * channels + (channels > 1 ? 1 : 0)];
    }
    state_->frame += frames;
    if (frames == 0 && state_->frame < state_->info.frames) {
        state_->isDamaged = true;
        report(state_->name, "it ends too early");
    }
    return std::size_t(frames) * 2;
}

std::int64_t SoundFile::position() const { return state_->frame; }

void SoundFile::moveTo(std::int64_t position) {
    if (position < state_->info.frames && sf_seek(state_->file.get(), position, SEEK_SET) == position)
        state_->frame = position;
}

bool SoundFile::rewind() {
    const bool canPlay = state_->frame > 0 && !state_->isDamaged;
    state_->frame = 0;
    return canPlay && sf_seek(state_->file.get(), 0, SEEK_SET) == 0;
}

}  // namespace engine
