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
void renameDamagedFile(const std::string& file) {
    std::error_code error;
    std::string newName = file + ".damaged";
    for (int number = 2; std::filesystem::exists(newName, error); ++number)
        newName = file + ".damaged-" + std::to_string(number);
    std::filesystem::rename(file, newName, error);
    if (!error) LOG_WARNING("%s can't be read; kept as %s", file.c_str(), newName.c_str());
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
        // If the file couldn't be read earlier, try again.
        if (!isLoaded_ && readFile()) onContentChanged();
        return;
    }
    closeFile();
    content_->Clear();
    fileName_ = fileName;
    isLoaded_ = false;
    isSaved_ = true;
    restoreUnsavedData();
    if (!isLoaded_) readFile();
    LOG_INFO("Result:%d", isLoaded_);
    onLoginChanged();
    onContentChanged();
}

/// Loads the file into `content_`. Returns false if the file doesn't exist, can't be read at the moment, or is damaged.
bool PerLoginFile::readFile() {
    const std::string file = path();
    const auto bytes = engine::Files::instance().read(file);
    if (!bytes) return false;
    const std::unique_ptr<google::protobuf::MessageLite> fileContent(content_->New());
    isLoaded_ = pb::parse(*bytes, *fileContent);
    if (!isLoaded_) {
        renameDamagedFile(file);
        return false;
    }
    if (conflictPolicy_ == ConflictPolicy::kReplace) content_->Clear();
    content_->CheckTypeAndMergeFrom(*fileContent);
    return true;
}

bool PerLoginFile::saveFile() {
    if (fileName_.empty()) {
        LOG_INFO("Empty file name!");
        return false;
    }
    const std::string file = path();
    // Don't overwrite an existing file that hasn't been loaded yet: its data would be lost.
    const bool canBeWritten = isLoaded_ || isMissing(file);
    isSaved_ = canBeWritten && IoKit::saveProtobuf(file, *content_);
    isLoaded_ = isLoaded_ || isSaved_;
    LOG_INFO("Result:%d", isSaved_);
    return isSaved_;
}

bool PerLoginFile::removeFile() {
    isSaved_ = true;  // prevents `closeFile` from writing the file again
    std::error_code error;
    return std::filesystem::remove(path(), error);
}

// --- Unsaved data from previous logins

/// Data from a previous login that couldn't be written to its file.
struct PerLoginFile::UnsavedData {
    explicit UnsavedData(const PerLoginFile& closedFile)
        : content(closedFile.content_->New()), file(*content, closedFile.conflictPolicy_) {
        content->CheckTypeAndMergeFrom(*closedFile.content_);
        file.fileName_ = closedFile.fileName_;
        file.isLoaded_ = closedFile.isLoaded_;
        file.isSaved_ = false;
    }
    static std::map<std::string, std::unique_ptr<UnsavedData>>& byFileName() {
        static auto* const unsavedData = new std::map<std::string, std::unique_ptr<UnsavedData>>;
        return *unsavedData;
    }

    std::unique_ptr<google::protobuf::MessageLite> content;
    PerLoginFile file;
};

void PerLoginFile::closeFile() {
    if (isSaved_) return;
    const bool hasBeenSaved = saveFile();
    if (!hasBeenSaved) UnsavedData::byFileName()[fileName_] = std::make_unique<UnsavedData>(*this);
}

void PerLoginFile::restoreUnsavedData() {
    const auto entry = UnsavedData::byFileName().extract(fileName_);
    if (!entry) return;
    const UnsavedData& unsavedData = *entry.mapped();
    content_->CheckTypeAndMergeFrom(*unsavedData.content);
    isLoaded_ = unsavedData.file.isLoaded_;
    isSaved_ = false;
}

void PerLoginFile::saveAllUnsavedData() {
    if (!isSaved_) saveFile();
    std::erase_if(UnsavedData::byFileName(), [](const auto& entry) {
        PerLoginFile& file = entry.second->file;
        if (!file.isLoaded_) file.readFile();
        return file.saveFile();
    });
}

}  // namespace qorv::global_data
