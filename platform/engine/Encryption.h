// Encryption of the game's texture files (see Image.h), and of secrets that are stored on the device.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Encrypts data with AES-GCM. The key must be 16 bytes (AES-128) or 32 bytes (AES-256) long. Returns a new random
/// nonce, an authentication tag and the encrypted data, or an empty string if the encryption fails. The tag also
/// authenticates `associatedData`, which is neither encrypted nor part of the result.
std::string encrypt(std::string_view data, std::string_view key, std::string_view associatedData = {});

/// Decrypts the output of `encrypt`. Returns `nullopt` if the key is wrong, or if the data or `associatedData` has been
/// modified.
std::optional<std::string> decrypt(std::string_view encrypted, std::string_view key,
                                   std::string_view associatedData = {});

}  // namespace engine
