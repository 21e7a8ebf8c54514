/*
 * Shows a row for each message that is not yet consumed and turns a tap on a row into a life. A
 * claim queues the consume operation, adds the life silently, stores both, and sends a heart
 * flying. The message then leaves the shared list, and the inbox event makes the popup rebuild its
 * rows. The event that announces the changed lives waits until the heart has landed.
 */
#include "meta/rewards/inbox/ReceivedLivesPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "foundation/records/Teams.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::rewards {

// --- A row

void InboxMessageView::Describe(Fields& f) {
    STORED(m_message, m_badge, m_button, m_playerSafetyButton);
    f.Operation("ShowPlayerSafetyProfilePopup", this, &InboxMessageView::ShowPlayerSafetyProfilePopup);
}

void InboxMessageView::Setup(const InboxManager::InboxMessage& message) {
    Message = message;
    m_message->SetArgument("name", message.senderName);
    m_badge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(message.senderIcon));
    auto team = m_teamManager->MyTeam();
    auto peak = team ? team->GetMemberNimbraPeakData(message.senderTag) : std::nullopt;
    // Without a team, or without data for this sender, the crown gets default data.
    m_badge->SetNimbraPeakCrown(peak.value_or(records::NimbraPeakPlayerData()));

    // The badge and the button for the profile are switched on only if the feature is enabled and
    // the row has such a button.
    if (!m_gameParameters->Data()->PlayerSafetyEnabled || !m_playerSafetyButton) return;
    m_badge->SetPlayerSafetyProfileEnabled(true);
    m_badge->SetPlayerSafetyMemberInfo(message.senderTag, message.senderName);
    m_playerSafetyButton->SetEnabled(true);
}

// Describe registers this by name as an operation, so it tests the setting itself and doesn't rely
// on Setup.
void InboxMessageView::ShowPlayerSafetyProfilePopup() {
    if (!m_gameParameters->Data()->PlayerSafetyEnabled) return;
    auto team = m_teamManager->MyTeam();
    if (auto popup = ui::PopupHost::Show<contracts::IPlayerProfilePopup>())
        popup->Setup({.name = Message.senderName,
                      .avatar = Message.senderIcon,
                      .tag = Message.senderTag,
                      .ownTeam = true,
                      .member = team ? team->FindMember(Message.senderTag) : nullptr});
}

// --- The popup

void ReceivedLivesPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_unavailable, m_available, m_messageRoot, m_messageExample, m_livesCountText, m_livesFullKey,
           m_heartFloaterTemplate, m_emptyInboxText);
}

void ReceivedLivesPopup::OnModelUpdate(const Ref<ReceivedLivesPopupModel>&) {
    m_livesClaimedTotal = 0;
    OnModelDisposables.Add(m_teamManager->RaiseTeamUpdated().Add(this, &ReceivedLivesPopup::RefreshTeamInfo));
    OnModelDisposables.Add(m_inboxManager->OnInboxUpdated().Add(this, &ReceivedLivesPopup::RefreshTeamInfo));
    RefreshTeamInfo();
}

// The subscriptions are dropped first, so that an update raised by the callback can't rebuild the
// rows of a dying popup. The guard keeps a failing callback from skipping the base class.
void ReceivedLivesPopup::OnDestroyed() {
    OnModelDisposables.Clear();
    if (Model() && Model()->OnClosed) Guarded("received lives", [this] { Model()->OnClosed(m_livesClaimedTotal); });
    PopupModelControlBase::OnDestroyed();
}

void ReceivedLivesPopup::RefreshTeamInfo() {
    // A player without a team can still collect lives that are left in the inbox.
    bool isAvailable = m_teamManager->HasTeam() || m_inboxManager->InboxMessageCount() > 0;
    m_available->SetActive(isAvailable);
    m_unavailable->SetActive(!isAvailable);
    if (isAvailable) UpdateMessages();
}

