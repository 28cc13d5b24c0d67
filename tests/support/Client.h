// Helper for benchmarks that starts the client without a server or a window.
#pragma once
#include <cstdio>
#include <cstdlib>

#include "ApplicationDelegate.h"
#include "Folder.h"
#include "JavaBridge.h"
#include "engine/Files.h"
#include "engine/Java.h"

namespace support {

/// Starts the client with the game's content on the first call. Returns the client's writable folder, which is deleted
/// when the process exits. Exits the process if the content is missing, because the benchmark would then measure an
/// empty game.
inline const std::filesystem::path& startClient() {
    struct Folder {
        const std::filesystem::path path = createTemporaryFolder("benchmark");
        ~Folder() { removeFolder(path); }
    };
    static const Folder folder;
    static const bool started = [] {
        if (!std::filesystem::exists(PACKAGE_FOLDER "/DLC")) {
            std::fputs("The game's content is missing: " PACKAGE_FOLDER "/DLC\n", stderr);
            std::exit(1);
        }
        std::filesystem::create_directories(folder.path / ".com.kestovia.tovas/library");
        engine::Files::instance().setPackageRoot(PACKAGE_FOLDER);
        engine::Files::instance().setWritableFolder(folder.path);
        const auto java = std::make_shared<engine::FakeJava>();
        java->setResult(qorv::android::kUtilityClass, "getSdPath", "()Ljava/lang/String;", folder.path.string());
        engine::setJavaInvoker(java);
        // Leaked on purpose: the application must exist until the process exits.
        return (new qorv::ApplicationDelegate)->applicationDidFinishLaunching();
    }();
    static_cast<void>(started);
    return folder.path;
}

}  // namespace support
