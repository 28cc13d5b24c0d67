#include "global_data/AnnouncementStorage.h"

#include <algorithm>
#include <utility>

#include "global_data/FilledTemplate.h"

namespace qorv::global_data {

AnnouncementStorage& AnnouncementStorage::instance() {
    static AnnouncementStorage storage;
    constexpr const char* kNoPrefix = "";
    constexpr const char* kExtension = ".announcemnets";  // misspelled, but existing installations use it
    // Open the current server's file if the player has switched to another server since the last call.
    storage.openFile(nameForServer(kNoPrefix, Login::current(), kExtension));
    return storage;
}

void AnnouncementStorage::onLoginChanged() {
    oneTimeAnnouncements_.clear();
    repeatingAnnouncements_.clear();
    nextRepeatingIndex_ = lastNewsId_ = 0;
}

/// Keeps only the newest version of each template. The file can contain several versions, because earlier releases of
/// the game stored all of them. Duplicates also occur if the file can only be read on a later attempt, because its
/// templates are then added to those already received from the server.
void AnnouncementStorage::onContentChanged() {
    newestTemplateVersion_ = 0;
    const auto storedTemplates = std::exchange(templates_, {});
    for (const auto& storedTemplate : storedTemplates.announcement_templates()) addOrReplaceTemplate(storedTemplate);
}

void AnnouncementStorage::putAnnouncement(const GlobalAnnouncement& announcement) {
    const bool isRepeating = !announcement.has_news_id();  // only one-time announcements are numbered
    if (isRepeating) return repeatingAnnouncements_.push_back(announcement);
    oneTimeAnnouncements_.push_back(announcement);
    lastNewsId_ = std::max(lastNewsId_, announcement.news_id());
}

void AnnouncementStorage::putTemplate(const GlobalAnnouncementTemplate& newTemplate) {
    addOrReplaceTemplate(newTemplate);
    saveFile();
}

void AnnouncementStorage::putTemplates(
    const google::protobuf::RepeatedPtrField<GlobalAnnouncementTemplate>& newTemplates) {
    if (newTemplates.empty()) return;
    for (const auto& newTemplate : newTemplates) addOrReplaceTemplate(newTemplate);
    saveFile();
}

void AnnouncementStorage::addOrReplaceTemplate(const GlobalAnnouncementTemplate& newTemplate) {
    auto& templates = *templates_.mutable_announcement_templates();
    const auto existingTemplate = std::find_if(templates.begin(), templates.end(), [&](const auto& other) {
        return other.template_id() == newTemplate.template_id();
    });
    if (existingTemplate == templates.end())
        *templates.Add() = newTemplate;
    else if (existingTemplate->version_no() <= newTemplate.version_no())
        *existingTemplate = newTemplate;
    newestTemplateVersion_ = std::max(newestTemplateVersion_, newTemplate.version_no());
}

const AnnouncementStorage::GlobalAnnouncementTemplate& AnnouncementStorage::templateForId(
    std::uint32_t templateId) const {
    for (const auto& entry : templates_.announcement_templates())
        if (entry.template_id() == templateId) return entry;
    return GlobalAnnouncementTemplate::default_instance();
}

bool AnnouncementStorage::takeNextAnnouncement(std::string& text) {
    if (!oneTimeAnnouncements_.empty()) {
        formatMessage(text, oneTimeAnnouncements_.front());
        oneTimeAnnouncements_.pop_front();
        return true;
    }
    if (repeatingAnnouncements_.empty()) return false;
    if (nextRepeatingIndex_ >= repeatingAnnouncements_.size()) nextRepeatingIndex_ = 0;
    formatMessage(text, repeatingAnnouncements_[nextRepeatingIndex_++]);
    return true;
}

void AnnouncementStorage::formatMessage(std::string& text, const GlobalAnnouncement& announcement) const {
    const GlobalAnnouncementTemplate& announcementTemplate = templateForId(announcement.news_template_id());
    text = fillTemplate(announcementTemplate.template_content(), announcement.news_params());
}

}  // namespace qorv::global_data
