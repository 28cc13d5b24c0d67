#include "engine/Encryption.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace engine {
namespace {

constexpr std::size_t kNonceLength = 12;
constexpr std::size_t kTagLength = 16;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* toBytes(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
unsigned char* toBytes(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

constexpr int kSuccess = 1;  // returned by OpenSSL's functions

enum class Mode { kDecrypt = 0, kEncrypt = 1 };  // values defined by `EVP_CipherInit_ex`

/// Creates a context for encryption or decryption. Returns null if OpenSSL doesn't provide the cipher or the key has
/// the wrong length.
Context createContext(Mode mode, std::string_view key, const unsigned char* nonce) {
    const EVP_CIPHER* cipher = nullptr;
    if (key.size() == 16) cipher = EVP_aes_128_gcm();
    if (key.size() == 32) cipher = EVP_aes_256_gcm();
    Context context(cipher ? EVP_CIPHER_CTX_new() : nullptr, &EVP_CIPHER_CTX_free);
    if (!context) return context;
    const int status = EVP_CipherInit_ex(context.get(), cipher, /*engine=*/nullptr, toBytes(key), nonce, int(mode));
    if (status != kSuccess) context.reset();
    return context;
}

/// Authenticates `associatedData` and writes the encrypted or decrypted data to `output`. When decrypting, returns
/// false if the authentication tag doesn't match.
bool encryptOrDecrypt(const Context& context, std::string_view associatedData, std::string_view data,
                      unsigned char* output) {
    int length = 0;
    // A null output buffer marks the data as associated data, which is authenticated but not encrypted.
    return EVP_CipherUpdate(context.get(), /*out=*/nullptr, &length, toBytes(associatedData),
                            int(associatedData.size())) == kSuccess &&
           EVP_CipherUpdate(context.get(), output, &length, toBytes(data), int(data.size())) == kSuccess &&
           EVP_CipherFinal_ex(context.get(), output + length, &length) == kSuccess;
}

}  // namespace

std::string encrypt(std::string_view data, std::string_view key, std::string_view associatedData) {
    std::string result(kNonceLength + kTagLength + data.size(), '\0');
    unsigned char* const nonce = toBytes(result);
    unsigned char* const tag = nonce + kNonceLength;
    unsigned char* const encryptedData = tag + kTagLength;
    const bool hasNonce = RAND_bytes(nonce, int(kNonceLength)) == kSuccess;
    if (!hasNonce) return {};  // without random bytes, the nonce wouldn't be unique
    const Context context = createContext(Mode::kEncrypt, key, nonce);
    const bool isEncrypted = context && encryptOrDecrypt(context, associatedData, data, encryptedData) &&
                             EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, int(kTagLength), tag) == kSuccess;
    return isEncrypted ? result : std::string();
}

std::optional<std::string> decrypt(std::string_view encrypted, std::string_view key, std::string_view associatedData) {
    if (encrypted.size() < kNonceLength + kTagLength) return std::nullopt;
    const unsigned char* const nonce = toBytes(encrypted);
    std::string tag(encrypted.substr(kNonceLength, kTagLength));
    const std::string_view data = encrypted.substr(kNonceLength + kTagLength);
    std::string result(data.size(), '\0');
    const Context context = createContext(Mode::kDecrypt, key, nonce);
    const bool isGenuine =
        context && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, int(kTagLength), tag.data()) == kSuccess &&
        encryptOrDecrypt(context, associatedData, data, toBytes(result));
    return isGenuine ? std::optional(std::move(result)) : std::nullopt;
}

}  // namespace engine
