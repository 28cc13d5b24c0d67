#include "sound/Mp3.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>

namespace package {
namespace {

/// In-memory file. libsndfile accesses it through the functions below.
struct MemoryFile {
    std::string bytes;
    std::size_t position = 0;

    static MemoryFile& from(void* userData) { return *static_cast<MemoryFile*>(userData); }
};

sf_count_t fileLength(void* userData) { return sf_count_t(MemoryFile::from(userData).bytes.size()); }
sf_count_t filePosition(void* userData) { return sf_count_t(MemoryFile::from(userData).position); }
sf_count_t seek(sf_count_t offset, int whence, void* userData) {
    const sf_count_t start = whence == SEEK_SET   ? 0
                             : whence == SEEK_CUR ? filePosition(userData)
                                                  : fileLength(userData);
    MemoryFile::from(userData).position = std::size_t(start + offset);
    return start + offset;
}
sf_count_t read(void* target, sf_count_t maxSize, void* userData) {
    MemoryFile& file = MemoryFile::from(userData);
    const std::size_t remainingSize = file.bytes.size() - std::min(file.position, file.bytes.size());
    const std::size_t size = std::min(std::size_t(maxSize), remainingSize);
    std::memcpy(target, file.bytes.data() + file.position, size);
    file.position += size;
    return sf_count_t(size);
}
sf_count_t write(const void* source, sf_count_t size, void* userData) {
    MemoryFile& file = MemoryFile::from(userData);
    file.bytes.resize(std::max(file.bytes.size(), file.position + std::size_t(size)));
    std::memcpy(file.bytes.data() + file.position, source, std::size_t(size));
    file.position += std::size_t(size);
    return size;
}

}  // namespace

std::string encodeMp3(const Stereo& sound) {
    MemoryFile output;
    SF_VIRTUAL_IO fileFunctions{fileLength, seek, read, write, filePosition};
    SF_INFO format{};
    format.samplerate = kSampleRate;
    format.channels = 2;
    format.format = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
    SNDFILE* const file = sf_open_virtual(&fileFunctions, SFM_WRITE, &format, &output);
    if (!file) return {};
    int bitRateMode = SF_BITRATE_MODE_VARIABLE;  // the files are half as large as with a constant bit rate
    double compressionLevel = 0.7;
    sf_command(file, SFC_SET_BITRATE_MODE, &bitRateMode, sizeof bitRateMode);
    sf_command(file, SFC_SET_COMPRESSION_LEVEL, &compressionLevel, sizeof compressionLevel);
    const std::size_t count = sound.left.size();
    Samples interleaved(2 * count);
    for (std::size_t i = 0; i < count; ++i) {
        interleaved[2 * i] = sound.left[i];
        interleaved[2 * i + 1] = sound.right[i];
    }
    const bool isWritten = sf_writef_float(file, interleaved.data(), sf_count_t(count)) == sf_count_t(count);
    const bool isClosed = sf_close(file) == 0;
    return isWritten && isClosed ? std::move(output.bytes) : std::string();
}

}  // namespace package
