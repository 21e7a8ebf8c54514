// MessageManager keeps one socket to the chat of the player's team, and stores what arrives over it.
#pragma once
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "meta/teams/chat/IMessageManager.h"
#include "shared/Forward.h"

namespace game {
class ISocket;
}

namespace game::player {
class PlayerProfile;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::teams {

class MessageManager : public Object, public IMessageManager, public runtime::IInitializableWithInit {
public:
    static constexpr const char* ChatMaintenanceKey = "ChatMaintenance";
    static constexpr const char* LastReadChatMessageTimestampKey = "LastReadChatMessageTimestamp";

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    bool IsConnectionOpen() override;
    bool HasUnreadMessages() override;

    bool MoreHistoryAvailable() override { return m_moreHistoryAvailable; }

    bool IsChatBanned() override;
    void SetChatBanned(bool banned) override;

    const teams::MembersOnline& MembersOnline() override { return m_membersOnline; }

    const std::vector<Ref<records::Message>>& Messages() override { return m_messages; }

    int64_t GetChatBanExpiryTime() override;
    int64_t GetMaintenanceEndTime() override;
    int64_t FindEarliestChatMessageId() override;
    void UpdateLastChatMessageReadTimestamp() override;

    Task<> RequestMessages(int64_t fromId, int64_t toId) override;
    Task<bool> CheckConnectionAsync() override;
    Task<records::Status> SendChatMessage(std::string message) override;
    Task<records::Status> ReportChatMessage(Ref<records::ChatMessage> chatMessage) override;

private:
    ENUM_MEMBER(ConnectionState, None, Connecting, Connected)

    Task<> OpenConnection();
    Task<> InitializeConnection(Ref<ISocket> socket, std::string teamId, std::string chatToken, CancelToken ct);
    void Disconnect();
    void CloseSocket(int code, const std::string& description);

    Task<> ReceiveMessages(Ref<ISocket> socket);
    Task<Ref<records::Message>> ReceiveMessage(Ref<ISocket> socket, CancelToken ct);
    void Dispatch(const Ref<records::Message>& message);
    void AddMessage(const Ref<records::Message>& message);
    void UpdateLastReadTimestamp(const Ref<records::Message>& message);

    Task<int64_t> SendMessage(Json request, bool checkConnection);  // Returns the request's id, or 0.
    Task<records::Status> WaitForRequestResponse(int64_t id);

    std::string MembershipId();
    void OnTeamUpdated();
    void OperationFlushSuccess();

    Inject<contracts::ITeamManager> m_teamManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<server::ClientOperationManager> m_clientOperationManager;

    Ref<ISocket> m_webSocket;  // It stays until its end has been read, so that its last messages count.
    CancelSource m_opening;
    int m_disconnections = 0;  // An attempt to connect is abandoned if this count changes while it waits.
    ConnectionState m_state = ConnectionState::None;
    std::vector<Ref<records::Message>> m_messages;
    std::string m_lastTeamId;
    int64_t m_currentRequestId = 0;
    std::map<int64_t, records::Status> m_requestStatuses;
    teams::MembersOnline m_membersOnline;
    int64_t m_latestVisibleMessageTimestamp = 0;
    bool m_userBanMessageReceived = false, m_moreHistoryAvailable = true, m_isInit = false;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::teams
