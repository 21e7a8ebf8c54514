/*
 * Builds queue operations from an operation id and a JSON payload, and gives the sender an answer
 * once the server has reacted. SendOperations converts the list through a static table, applies it
 * to the client queue and lets AnswerAsync wait for the last operation. LateTick then flushes, and
 * the queue's success or failure signal completes the waiting answers. Success is judged by
 * m_lastAcknowledged, so ReadPlayerState has to see the server's state before OnFlushSuccess runs.
 */
#include "events/hub/EventOperations.h"

#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events {
namespace {

using server::ClientOperationManager;
using server::OperationBase;

// The message is just the payload key, which TryConvert puts into its log line. Errors of other
// types thrown by a make function pass through TryConvert to the caller.
struct MissingEntry : Error {
    using Error::Error;
};

struct Conversion {
    const char* className;
    OperationConverter::Make make;
};

// The map is built on the first call, so a registration from another file finds it alive in
// whatever order the static objects are initialised.
std::map<std::string, Conversion>& Conversions() {
    static std::map<std::string, Conversion> s_conversions;
    return s_conversions;
}

std::nullptr_t Refuse(const std::string& reason) {
    LogError(reason);
    return nullptr;
}

bool IsStateWrite(const Ref<OperationBase>& operation) { return bool(operation.As<server::EventStateOperation>()); }

void InstallEventOperations(Container& c) {
    c.Single<OperationConverter>();
    c.Single<EventOperationManager, IEventOperationManager, server::IPlayerStateReader>();
}

INSTALLER("App", InstallEventOperations);

}  // namespace

const Json& OperationPayload::Entry(const char* key, Json::Kind kind) const {
    if (m_entries[key].GetKind() != kind) throw MissingEntry(key);
    return m_entries[key];
}

// A number outside the range of int counts as missing instead of being cut: with a 32-bit int,
// 3000000000 makes the conversion fail.
int OperationPayload::Int(const char* key) const {
    int64_t value = Entry(key, Json::Int).AsInt();
    if (!std::in_range<int>(value)) throw MissingEntry(key);
    return static_cast<int>(value);
}

bool OperationConverter::Register(const char* operationId, const char* className, Make make) {
    // try_emplace leaves an existing entry untouched, so on a duplicate id `taken` still names the
    // class that came first.
    auto [taken, isNew] = Conversions().try_emplace(operationId, Conversion{className, make});
    if (!isNew)
        throw Error(std::string("Two operations of events have the id ") + operationId + ": " +
                    taken->second.className + " and " + className);
    return true;
}

Ref<OperationBase> OperationConverter::TryConvert(const std::string& eventId, const std::string& operationId,
                                                  const Json& payload) {
    // The state id is answered before the table is searched, because its operation also needs the
    // score type from the event's configuration.
    if (operationId == EventKindManager::SET_EVENT_STATE_OPERATION_ID) return MakeStateOperation(eventId, payload);
    auto conversion = Conversions().find(operationId);
    if (conversion == Conversions().end()) return Refuse("Unable to convert '" + operationId + "' to actual operation");
    try {
        return conversion->second.make(eventId, OperationPayload(payload));
    } catch (const MissingEntry& key) {
        return Refuse(std::string("Cannot create ") + conversion->second.className + ", payload is missing '" +
                      key.what() + "' field");
    }
}

Ref<OperationBase> OperationConverter::MakeStateOperation(const std::string& eventId, const Json& state) {
    auto manager = m_managerMapping->TryGetEventManagerByEventId(eventId);
    if (!manager)
        return Refuse("Cannot create EventStateOperation, cannot find EventManager for event with id '" + eventId +
                      "'");
    auto evt = manager->TryGetEvent(eventId);
    auto configuration = m_configurationProvider->GetConfiguration(evt->configuration, evt->assetBundle);
    if (!configuration)
        return Refuse("Cannot create EventStateOperation, cannot find EventConfiguration with config '" +
                      evt->configuration + "' and AssetBundle '" + evt->assetBundle + "' for event with id '" +
                      eventId + "'");
    return New<server::EventStateOperation>(configuration->ScoreType(), eventId, state);
}

void EventOperationManager::Initialize() {
    Signals::Connect<ClientOperationManager::OperationQueueSuccessEvent>(this, &EventOperationManager::OnFlushSuccess);
    Signals::Connect<ClientOperationManager::OperationQueueFailureEvent>(this, &EventOperationManager::OnFlushFailed);
}

