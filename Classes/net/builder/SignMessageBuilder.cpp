#include "net/builder/SignMessageBuilder.h"

#include "BuildSettings.h"
#include "Entity/Common/SignMessage.pb.h"
#include "engine/Clock.h"
#include "global_data/AccountManager.h"
#include "protobuf/Messages.h"
#include "utility/DateBuilder.h"
#include "utility/Logger.h"

namespace qorv::net::remote_api::builder::entity::common {

using pb::entity::common::Date;
using pb::entity::common::SignMessage;

namespace {
constexpr int kKeySet = 1;  // identifies `kSignKeys` on the server
}

void TokenBuilder::output(pb::entity::common::Token* token) { *token = global_data::AccountManager::instance().token_; }

SignMessageBuilder& SignMessageBuilder::instance() {
    static auto& builder = *new SignMessageBuilder;
    builder.startSignature();  // each request calls `instance()` once, to start its signature
    return builder;
}

void SignMessageBuilder::startSignature() {
    digest_.reset();
    // Alternate between hashing the secret before and after the payload. The `method` field of the signature specifies
    // which order was used.
    isSecretLast_ = !isSecretLast_;
    keyIndex_ = int(engine::randomNumber() % long(build_settings::kSignKeys.size()));
    time_ = engine::localTime();
    if (!isSecretLast_) inputSecret();
}

void SignMessageBuilder::inputSecret() {
    Date date;
    DateBuilder::output(&date, &time_);
    digest_.input(build_settings::kSignSalt);
    digest_.input(pb::serialize(date));
    digest_.input(build_settings::kSignKeys[std::size_t(keyIndex_)]);
}

SignMessageBuilder& SignMessageBuilder::input(const google::protobuf::MessageLite& payload) {
    digest_.input(pb::serialize(payload));
    return *this;
}

void SignMessageBuilder::output(SignMessage* message) {
    if (!message) {
        LOG_FAILED_ASSERTION();
        return;
    }
    if (isSecretLast_) inputSecret();
    DateBuilder::output(message->mutable_date(), &time_);
    message->set_sign(digest_.hexadecimal());
    message->set_key_index(keyIndex_);
    message->set_key_ident(kKeySet);
    message->set_method(isSecretLast_ ? SignMessage::REVERSE : SignMessage::NORMAL);
}

}  // namespace qorv::net::remote_api::builder::entity::common
