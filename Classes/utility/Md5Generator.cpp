#include "utility/Md5Generator.h"

#include <openssl/evp.h>

namespace qorv::utility {

Md5Generator::Md5Generator() : context_(EVP_MD_CTX_new()) { reset(); }
Md5Generator::~Md5Generator() { EVP_MD_CTX_free(context_); }
void Md5Generator::reset() { EVP_DigestInit_ex(context_, EVP_md5(), nullptr); }

Md5Generator& Md5Generator::input(std::string_view bytes) {
    EVP_DigestUpdate(context_, bytes.data(), bytes.size());
    return *this;
}

std::string Md5Generator::hexadecimal() {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_DigestFinal_ex(context_, digest, &length);
    std::string text;
    for (unsigned i = 0; i < length; ++i) {
        text += "0123456789ABCDEF"[digest[i] >> 4];
        text += "0123456789ABCDEF"[digest[i] & 15];
    }
    return text;
}

}  // namespace qorv::utility
