// The parts that every request carries: the login token, and the signature over its payloads.
#pragma once
#include <ctime>

#include "utility/Md5Generator.h"

namespace google::protobuf {
class MessageLite;
}
namespace qorv::pb::entity::common {
class Date;
class SignMessage;
class Token;
}  // namespace qorv::pb::entity::common

namespace qorv::net::remote_api::builder::entity::common {

struct TokenBuilder {
    /// The current login's.
    static void output(pb::entity::common::Token* token);
};

struct DateBuilder {
    static void output(pb::entity::common::Date* date, const std::tm* time);
};

/// Makes one signature after the other: `instance` begins one, `input` feeds it each payload, `output` ends it.
class SignMessageBuilder {
public:
    static SignMessageBuilder& instance();
    SignMessageBuilder& input(const google::protobuf::MessageLite& payload);
    void output(pb::entity::common::SignMessage* message);

private:
    void start();
    void inputSecret();

    utility::Md5Generator digest_;
    std::tm time_{};
    bool isReverse_ = false;  // the secret comes after the payloads; changes with each signature
    int keyIndex_ = 0;
};

}  // namespace qorv::net::remote_api::builder::entity::common
