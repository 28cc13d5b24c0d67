// Encryption for secrets that are stored on the device, such as the password.
#pragma once
#include <string>

namespace qorv::global_data {

/// Encrypts `text` with the device's secret, and prefixes the result with a marker. If the device has no secret,
/// returns only the marker, because `text` must never be stored unencrypted.
std::string encryptText(const std::string& text);

/// Decrypts a string that `encryptText` returned. Returns an empty string if this fails. A string without the marker
/// was stored unencrypted by an earlier version of the game, and is returned unchanged.
std::string decryptText(const std::string& storedText);

}  // namespace qorv::global_data
