// Fixture that uses the game's shipped data tables. Tests can replace some of them.
#pragma once
#include "BuildSettings.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "engine/Texture.h"
#include "sandbox/Operations.h"
#include "support/Phone.h"
#include "support/Text.h"
#include "user_data/PlayerData.h"
#include "utility/IoKit.h"

/// Parses a message from text. Sets missing required fields to default values.
template <class Message>
Message fromText(const std::string& text) {
    auto message = support::parseText<Message>(text);
    sandbox::fillRequiredFields(message);
    return message;
}

inline bool isLogged(const std::string& text) {
    const auto lines = engine::systemLogLines();
    return std::any_of(lines.begin(), lines.end(), [&](const auto& line) { return line.ends_with(text); });
}

class Tables : public Phone {
protected:
    Tables() {
        engine::Files::instance().setPackageRoot(std::filesystem::absolute("../package"));
        qorv::utility::IoKit::initResourcePath();
        engine::TextureCache::instance().setKey(qorv::build_settings::kTextureKeyParts);
    }

    /// Returns the path at which the client stores a downloaded content file. This file takes precedence over the
    /// packaged file with the same name.
    static std::string pathOf(const std::string& name) {
        return qorv::utility::IoKit::makeFullPath("DLC/zh/" + name, qorv::kLibraryPath);
    }
    static void putFile(const std::string& name, const std::string& bytes) {
        ASSERT_TRUE(qorv::utility::IoKit::writeBinary(pathOf(name), bytes.data(), bytes.size()));
    }
    template <class Message>
    static void putTable(const std::string& name, const std::string& text) {
        putFile(name, fromText<Message>(text).SerializeAsString());
    }
};
