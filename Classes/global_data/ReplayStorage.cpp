#include "global_data/ReplayStorage.h"

#include <json/json.h>
#include <strings.h>

#include <algorithm>
#include <filesystem>

#include "Entity/Game/BattleData/Replay.pb.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::global_data {

using utility::IoKit;

namespace {
constexpr std::size_t kMaxReplays = 100;
constexpr const char* kIndexName = "index.json";

std::string replayFolder() { return IoKit::makeFullPath("replays/", kLibraryPath); }
std::string indexPath() { return replayFolder() + kIndexName; }

/// Compares two file names. Case-insensitive, because the device's file system may treat "A" and "a" as the same file.
bool isSameFile(const std::string& firstName, const std::string& secondName) {
    return strcasecmp(firstName.c_str(), secondName.c_str()) == 0;
}

/// Returns the file name for a replay. The URL comes from a message in the mailbox and can't be trusted, so the result
/// is empty if the name would refer to another folder or to the index file.
std::string fileNameFromUrl(const std::string& url) {
    const std::size_t slash = url.rfind('/');
    const std::string name = slash == std::string::npos ? "" : url.substr(slash + 1);
    const bool isValid =
        name != "." && name != ".." && !isSameFile(name, kIndexName) && name.find('\0') == std::string::npos;
    return isValid ? name : "";
}

std::string pathFromUrl(const std::string& url) { return replayFolder() + fileNameFromUrl(url); }
}  // namespace

void ReplayStorage::loadIndex() {
    std::error_code error;
    std::filesystem::create_directories(replayFolder(), error);
    if (error) LOG_INFO("Can't create directoies:%s", error.message().c_str());

    LOG_INFO("Begin load replay index with file path: %s", indexPath().c_str());
    Json::Value index;
    if (IoKit::loadJsonValue(indexPath(), index) && index.isArray()) {
        LOG_INFO("Replay index loaded!");
        for (const Json::Value& url : index) {
            if (!url.isString() || fileNameFromUrl(url.asString()).empty()) continue;
            // Earlier versions of the game could store several URLs with the same file name. Only keep the newest one.
            removeUrlsOfSameFile(url.asString());
            urls_.push_back(url.asString());
            LOG_INFO("+ %s", urls_.back().c_str());
        }
    }
    LOG_INFO("%u index entries loaded!", unsigned(urls_.size()));
}

void ReplayStorage::saveIndex() const {
    Json::Value index(Json::arrayValue);
    for (const std::string& url : urls_) index.append(url);
    IoKit::saveJsonValue(indexPath(), index);
}

bool ReplayStorage::isReplayCachedForUrl(const std::string& url) const {
    return std::find(urls_.begin(), urls_.end(), url) != urls_.end();
}

std::shared_ptr<ReplayStorage::Replay> ReplayStorage::replayForUrl(const std::string& url) const {
    if (fileNameFromUrl(url).empty()) return nullptr;
    auto replay = std::make_shared<Replay>();
    return IoKit::loadProtobuf(pathFromUrl(url), *replay) ? replay : nullptr;
}

void ReplayStorage::cacheReplayWithUrl(const std::shared_ptr<Replay>& replay, const std::string& url) {
    if (isReplayCachedForUrl(url)) {
        LOG_INFO("Replay already cached!");
        LOG_FAILED_ASSERTION();
    }
    if (!replay || fileNameFromUrl(url).empty()) return;
    // The new replay overwrites any older one with the same file name, so first remove the older URL from the index.
    const bool isIndexChanged = removeUrlsOfSameFile(url);
    if (isIndexChanged) saveIndex();
    if (!IoKit::saveProtobuf(pathFromUrl(url), *replay)) return;
    urls_.push_back(url);
    deleteOldestReplays();
    saveIndex();
}

bool ReplayStorage::removeUrlsOfSameFile(const std::string& url) {
    const std::string name = fileNameFromUrl(url);
    return std::erase_if(urls_,
                         [&](const std::string& otherUrl) { return isSameFile(fileNameFromUrl(otherUrl), name); }) > 0;
}

void ReplayStorage::deleteOldestReplays() {
    while (urls_.size() > kMaxReplays) {
        std::error_code error;
        std::filesystem::remove(pathFromUrl(urls_.front()), error);
        urls_.erase(urls_.begin());
    }
}

}  // namespace qorv::global_data
