// Compensates for lost responses. A retried request receives the original response, a cancelled request is never
// carried out, and every response includes the changes to the player's data that the client missed.
#pragma once
#include "sandbox/World.h"

namespace sandbox {

/// Returns the stored response to an earlier request with the same idempotency key, or null if there is none. Refusals
/// aren't stored, so a refused request is handled again.
const StoredResponse* findResponse(const CallContext& context);
void storeResponse(CallContext& context, const google::protobuf::MessageLite& output);
/// Cancels the request, unless it has already been carried out.
void cancelRequest(CallContext& context);
/// Whether the client has cancelled the request. A cancelled request must not be carried out, even if it arrives after
/// the cancellation.
bool isRequestCancelled(const CallContext& context);

/// Deletes the stored player states that the client no longer needs: those older than the version in its request, or
/// all if the request contains no version.
void deleteOldStates(const CallContext& context);
/// Adds events to the response for all changes to the player's data: those made by this request, and those that the
/// client may have missed. `oldPlayer` is the player's data before this request.
void addChanges(CallContext& context, const Player& oldPlayer, google::protobuf::MessageLite& output);

}  // namespace sandbox
