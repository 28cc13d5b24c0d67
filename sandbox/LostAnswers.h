// Clients that have missed an answer. Nobody tells the servers so: they see it in what a client asks next.
#pragma once
#include <string>

#include "sandbox/World.h"

namespace sandbox {

/// A player's call whose handler has run: it tells the client what has changed in the player, and is kept for the case
/// that this answer is lost. Then one of these brings the client in step again:
/// - It asks for the same again, and is told all that has changed since it asked first. What cannot be done once more
///   is answered as it was then.
/// - It looks what the same would cost by now. The next two syncs tell it all: one of them may be lost too.
/// - It was a sync that has told a new day. The next one tells it once more.
class Call {
public:
    /// The state is as the handler has left it, or as before when it has refused.
    Call(const std::string& path, const google::protobuf::MessageLite& input, const PlayerState& before,
         PlayerState& state, google::protobuf::MessageLite& output);

    /// Whether it was carried out earlier, and now is not possible or changes nothing.
    bool isDoneAlready() const;
    void answerAsThen();
    /// All of them, for whoever has surely missed something: what is as it was then may have been otherwise in between.
    void tellMeans();
    void tellChanges();
    void remember(bool withAnswer);

private:
    using EventList = qorv::pb::entity::game::event_data::EventList;
    bool isSameAs(const LastCall& last) const { return last.path() == path_ && last.input() == input_; }
    const Player* findMissed() const;
    void tell(const EventList& what);
    void keepAs(LastCall& last, const Player& known) const;

    const std::string& path_;
    const std::string input_;
    const bool isSync_;  // which comes by itself, between a call and its next try
    const PlayerState& before_;
    PlayerState& state_;
    google::protobuf::MessageLite& output_;
    const Player* const missedSince_;  // what the client knew then; null when it seems to know all
};

}  // namespace sandbox
