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

constexpr const char* kVersionFile = "updated_version";
constexpr const char* kProgressFile = "updating_progress";

std::string contentFolder() { return IoKit::makeFullPath("DLC/", kLibraryPath); }

}  // namespace

std::string UpdateUtils::pathForUpdateContent(const std::string& name) {
    std::string relativePath = name;
    std::replace(relativePath.begin(), relativePath.end(), '\\', '/');
    relativePath.erase(0, relativePath.find_first_not_of('/'));
    const std::filesystem::path path(relativePath);
    const bool isInside = !relativePath.empty() && std::find(path.begin(), path.end(), "..") == path.end() &&
                          relativePath.find('\0') == std::string::npos;
    return isInside ? contentFolder() + relativePath : "";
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
    const bool isLoaded = loadContentVersionFromFile(kVersionFile, out);
    LOG_INFO("load result:%d,Updated content version:%u with language:%s", isLoaded, out->serial_no(),
             out->language().c_str());
    return isLoaded;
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
    ContentVersion updatedVersion;
    loadUpdateContentVersion(&updatedVersion);
    LOG_INFO("Native version %u vs Updated version %u", out->serial_no(), updatedVersion.serial_no());
    return updatedVersion.serial_no() < out->serial_no();
}

bool UpdateUtils::isPreviousUpdateIncomplete() {
    std::error_code error;
    return std::filesystem::exists(pathForUpdateContent(kProgressFile), error);
}

bool UpdateUtils::loadContentUpdateInformation(ContentUpdateInformation* out) {
    const bool isLoaded = IoKit::loadProtobuf(kProgressFile, *out);
    if (!isLoaded) LOG_INFO("读取数据更新信息失败");
    return isLoaded;
}

bool UpdateUtils::saveContentUpdateInformation(const ContentUpdateInformation& information) {
    const bool isSaved = IoKit::saveProtobuf(pathForUpdateContent(kProgressFile), information);
    if (!isSaved) LOG_INFO("保存数据更新信息失败");
    return isSaved;
}

bool UpdateUtils::saveUpdatedContentVersion(const ContentVersion& version) {
    return IoKit::saveProtobuf(pathForUpdateContent(kVersionFile), version);
}

void UpdateUtils::finishContentUpdateProgress(const ContentUpdateInformation& information) {
    // If the version can't be saved, keep the progress file, so that the game finishes the update the next time it
    // starts.
    if (!saveUpdatedContentVersion(information.content_version())) return;
    std::error_code error;
    std::filesystem::remove(pathForUpdateContent(kProgressFile), error);
}

void UpdateUtils::removeContent() {
    // Delete the version and the progress first. Otherwise, if the deletion is interrupted, the game would treat the
    // remaining files as complete content the next time it starts.
    std::error_code error;
    for (const char* const fileName : {kVersionFile, kProgressFile}) {
        std::filesystem::remove(pathForUpdateContent(fileName), error);
        if (error) return;
        engine::syncFolderOf(contentFolder());
    }
    std::filesystem::remove_all(contentFolder(), error);
}

}  // namespace qorv::updater
