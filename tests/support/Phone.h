// Fixture that simulates a phone for each test: the responses of the Java application, an empty game package, and the
// sandbox servers.
#pragma once
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "JavaBridge.h"
#include "engine/Files.h"
#include "engine/Java.h"
#include "engine/SystemLog.h"
#include "sandbox/Payments.h"
#include "support/Folder.h"
#include "support/Sandbox.h"

class Phone : public testing::Test {
protected:
    Phone() {
        folder = support::createTemporaryFolder("phone");
        engine::Files::instance().setPackageRoot(folder / "package");
        engine::Files::instance().setWritableFolder(folder / "own");
        std::filesystem::create_directories(folder / "own");
        // The client writes its log file to this folder, but doesn't create the folder.
        std::filesystem::create_directories(folder / ".com.kestovia.tovas/library");
        write("package/config.json", R"({"app": {"language": "zh"}})");
        engine::setJavaInvoker(java);
        setJavaResult("getSdPath", folder.string());  // must come first, because the log file is in this folder
        setJavaResult("getGatewayServerUrl", support::server().gatewayAddress());
        setJavaResult("getDeviceSystemName", std::string("Android"));
        setJavaResult("getDeviceModel", std::string("Phone 1"));
        setJavaResult("getDeviceId", std::string("device-4711"));
        for (const auto& [method, number] :
             {std::pair("getVersionMajor", 1), {"getVersionMinor", 2}, {"getVersionBuild", 3}, {"getChannelId", 7}})
            java->setResult(kUtilityClass, method, "()I", number);
        java->set("host/ChannelServer", "reportPayment", "(Ljava/lang/String;)V", [](const auto& arguments) {
            support::server().updateWorld([&](sandbox::World& world) {
                EXPECT_TRUE(sandbox::handlePaymentNotification(world, std::get<std::string>(arguments[0])));
            });
            return engine::JavaValue();
        });
    }
    ~Phone() override { support::removeFolder(folder); }

    void setJavaResult(const char* method, const std::string& text) {
        java->setResult(kUtilityClass, method, "()Ljava/lang/String;", text);
    }
    void write(const std::string& name, const std::string& bytes) const {
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << bytes;
    }

    static constexpr const char* kUtilityClass = qorv::android::kUtilityClass;
    std::filesystem::path folder;
    std::shared_ptr<engine::FakeJava> java = std::make_shared<engine::FakeJava>();
};
