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

struct StoredField {
    const char* key;  // in the device's key-value store
    std::string AccountManager::*member;
};
constexpr StoredField kUnencryptedFields[] = {{"am_user_id_1", &AccountManager::userId_},
                                              {"am_username_1", &AccountManager::userName_},
                                              {"am_email_1", &AccountManager::email_},
                                              {"am_phone_1", &AccountManager::phone_},
                                              {"am_channel_user_id_1", &AccountManager::channelUserId_}};

/// Copy of the stored user ID that other threads can read.
struct SharedUserId {
    std::mutex mutex;
    std::string userId;
};
SharedUserId& sharedUserId() {
    static auto* const sharedUserId = new SharedUserId;
    return *sharedUserId;
}
void setUserIdForOtherThreads(const std::string& userId) {
    const std::lock_guard lock(sharedUserId().mutex);
    sharedUserId().userId = userId;
}

third_party_platform::PlatformSdk& channelSdk() { return *third_party_platform::sharedPlatformSdk(); }

bool isLetterOrDigit(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); }

// Results of `checkUserName` and `checkPassword`.
constexpr int kValidText = 0, kInvalidLength = 1, kInvalidCharacter = 2;

int checkText(const char* enteredText, std::size_t minLength, std::size_t maxLength, bool (*isAllowed)(char)) {
    const std::string text = trimWhiteSpace(enteredText);
    if (text.size() < minLength || text.size() > maxLength) return kInvalidLength;
    return std::all_of(text.begin(), text.end(), isAllowed) ? kValidText : kInvalidCharacter;
}

}  // namespace

void AccountManager::load() {
    const auto& store = engine::KeyValueStore::instance();
    for (const StoredField& field : kUnencryptedFields) this->*field.member = store.text(field.key);
    const std::string encryptedPassword = store.text(kPasswordKey);
    password_ = decryptText(encryptedPassword);
    // If the stored password can't be decrypted, every login would fail. So clear the user ID: the title scene then
    // requests the account from the gateway again.
    if (password_.empty() && !encryptedPassword.empty()) userId_.clear();
    setUserIdForOtherThreads(userId_);
}

void AccountManager::save() {
    auto& store = engine::KeyValueStore::instance();
    for (const StoredField& field : kUnencryptedFields) store.setText(field.key, this->*field.member);
    store.setText(kPasswordKey, encryptText(password_));
    store.flush();
    setUserIdForOtherThreads(userId_);
}

std::string AccountManager::storedUserId() {
    const std::lock_guard lock(sharedUserId().mutex);
    return sharedUserId().userId;
}

void AccountManager::setUserAccount(const pb::entity::system::passport::UserAccount& account) {
    const bool isOtherUser = account.user_id() != userId_;
    if (isOtherUser) utility::Session::begin();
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
    for (const StoredField& field : kUnencryptedFields) (this->*field.member).clear();
    password_.clear();
    bound_ = reloginRequired_ = false;
    save();
}

bool AccountManager::isAccountOfOtherChannelUser() const {
    const std::string currentUserId = channelUserInfo().channelUserId;
    const bool areBothKnown = !currentUserId.empty() && !channelUserId_.empty();
    return areBothKnown && currentUserId != channelUserId_;
}

std::string AccountManager::userName() const {
    std::string channelName = channelUserInfo().channelUserName;
    if (!channelName.empty()) return channelName;
    return userName_.empty() ? userId_ : userName_;
}

void AccountManager::loginThirdPlatform(std::function<void(bool)> callback) { channelSdk().login(std::move(callback)); }
void AccountManager::logoutThirdPlatform(std::function<void(bool)> callback) {
    channelSdk().logout(std::move(callback));
}
void AccountManager::registerThirdPlatform(std::function<void(bool)> callback) {
    channelSdk().registerNewAccount(std::move(callback));
}
bool AccountManager::switchThirdPlatformAccount(std::function<void(bool)> callback) {
    return channelSdk().switchAccount(std::move(callback));
}
unsigned AccountManager::channelId() const { return channelSdk().channelId(); }
third_party_platform::ChannelUserInfo AccountManager::channelUserInfo() const { return channelSdk().channelUserInfo(); }
int AccountManager::lastErrorCode() const { return channelSdk().lastErrorCode(); }
std::string AccountManager::lastErrorMessage() const { return channelSdk().lastErrorMessage(); }

void AccountManager::getui_setClientId(const std::string& id) {
    if (id == getuiClientId_) return;
    getuiClientId_ = id;
    LOG_INFO("a new push client id arrived");
}

/// Returns whether the push service's ID for this device still has to be sent to the game server.
bool AccountManager::getui_hasNewClientId() const {
    const auto& player = user_data::PlayerData::instance();
    return !getuiClientId_.empty() && player.isLoaded() && player.pushId() != getuiClientId_;
}

void AccountManager::getui_setUploaded() {
    LOG_INFO("the push client id was uploaded");
    getuiClientId_.clear();  // so that it isn't sent again
}

int AccountManager::checkUserName(const char* text) {
    constexpr std::size_t kMinLength = 3, kMaxLength = 10;
    return checkText(text, kMinLength, kMaxLength, [](char c) { return isLetterOrDigit(c) || c == '_'; });
}

int AccountManager::checkPassword(const char* text) {
    constexpr std::size_t kMinLength = 1, kMaxLength = 20;
    const auto isVisibleAscii = [](char c) { return c > ' ' && c <= '~'; };
    return checkText(text, kMinLength, kMaxLength, isVisibleAscii);
}

std::string trimWhiteSpace(std::string text) {
    constexpr const char* kWhiteSpace = " \t\n\v\f\r";
    text.erase(text.find_last_not_of(kWhiteSpace) + 1);
    text.erase(0, std::min(text.find_first_not_of(kWhiteSpace), text.size()));
    return text;
}

}  // namespace qorv::global_data
