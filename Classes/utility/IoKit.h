// File access for the client: its resources (packaged or downloaded), and the files that it writes itself.
#pragma once
#include <functional>
#include <string>

namespace engine {
class LoaderLibrary;
class Node;
class SpriteFrame;
class Texture;
}  // namespace engine
namespace google::protobuf {
class Message;
class MessageLite;
}  // namespace google::protobuf
namespace Json {
class Value;
}

namespace qorv {

enum PathOption {
    kResourcePath,  // a resource; downloaded files take precedence over packaged ones
    kWritablePath,  // the application's private folder
    kLibraryPath,   // folder on the device's storage for downloaded content, the log and the player's files
};

namespace utility {

/// Functions for file access. Errors are logged and reported through the return value, never as exceptions.
class IoKit {
public:
    using PreLoadCallback = std::function<void(engine::LoaderLibrary& library)>;
    using PostLoadCallback = std::function<void(engine::Node* root)>;

    static std::string pathForLibrary();
    static std::string makeFullPath(const std::string& path, PathOption option);
    /// Sets the folders that are searched for resources. Called once at start-up, before the language is chosen.
    static void initResourcePath();

    static bool loadProtobuf(const std::string& path, google::protobuf::MessageLite& message);
    static bool loadProtobufFromText(const std::string& path, google::protobuf::Message& message);
    static bool loadJsonValue(const std::string& path, Json::Value& value);

    // The following functions are thread-safe. Files are written atomically: even after a power failure, a file
    // contains either its complete old content or its complete new content.

    /// Writes a file. Creates missing folders.
    static bool writeBinary(const std::string& path, const void* bytes, std::size_t size);
    /// Like `writeBinary`, but doesn't flush the file to the disk, which is faster for many files. Call
    /// `engine::syncDiskOf` afterwards, so that the new content survives a power failure.
    static bool writeAtomicallyUnsynced(const std::string& path, const void* bytes, std::size_t size);
    /// Renames a completely written file. After a power failure, `finalPath` contains either its old content or the
    /// complete new one.
    static bool moveToFinalPath(const std::string& temporaryPath, const std::string& finalPath);
    static bool saveProtobuf(const std::string& path, const google::protobuf::MessageLite& message);
    static bool saveJsonValue(const std::string& path, const Json::Value& value);
    /// Writes the hash to `out`, as upper-case hexadecimal digits.
    static bool calculateMd5ForFile(const std::string& path, std::string& out);

    // Localized files. "%s" in the format is replaced with the language folder.
    static std::string makeLocalizedFileName(const std::string& format);
    static engine::Node* loadLocalizedNode(const std::string& format, const PreLoadCallback& preLoadCallback,
                                           const PostLoadCallback& postLoadCallback);
    static engine::Texture* loadLocalizedTexture(const std::string& format);
    static engine::SpriteFrame* loadLocalizedSpriteFrame(const std::string& format);
    /// Returns whether the file exists on the device's storage. Files inside the application package don't count.
    static bool isLocalizedFileExists(const std::string& format);
    static bool loadLocalizedJsonValue(const std::string& format, Json::Value& value);
};

}  // namespace utility
}  // namespace qorv
