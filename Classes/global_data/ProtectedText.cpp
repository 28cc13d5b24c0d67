/*
 * Encrypts texts with AES-256-GCM into a printable form and turns them back. Both directions
 * derive the same key from the device's secret on each call, so no state is kept here, and a text
 * can only be decrypted while that secret stays the same. The stored form is the marker followed
 * by the hexadecimal digits of nonce, tag and body, an order on which both functions must agree.
 */
#include "global_data/ProtectedText.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <memory>

#include "engine/Storage.h"

namespace qorv::global_data {
namespace {

// Prefix of encrypted texts. It contains a space, which passwords can't contain. So an unencrypted password from an
// earlier version of the game is never mistaken for an encrypted one.
constexpr std::string_view kMarker = "gcm1 ";
// Lengths in bytes. 12 is GCM's default nonce length, so no call has to set it. The key length
// fits both AES-256 and the output of HMAC-SHA256, which fills the key exactly.
constexpr std::size_t kNonceLength = 12;
constexpr std::size_t kTagLength = 16;
constexpr std::size_t kKeyLength = 32;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* raw(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

/// Derives the encryption key from the device's secret. Returns an empty string if the device has none.
std::string textKey() {
    // Part of the key derivation: with a different text here, existing encrypted texts could no
    // longer be read.
    constexpr std::string_view kPurpose = "protected texts";
    const std::string secret = engine::deviceSecret();
    std::string key(kKeyLength, '\0');
    const bool made = !secret.empty() &&
                      HMAC(EVP_sha256(), secret.data(), int(secret.size()),
                           reinterpret_cast<const unsigned char*>(kPurpose.data()), kPurpose.size(), raw(key), nullptr);
    return made ? key : std::string();
}

std::string hexadecimal(const std::string& bytes) {
    std::string text;
    for (const unsigned char byte : bytes) (text += "0123456789abcdef"[byte >> 4]) += "0123456789abcdef"[byte & 15];
    return text;
}

// Reverses `hexadecimal`: "3f" becomes 3 << 4 | 15 = 63. Other characters count as 0 and an odd
// last digit is dropped, so errors are left to the checks in `revealText`.
std::string bytesOf(std::string_view text) {
    const auto digit = [](char c) { return c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= '0' && c <= '9' ? c - '0' : 0; };
    std::string bytes;
    for (std::size_t i = 0; i + 1 < text.size(); i += 2) bytes += char(digit(text[i]) << 4 | digit(text[i + 1]));
    return bytes;
}

}  // namespace

std::string protectText(const std::string& text) {
    std::string key = textKey();
    if (text.empty()) return {};
    if (key.empty()) return std::string(kMarker);
    // GCM doesn't pad, so the body is as long as the text: 5 characters give 12 + 16 + 5 = 33
    // bytes, stored as 66 digits after the marker.
    std::string nonce(kNonceLength, '\0'), body(text.size(), '\0'), tag(kTagLength, '\0'), plain = text;
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int length = 0;
    const bool done = cipher && RAND_bytes(raw(nonce), int(kNonceLength)) == 1 &&  // a nonce must never be reused
                      EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce)) == 1 &&
                      EVP_EncryptUpdate(cipher.get(), raw(body), &length, raw(plain), int(plain.size())) == 1 &&
                      EVP_EncryptFinal_ex(cipher.get(), raw(body) + length, &length) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, int(kTagLength), raw(tag)) == 1;
    return std::string(kMarker) + (done ? hexadecimal(nonce + tag + body) : "");
}

std::string revealText(const std::string& stored) {
    if (!stored.starts_with(kMarker)) return stored;
    const std::string bytes = bytesOf(std::string_view(stored).substr(kMarker.size()));
    std::string key = textKey();
    // A marker with nothing after it ends here. The length check must also precede the `substr`
    // calls, which throw if the start is past the end.
    if (bytes.size() < kNonceLength + kTagLength || key.empty()) return {};
    std::string nonce = bytes.substr(0, kNonceLength), tag = bytes.substr(kNonceLength, kTagLength);
    std::string body = bytes.substr(kNonceLength + kTagLength), plain(body.size(), '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int length = 0;
    // The tag must be set before the final step, which compares it. Until that succeeds, `plain`
    // holds unverified data and must not be returned.
    const bool done = cipher &&
                      EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce)) == 1 &&
                      EVP_DecryptUpdate(cipher.get(), raw(plain), &length, raw(body), int(body.size())) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, int(kTagLength), raw(tag)) == 1 &&
                      EVP_DecryptFinal_ex(cipher.get(), raw(plain) + length, &length) == 1;
    return done ? plain : std::string();
}

}  // namespace qorv::global_data
