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

void logFault(const std::string& name, const std::string& fault) {
    static auto& loggedFiles = *new std::set<std::string>;
    const bool isNew = loggedFiles.insert(name).second;
    if (isNew) writeSystemLog(LogLevel::kWarning, "sound", name + " is silent: " + fault);
}

/// Sound file in memory, with the functions that the decoder needs to read it.
struct MemoryFile {
    std::string bytes;
    sf_count_t position = 0;

    sf_count_t size() const { return sf_count_t(bytes.size()); }
    sf_count_t seek(sf_count_t offset, int origin) {
        const sf_count_t start = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? position : size();
        position = std::clamp(start + offset, sf_count_t(0), size());
        return position;
    }
    sf_count_t read(void* target, sf_count_t maxBytes) {
        const sf_count_t count = std::min(maxBytes, size() - position);
        std::memcpy(target, bytes.data() + position, std::size_t(count));
        position += count;
        return count;
    }
};

MemoryFile& toMemoryFile(void* memory) { return *static_cast<MemoryFile*>(memory); }

SF_VIRTUAL_IO kMemoryFileFunctions = {
    [](void* memory) { return toMemoryFile(memory).size(); },
    [](sf_count_t offset, int origin, void* memory) { return toMemoryFile(memory).seek(offset, origin); },
    [](void* target, sf_count_t maxBytes, void* memory) { return toMemoryFile(memory).read(target, maxBytes); },
    nullptr,  // for writing, which is not needed
    [](void* memory) { return toMemoryFile(memory).position; },
};

}  // namespace

struct SoundFile::State {
    std::string name;
    MemoryFile memory;
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, sf_close};
    sf_count_t nextFrame = 0;
    bool isDamaged = false;
};

SoundFile::SoundFile(std::unique_ptr<State> state) : state_(std::move(state)) {}
SoundFile::~SoundFile() = default;

std::unique_ptr<SoundFile> SoundFile::open(const std::string& name) {
    auto bytes = Files::instance().read(name);
    if (!bytes) {
        logFault(name, "there is no such file");
        return nullptr;
    }
    auto state = std::make_unique<State>();
    state->name = name;
    state->memory.bytes = std::move(*bytes);
    state->file.reset(sf_open_virtual(&kMemoryFileFunctions, SFM_READ, &state->info, &state->memory));
    if (!state->file) {
        logFault(name, sf_strerror(nullptr));
        return nullptr;
    }
    return std::unique_ptr<SoundFile>(new SoundFile(std::move(state)));
}

int SoundFile::sampleRate() const { return state_->info.samplerate; }
bool SoundFile::isDamaged() const { return state_->isDamaged; }

std::size_t SoundFile::read(std::span<float> values) {
    const auto channels = std::size_t(state_->info.channels);
    const std::size_t maxFrames = values.size() / 2;
    std::vector<float> fileValues(maxFrames * channels);
    const sf_count_t frames = sf_readf_float(state_->file.get(), fileValues.data(), sf_count_t(maxFrames));
    const std::size_t rightChannel = channels > 1 ? 1 : 0;  // a mono file plays its only channel on both sides
    for (std::size_t i = 0; i < std::size_t(frames); ++i) {
        values[2 * i] = fileValues[i * channels];
        values[2 * i + 1] = fileValues[i * channels + rightChannel];
    }
    state_->nextFrame += frames;
    const bool endsTooEarly = frames == 0 && state_->nextFrame < state_->info.frames;
    if (endsTooEarly) {
        state_->isDamaged = true;
        logFault(state_->name, "it ends too early");
    }
    return std::size_t(frames) * 2;
}

std::int64_t SoundFile::position() const { return state_->nextFrame; }

void SoundFile::seekTo(std::int64_t position) {
    if (position >= state_->info.frames) return;
    const bool hasMoved = sf_seek(state_->file.get(), position, SEEK_SET) == position;
    if (hasMoved) state_->nextFrame = position;
}

bool SoundFile::rewind() {
    // Fail if no frames were read since the last rewind. This prevents an endless loop when empty music is looped.
    const bool canPlay = state_->nextFrame > 0 && !state_->isDamaged;
    state_->nextFrame = 0;
    return canPlay && sf_seek(state_->file.get(), 0, SEEK_SET) == 0;
}

}  // namespace engine
