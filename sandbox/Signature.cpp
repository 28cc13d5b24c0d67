#include "sandbox/Signature.h"

#include <google/protobuf/unknown_field_set.h>
#include <openssl/evp.h>

#include "BuildSettings.h"
#include "Entity/Common/SignMessage.pb.h"
#include "protobuf/Messages.h"

namespace sandbox {
namespace {

using qorv::pb::entity::common::SignMessage;

std::string md5(const std::string& bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr);
    std::string text;
    for (unsigned int i = 0; i < size; ++i) {
        text += "0123456789ABCDEF"[digest[i] >> 4];
        text += "0123456789ABCDEF"[digest[i] & 15];
    }
    return text;
}

}  // namespace

std::string fieldBytes(const std::string& message, int number) {
    google::protobuf::UnknownFieldSet fields;
    if (!fields.ParseFromString(message)) return "";
    for (int i = 0; i < fields.field_count(); ++i)
        if (fields.field(i).number() == number &&
            fields.field(i).type() == google::protobuf::UnknownField::TYPE_LENGTH_DELIMITED)
            return fields.field(i).length_delimited();
    return "";
}

bool isSignatureValid(const std::string& path, const std::string& body) {
    SignMessage sign;
    if (!qorv::pb::parse(fieldBytes(body, 1), sign)) return false;
    if (sign.key_index() < 0 || sign.key_index() > 3 || sign.key_ident() != 1) return false;

    // The signature covers the payload fields in the order of their numbers. `BindUser` requests are an exception:
    // their token is signed last.
    const bool tokenLast = path == "Passport/BindUser";
    const std::string payloads = fieldBytes(body, tokenLast ? 3 : 2) + fieldBytes(body, tokenLast ? 2 : 3);
    const std::string secret = qorv::build_settings::kSignSalt + qorv::pb::serialize(sign.date()) +
                               qorv::build_settings::kSignKeys[std::size_t(sign.key_index())];
    return sign.sign() == md5(sign.method() == SignMessage::NORMAL ? secret + payloads : payloads + secret);
}

}  // namespace sandbox
