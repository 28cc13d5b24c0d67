/*
 * Loads and saves protobuf, JSON and binary files, and finds the localized variants of layouts,
 * textures and JSON files. Reads go through the engine's `Files`, while writes use the given path
 * directly and create its folder if necessary. Both save functions first build the complete
 * content in memory and then hand it to `writeBinary`, which replaces the file atomically. The
 * localized loaders first turn a format into a path for the current language. Failures are
 * reported by a false or null result, in most cases with a log entry.
 */
#include "utility/IoKit.h"

#include <fcntl.h>
#include <google/protobuf/text_format.h>
#include <json/json.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "JavaBridge.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Texture.h"
#include "protobuf/Messages.h"
#include "utility/Localization.h"
#include "utility/Logger.h"
#include "utility/Md5Generator.h"

namespace qorv::utility {

using engine::Files;

std::string IoKit::pathForLibrary() { return android::pathForLibrary(); }

// Only `kResourcePath` looks the file up. The other two options just put a folder in front of the
// path without adding a separator, so the result needn't exist yet.
std::string IoKit::makeFullPath(const std::string& path, PathOption option) {
    switch (option) {
        case kResourcePath:
            return Files::instance().fullPath(path);
        case kWritablePath:
            return Files::instance().writableFolder() + path;
        case kLibraryPath:
            return pathForLibrary() + path;
    }
    return {};
}

void IoKit::initResourcePath() {
    // The library path doesn't depend on the search paths, so it can be built before they are set.
    const std::vector<std::string> paths = {makeFullPath("DLC/", kLibraryPath), "DLC/"};
    for (const std::string& path : paths) LOG_INFO("Search path:%s", path.c_str());
    Files::instance().setSearchPaths(paths);
}

// --- Reading

bool IoKit::loadProtobuf(const std::string& path, google::protobuf::MessageLite& message) {
    const auto bytes = Files::instance().read(path);
    if (!bytes) {
        LOG_INFO("getFileData failed with file name:%s", path.c_str());
        return false;
    }
    if (pb::parse(*bytes, message)) return true;
    LOG_INFO("MessageLite::ParseFromArray failed");
    return false;
}

// Takes a full `Message`, because the text format needs reflection, which `MessageLite` lacks. A
// failed parse can leave the message partly filled, so use it only if the result is true.
bool IoKit::loadProtobufFromText(const std::string& path, google::protobuf::Message& message) {
    const auto text = Files::instance().read(path);
    if (!text) {
        LOG_INFO("getFileData failed:%s", path.c_str());
        return false;
    }
    if (google::protobuf::TextFormat::ParseFromString(*text, &message)) return true;
    LOG_INFO("TextFormat::Parse failed");
    return false;
}

// If the file can't be read, `value` keeps its old content. If the text can't be parsed, `value`
// becomes null.
bool IoKit::loadJsonValue(const std::string& path, Json::Value& value) {
    const auto text = Files::instance().read(path);
    if (!text) {
        LOG_INFO("getFileData failed with file name:%s", path.c_str());
        return false;
    }
    // The JSON library throws an exception if the values are nested too deeply. This must not crash the client, since
    // the files may be downloaded.
    try {
        Json::CharReaderBuilder builder;
        // Comments in the file are skipped and not stored, so saving the value later doesn't write
        // them back.
        builder["collectComments"] = false;
        const std::unique_ptr<Json::CharReader> reader(builder.newCharReader());
        std::string errors;
        if (reader->parse(text->data(), text->data() + text->size(), &value, &errors)) return true;
    } catch (const std::exception&) {
    }
    value = Json::Value();  // discards a partly parsed value
    LOG_INFO("Json::Reader::parse() failed");
    return false;
}

// --- Writing

namespace {

bool createFolderOf(const std::string& path) {
    std::error_code error;
    const auto folder = std::filesystem::path(path).parent_path();
    // A bare file name such as "a.json" has no parent folder, and there is nothing to create. A
    // folder that already exists isn't an error.
    if (!folder.empty()) std::filesystem::create_directories(folder, error);
    if (error) LOG_INFO("create_directories:%s", error.message().c_str());
    return !error;
}

}  // namespace

bool IoKit::writeBinary(const std::string& path, const void* bytes, std::size_t size) {
    const std::string_view content(static_cast<const char*>(bytes), size);
    const bool isWritten = createFolderOf(path) && engine::writeAtomically(path, content);
    // The new directory entry must reach the disk too, or a power failure could undo the
    // replacement. The result only tells whether the file was written.
    if (isWritten) engine::syncFolderOf(path);
    return isWritten;
}

// Leaves out the folder sync of `writeBinary`. A file written this way to a temporary path can be
// passed to `moveToFinalPath`, which syncs it and then renames it.
bool IoKit::writeAtomicallyUnsynced(const std::string& path, const void* bytes, std::size_t size) {
    return createFolderOf(path) && engine::writeAtomicallyUnsynced(path, {static_cast<const char*>(bytes), size});
}

// The folder of `finalPath` must exist already, since it isn't created here. Both paths must be on
// the same file system, because `rename` can't move a file to another one. An existing final file
// is replaced in one step, and if the sync fails, it stays untouched.
bool IoKit::moveToFinalPath(const std::string& temporaryPath, const std::string& finalPath) {
    // Write the file's content to the disk before renaming the file. Otherwise, the file could be empty after a power
    // failure.
    const int fileDescriptor = open(temporaryPath.c_str(), O_RDONLY | O_CLOEXEC);
    // `fsync` also accepts a descriptor that was opened only for reading. If `open` failed, the
    // sync is skipped and the file isn't renamed.
    const bool isOnDisk = fileDescriptor >= 0 && fsync(fileDescriptor) == 0;
    if (fileDescriptor >= 0) close(fileDescriptor);
    const bool isRenamed = isOnDisk && std::rename(temporaryPath.c_str(), finalPath.c_str()) == 0;
    if (isRenamed) engine::syncFolderOf(finalPath);
    return isRenamed;
}

bool IoKit::saveProtobuf(const std::string& path, const google::protobuf::MessageLite& message) {
    // A message that lacks required fields is rejected before anything is written, so the previous
    // file is kept.
    if (!message.IsInitialized()) {
        LOG_INFO("MessageLite::SerializeToString() failed");
        return false;
    }
    const std::string bytes = pb::serialize(message);
    if (writeBinary(path, bytes.data(), bytes.size())) return true;
    LOG_INFO("IoKit::writeString failed with file name:%s", path.c_str());
    return false;
}

bool IoKit::saveJsonValue(const std::string& path, const Json::Value& value) {
    Json::StreamWriterBuilder builder;
    builder["indentation"] = "";
    builder["emitUTF8"] = true;
    const std::string text = Json::writeString(builder, value) + "\n";
    if (writeBinary(path, text.data(), text.size())) return true;
    LOG_INFO("Can't write Json to file with file name:%s", path.c_str());
    return false;
}

// Reads the whole file into memory to hash it. `out` is unchanged if the file can't be read.
bool IoKit::calculateMd5ForFile(const std::string& path, std::string& out) {
    const auto bytes = Files::instance().read(path);
    if (!bytes) {
        LOG_INFO("getFileData failed with file name:%s", path.c_str());
        return false;
    }
    out = Md5Generator().input(*bytes).hexadecimal();
    return true;
}

// --- Localized files

constexpr const char* kCurrentLanguage = "";  // an empty language selects the current one

std::string IoKit::makeLocalizedFileName(const std::string& format) {
    const std::string path = Singleton<Localization>::instance().makeLocalizedPath(format, kCurrentLanguage);
    return makeFullPath(path, kResourcePath);
}

engine::Node* IoKit::loadLocalizedNode(const std::string& format, const PreLoadCallback& preLoadCallback,
                                       const PostLoadCallback& postLoadCallback) {
    // The library exists only during this call, so `preLoadCallback` must not keep a reference to
    // it.
    engine::LoaderLibrary library;
    if (preLoadCallback) preLoadCallback(library);
    // Don't build the full path: the layout loader adds the file extension and searches for the file itself.
    const std::string path = Singleton<Localization>::instance().makeLocalizedPath(format, kCurrentLanguage);
    engine::Node* const root = engine::loadLayout(path, library);
    if (!root) LOG_INFO("can't read node graph from %s", format.c_str());
    // This also runs after a failed load, so the callback must accept a null root.
    if (postLoadCallback) postLoadCallback(root);
    return root;
}

engine::Texture* IoKit::loadLocalizedTexture(const std::string& format) {
    const std::string path = makeLocalizedFileName(format);
    engine::Texture* const texture = engine::TextureCache::instance().texture(path);
    if (!texture) LOG_INFO("Can't load texture from file %s", path.c_str());
    return texture;
}

engine::SpriteFrame* IoKit::loadLocalizedSpriteFrame(const std::string& format) {
    engine::Texture* const texture = loadLocalizedTexture(format);
    // Without a texture there is no sprite frame, and the reason has already been logged.
    return texture ? engine::SpriteFrame::create(texture) : nullptr;
}

bool IoKit::isLocalizedFileExists(const std::string& format) {
    std::error_code error;
    // The overload with an error code returns false on a file system error instead of throwing.
    return std::filesystem::exists(makeLocalizedFileName(format), error);
}

bool IoKit::loadLocalizedJsonValue(const std::string& format, Json::Value& value) {
    return loadJsonValue(makeLocalizedFileName(format), value);
}

}  // namespace qorv::utility
