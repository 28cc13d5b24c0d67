// Announcements from the game server that haven't been displayed yet, and the text templates that they use.
#pragma once
#include <deque>
#include <vector>

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "global_data/PerLoginFile.h"

namespace qorv::global_data {

class AnnouncementStorage : private PerLoginFile {
public:
    using GlobalAnnouncement = pb::entity::game::user_data::GlobalAnnouncement;
    using GlobalAnnouncementTemplate = pb::entity::game::user_data::GlobalAnnouncementTemplate;

    /// Returns the announcements of the current game server.
    static AnnouncementStorage& instance();
    virtual ~AnnouncementStorage() = default;

    void putAnnouncement(const GlobalAnnouncement& announcement);
    // Add templates, replacing older versions. Each call saves the storage file, so use `putTemplates` to add several.
    void putTemplate(const GlobalAnnouncementTemplate& newTemplate);
    void putTemplates(const google::protobuf::RepeatedPtrField<GlobalAnnouncementTemplate>& newTemplates);
    /// Returns an empty template if there is no template with this ID.
    const GlobalAnnouncementTemplate& templateForId(std::uint32_t templateId) const;
    /// Writes the text of the next announcement to `text`. One-time announcements come first, then the repeating ones
    /// in turn. Returns false if there is no announcement.
    bool takeNextAnnouncement(std::string& text);
    void formatMessage(std::string& text, const GlobalAnnouncement& announcement) const;

    // Sent to the server, so that it only returns newer announcements and templates.
    std::uint32_t lastNewsId_ = 0;
    std::uint32_t newestTemplateVersion_ = 0;

private:
    AnnouncementStorage() : PerLoginFile(templates_) {}
    void onLoginChanged() override;
    void onContentChanged() override;
    void addOrReplaceTemplate(const GlobalAnnouncementTemplate& newTemplate);

    std::deque<GlobalAnnouncement> oneTimeAnnouncements_;
    std::vector<GlobalAnnouncement> repeatingAnnouncements_;
    std::uint32_t nextRepeatingIndex_ = 0;
    pb::entity::game::user_data::GlobalAnnouncementTemplateStorage templates_;
};

}  // namespace qorv::global_data
