// The client's files: its resources, wherever they lie, and what it writes itself.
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
    kResourcePath,  // looked up: downloaded content hides the packaged one
    kWritablePath,  // the application's own folder
    kLibraryPath,   // the folder on the device's storage
};

namespace utility {

/// Every operation tells its failure by its result, after a log line. None throws.
class IoKit {
public:
    using PreLoadCallback = std::function<void(engine::LoaderLibrary& library)>;
    using PostLoadCallback = std::function<void(engine::Node* root)>;

    static std::string pathForLibrary();
    static std::string makeFullPath(const std::string& path, PathOption option);
    /// Called once at start-up, before the language is chosen.
    static void initResourcePath();

    static bool loadProtobuf(const std::string& path, google::protobuf::MessageLite& message);
    static bool loadProtobufFromText(const std::string& path, google::protobuf::Message& message);
    static bool loadJsonValue(const std::string& path, Json::Value& value);

    // A file is in its place whole or not at all, and stays there when the battery is empty a moment later. Any thread
    // may call.
    /// Makes missing folders.
    static bool writeBinary(const std::string& path, const void* bytes, std::size_t size);
    /// The same for one of many files: it stays there once `engine::syncDiskOf` has been called after the last.
    static bool writeOneOfMany(const std::string& path, const void* bytes, std::size_t size);
    /// For a file that was written under another name.
    static bool putInPlace(const std::string& written, const std::string& path);
    static bool saveProtobuf(const std::string& path, const google::protobuf::MessageLite& message);
    static bool saveJsonValue(const std::string& path, const Json::Value& value);
    /// Upper-case hexadecimal.
    static bool calculateMd5ForFile(const std::string& path, std::string& out);

    // By language: the format's "%s" stands for the language folder.
    static std::string makeLocalizedFileName(const std::string& format);
    static engine::Node* loadLocalizedNode(const std::string& format, const PreLoadCallback& before,
                                           const PostLoadCallback& after);
    static engine::Texture* loadLocalizedTexture(const std::string& format);
    static engine::SpriteFrame* loadLocalizedSpriteFrame(const std::string& format);
    /// Whether the device holds it; what lies in the package does not count.
    static bool isLocalizedFileExists(const std::string& format);
    static bool loadLocalizedJsonValue(const std::string& format, Json::Value& value);
};

}  // namespace utility
}  // namespace qorv
