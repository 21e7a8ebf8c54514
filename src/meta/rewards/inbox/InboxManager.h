// InboxManager holds the lives that team mates have sent, and opens the popup in which they are collected.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "server/state/IPlayerStateReader.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardScreens.h"

namespace game::contracts {
struct NewMessage;
struct OpenReceivedLivesPopupEvent;
}  // namespace game::contracts

namespace game::server {
class ClientOperationManager;
class ServerRequestHandler;
}  // namespace game::server

namespace game::rewards {

class InboxManager : public Object,
                     public contracts::IInboxManager,
                     public runtime::IInitializableWithInit,
                     public server::IPlayerStateReader {
public:
    ENUM_MEMBER(MessageType, lives)
    ENUM_MEMBER(SenderType, player, team)

    struct InboxMessage {
        std::string messageId;
        MessageType messageType = MessageType::lives;
        int64_t created = 0;
        std::string senderTag;
        SenderType senderType = SenderType::player;
        std::string senderName;
        int senderIcon = 0;

        void Describe(Fields& f);
    };

    struct InboxRequestResponse {
        std::vector<InboxMessage> InboxMessages;

        void Describe(Fields& f) { f("inboxMessages", InboxMessages); }
    };

    std::vector<InboxMessage> InboxMessages;  // Every player state and every refresh replaces the list.

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    Step PlayerStateStep() const override { return Step::Inbox; }

    void ReadPlayerState(const server::PlayerStateResponse& state) override;

    Actions<>& OnInboxUpdated() override { return m_onInboxUpdated; }

    // A message is consumed while its operation waits in the queue. The counts leave such messages out.
    bool IsConsumed(const InboxMessage& message) const;
    int InboxMessageCount() const;
    int LivesCount() override;
    bool IsInboxFull() const;
    void Refresh(Action<> callback = {});  // The callback is called only after a success.

private:
    void OperationFlushSuccess() { m_onInboxUpdated(); }

    void OnNewMessage(contracts::NewMessage& e);
    void OnOpenReceivedLivesPopup(contracts::OpenReceivedLivesPopupEvent& e);

    bool m_isInit = false;
    Actions<> m_onInboxUpdated;
    signals::CompositeDisposable m_subscriptions;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::ITeamManager> m_teamManager;
};

}  // namespace game::rewards
