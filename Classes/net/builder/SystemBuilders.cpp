#include "net/builder/SystemBuilders.h"

#include "Entity/System/Package/ClientInfo.pb.h"
#include "Entity/System/Passport/DeviceIdentSequence.pb.h"
#include "Entity/System/Passport/UserAccount.pb.h"
#include "engine/Director.h"
#include "engine/Graphics.h"
#include "global_data/AccountManager.h"
#include "third_party_platform/PlatformSdk.h"
#include "updater/UpdateUtils.h"
#include "utility/ConfigFile.h"
#include "utility/DeviceInfo.h"
#include "utility/Logger.h"
#include "utility/Md5Generator.h"

namespace qorv::net::remote_api::builder::entity::system {

using global_data::AccountManager;
using utility::ClientDescription;
using utility::DeviceInfo;

namespace package {

using pb::entity::system::package::ClientInfo;

namespace {

struct DeviceProperty {
    DeviceInfo::Spec spec;
    const char* name;
    void (ClientInfo::*setValue)(const std::string& value);
};
constexpr DeviceProperty kDeviceProperties[] = {
    {DeviceInfo::kLocaleLanguage, "kLocaleLanguage", &ClientInfo::set_locale_language<const std::string&>},
    {DeviceInfo::kSystemName, "kSystemName", &ClientInfo::set_system_name<const std::string&>},
    {DeviceInfo::kHardwareName, "kHardwareName", &ClientInfo::set_hardware_name<const std::string&>},
    {DeviceInfo::kSystemVersion, "kSystemVersion", &ClientInfo::set_system_version<const std::string&>},
    {DeviceInfo::kDeviceModel, "kDeviceModel", &ClientInfo::set_device_model<const std::string&>},
    {DeviceInfo::kUserInterfaceIdiom, "kUserInterfaceIdiom", &ClientInfo::set_user_interface_idiom<const std::string&>},
};

void writeSize(float width, float height, pb::entity::common::Size& size) {
    size.set_width(width);
    size.set_height(height);
}

}  // namespace

void ClientInfoBuilder::output(ClientInfo* info) {
    auto& appVersion = *info->mutable_app_version();
    appVersion.set_major(std::uint32_t(ClientDescription::major()));
    appVersion.set_minor(std::uint32_t(ClientDescription::minor()));
    appVersion.set_revision(std::uint32_t(ClientDescription::serialNumber()));
    auto* contentVersion = info->mutable_content_version();
    updater::UpdateUtils::loadLastestContentVersion(contentVersion);
    LOG_INFO("ContentVersion:%d-%s", int(contentVersion->serial_no()), contentVersion->language().c_str());
    info->set_os_family(ClientInfo::OS_ANDROID);
    info->set_resource_description(ClientDescription::resourceDescription());

    LOG_INFO("===========DEVICEINFO=============");
    for (const DeviceProperty& property : kDeviceProperties) {
        std::string value;
        if (!DeviceInfo::getSpec(property.spec, value)) continue;
        LOG_INFO("%s:%s", property.name, value.c_str());
        (info->*property.setValue)(value);
    }
    LOG_INFO("===========END=============");

    constexpr engine::Size kStageSize = engine::Director::kStageSize;
    writeSize(kStageSize.width, kStageSize.height, *info->mutable_resolution()->mutable_size_in_point());
    writeSize(float(engine::Graphics::width()), float(engine::Graphics::height()),
              *info->mutable_resolution()->mutable_size_in_pixel());
    info->set_source(ClientDescription::marketSource());
    info->set_channel_id(AccountManager::instance().channelId());
    info->set_package_type(ClientInfo::COMPLETE);
}

}  // namespace package

namespace passport {

using pb::entity::system::passport::DeviceIdent;

namespace {

struct DeviceIdentifier {
    DeviceInfo::Spec spec;
    DeviceIdent::IdentType type;
};
constexpr DeviceIdentifier kDeviceIdentifiers[] = {
    {DeviceInfo::kMac_En0, DeviceIdent::MAC_EN0_ADDRESS},
    {DeviceInfo::kMac_En1, DeviceIdent::MAC_EN1_ADDRESS},
    {DeviceInfo::kDeviceId, DeviceIdent::DEVICE_ID},
    {DeviceInfo::kAndroidId, DeviceIdent::DEVICE_ID},
    {DeviceInfo::kImsi, DeviceIdent::IMSI},
    {DeviceInfo::kGameCenterId, DeviceIdent::GAMECENTER_ID},
};

}  // namespace

DeviceIdentSequenceBuilder::DeviceIdentSequenceBuilder() {
    if (const auto* config = utility::ConfigFile::create("config.json")) {
        isHashed_ = config->value("net/encrypte_device_ident", true);
    } else {
        LOG_INFO("Can't create config file");
        LOG_FAILED_ASSERTION();
    }
}

void DeviceIdentSequenceBuilder::output(pb::entity::system::passport::DeviceIdentSequence* sequence) const {
    if (!sequence) {
        LOG_FAILED_ASSERTION();
        return;
    }
    LOG_INFO("Encryption:%d", isHashed_);
    for (const DeviceIdentifier& identifier : kDeviceIdentifiers) {
        std::string value;
        if (!DeviceInfo::getSpec(identifier.spec, value)) continue;
        // Only log the type. Anyone who finds the identifier itself in the log could retrieve the account.
        LOG_INFO("Found:%s", DeviceIdent::IdentType_Name(identifier.type).c_str());
        addIdent(sequence, identifier.type, value);
    }
    sequence->set_encrypted(isHashed_);
}

void DeviceIdentSequenceBuilder::addIdent(pb::entity::system::passport::DeviceIdentSequence* sequence, int type,
                                          const std::string& value) const {
    DeviceIdent* ident = sequence->add_idents();
    ident->set_ident_type(DeviceIdent::IdentType(type));
    ident->set_ident(isHashed_ ? utility::Md5Generator().input(value).hexadecimal() : value);
}

void UserAccountBuilder::output(pb::entity::system::passport::UserAccount* account, const std::string* userName,
                                const std::string* password, const std::string* mobile) {
    if (!account) {
        LOG_FAILED_ASSERTION();
        return;
    }
    const AccountManager& accountManager = AccountManager::instance();
    account->set_user_id(accountManager.userId_);
    account->set_user_name(userName ? *userName : accountManager.userName());
    account->set_password(password ? *password : accountManager.password_);
    account->set_mobile(mobile ? *mobile : accountManager.phone_);
    const unsigned channelId = accountManager.channelId();
    if (channelId != 0) account->set_channel_id(channelId);
    const auto channelUser = accountManager.channelUserInfo();
    account->set_channel_user_id(channelUser.channelUserId);
    account->set_channel_token(channelUser.channelToken);
    LOG_INFO("channel id:%u", channelId);
}

}  // namespace passport
}  // namespace qorv::net::remote_api::builder::entity::system
