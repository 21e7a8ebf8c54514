// ClientOperationManager is the queue of operations. It applies each one at once, stores it, and sends it to the game
// server until it is acknowledged. The local state is always the server's last state plus the operations in the queue.
//   m_operations->ApplyOperation(New<ConsumeInboxMessageOperation>(id));
//   m_operations->Flush({this, &Inbox::OnSynced}, RequestType::Optional);
#pragma once
#include "engine/core/Routine.h"
#include "framework/runtime/Initializable.h"
#include "framework/signals/Reactive.h"
#include "server/http/Requests.h"
#include "server/queue/OperationBase.h"
#include "shared/Forward.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/ISystemState.h"

namespace game::parameters {
struct ThrottlingParameters;
}

namespace game::server {

struct ClientOperations;
struct PlayerProfileResponse;
struct PlayerStateResponse;

class ClientOperationManager : public bases::ClientOperationManagerBase,
                               public runtime::IInitializableWithInit,
                               public IPlayerDataProvider,
                               public contracts::ISystemState,
                               public contracts::IClientOperationManager {
public:
    struct OperationQueueStartEvent {};  // A batch is about to be sent.

    struct OperationQueueSuccessEvent {};  // A valid player state was applied.

    struct OperationQueueFailureEvent {};  // The request failed, or the answer was invalid.

    // These are keys of the player's preferences.
    static constexpr const char* KeyPlayerBanned = "PlayerBanned";
    static constexpr const char* KeyPlayerBannedMessage = "PlayerBannedMessage";
    static constexpr const char* CachedServerUtcOffsetKey = "ServerUtcOffset";

    int PendingWalletRequests = 0;  // While it is above 0, every send asks for what the store has credited.

    ClientOperationManager();
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override { Save(); }

    void Reset() override;

    // An operation that does not succeed is not queued.
    virtual records::ClientOperationResult ApplyOperation(const Ref<OperationBase>& operation);

    // One send runs at a time, and the others wait for it. The callback learns whether a valid state was applied. An
    // empty queue is sent too, which refreshes the state.
    virtual void Flush(Action<bool> onComplete = {}, RequestType requestType = RequestType::Optional);
    Task<bool> FlushAsync(RequestType requestType = RequestType::Optional);  // Its result is what the callback learns.

    // These end after the send. The send goes on if the routine is stopped.
    Routine SendOperationQueueToServer(Action<bool> onComplete, RequestType type);

    Routine FlushRoutine(RequestType type) { return SendOperationQueueToServer({}, type); }

    void Save();        // Writes the queue to the preferences, which reach the disk some seconds later.
    void SaveToDisk();  // For a change that must survive the end of the process, such as a won level.

    const std::vector<Ref<OperationBase>>& Operations() const;
    int QueueSize() const;

    int CurrentOperationIndex() const { return m_currentOperationIndex; }

    template <class T> bool ContainsOperation(const T& operation) const {
        return std::ranges::any_of(Operations(), [&](auto& queued) {
            return dynamic_cast<const T*>(queued.Ptr()) && queued->IsEqualTo(operation);
        });
    }

    int MaxOperationsPerFlush() const;
    float FlushWaitTimeWhenThrottling() const;  // In seconds.

    float TimeSinceLastSync() override;

    records::SyncStatus LastSyncStatus() override { return m_lastSyncStatus; }

    records::SyncStatus CurrentSyncStatus() const { return m_currentSyncStatus; }

    records::PlayerResponseStatus LastPlayerResponse() const { return m_lastPlayerResponse; }

    bool IsSending() override { return m_sendingOperationIndex > 0; }

    bool IsFlushing() const { return m_sendingOperationIndex >= 0; }  // Unlike IsSending, this counts an empty batch.

    void SetSendingOperationIndex(int index) { m_sendingOperationIndex = index; }

    int64_t JoinTeamBanExpiryTime() override { return m_joinTeamBanExpiryTime; }

    Ref<PlayerProfileResponse> Profile() const { return m_profile; }  // Null before the first state.

    Ref<signals::IObservableFromEvent<>> PlayerStateFetchedObservable() const {
        return m_playerStateFetched.AsObservable();
    }

    void AppendSystemState(std::string& text) override;

    Ref<inventory::InventoryBase> Inventory() override { return m_inventory; }

    Ref<parameters::GameParametersBase> GameParameters() override { return m_gameParameters; }

    Ref<contracts::INimbraPeakManager> NimbraPeak() override { return m_nimbraPeakManager; }

    Ref<contracts::IEventQuery> EventManager() override { return m_eventManager; }

    Ref<contracts::IEventLevelResults> EventLevelResults() override { return m_eventLevelResults; }

    Ref<contracts::IEventTokenRewardHandler> TokenRewardHandler() override { return m_tokenRewardHandler; }

    Ref<contracts::IWinStreakEventManager> WinStreakManager() override { return m_winStreakManager; }

    Ref<bases::RewardManagerBase> RewardManager() override { return m_rewardManager; }

    Ref<server::UserData> UserData() override { return m_userData; }

    Ref<events::IOperationHandler> EventOperationHandler() override { return m_eventOperationHandler; }

protected:
    Ref<Container> Services() override { return m_container; }

private:
    void LoadQueue();
    void NameDevice();
    void OnUserSwitched();
    parameters::ThrottlingParameters Throttling() const;

    Routine Send(Action<bool> onComplete, RequestType type);
    Ref<RequestBase<Ref<PlayerStateResponse>>> TakeBatch(RequestType type);
    bool OnFlushComplete(GameRequestError error, const Ref<PlayerStateResponse>& response);
    void EndWithFailure(records::PlayerResponseStatus verdict);
    void UpdateBan(const PlayerStateResponse& response);

    std::vector<std::string> AssetsFor(const Ref<PlayerStateResponse>& response);
    void UpdatePlayerState(const PlayerStateResponse& response);
    Json StoredBackup() const;
    void UpdateServerOffset(const PlayerStateResponse& response);
    void Acknowledge(int lastApplied);
    void RenumberUnsentOperations(int lastApplied);
    void SendConsecutivePartialRejectAnalytics(int serverOperation);
    void HandOut(const PlayerStateResponse& response);
    void ApplyServerInventory(const PlayerStateResponse& response);
    void ReApplyOperations();

    bool m_isInit = false;
    int m_login = 0;  // It rises at each reset, so that a send can tell whether its login has ended.
    Ref<ClientOperations> m_operations;
    int m_currentOperationIndex = 1;   // The next operation gets this id.
    int m_savedOperationIndex = 1;     // Operations with lower ids are on the disk.
    int m_sendingOperationIndex = -1;  // The id that acknowledges the batch in flight, or -1 if there is none.
    int m_firstUnsentIndex = 1;        // Operations from this id on are younger than the batch in flight.
    bool m_isBatchEmpty = false;
    RequestType m_sendingRequestType = RequestType::Optional;
    int m_consecutivePartialRejectCount = 0;
    double m_lastSuccessfulSync = 0;
    records::SyncStatus m_lastSyncStatus = records::SyncStatus::Ok, m_currentSyncStatus = records::SyncStatus::Pending;
    records::PlayerResponseStatus m_lastPlayerResponse = records::PlayerResponseStatus::NA;
    int64_t m_joinTeamBanExpiryTime = 0;
    Ref<PlayerProfileResponse> m_profile;
    signals::ReactiveActionEvent<> m_playerStateFetched;
    Token m_onSave;

    Inject<Container> m_container;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<ServerRequestHandler> m_requestHandler;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<server::UserData> m_userData;
    Inject<bases::RewardManagerBase> m_rewardManager;
    Inject<contracts::IEventQuery> m_eventManager;
    Inject<contracts::IEventLevelResults> m_eventLevelResults;
    Inject<contracts::IEventTokenRewardHandler> m_tokenRewardHandler;
    Inject<contracts::IWinStreakEventManager> m_winStreakManager;
    Inject<events::IOperationHandler> m_eventOperationHandler;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::server
