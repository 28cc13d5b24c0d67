// Makes up for responses that never reached the client: a repeated request gets its first response again, and every
// response includes the player's changes that the client has missed.
#pragma once
#include <string>

#include "sandbox/World.h"

namespace sandbox {

/// The response to an earlier request with the session's idempotency key. Null if there was none, or if it was refused:
/// a refused request is handled again.
const KeptResponse* findResponse(const Session& session);
void keepResponse(Session& session, const google::protobuf::MessageLite& output);

/// Deletes stored states that are older than the player data that the client has, according to the request.
void forgetOldStates(const Session& session);
/// Adds the player's changes to the response's events: those of this request, and those that the client has missed.
/// `before` is the state before this request.
void tellChanges(Session& session, const Player& before, google::protobuf::MessageLite& output);

}  // namespace sandbox
