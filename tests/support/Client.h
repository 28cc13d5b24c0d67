// The client without a server and without a window, for benchmarks. Run them from build/release/tests.
#pragma once
#include "ApplicationDelegate.h"
#include "Folder.h"
#include "JavaBridge.h"
#include "engine/Files.h"
#include "engine/Java.h"

namespace support {

/// Starts it at the first call, with the game's content. Its writable folder, which goes with the process.
inline const std::filesystem::path& startClient() {
    struct Folder {
        const std::filesystem::path path = makeFolder("benchmark");
        ~Folder() { removeFolder(path); }
    };
    static const Folder folder;
    static const bool started = [] {
        std::filesystem::create_directories(folder.path / ".com.kestovia.tovas/library");
        engine::Files::instance().setPackageRoot(std::filesystem::absolute("../package"));
        engine::Files::instance().setWritableFolder(folder.path);
        const auto java = std::make_shared<engine::JavaTable>();
        java->setResult(qorv::android::kUtilityClass, "getSdPath", "()Ljava/lang/String;", folder.path.string());
        engine::setJavaSeam(java);
        return (new qorv::ApplicationDelegate)->applicationDidFinishLaunching();  // it lives as long as the process
    }();
    static_cast<void>(started);
    return folder.path;
}

}  // namespace support
