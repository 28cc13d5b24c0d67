#include "global_data/EncryptedText.h"

#include <openssl/hmac.h>

#include "engine/Encryption.h"
#include "engine/Storage.h"

namespace qorv::global_data {
namespace {

// Prefix that marks encrypted text. Passwords can't contain spaces, so an unencrypted password from an earlier version
// of the game is never mistaken for encrypted text.
constexpr std::string_view kMarker = "gcm1 ";
constexpr std::size_t kKeyLength = 32;

/// Derives the encryption key from the device's secret. Returns an empty string if the device has no secret.
std::string deriveKey() {
    constexpr std::string_view kPurpose = "protected texts";
    const std::string secret = engine::deviceSecret();
    std::string key(kKeyLength, '\0');
    const bool isDerived =
        !secret.empty() &&
        HMAC(EVP_sha256(), secret.data(), int(secret.size()), reinterpret_cast<const unsigned char*>(kPurpose.data()),
             kPurpose.size(), reinterpret_cast<unsigned char*>(key.data()), nullptr);
    return isDerived ? key : std::string();
}

std::string toHexadecimal(const std::string& bytes) {
    std::string text;
    for (const unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string fromHexadecimal(std::string_view text) {
    const auto digitValue = [](char c) {
        return c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= '0' && c <= '9' ? c - '0' : 0;
    };
    std::string bytes;
    for (std::size_t i = 0; i + 1 < text.size(); i += 2)
        bytes += char(digitValue(text[i]) << 4 | digitValue(text[i + 1]));
    return bytes;
}

}  // namespace

std::string encryptText(const std::string& text) {
    if (text.empty()) return {};
    const std::string key = deriveKey();
    // Never store the text unencrypted. Without a key, only the marker is stored, which `decryptText` turns into an
    // empty string.
    const std::string encryptedText = key.empty() ? "" : toHexadecimal(engine::encrypt(text, key));
    return std::string(kMarker) + encryptedText;
}

std::string decryptText(const std::string& storedText) {
    if (!storedText.starts_with(kMarker)) return storedText;  // from an earlier version, which didn't encrypt it
    const std::string bytes = fromHexadecimal(std::string_view(storedText).substr(kMarker.size()));
    return engine::decrypt(bytes, deriveKey()).value_or("");
}

}  // namespace qorv::global_data
