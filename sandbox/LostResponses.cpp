#include "sandbox/LostResponses.h"

#include "sandbox/Changes.h"
#include "sandbox/Operations.h"

namespace sandbox {

using google::protobuf::MessageLite;
using qorv::pb::entity::game::event_data::EventList;

const StoredResponse* findResponse(const CallContext& context) {
    if (context.idempotencyKey.empty() || !context.account) return nullptr;
    return find(context.account->responses(), &StoredResponse::idempotency_key, context.idempotencyKey);
}

namespace {

StoredResponse& addStoredResponse(CallContext& context) {
    // Keep several responses, because the player may still retry an earlier request. Keep the idempotency keys of many
    // more requests, so that a duplicate that arrives late isn't carried out again.
    constexpr int kMaxOutputs = 10, kMaxKeys = 200;
    auto& responses = *context.account->mutable_responses();
    if (responses.size() >= kMaxOutputs) {
        StoredResponse& oldResponse = responses[responses.size() - kMaxOutputs];
        if (oldResponse.has_output()) oldResponse.set_output("");
    }
    if (responses.size() == kMaxKeys) responses.DeleteSubrange(0, 1);  // the oldest one
    StoredResponse& storedResponse = *responses.Add();
    storedResponse.set_idempotency_key(context.idempotencyKey);
    return storedResponse;
}

}  // namespace

void storeResponse(CallContext& context, const MessageLite& output) {
    if (context.idempotencyKey.empty() || !context.account) return;
    addStoredResponse(context).set_output(output.SerializePartialAsString());
}

void cancelRequest(CallContext& context) {
    // Store a response without `output`, which marks the request as cancelled.
    if (context.account && !findResponse(context)) addStoredResponse(context);
}

bool isRequestCancelled(const CallContext& context) {
    const StoredResponse* const storedResponse = findResponse(context);
    return storedResponse && !storedResponse->has_output();
}

void deleteOldStates(const CallContext& context) {
    auto& states = *context.playerState->mutable_older_states();
    // Older states are only needed to calculate the changes that the client may have missed, so delete those that are
    // older than the client's version.
    if (context.clientDataVersion)
        eraseIf(states, [&](const OlderState& state) { return state.version() < *context.clientDataVersion; });
    else
        states.Clear();  // a client that doesn't send its data version can't receive missed changes
}

void addChanges(CallContext& context, const Player& oldPlayer, MessageLite& output) {
    PlayerState& state = *context.playerState;
    auto& olderStates = *state.mutable_older_states();
    const bool mayHaveMissedChanges = !olderStates.empty();
    const bool hasChanged = !changesBetween(oldPlayer, state.player()).events().empty();
    if (hasChanged) {
        OlderState& olderState = *olderStates.Add();
        olderState.set_version(state.version());
        *olderState.mutable_player() = oldPlayer;
        state.set_version(state.version() + 1);
    }
    EventList* const events = eventsOf(output);
    if (!events) return;
    if (context.containsWholePlayer) {
        context.playerVersions = {0, state.version()};
        return;
    }
    const unsigned oldestVersion = olderStates.empty() ? state.version() : olderStates[0].version();
    context.playerVersions = {oldestVersion, state.version()};

    // Responses can arrive out of order, so the client may have any of the older states. Include the changes since each
    // of them.
    EventList changes;
    for (const OlderState& olderState : olderStates)
        changes.MergeFrom(changesBetween(olderState.player(), state.player()));
    // The handler's own events come last, so that the client already has the new data when it processes them.
    changes.MergeFrom(*events);
    events->Swap(&changes);
    // Hero attributes are sent as deltas. A client that has already applied some of them would add them twice, so also
    // send the complete heroes to correct its values.
    if (mayHaveMissedChanges) events->MergeFrom(createHeroesSnapshot(state.player()));
}

}  // namespace sandbox