// The rows are rebuilt from nothing on every update, so no reference to a row should be kept
// across one.
void ReceivedLivesPopup::UpdateMessages() {
    for (auto& row : m_messageRoot->FindAllInChildren<InboxMessageView>(Include::Inactive)) {
        row->Owner()->SetActive(false);  // It leaves the layout at once, although it lives to the end of the frame.
        Destroy(row->Owner());
    }
    m_emptyInboxText->SetActive(m_inboxManager->InboxMessages.empty());
    for (auto& message : m_inboxManager->InboxMessages) {
        if (m_inboxManager->IsConsumed(message)) continue;
        auto row = Instantiate(m_messageExample, m_messageRoot);
        row->Setup(message);
        // Clearing first leaves the claim as the only handler added in code, whatever the example
        // row carried.
        row->Button()->OnClick().Clear();
        row->Button()->OnClick().Add([this, row] { OnClaimButtonClicked(row); });
    }
    if (m_livesCountText)
        m_livesCountText->SetText(std::to_string(m_inboxManager->InboxMessageCount()) + "/" +
                                  std::to_string(m_gameParameters->Data()->MaxInboxMessages));
}

// The order matters: the operation is accepted before the life is given, and the row is used for
// the last time before the event rebuilds the rows.
void ReceivedLivesPopup::OnClaimButtonClicked(const Ref<InboxMessageView>& row) {
    if (m_lifeManager->GetLives(/*updateLives=*/true) >=
        m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true)) {
        // With full lives the message stays in the inbox and can be claimed later.
        Signals::Send(ui::FloatingTextEvent{.messageKey = m_livesFullKey.Value});
        return;
    }
    std::string id = row->Message.messageId;
    auto result = m_clientOperationManager->ApplyOperation(New<server::ConsumeInboxMessageOperation>(id));
    // If the operation is refused, no life is added and the message stays.
    if (result != records::ClientOperationResult::Succeed) return;
    // The events are held back here because OnHeartFlyerComplete announces the change.
    m_lifeManager->AddLives(1, /*callLivesChangedEvent=*/false, /*ignoreMaxLives=*/false,
                            /*callLivesChangedOnFloatingEvent=*/false);
    m_clientOperationManager->SaveToDisk();  // The life and the operation that pays for it are stored together.
    SpawnHeartFlyer(row->Button()->Owner()->Rect().World().Center());

    // IsConsumed hides the message only while the operation is queued. Removing it from the list
    // keeps it hidden after the queue has been sent.
    std::erase_if(m_inboxManager->InboxMessages, [&](auto& message) { return message.messageId == id; });
    m_inboxManager->OnInboxUpdated()();  // This also rebuilds the rows.
    ++m_livesClaimedTotal;
    m_inventory->SendItemGainAnalytics("life", "life", 1,
                                       {.Action = "ask_for_lives", .ActionSub1 = Model() ? Model()->Placement : ""});
}

// Both paths end in OnHeartFlyerComplete, either when the flight is over or at once if the heart
// has no target. Without that call the life added in silence would not be announced.
void ReceivedLivesPopup::SpawnHeartFlyer(Vec2 startPosition) {
    constexpr const char* LIVES = "Lives";
    auto heart = Instantiate(m_heartFloaterTemplate, Owner());
    heart->SetPositionAndAngle(startPosition, 0);
    if (auto floater = heart->Find<ui::RewardObjectFloater>()) {
        floater->SetImage(m_shopSpriteMapping->GetItemSprite("Currency", LIVES, 1, /*checkSuperBomb=*/false));
        floater->HideItemCountText();
    }
    auto targeting = heart->Find<ui::RewardObjectFloaterTargeting>();
    if (targeting && targeting->Init(records::ItemType::Currency, LIVES, 1))
        return targeting->Run(&ReceivedLivesPopup::OnHeartFlyerComplete);
    Destroy(heart);
    OnHeartFlyerComplete();
}

// It is static, so it needs no popup when the flight ends.
void ReceivedLivesPopup::OnHeartFlyerComplete() { Signals::Send<contracts::InventoryLivesChangedEvent>(); }

COMPONENT(InboxMessageView);
COMPONENT(ReceivedLivesPopup);

}  // namespace game::rewards
