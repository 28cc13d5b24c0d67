#include "sandbox/LostAnswers.h"

#include <google/protobuf/util/message_differencer.h>

#include "sandbox/Changes.h"
#include "sandbox/Ladder.h"
#include "sandbox/Operations.h"

namespace sandbox {

Call::Call(const std::string& path, const google::protobuf::MessageLite& input, const PlayerState& before,
           PlayerState& state, google::protobuf::MessageLite& output)
    : path_(path),
      input_(unsignedBytes(input)),
      isSync_(path == "UserData/DataSync"),
      before_(before),
      state_(state),
      output_(output),
      missedSince_(findMissed()) {}

const Player* Call::findMissed() const {
    const LastCall &answer = before_.last_answer(), &change = before_.last_change();
    if (isSameAs(answer)) return &answer.known();
    if (isSameAs(change) || (isSync_ && before_.syncs_to_tell() != 0)) return &change.known();
    return nullptr;
}

bool Call::isDoneAlready() const {
    const LastCall& answer = before_.last_answer();
    const int refusal = codeOf(output_);
    // He may have spent since what he lacks now.
    const bool isNew = refusal == kSomethingMissing || (refusal == kNotEnough && answer.is_outdated());
    return !isNew && isSameAs(answer) && google::protobuf::util::MessageDifferencer::Equals(before_, state_);
}

// --- What the client is told

void Call::tell(const EventList& what) {
    if (EventList* const events = eventsOf(output_)) events->MergeFrom(what);
}

/// Without what had changed in the player: that may have changed once more.
void Call::answerAsThen() {
    output_.ParsePartialFromString(before_.last_answer().output());
    if (EventList* const events = eventsOf(output_))
        eraseIf(*events->mutable_events(), [](const auto& event) { return event.event() == EventList::DIFF_DATA; });
}

void Call::tellMeans() { tell(meansAgain(state_.player())); }

void Call::tellChanges() {
    const Player& player = state_.player();
    if (EventList* const events = eventsOf(output_)) {
        EventList changes = changesBetween(before_.player(), player);
        if (missedSince_) changes.MergeFrom(changesBetween(*missedSince_, player));
        changes.MergeFrom(*events);  // the model changes first
        events->Swap(&changes);
    }
    // Of heroes only differences are told. One that is told again would count twice, so he gets them as they are.
    if (missedSince_) tell(heroesAgain(player));
    if (!isSync_) return;
    if (missedSince_) {
        tellMeans();
        state_.set_syncs_to_tell(state_.syncs_to_tell() - 1);
    }
    // The sync that has begun the day may have been missed.
    if (before_.day() != state_.day() || state_.told_day() == state_.day()) return;
    state_.set_told_day(state_.day());
    tell(countsAgain(player));
    tell(packagesAgain(player));
}

// --- What is kept for the next calls

void Call::remember(bool withAnswer) {
    const bool hasChanged = !changesBetween(before_.player(), state_.player()).events().empty();
    if (hasChanged) state_.mutable_last_answer()->set_is_outdated(true);
    // What the next syncs will tell, he does not know yet.
    const Player& known = missedSince_                  ? *missedSince_
                          : state_.syncs_to_tell() != 0 ? before_.last_change().known()
                                                        : before_.player();
    if (hasChanged && !isSync_) keepAs(*state_.mutable_last_change(), known);
    if (!withAnswer) return;
    keepAs(*state_.mutable_last_answer(), known);
    state_.mutable_last_answer()->set_output(output_.SerializePartialAsString());
}

void Call::keepAs(LastCall& last, const Player& known) const {
    last.Clear();
    last.set_path(path_);
    last.set_input(input_);
    *last.mutable_known() = known;
}

}  // namespace sandbox
