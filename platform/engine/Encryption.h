// Encryption of packed textures and of secrets that are stored on the device.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Encrypts data with AES-GCM. The key must have 16 or 32 bytes, for AES-128 or AES-256. Returns a new random nonce, an
/// authentication tag and the encrypted data, or an empty string if the encryption fails. The tag also authenticates
/// `associatedData`, which is neither encrypted nor part of the result.
std::string encrypt(std::string_view data, std::string_view key, std::string_view associatedData = {});

/// Decrypts a result of `encrypt`. Returns `nullopt` if the key is wrong, or if the data or `associatedData` has
/// changed.
std::optional<std::string> decrypt(std::string_view encrypted, std::string_view key,
                                   std::string_view associatedData = {});

}  // namespace engine
