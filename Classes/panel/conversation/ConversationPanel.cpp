#include "panel/conversation/ConversationPanel.h"

#include "Entity/Game/CampaignData/Dialog.pb.h"
#include "Entity/Game/CampaignData/Monster.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "control/DisplayData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::panel::conversation {
namespace {

using pb::entity::game::campaign_data::Dialog;
using user_data::PlayerData;
using utility::SoundManager;

// Values and ranges of `role_id`, which identifies the speaker of a line. All other values up to `kLastHero` are the
// class IDs of heroes.
constexpr std::uint32_t kNarrator = 1, kPlayer = 2, kLastHero = 5000, kFirstMonster = 60001, kLastMonster = 90000;

/// Returns the picture ID of the speaker's portrait, or 0 if there is none.
std::uint32_t avatarIdOf(std::uint32_t roleId) {
    if (roleId == kPlayer) {
        const auto hero = PlayerData::instance().formation().heroForIndex(0);
        return hero ? hero->information().avatar_class_id() : 0;
    }
    if (roleId != 0 && roleId <= kLastHero) {
        const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(roleId);
        return hero ? hero->avatar_class_id() : 0;
    }
    if (roleId < kFirstMonster || roleId > kLastMonster) return 0;
    const auto* const monster = asset_mgr::MonsterInfoManager::instance()->informationForClassId(roleId);
    return monster ? monster->avatar_class_id() : 0;
}

}  // namespace

LAYOUT_CLASS(Avatar, "enter", "exit", "activated", "inactivated");
LAYOUT_CLASS(ConversationUi);

// --- Avatar

void Avatar::reset() {
    state_ = State::kHidden;
    if (auto* const timelines = timelinePlayerOf(this)) {
        timelines->stop();
        timelines->jumpToEnd("exit");
    }
}

void Avatar::showSpeaker(std::uint32_t avatarClassId) {
    playTimeline(state_ == State::kHidden ? "enter" : "activated");
    state_ = State::kSpeaking;
    auto& avatars = utility::Singleton<asset_mgr::HeroAvatarManager>::instance();
    constexpr auto kLargePicture = asset_mgr::HeroAvatar::kInformation;
    control::showPicture(icon_.get(), avatars.avatarForId(avatarClassId, kLargePicture));
}

void Avatar::dim() {
    if (state_ != State::kSpeaking) return;
    state_ = State::kDimmed;
    playTimeline("inactivated");
}

void Avatar::hide() {
    if (state_ == State::kHidden) return;
    state_ = State::kHidden;
    playTimeline("exit");
}

// --- ConversationUi

void ConversationUi::onLayoutLoaded() {
    initWidget(leftAvatar_);
    initWidget(rightAvatar_);
}

void ConversationUi::setDialogues(const DialogueIds& dialogueIds) {
    dialogueIds_ = dialogueIds;
    nextDialogueIndex_ = 0;
    nameLabel_->setText("");
    dialogueLabel_->setText("");
    // Hide the previous conversation's portraits: the popup may have closed before their exit animations ended.
    leftAvatar_->reset();
    rightAvatar_->reset();
    if (!dialogueIds_.empty()) return;
    LOG_WARNING("Empty dialogues!");
    if (isPopupOpen()) close();
}

void ConversationUi::onEnterAnimationFinished() {
    // If another scene has covered the popup, the enter animation plays again when the popup reappears. In this case,
    // keep the current line.
    const bool hasStarted = nextDialogueIndex_ > 0;
    if (!hasStarted) showNextDialogue();
}

void ConversationUi::touched() {
    if (!isPopupOpen()) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    showNextDialogue();
}

/// Shows the next line, or closes the popup after the last one. Lines that the game's tables don't contain are skipped.
void ConversationUi::showNextDialogue() {
    while (nextDialogueIndex_ < dialogueIds_.size()) {
        const std::uint32_t id = dialogueIds_[nextDialogueIndex_++];
        if (const auto* const dialogue = asset_mgr::CampaignDialogues::instance()->informationForClassId(id))
            return showDialogue(*dialogue);
    }
    close();
}

void ConversationUi::showDialogue(const Dialogue& dialogue) {
    const std::string& playerName = PlayerData::instance().status().name();
    nameLabel_->setText(dialogue.role_id() == kPlayer ? playerName : dialogue.role_name());
    dialogueLabel_->setText(utility::replacePlaceholder(dialogue.dialog_content(), "$NAME$", playerName));
    showAvatars(dialogue);
}

/// Shows the speaker's portrait and dims the other one. The narrator has no portrait.
void ConversationUi::showAvatars(const Dialogue& dialogue) {
    if (dialogue.role_id() == kNarrator) {
        leftAvatar_->hide();
        rightAvatar_->hide();
        return;
    }
    const std::uint32_t speakerAvatarId = avatarIdOf(dialogue.role_id());
    if (speakerAvatarId == 0) return;
    const bool isSpeakerLeft = dialogue.side() == Dialog::LEFT;
    Avatar& speaker = isSpeakerLeft ? *leftAvatar_ : *rightAvatar_;
    Avatar& listener = isSpeakerLeft ? *rightAvatar_ : *leftAvatar_;
    listener.dim();
    speaker.showSpeaker(speakerAvatarId);
}

void ConversationUi::close() {
    closeWithReason(kFinished);
    leftAvatar_->hide();
    rightAvatar_->hide();
}

}  // namespace qorv::panel::conversation
