// The world news that wait to be shown, and the texts that they are made of.
#pragma once
#include <deque>
#include <vector>

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "global_data/LoginFile.h"

namespace qorv::global_data {

class AnnouncementStorage : private LoginFile {
public:
    using GlobalAnnouncement = pb::entity::game::user_data::GlobalAnnouncement;
    using GlobalAnnouncementTemplate = pb::entity::game::user_data::GlobalAnnouncementTemplate;

    /// That of the game server which the player has entered.
    static AnnouncementStorage& instance();
    virtual ~AnnouncementStorage() = default;

    void putAnnouncement(const GlobalAnnouncement& announcement);
    // They replace older versions. The file is written once a call.
    void putTemplate(const GlobalAnnouncementTemplate& entry);
    void putTemplates(const google::protobuf::RepeatedPtrField<GlobalAnnouncementTemplate>& entries);
    /// The empty template when there is none.
    const GlobalAnnouncementTemplate& templateForId(std::uint32_t templateId) const;
    /// What comes once goes first; then those that repeat, in turn.
    bool takeNextAnnouncement(std::string& text);
    void formatMessage(std::string& text, const GlobalAnnouncement& announcement) const;

    // What the server is told, so that it sends newer ones alone.
    std::uint32_t lastNewsId_ = 0;
    std::uint32_t newestTemplateVersion_ = 0;

private:
    AnnouncementStorage() : LoginFile(templates_) {}
    void loginChanged() override;
    void contentChanged() override;
    void holdTemplate(const GlobalAnnouncementTemplate& entry);

    std::deque<GlobalAnnouncement> queue_;
    std::vector<GlobalAnnouncement> repeating_;
    std::uint32_t position_ = 0;  // within those that repeat
    pb::entity::game::user_data::GlobalAnnouncementTemplateStorage templates_;
};

}  // namespace qorv::global_data
