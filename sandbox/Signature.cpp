#include "sandbox/Signature.h"

#include <google/protobuf/unknown_field_set.h>
#include <openssl/evp.h>

#include "BuildSettings.h"
#include "Entity/Common/SignMessage.pb.h"
#include "protobuf/Messages.h"

namespace sandbox {
namespace {

using qorv::pb::entity::common::SignMessage;

/// Returns the MD5 digest as hexadecimal digits.
std::string md5(const std::string& bytes) {
    constexpr const char* kHexDigits = "0123456789ABCDEF";
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int digestSize = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &digestSize, EVP_md5(), nullptr);
    std::string text;
    for (unsigned int i = 0; i < digestSize; ++i) {
        text += kHexDigits[digest[i] >> 4];
        text += kHexDigits[digest[i] & 15];
    }
    return text;
}

}  // namespace

std::string fieldBytes(const std::string& message, int fieldNumber) {
    google::protobuf::UnknownFieldSet fields;
    if (!fields.ParseFromString(message)) return "";
    for (int i = 0; i < fields.field_count(); ++i)
        if (fields.field(i).number() == fieldNumber &&
            fields.field(i).type() == google::protobuf::UnknownField::TYPE_LENGTH_DELIMITED)
            return fields.field(i).length_delimited();
    return "";
}

bool isSignatureValid(const std::string& path, const std::string& body) {
    constexpr int kSignField = 1, kTokenField = 2, kDataField = 3;
    constexpr int kMaxKeyIndex = 3, kKeyIdent = 1;
    SignMessage sign;
    if (!qorv::pb::parse(fieldBytes(body, kSignField), sign)) return false;
    const bool isKeyKnown = 0 <= sign.key_index() && sign.key_index() <= kMaxKeyIndex && sign.key_ident() == kKeyIdent;
    if (!isKeyKnown) return false;

    const std::string token = fieldBytes(body, kTokenField), data = fieldBytes(body, kDataField);
    // In this request, field 3 contains an account instead of `data`. Clients sign the account before the token.
    const bool isTokenSignedLast = path == "Passport/BindUser";
    const std::string payload = isTokenSignedLast ? data + token : token + data;
    const std::string secret = qorv::build_settings::kSignSalt + qorv::pb::serialize(sign.date()) +
                               qorv::build_settings::kSignKeys[std::size_t(sign.key_index())];
    const bool isSecretFirst = sign.method() == SignMessage::NORMAL;
    return sign.sign() == md5(isSecretFirst ? secret + payload : payload + secret);
}

}  // namespace sandbox
