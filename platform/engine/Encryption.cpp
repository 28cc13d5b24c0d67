#include "engine/Encryption.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace engine {
namespace {

constexpr std::size_t kNonceLength = 12;
constexpr std::size_t kTagLength = 16;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* raw(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
unsigned char* raw(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

/// Creates a context for encryption or decryption. Returns null if OpenSSL doesn't provide the cipher or the key has
/// the wrong length.
Context start(bool encrypts, std::string_view key, const unsigned char* nonce) {
    const EVP_CIPHER* const cipher = key.size() == 16   ? EVP_aes_128_gcm()
                                     : key.size() == 32 ? EVP_aes_256_gcm()
                                                        : nullptr;
    Context context(cipher ? EVP_CIPHER_CTX_new() : nullptr, &EVP_CIPHER_CTX_free);
    if (context && EVP_CipherInit_ex(context.get(), cipher, nullptr, raw(key), nonce, encrypts) != 1) context.reset();
    return context;
}

/// Authenticates the header and writes the encrypted or decrypted data to `out`.
bool process(const Context& context, std::string_view header, std::string_view data, unsigned char* out) {
    int length = 0;
    return EVP_CipherUpdate(context.get(), nullptr, &length, raw(header), int(header.size())) == 1 &&
           EVP_CipherUpdate(context.get(), out, &length, raw(data), int(data.size())) == 1 &&
           EVP_CipherFinal_ex(context.get(), out + length, &length) == 1;
}

}  // namespace

std::string encrypt(std::string_view data, std::string_view key, std::string_view header) {
    std::string result(kNonceLength + kTagLength + data.size(), '\0');
    unsigned char* const nonce = raw(result);
    unsigned char* const tag = nonce + kNonceLength;
    if (RAND_bytes(nonce, int(kNonceLength)) != 1) return {};  // a nonce must never be reused
    const Context context = start(true, key, nonce);
    const bool done = context && process(context, header, data, tag + kTagLength) &&
                      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, int(kTagLength), tag) == 1;
    return done ? result : std::string();
}

std::optional<std::string> decrypt(std::string_view encrypted, std::string_view key, std::string_view header) {
    if (encrypted.size() < kNonceLength + kTagLength) return std::nullopt;
    std::string tag(encrypted.substr(kNonceLength, kTagLength));
    const std::string_view data = encrypted.substr(kNonceLength + kTagLength);
    std::string result(data.size(), '\0');
    const Context context = start(false, key, raw(encrypted));
    const bool isGenuine = context &&
                           EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, int(kTagLength), tag.data()) == 1 &&
                           process(context, header, data, raw(result));
    return isGenuine ? std::optional(std::move(result)) : std::nullopt;
}

}  // namespace engine
