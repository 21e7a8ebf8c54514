#include "events/kinds/album/EnvelopeRevealController.h"

#include "events/kinds/album/DeferredEnvelopeNotice.h"
#include "events/kinds/album/EnvelopeRevealPopup.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPopupService.h"
#include "shared/skins/NimbraAlbumContent.h"

namespace game::events::album {

using contracts::EnvelopeRevealHeader;

static void InstallEnvelopeReveals(Container& c) {
    c.Single<EnvelopeRevealController, INimbraAlbumEnvelopeRecovery>().AtStart();
}

INSTALLER("App", InstallEnvelopeReveals);

void EnvelopeRevealController::Initialize() {
    Signals::Connect<Signal>(this, &EnvelopeRevealController::OnEnvelopeOpenSignal);
}

void EnvelopeRevealController::OnEnvelopeOpenSignal(const Signal& signal) { HandleAsync(signal).Forget(); }

// Whatever happens to these envelopes, their sender goes on, and so do the next ones.
Task<> EnvelopeRevealController::HandleAsync(Signal signal) {
    auto slot = co_await m_gate.Enter();
    if (!ui::PopupHost::HasInstance()) co_return;  // The game ended while this pack was waiting. It stays in the stock.
    auto opening = m_dataProvider->CanRevealEnvelopeIntoAlbum() ? OpenAllAsync(signal) : DeferAsync(signal);
    co_await Settled(opening);
    signal.Complete();
    if (opening.Status() == TaskStatus::Failed) opening.Result();
}

Task<> EnvelopeRevealController::OpenAllAsync(Signal signal) {
    for (int index : signal.EnvelopeDefinitionIndices) {
        if (signal.CancellationToken.IsCancelled()) break;
        if (!m_dataProvider->CanRevealEnvelopeIntoAlbum())
            break;  // It has ended meanwhile. The rest stays in the stock.
        auto owned = m_inventory->GetItemCount(records::ItemType::Envelope, ItemIdOf(index));
        if (signal.IsInventoryBacked && owned < 1) continue;
        auto drawn = m_opener->OpenEnvelope(index, signal.Header, signal.IsInventoryBacked);
        if (!drawn.Success) break;
        if (!co_await ShowAsync(drawn, index, signal.Header, signal.CancellationToken)) co_return;
        if (!m_opener->ClaimEnvelope(signal.IsCheat).Success) {
            LogWarning("An envelope was not claimed, because its album is gone. It stays in the stock.");
            break;
        }
        Signals::Send<RefreshNimbraAlbumViewSignal>();
    }
    if (m_clientOperations->QueueSize() > 0) m_clientOperations->Flush();
    TellOfFullSets();
}

// The envelopes stay in the inventory until there is an album for them.
Task<> EnvelopeRevealController::DeferAsync(Signal signal) {
    std::vector<std::string> itemIds;
    for (int index : signal.EnvelopeDefinitionIndices)
        if (auto id = ItemIdOf(index); !id.empty() && std::ranges::count(itemIds, id) == 0) itemIds.push_back(id);
    if (itemIds.empty()) co_return;
    if (auto album = m_dataProvider->CurrentEvent())
        m_albums->SetDeferredEnvelopeHeader(*album, EnvelopeRevealHeader::LeftBehind);
    co_await m_notice->ShowAsync(itemIds, signal.CancellationToken);
}

Task<> EnvelopeRevealController::ResumePendingEnvelopeAsync(CancelToken ct) {
    auto slot = co_await m_gate.Enter(ct);
    auto album = m_dataProvider->CurrentEvent();
    if (!album || m_albums->GetPendingCrashRecovery(*album) != NimbraAlbumCrashRecoveryType::Envelope) co_return;
    auto pending = m_albums->GetPendingEnvelopeData(*album);
    auto drawn = m_opener->ResumePendingOpen();
    if (!drawn.Success) co_return;
    if (!co_await ShowAsync(drawn, pending.DefinitionIndex, pending.Header, ct)) co_return;
    m_opener->ClaimEnvelope();
    Signals::Send<RefreshNimbraAlbumViewSignal>();
}

// A missing popup or a cancelled wait is no reason to keep the snaps from the player.
Task<bool> EnvelopeRevealController::ShowAsync(OpenEnvelopeResult drawn, int definitionIndex,
                                               EnvelopeRevealHeader header, CancelToken ct) {
    auto original = m_contentProvider->GetEnvelopeRevealPopup();
    auto popup = original ? m_popupService->ShowFromBundle<EnvelopeRevealPopup>(original) : nullptr;
    if (!popup) {
        LogError("The album has no popup for its envelopes.");
        co_return true;
    }
    popup->SetModel(CreateModel(drawn, definitionIndex, header));
    m_isOpen = true;
    auto closed = popup->OnClosed();
    CompletionSource<> cancelled;
    auto cancellation = ct.OnCancel([cancelled] { cancelled.TrySetResult(); });
    co_await WhenAny({closed, cancelled.Task()});
    cancellation.Dispose();
    m_isOpen = false;
    co_return closed.Status() != TaskStatus::Cancelled;
}

Ref<EnvelopeRevealModel> EnvelopeRevealController::CreateModel(const OpenEnvelopeResult& drawn, int definitionIndex,
                                                               EnvelopeRevealHeader header) {
    auto rules = m_dataProvider->GetRulesData();
    auto album = m_dataProvider->CurrentEvent();
    auto model = New<EnvelopeRevealModel>();
    for (std::size_t i = 0; i < drawn.SnapIds.size(); ++i) {
        int stars = drawn.IsNewSnap[i] ? 0 : rules->StarsForRarity(drawn.DrawnRarities[i]);
        model->SnapsToReveal.push_back(
            m_snapCards->CreateModel(drawn.SnapIds[i], !drawn.IsNewSnap[i], stars, drawn.DrawnRarities[i]));
    }
    model->Tier = rules->FindEnvelope(definitionIndex)->Tier();
    model->StartingStarBalance = m_albums->GetStarBalance(*album);
    if (int cost = m_dataProvider->CheapestChestCost()) model->NotificationStarThreshold = cost;
    model->Header = header;
    if (header == EnvelopeRevealHeader::AlbumStart) model->Title = ResolveAlbumTitle(album);
    return model;
}

std::string EnvelopeRevealController::ResolveAlbumTitle(const Ref<NimbraAlbumEvent>& evt) {
    auto content = m_contentProvider->GetContent(evt);
    if (!content) return "";
    return ui::Localizer::Localize(content->GetTitle(m_albums->GetAlbumTierIndex(*evt)).Value);
}

std::string EnvelopeRevealController::ItemIdOf(int definitionIndex) {
    auto rules = m_dataProvider->GetRulesData();
    auto* envelope = rules ? rules->FindEnvelope(definitionIndex) : nullptr;
    return envelope ? envelope->InventoryItemId() : "";
}

void EnvelopeRevealController::TellOfFullSets() {
    auto album = m_dataProvider->CurrentEvent();
    if (!album) return;
    auto state = m_albums->StateOf(*album);
    for (int set : state.UnclaimedSets()) Signals::Send(SetCompletionDetectedSignal{{set, state.AlbumTierIndex}});
}

}  // namespace game::events::album
