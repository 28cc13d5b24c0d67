// Builders for the messages that every request contains: the login token, and the signature of the request's payload.
#pragma once
#include <ctime>

#include "utility/Md5Generator.h"

namespace google::protobuf {
class MessageLite;
}
namespace qorv::pb::entity::common {
class SignMessage;
class Token;
}  // namespace qorv::pb::entity::common

namespace qorv::net::remote_api::builder::entity::common {

struct TokenBuilder {
    /// Copies the current login token.
    static void output(pb::entity::common::Token* token);
};

/// Creates the signature of a request. Call `instance()` to start a new signature, `input()` for each payload message,
/// then `output()` to store the result.
class SignMessageBuilder {
public:
    static SignMessageBuilder& instance();
    SignMessageBuilder& input(const google::protobuf::MessageLite& payload);
    void output(pb::entity::common::SignMessage* message);

private:
    void startSignature();
    void inputSecret();

    utility::Md5Generator digest_;
    std::tm time_{};
    // Whether the secret is hashed after the payload instead of before it. Alternates with each signature.
    bool isSecretLast_ = false;
    int keyIndex_ = 0;
};

}  // namespace qorv::net::remote_api::builder::entity::common
