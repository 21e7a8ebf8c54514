#include "events/kinds/nimbrapass/NimbraPassPopupAnimator.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "events/kinds/nimbrapass/NimbraPassContracts.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassTrack.h"
#include "foundation/records/Presentation.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::events::nimbrapass {

void NimbraPassPopupAnimator::Describe(Fields& f) {
    STORED(m_skipOverlayRaycastTarget, m_track, m_popupTierProgressBar);
}

void NimbraPassPopupAnimator::OnAwake() {
    m_skipOverlayRaycastTarget->OnClick().Add(this, &NimbraPassPopupAnimator::Skip);
}

Task<> NimbraPassPopupAnimator::PlayAsync(std::string eventId, int shownScore, CancelToken ct) {
    m_isInProgress = true;
    m_skip = CancelSource::Linked({ct});
    m_skipOverlayRaycastTarget->Owner()->SetActive(true);
    auto playing = PlayTiersAsync(eventId, shownScore, m_skip.Token());
    co_await Logged(playing);
    ct.ThrowIfCancelled();
    m_skipOverlayRaycastTarget->Owner()->SetActive(false);
    // A failure ends like a skip, so that no gift stays hidden.
    if (playing.Status() != TaskStatus::Succeeded) co_await SkipToEndAsync(eventId, ct);
    co_await Logged(ShowMissedPicturesAsync(eventId, ct));
    ct.ThrowIfCancelled();
    m_isInProgress = false;  // Also after a failure, because the track cannot be closed before.
}

// --- tier by tier

Task<> NimbraPassPopupAnimator::PlayTiersAsync(std::string eventId, int shownScore, CancelToken ct) {
    auto pass = m_dataProvider->Find(eventId);
    if (!pass) co_return;
    int score = pass->score, first = pass->GetTierForScore(shownScore), next = pass->GetTierForScore(score);
    std::vector<int> prices;
    for (auto& tier : pass->Rewards()) prices.push_back(tier.price);
    for (int tier = first; tier < next; ++tier) {
        co_await ReachTierAsync(tier, prices[tier], tier == first, ct);
        co_await ShowPictureAsync(eventId, tier, ct);
        m_track->Tier(tier)->Burst();
        ShowBar(eventId, prices[tier]);
    }
    auto filling = m_popupTierProgressBar->AnimateProgressAsync(score, ct);
    if (first < next) {
        m_track->RefreshTier(next, score);
        if (auto inProgress = m_track->Tier(next)) co_await inProgress->AnimateCloseGateAsync(ct);
    }
    co_await filling;
}

Task<> NimbraPassPopupAnimator::ReachTierAsync(int tier, int price, bool isFirst, CancelToken ct) {
    auto item = m_track->Tier(tier);
    auto filling = m_popupTierProgressBar->AnimateProgressAsync(price, ct);
    if (isFirst) co_await item->AnimateOpenGateAsync(ct);
    co_await WhenAll(std::vector{item->FillRailAsync(ct), m_track->ScrollToAsync(tier, 0.4f, ct), filling});
    m_track->RefreshTier(tier, price);
}

void NimbraPassPopupAnimator::ShowBar(const std::string& eventId, int shownScore) {
    if (auto pass = m_dataProvider->Find(eventId)) m_popupTierProgressBar->Setup(pass, shownScore);
}

Task<> NimbraPassPopupAnimator::SkipToEndAsync(std::string eventId, CancelToken ct) {
    auto pass = m_dataProvider->Find(eventId);
    if (!pass) co_return;
    int next = pass->GetCurrentTier();
    m_track->StopScrolling();
    m_track->Refresh(pass->score);
    ShowBar(eventId, pass->score);
    auto scrolling = m_track->ScrollToAsync(next - 1, 0.5f, ct);
    if (auto inProgress = m_track->Tier(next)) co_await inProgress->AnimateCloseGateAsync(ct);
    co_await scrolling;
}

// --- the story

static Task<> RevealAsync(Ref<NimbraPassEvent> pass, records::RevealPopupData story, CancelToken ct) {
    story.StoryBeatAssetBundle = pass->StoryBeatsBundleName();
    story.ClosingAllowed = true;
    contracts::ShowStoryBeatRevealSignal reveal(New<records::RevealPopupData>(std::move(story)), ct);
    Signals::Send(reveal);
    co_await reveal.WaitForCompletionAsync(ct);
}

Task<> NimbraPassPopupAnimator::ShowPictureAsync(std::string eventId, int tier, CancelToken ct) {
    auto pass = m_dataProvider->Find(eventId);
    // If the game ended while this played, it begins anew, but not with the pictures that were seen.
    if (!pass || std::ranges::count(m_nimbraPassEventManager->GetUnviewedStoryBeatTiers(*pass), tier) == 0) co_return;
    co_await RevealAsync(pass, {.UnviewedStories = {pass->GetStoryBeatIndexForTier(tier)}}, ct);
    m_nimbraPassEventManager->MarkStoryBeatsViewed(*pass, {tier});
    Signals::Send(RefreshMetaBackground{});
}

// Also the pictures before are there, to turn back to.
Task<> NimbraPassPopupAnimator::ShowMissedPicturesAsync(std::string eventId, CancelToken ct) {
    auto pass = m_dataProvider->Find(eventId);
    if (!pass) co_return;
    auto missed = m_nimbraPassEventManager->GetUnviewedStoryBeatTiers(*pass);
    if (!missed.empty())
        co_await RevealAsync(pass,
                             {.UnviewedStories = pass->GetStoryBeatIndexesForTiers(pass->GetUnlockedNarrativeTiers()),
                              .AutoScrollingEnabled = true,
                              .RevealMode = records::StoryBeatRevealMode::StoriesList,
                              .StartIndex = pass->GetStoryBeatIndexForTier(missed.front())},
                             ct);
    // The first picture belongs to the beginning, and is never revealed by itself.
    if (int first = pass->GetFirstStoryBeatTier(); first >= 0 && first < pass->GetCurrentTier())
        missed.push_back(first);
    m_nimbraPassEventManager->MarkStoryBeatsViewed(*pass, missed);
    Signals::Send(RefreshMetaBackground{});
}

COMPONENT(NimbraPassPopupAnimator);

}  // namespace game::events::nimbrapass
