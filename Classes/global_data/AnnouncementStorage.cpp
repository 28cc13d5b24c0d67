#include "global_data/AnnouncementStorage.h"

#include <algorithm>
#include <utility>

#include "global_data/FilledTemplate.h"

namespace qorv::global_data {

AnnouncementStorage& AnnouncementStorage::instance() {
    static AnnouncementStorage storage;
    storage.openFile(nameForServer("", Login::current(), ".announcemnets"));
    return storage;
}

void AnnouncementStorage::loginChanged() {
    queue_.clear();
    repeating_.clear();
    position_ = lastNewsId_ = 0;
}

/// Keeps only the newest version of each template. The file can contain several versions, because earlier releases of
/// the game stored all of them. Duplicates also occur if the file couldn't be read at first: it is then merged with the
/// templates that the server has sent since.
void AnnouncementStorage::contentChanged() {
    newestTemplateVersion_ = 0;
    const auto stored = std::exchange(templates_, {});
    for (const auto& entry : stored.announcement_templates()) holdTemplate(entry);
}

void AnnouncementStorage::putAnnouncement(const GlobalAnnouncement& announcement) {
    if (!announcement.has_news_id()) return repeating_.push_back(announcement);
    queue_.push_back(announcement);
    lastNewsId_ = std::max(lastNewsId_, announcement.news_id());
}

void AnnouncementStorage::putTemplate(const GlobalAnnouncementTemplate& entry) {
    holdTemplate(entry);
    saveFile();
}

void AnnouncementStorage::putTemplates(const google::protobuf::RepeatedPtrField<GlobalAnnouncementTemplate>& entries) {
    if (entries.empty()) return;
    for (const auto& entry : entries) holdTemplate(entry);
    saveFile();
}

void AnnouncementStorage::holdTemplate(const GlobalAnnouncementTemplate& entry) {
    auto& held = *templates_.mutable_announcement_templates();
    const auto same = std::find_if(held.begin(), held.end(),
                                   [&](const auto& other) { return other.template_id() == entry.template_id(); });
    if (same == held.end())
        *held.Add() = entry;
    else if (same->version_no() <= entry.version_no())
        *same = entry;
    newestTemplateVersion_ = std::max(newestTemplateVersion_, entry.version_no());
}

const AnnouncementStorage::GlobalAnnouncementTemplate& AnnouncementStorage::templateForId(
    std::uint32_t templateId) const {
    for (const auto& entry : templates_.announcement_templates())
        if (entry.template_id() == templateId) return entry;
    return GlobalAnnouncementTemplate::default_instance();
}

bool AnnouncementStorage::takeNextAnnouncement(std::string& text) {
    if (!queue_.empty()) {
        formatMessage(text, queue_.front());
        queue_.pop_front();
        return true;
    }
    if (repeating_.empty()) return false;
    if (position_ >= repeating_.size()) position_ = 0;
    formatMessage(text, repeating_[position_++]);
    return true;
}

void AnnouncementStorage::formatMessage(std::string& text, const GlobalAnnouncement& announcement) const {
    text =
        filledTemplate(templateForId(announcement.news_template_id()).template_content(), announcement.news_params());
}

}  // namespace qorv::global_data
