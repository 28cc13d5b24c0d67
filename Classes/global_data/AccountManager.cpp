#include "global_data/AccountManager.h"

#include <algorithm>
#include <mutex>

#include "Entity/System/Passport/UserAccount.pb.h"
#include "engine/Storage.h"
#include "global_data/EncryptedText.h"
#include "third_party_platform/PlatformSdk.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::global_data {
namespace {

constexpr const char* kPasswordKey = "am_password_1";

struct Stored {
    const char* key;
    std::string AccountManager::*text;
};
constexpr Stored kPlainTexts[] = {{"am_user_id_1", &AccountManager::userId_},
                                  {"am_username_1", &AccountManager::userName_},
                                  {"am_email_1", &AccountManager::email_},
                                  {"am_phone_1", &AccountManager::phone_},
                                  {"am_channel_user_id_1", &AccountManager::channelUserId_}};

/// Copy of the stored user ID that other threads can read.
struct SharedUserId {
    std::mutex mutex;
    std::string text;
};
SharedUserId& sharedUserId() {
    static auto* const only = new SharedUserId;
    return *only;
}
void shareUserId(const std::string& id) {
    const std::lock_guard lock(sharedUserId().mutex);
    sharedUserId().text = id;
}

third_party_platform::PlatformSdk& platform() { return *third_party_platform::sharedPlatformSdk(); }

bool isLetterOrDigit(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); }

int check(const char* typed, std::size_t shortest, std::size_t longest, bool (*allowed)(char)) {
    const std::string text = trimWhiteSpace(typed);
    if (text.size() < shortest || text.size() > longest) return 1;
    return std::all_of(text.begin(), text.end(), allowed) ? 0 : 2;
}

}  // namespace

void AccountManager::load() {
    const auto& store = engine::KeyValueStore::instance();
    for (const Stored& stored : kPlainTexts) this->*stored.text = store.text(stored.key);
    const std::string password = store.text(kPasswordKey);
    password_ = decryptText(password);
    // If the stored password can't be decrypted, every login would fail. So clear the user ID: the title scene then
    // requests the account from the gateway again.
    if (password_.empty() && !password.empty()) userId_.clear();
    shareUserId(userId_);
}

void AccountManager::save() {
    auto& store = engine::KeyValueStore::instance();
    for (const Stored& stored : kPlainTexts) store.setText(stored.key, this->*stored.text);
    store.setText(kPasswordKey, encryptText(password_));
    store.flush();
    shareUserId(userId_);
}

std::string AccountManager::storedUserId() {
    const std::lock_guard lock(sharedUserId().mutex);
    return sharedUserId().text;
}

void AccountManager::setUserAccount(const pb::entity::system::passport::UserAccount& account) {
    if (account.user_id() != userId_) utility::Session::begin();
    userId_ = account.user_id();
    userName_ = account.user_name();
    email_ = account.email();
    password_ = account.password();
    phone_ = account.mobile();
    channelUserId_ = channelUserInfo().channelUserId;
    bound_ = account.is_bound();
    reloginRequired_ = false;
    save();
}

void AccountManager::clearLocalAccount() {
    utility::Session::begin();
    for (const Stored& stored : kPlainTexts) (this->*stored.text).clear();
    password_.clear();
    bound_ = reloginRequired_ = false;
    save();
}

bool AccountManager::isOfAnotherChannelUser() const {
    const std::string user = channelUserInfo().channelUserId;
    return !user.empty() && !channelUserId_.empty() && user != channelUserId_;
}

std::string AccountManager::userName() const {
    std::string channelName = channelUserInfo().channelUserName;
    if (!channelName.empty()) return channelName;
    return userName_.empty() ? userId_ : userName_;
}

void AccountManager::loginThirdPlatform(std::function<void(bool)> callback) { platform().login(std::move(callback)); }
void AccountManager::logoutThirdPlatform(std::function<void(bool)> callback) { platform().logout(std::move(callback)); }
void AccountManager::registerThirdPlatform(std::function<void(bool)> callback) {
    platform().registerNewAccount(std::move(callback));
}
bool AccountManager::switchThirdPlatformAccount(std::function<void(bool)> callback) {
    return platform().switchAccount(std::move(callback));
}
unsigned AccountManager::channelId() const { return platform().channelId(); }
third_party_platform::ChannelUserInfo AccountManager::channelUserInfo() const { return platform().channelUserInfo(); }
int AccountManager::lastErrorCode() const { return platform().lastErrorCode(); }
std::string AccountManager::lastErrorMessage() const { return platform().lastErrorMessage(); }

void AccountManager::getui_setClientId(const std::string& id) {
    if (id == getuiClientId_) return;
    getuiClientId_ = id;
    LOG_INFO("a new push client id arrived");
}

bool AccountManager::getui_hasNewClientId() const {
    const auto& player = user_data::PlayerData::instance();
    return !getuiClientId_.empty() && player.isLoaded() && player.pushId() != getuiClientId_;
}

void AccountManager::getui_setUploaded() {
    LOG_INFO("the push client id was uploaded");
    getuiClientId_.clear();
}

int AccountManager::checkUserName(const char* text) {
    return check(text, 3, 10, [](char c) { return isLetterOrDigit(c) || c == '_'; });
}

int AccountManager::checkPassword(const char* text) {
    return check(text, 1, 20, [](char c) { return c > ' ' && c <= '~'; });
}

std::string trimWhiteSpace(std::string text) {
    constexpr const char* kWhite = " \t\n\v\f\r";
    text.erase(text.find_last_not_of(kWhite) + 1);
    text.erase(0, std::min(text.find_first_not_of(kWhite), text.size()));
    return text;
}

}  // namespace qorv::global_data
