// Encryption for secrets that are stored on the device, such as the password.
#pragma once
#include <string>

namespace qorv::global_data {

/// Encrypts a text with the device's secret and adds a marker at the beginning. If the device has no secret, returns
/// only the marker: the text is never stored unencrypted, and the marker shows that a text was lost.
std::string encryptText(const std::string& text);

/// Decrypts a text. Returns an empty string if this fails. A text without the marker was stored unencrypted by an
/// earlier version of the game, and is returned unchanged.
std::string decryptText(const std::string& stored);

}  // namespace qorv::global_data
