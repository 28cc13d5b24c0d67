// Compensates for lost responses. A repeated request receives the original response again, a cancelled one is never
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
/// Whether the client has cancelled the request. It must not be carried out then, even if it arrives after the
/// cancellation.
bool isRequestCancelled(const CallContext& context);

/// Deletes the stored player states that the client no longer needs: those that are older than the version in its
/// request.
void deleteOldStates(const CallContext& context);
/// Adds the changes to the player's data to the response's events: those made by this request, and those that the
/// client missed. `oldPlayer` is the data before this request.
void addChanges(CallContext& context, const Player& oldPlayer, google::protobuf::MessageLite& output);

}  // namespace sandbox