void EventOperationManager::LateTick() {
    if (std::exchange(m_pendingFlush, false) && m_clientOperationManager->IsInit()) m_clientOperationManager->Flush();
}

Task<Response> EventOperationManager::SendOperations(std::string eventId, std::vector<OperationInfo> operationInfos,
                                                     CancelToken ct) {
    std::vector<Ref<OperationBase>> operations;
    // The whole list is converted before anything is applied, so an unknown id in third place
    // leaves the queue without the first two.
    for (auto& info : operationInfos) {
        if (!operations.emplace_back(m_operationConverter->TryConvert(eventId, info.operationId, info.payload)))
            co_return Response{.error = EventRequestResponse::OtherError};
    }
    // The first operation that is not accepted ends the request; those applied before it are not
    // taken back here.
    for (auto& operation : operations) {
        if (m_clientOperationManager->ApplyOperation(operation) != records::ClientOperationResult::Succeed)
            co_return Response{.error = EventRequestResponse::OperationError};
    }
    // Writing a state does not wait for the server.
    if (std::ranges::all_of(operations, IsStateWrite)) co_return Response{};
    // The list cannot be empty here, as all_of holds for an empty one and has already returned
    // success. State writes in a mixed list share the answer of the last operation.
    co_return co_await AnswerAsync(operations.back(), ct);
}

Task<Response> EventOperationManager::AnswerAsync(Ref<OperationBase> lastOperation, CancelToken ct) {
    CompletionSource<Response> answer;
    // The list, the cancel callback and this coroutine hold the same answer, and the Try calls let
    // whichever comes first decide it.
    m_operations.push_back({std::move(lastOperation), answer});
    m_pendingFlush = true;
    auto cancellation = ct.OnCancel([answer] { answer.TrySetCancelled(); });
    co_await Settled(answer.Task());
    cancellation.Dispose();
    co_return answer.Task().Result();
}

bool EventOperationManager::LastSyncSuccessful() {
    return m_clientOperationManager->LastSyncStatus() != records::SyncStatus::Failed;
}

bool EventOperationManager::HasPendingOperationsForEvent(const std::string& eventId) {
    return std::ranges::any_of(m_clientOperationManager->Operations(),
                               [&](auto& op) { return op->EventId() == eventId; });
}

// Applies nothing new, but waits for the event's last queued operation that is not a state write.
// An empty optional means there was none, which differs from an answer with an error.
Task<std::optional<Response>> EventOperationManager::SendWaitingOperations(std::string eventId, CancelToken ct) {
    Ref<OperationBase> last;
    for (auto& operation : m_clientOperationManager->Operations())
        if (operation->EventId() == eventId && !IsStateWrite(operation)) last = operation;
    if (!last) co_return std::nullopt;
    co_return co_await AnswerAsync(last, ct);
}

void EventOperationManager::ReadPlayerState(const server::PlayerStateResponse& state) {
    m_lastAcknowledged = state.Operation;
}

void EventOperationManager::OnFlushSuccess() {
    // Answers are given after the sorting loop, so a resumed caller that waits again can append to
    // m_operations without disturbing it. Operations still in the queue go back to wait for a
    // later flush.
    std::vector<Waiting> ended;
    for (auto& waiting : std::exchange(m_operations, {})) {
        bool isQueued = std::ranges::count(m_clientOperationManager->Operations(), waiting.lastOperation) > 0;
        (isQueued ? m_operations : ended).push_back(waiting);
    }
    for (auto& [operation, answer] : ended) {
        // After too many rejects the queue throws operations away that the server never took.
        bool wasTaken = operation->opID <= m_lastAcknowledged;
        // With 12 acknowledged, a departed operation 12 gets NoError, while 13 was dropped and
        // gets ServerError.
        answer.TrySetResult(
            Response{.error = wasTaken ? EventRequestResponse::NoError : EventRequestResponse::ServerError});
    }
}

// A failed flush answers every waiting request, even if its operation is still queued.
void EventOperationManager::OnFlushFailed() {
    bool requestFailed = m_clientOperationManager->LastPlayerResponse() == records::PlayerResponseStatus::Error;
    Response response{.error = requestFailed ? EventRequestResponse::ServerError : EventRequestResponse::NetworkError};
    for (auto& waiting : std::exchange(m_operations, {})) waiting.answer.TrySetResult(response);
}

}  // namespace game::events
