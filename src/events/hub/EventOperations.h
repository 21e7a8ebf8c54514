// Turns the operations that events name by id into operations of the queue, and tells them how the server answered.
// A kind registers each of its ids beside the operation's class:
//   EVENT_OPERATION("TowerCard", TowerOfFortuneCardOperation, payload.Int("cardIndex"));
#pragma once
#include "server/queue/OperationBase.h"
#include "server/state/IPlayerStateReader.h"
#include "shared/Forward.h"
#include "shared/events/EventContracts.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManagerMapping;

class OperationPayload {  // An entry that is missing or of another type fails the conversion.
public:
    explicit OperationPayload(const Json& entries) : m_entries(entries) {}

    int Int(const char* key) const;

    bool Bool(const char* key) const { return Entry(key, Json::Bool).AsBool(); }

    std::string Text(const char* key) const { return std::string(Entry(key, Json::Text).AsText()); }

    const Json& Entry(const char* key, Json::Kind kind) const;

private:
    const Json& m_entries;
};

class OperationConverter : public Object {
public:
    using Make = Ref<server::OperationBase> (*)(const std::string& eventId, const OperationPayload& payload);

    static bool Register(const char* operationId, const char* className, Make make);  // An id that is taken throws.

    // Logs the reason and returns null if it cannot.
    Ref<server::OperationBase> TryConvert(const std::string& eventId, const std::string& operationId,
                                          const Json& payload);

private:
    Ref<server::OperationBase> MakeStateOperation(const std::string& eventId, const Json& state);

    Inject<EventManagerMapping> m_managerMapping;
    Inject<contracts::IEventConfigurationProvider> m_configurationProvider;
};

class EventOperationManager : public Object,
                              public IEventOperationManager,
                              public server::IPlayerStateReader,
                              public IInitialize,
                              public ILateTickable {
public:
    void Initialize() override;
    void LateTick() override;  // All requests of a frame share one flush.

    Task<Response> SendOperations(std::string eventId, std::vector<OperationInfo> operationInfos,
                                  CancelToken ct) override;
    bool LastSyncSuccessful() override;
    bool HasPendingOperationsForEvent(const std::string& eventId) override;
    Task<std::optional<Response>> SendWaitingOperations(std::string eventId, CancelToken ct) override;

    Step PlayerStateStep() const override { return Step::Others; }

    void ReadPlayerState(const server::PlayerStateResponse& state) override;

private:
    struct Waiting {
        Ref<server::OperationBase> lastOperation;
        CompletionSource<Response> answer;
    };

    Task<Response> AnswerAsync(Ref<server::OperationBase> lastOperation, CancelToken ct);
    void OnFlushSuccess();
    void OnFlushFailed();

    std::vector<Waiting> m_operations;
    bool m_pendingFlush = false;
    int m_lastAcknowledged = 0;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<OperationConverter> m_operationConverter;
};

}  // namespace game::events

// The operation's constructor takes the event's id, and then the further arguments, which may read "payload".
#define EVENT_OPERATION(operationId, Class, ...)                                                               \
    [[maybe_unused]] static const bool s_eventOperation##Class = ::game::events::OperationConverter::Register( \
        operationId, #Class,                                                                                   \
        [](const std::string& eventId, [[maybe_unused]] const ::game::events::OperationPayload& payload)       \
            -> ::game::Ref<::game::server::OperationBase> {                                                    \
            return ::game::New<Class>(eventId __VA_OPT__(, ) __VA_ARGS__);                                     \
        })
