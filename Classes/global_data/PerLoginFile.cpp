#include "global_data/PerLoginFile.h"

#include <google/protobuf/message_lite.h>

#include <filesystem>
#include <map>
#include <memory>

#include "engine/Files.h"
#include "global_data/AccountManager.h"
#include "protobuf/Messages.h"
#include "user_data/PlayerData.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::global_data {

using utility::IoKit;

Login Login::current() {
    return {AccountManager::instance().serverId_, user_data::PlayerData::instance().status().player_id()};
}

namespace {

/// Returns whether the file is missing. Returns false if that can't be determined.
bool isMissing(const std::string& file) {
    std::error_code error;
    return std::filesystem::status(file, error).type() == std::filesystem::file_type::not_found;
}

/// Renames a file that can't be parsed, so that its data isn't overwritten.
void putAside(const std::string& file) {
    std::error_code error;
    std::string kept = file + ".damaged";
    for (int copy = 2; std::filesystem::exists(kept, error); ++copy) kept = file + ".damaged-" + std::to_string(copy);
    std::filesystem::rename(file, kept, error);
    if (!error) LOG_WARNING("%s can't be read; kept as %s", file.c_str(), kept.c_str());
}

}  // namespace

std::string PerLoginFile::nameForServer(const char* prefix, const Login& login, const char* suffix) {
    return prefix + std::to_string(login.serverId) + suffix;
}

std::string PerLoginFile::nameForPlayer(const Login& login, const char* suffix) {
    return "." + std::to_string(login.serverId) + "-" + std::to_string(login.playerId) + suffix;
}

std::string PerLoginFile::path() const { return IoKit::makeFullPath(fileName_, kLibraryPath); }

void PerLoginFile::openFile(const std::string& fileName) {
    if (fileName == fileName_) {
        if (!isRead_ && readFile()) contentChanged();
        return;
    }
    leaveFile();
    content_->Clear();
    fileName_ = fileName;
    isRead_ = false;
    isSaved_ = true;
    takeUnsaved();
    if (!isRead_) readFile();
    LOG_INFO("Result:%d", isRead_);
    loginChanged();
    contentChanged();
}

/// Loads the file into `content_`. Returns false if the file doesn't exist, can't be read at the moment, or is damaged.
bool PerLoginFile::readFile() {
    const std::string file = path();
    const auto bytes = engine::Files::instance().read(file);
    if (!bytes) return false;
    const std::unique_ptr<google::protobuf::MessageLite> stored(content_->New());
    isRead_ = pb::parse(*bytes, *stored);
    if (!isRead_) {
        putAside(file);
        return false;
    }
    if (lateFile_ == LateFile::kReplaces) content_->Clear();
    content_->CheckTypeAndMergeFrom(*stored);
    return true;
}

bool PerLoginFile::saveFile() {
    if (fileName_.empty()) {
        LOG_INFO("Empty file name!");
        return false;
    }
    const std::string file = path();
    isSaved_ = (isRead_ || isMissing(file)) && IoKit::saveProtobuf(file, *content_);
    isRead_ = isRead_ || isSaved_;
    LOG_INFO("Result:%d", isSaved_);
    return isSaved_;
}

bool PerLoginFile::removeFile() {
    isSaved_ = true;  // prevents `leaveFile` from writing the file again
    std::error_code error;
    return std::filesystem::remove(path(), error);
}

// --- Unsaved data from previous logins

/// Data from a previous login that couldn't be written to its file.
struct PerLoginFile::Unsaved {
    explicit Unsaved(const PerLoginFile& left) : content(left.content_->New()), file(*content, left.lateFile_) {
        content->CheckTypeAndMergeFrom(*left.content_);
        file.fileName_ = left.fileName_;
        file.isRead_ = left.isRead_;
        file.isSaved_ = false;
    }
    static std::map<std::string, std::unique_ptr<Unsaved>>& all() {
        static auto* const byName = new std::map<std::string, std::unique_ptr<Unsaved>>;
        return *byName;
    }

    std::unique_ptr<google::protobuf::MessageLite> content;
    PerLoginFile file;
};

void PerLoginFile::leaveFile() {
    if (!isSaved_ && !saveFile()) Unsaved::all()[fileName_] = std::make_unique<Unsaved>(*this);
}

void PerLoginFile::takeUnsaved() {
    const auto found = Unsaved::all().extract(fileName_);
    if (!found) return;
    content_->CheckTypeAndMergeFrom(*found.mapped()->content);
    isRead_ = found.mapped()->file.isRead_;
    isSaved_ = false;
}

void PerLoginFile::saveAgain() {
    if (!isSaved_) saveFile();
    std::erase_if(Unsaved::all(), [](const auto& entry) {
        PerLoginFile& file = entry.second->file;
        if (!file.isRead_) file.readFile();
        return file.saveFile();
    });
}

}  // namespace qorv::global_data
