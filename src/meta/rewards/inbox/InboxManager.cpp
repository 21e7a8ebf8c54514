/*
 * Keeps the list of inbox messages in step with the server and tells listeners when it may have
 * changed. The list is replaced by a player state or by Refresh, while consume operations that
 * still wait in the queue are subtracted when messages are counted. The update event is raised
 * after the queue has been sent and after a refresh caused by a donation.
 */
#include "meta/rewards/inbox/InboxManager.h"

#include "engine/core/Game.h"
#include "foundation/records/ChatMessages.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/rewards/inbox/ReceivedLivesPopup.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/ChatSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rewards {

using namespace contracts;
using Messages = std::vector<InboxManager::InboxMessage>;

void InboxManager::InboxMessage::Describe(Fields& f) {
    STORED(messageId, messageType, created, senderTag, senderType, senderName, senderIcon);
}

void InboxManager::Init() {
    // A second Init without a Reset in between would connect the signals twice, so it returns
    // here.
    if (std::exchange(m_isInit, true)) return;
    using Synced = server::ClientOperationManager::OperationQueueSuccessEvent;
    InboxMessages.clear();
    m_subscriptions.Add(Signals::Connect<Synced>(this, &InboxManager::OperationFlushSuccess));
    m_subscriptions.Add(Signals::Connect<NewMessage>(this, &InboxManager::OnNewMessage));
    m_subscriptions.Add(Signals::Connect<OpenReceivedLivesPopupEvent>(this, &InboxManager::OnOpenReceivedLivesPopup));
}

// The messages stay in the list until the next Init clears them.
void InboxManager::Reset() {
    m_subscriptions.Clear();
    m_isInit = false;
}

// This replaces the list without raising the update event.
void InboxManager::ReadPlayerState(const server::PlayerStateResponse& state) {
    InboxMessages = state.Member<Messages>();
}

bool InboxManager::IsConsumed(const InboxMessage& message) const {
    return std::ranges::any_of(m_clientOperationManager->Operations(), [&](auto& operation) {
        auto consume = operation.template As<server::ConsumeInboxMessageOperation>();
        return consume && consume->messageId == message.messageId;
    });
}

// With five messages, two of which have a consume operation in the queue, the count is three.
int InboxManager::InboxMessageCount() const {
    return static_cast<int>(std::ranges::count_if(InboxMessages, [&](auto& message) { return !IsConsumed(message); }));
}

int InboxManager::LivesCount() {
    return static_cast<int>(std::ranges::count_if(InboxMessages, [&](auto& message) {
        return message.messageType == MessageType::lives && !IsConsumed(message);
    }));
}

// A claimed life frees its place at once: with a limit of five, five messages and one queued
// operation count as four.
bool InboxManager::IsInboxFull() const { return InboxMessageCount() >= m_gameParameters->Data()->MaxInboxMessages; }

void InboxManager::Refresh(Action<> callback) {
    auto request = New<server::RequestTemplate<InboxRequestResponse>>();
    request->Get("inbox");
    request->Run(m_serverRequestHandler, [self = Ref(this), callback](bool success, InboxRequestResponse response) {
        // A failed request leaves the old list in place. The manager may also be gone by the time
        // the answer comes.
        if (!success || !self) return;
        self->InboxMessages = std::move(response.InboxMessages);
        if (callback) callback();
    });
}

// A donation matters only if it answers a request of this player, found by its id in the team's
// list. The chat message is just the signal, and the new inbox entry itself comes from the server.
void InboxManager::OnNewMessage(NewMessage& e) {
    auto donation = e.Message.As<records::LifeDonateMessage>();
    if (!donation || !m_teamManager->HasTeam()) return;
    auto& requests = m_teamManager->MyTeam()->livesRequests;
    auto request = std::ranges::find(requests, donation->RequestId, [](auto& each) { return each->requestId; });
    if (request == requests.end() || (*request)->playerTag != m_teamManager->OwnTag()) return;
    // A donor who is already recorded as a helper causes no second refresh.
    if (!(*request)->HasHelped(donation->Tag)) Refresh([self = Ref(this)] { self->m_onInboxUpdated(); });
}

void InboxManager::OnOpenReceivedLivesPopup(OpenReceivedLivesPopupEvent& e) {
    auto popup = ui::PopupHost::Show<ReceivedLivesPopup>(ui::PopupContent(), e.Analytics);
    popup->SetModel(New<ReceivedLivesPopupModel>(ReceivedLivesPopupModel{e.OnClosed, e.Placement}));
}

static void InstallInbox(Container& c) { c.Single<InboxManager, IInboxManager, server::IPlayerStateReader>(); }

INSTALLER("App", InstallInbox);
START_UP(30, InboxManager);
PLAYER_STATE_MEMBER("inboxMessages", Messages);

}  // namespace game::rewards
