#include "sound/Mp3.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>

namespace package {
namespace {

/// File in memory. The functions below give libsndfile access to it.
struct Memory {
    std::string bytes;
    std::size_t at = 0;
};

sf_count_t lengthOf(void* file) { return sf_count_t(static_cast<Memory*>(file)->bytes.size()); }
sf_count_t tell(void* file) { return sf_count_t(static_cast<Memory*>(file)->at); }
sf_count_t seek(sf_count_t offset, int whence, void* file) {
    const sf_count_t start = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? tell(file) : lengthOf(file);
    static_cast<Memory*>(file)->at = std::size_t(start + offset);
    return start + offset;
}
sf_count_t read(void* to, sf_count_t count, void* file) {
    Memory& memory = *static_cast<Memory*>(file);
    const std::size_t some =
        std::min(std::size_t(count), memory.bytes.size() - std::min(memory.at, memory.bytes.size()));
    std::memcpy(to, memory.bytes.data() + memory.at, some);
    memory.at += some;
    return sf_count_t(some);
}
sf_count_t write(const void* from, sf_count_t count, void* file) {
    Memory& memory = *static_cast<Memory*>(file);
    memory.bytes.resize(std::max(memory.bytes.size(), memory.at + std::size_t(count)));
    std::memcpy(memory.bytes.data() + memory.at, from, std::size_t(count));
    memory.at += std::size_t(count);
    return count;
}

}  // namespace

std::string encodeMp3(const Stereo& sound) {
    Memory memory;
    SF_VIRTUAL_IO io{lengthOf, seek, read, write, tell};
    SF_INFO info{};
    info.samplerate = kRate;
    info.channels = 2;
    info.format = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
    SNDFILE* const file = sf_open_virtual(&io, SFM_WRITE, &info, &memory);
    if (!file) return {};
    int mode = SF_BITRATE_MODE_VARIABLE;  // the files are half as large as with a constant bit rate
    double level = 0.7;
    sf_command(file, SFC_SET_BITRATE_MODE, &mode, sizeof mode);
    sf_command(file, SFC_SET_COMPRESSION_LEVEL, &level, sizeof level);
    const std::size_t count = sound.left.size();
    Samples both(2 * count);
    for (std::size_t i = 0; i < count; ++i) {
        both[2 * i] = sound.left[i];
        both[2 * i + 1] = sound.right[i];
    }
    const sf_count_t frames = sf_count_t(count);
    const bool isWritten = sf_writef_float(file, both.data(), frames) == frames;
    return sf_close(file) == 0 && isWritten ? std::move(memory.bytes) : std::string();
}

}  // namespace package
