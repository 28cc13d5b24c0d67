#include "updater/UpdateUtils.h"

#include <algorithm>
#include <filesystem>

#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "engine/Files.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::updater {

using utility::IoKit;

namespace {

constexpr const char* kUpdatedVersion = "updated_version";
constexpr const char* kProgress = "updating_progress";

std::string contentFolder() { return IoKit::makeFullPath("DLC/", kLibraryPath); }

}  // namespace

std::string UpdateUtils::pathForUpdateContent(const std::string& name) {
    std::string relative = name;
    std::replace(relative.begin(), relative.end(), '\\', '/');
    relative.erase(0, relative.find_first_not_of('/'));
    const std::filesystem::path path(relative);
    const bool isInside = !relative.empty() && std::find(path.begin(), path.end(), "..") == path.end() &&
                          relative.find('\0') == std::string::npos;
    return isInside ? contentFolder() + relative : "";
}

bool UpdateUtils::loadContentVersionFromFile(const std::string& name, ContentVersion* out) {
    if (IoKit::loadProtobuf(name, *out)) return true;
    out->set_language("");
    out->set_serial_no(0);
    return false;
}

void UpdateUtils::loadNativeContentVersion(ContentVersion* out) {
    if (!loadContentVersionFromFile("native_version", out)) {
        LOG_INFO("No native version! try load text version");
        if (!IoKit::loadProtobufFromText("native_version.textpb", *out)) {
            LOG_INFO("No text native version!");
            out->set_language(utility::Singleton<utility::Localization>::instance().language());
            out->set_serial_no(0);
        }
    }
    LOG_INFO("Native content version:%u with language:%s", out->serial_no(), out->language().c_str());
}

bool UpdateUtils::loadUpdateContentVersion(ContentVersion* out) {
    const bool result = loadContentVersionFromFile(kUpdatedVersion, out);
    LOG_INFO("load result:%d,Updated content version:%u with language:%s", result, out->serial_no(),
             out->language().c_str());
    return result;
}

void UpdateUtils::loadLastestContentVersion(ContentVersion* out) {
    LOG_INFO("尝试读取最新的更新包版本");
    if (loadUpdateContentVersion(out)) {
        LOG_INFO("更新包已存在，版本:%d", int(out->serial_no()));
        return;
    }
    loadNativeContentVersion(out);
    LOG_INFO("本地版本:%d, 语言:%s", int(out->serial_no()), out->language().c_str());
}

bool UpdateUtils::nativeNewerThenUpdated(ContentVersion* out) {
    loadNativeContentVersion(out);
    ContentVersion updated;
    loadUpdateContentVersion(&updated);
    LOG_INFO("Native version %u vs Updated version %u", out->serial_no(), updated.serial_no());
    return updated.serial_no() < out->serial_no();
}

bool UpdateUtils::isPreviousUpdateIncomplete() {
    std::error_code error;
    return std::filesystem::exists(pathForUpdateContent(kProgress), error);
}

bool UpdateUtils::loadContentUpdateInformation(ContentUpdateInformation* out) {
    const bool result = IoKit::loadProtobuf(kProgress, *out);
    if (!result) LOG_INFO("读取数据更新信息失败");
    return result;
}

bool UpdateUtils::saveContentUpdateInformation(const ContentUpdateInformation& information) {
    const bool result = IoKit::saveProtobuf(pathForUpdateContent(kProgress), information);
    if (!result) LOG_INFO("保存数据更新信息失败");
    return result;
}

bool UpdateUtils::saveUpdatedContentVersion(const ContentVersion& version) {
    return IoKit::saveProtobuf(pathForUpdateContent(kUpdatedVersion), version);
}

void UpdateUtils::finishContentUpdateProgress(const ContentUpdateInformation& information) {
    // If the version can't be saved, keep the progress file, so that the game finishes the update the next time it
    // starts.
    if (!saveUpdatedContentVersion(information.content_version())) return;
    std::error_code error;
    std::filesystem::remove(pathForUpdateContent(kProgress), error);
}

void UpdateUtils::removeContent() {
    // Delete the version and the progress first. Otherwise, if the deletion is interrupted, the game would treat the
    // remaining files as complete content the next time it starts.
    std::error_code error;
    for (const char* const record : {kUpdatedVersion, kProgress}) {
        std::filesystem::remove(pathForUpdateContent(record), error);
        if (error) return;
        engine::syncFolderOf(contentFolder());
    }
    std::filesystem::remove_all(contentFolder(), error);
}

}  // namespace qorv::updater
