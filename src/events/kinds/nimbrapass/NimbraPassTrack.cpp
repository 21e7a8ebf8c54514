/*
 * Builds the column of tiers, scrolls it, and runs the widgets around it: a jump button, a
 * progress bar and the way to the challenge. Build has to come first, as it creates the items and
 * keeps the id by which later refreshes look the event up. Scores come in as parameters, so the
 * screen can show another score than the event holds, for instance while progress is being played.
 * Moves of the track are announced through OnMoved, and the jump button listens to that to show or
 * hide itself.
 */
#include "events/kinds/nimbrapass/NimbraPassTrack.h"

#include <fmt/format.h>

#include "audio/radio/RadioSession.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassNarrativeTier.h"
#include "events/ui/EventPopupWidgets.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/IPopupService.h"
#include "shared/sound/sessions/NimbraPassRadioSession.h"
#include "shared/ui/controls/ProgressBar.h"

namespace game::events::nimbrapass {

using runtime::Show;

// --- the track

void NimbraPassTrack::Describe(Fields& f) {
    STORED(m_scrollRect, m_rewardContainer, m_footer, m_tierTemplate, m_storyTierTemplate, m_orbTierTemplate,
           m_firstTierNarrative);
}

void NimbraPassTrack::Build(const Ref<NimbraPassEvent>& pass, const NimbraPassTierItem::Handlers& handlers) {
    m_eventId = pass->Id();
    int firstStory = pass->GetFirstStoryBeatTier(), count = static_cast<int>(pass->Rewards().size());
    if (firstStory >= 0) m_firstTierNarrative->Setup(firstStory, pass);
    m_tiers.resize(count);
    // New items go to the end of the container, whose first child is at the top, so the last tier
    // is made first. With 30 tiers, tier 29 comes out on top and tier 0 at the bottom, while
    // m_tiers is still indexed by tier.
    for (int tier = count - 1; tier >= 0; --tier) {
        auto data = *m_nimbraPassEventManager->CreateTierData(*pass, tier);
        // The first story beat already has its picture below the track, so its tier gets the plain
        // template.
        bool hasPicture = data.HasStoryBeat && tier != firstStory;
        // The last tier takes the orb template even if it has a story beat.
        auto& original = tier == count - 1 ? m_orbTierTemplate : hasPicture ? m_storyTierTemplate : m_tierTemplate;
        m_tiers[tier] = Instantiate(original, m_rewardContainer, m_container);
        m_tiers[tier]->Setup(pass, data, handlers);
    }
    // The tiers were added behind the footer, so it is moved back to the end, below tier 0.
    m_footer->SetSiblingIndex(m_rewardContainer->ChildCount() - 1);
    m_scrollRect->OnScrolled().Add([this](Vec2) { OnMoved(); });
}

void NimbraPassTrack::Refresh(int shownScore) {
    for (int tier = 0; tier < Count(); ++tier) RefreshTier(tier, shownScore);
}

void NimbraPassTrack::RefreshTier(int tier, int shownScore) {
    auto pass = m_dataProvider->Find(m_eventId);
    // Without the event there is no data, and the tier then keeps its present look.
    auto data = pass ? m_nimbraPassEventManager->CreateTierData(*pass, tier, shownScore) : std::nullopt;
    auto item = Tier(tier);
    if (data && item) item->Refresh(*data, m_dataProvider->Container.VipBundleProcessed());
}

Ref<NimbraPassTierItem> NimbraPassTrack::Tier(int index) const {
    return index >= 0 && index < Count() ? m_tiers[index] : nullptr;
}

// --- scrolling

Ref<Entity> NimbraPassTrack::TargetOf(int tier) const {
    if (tier <= 0) return m_footer;  // The track begins with the first picture.
    // One past the end stands for the challenge: with 30 tiers, 29 gives the last tier and 30 the
    // container's first child.
    return tier < Count() ? m_tiers[tier]->Owner() : m_rewardContainer->Child(0);
}

void NimbraPassTrack::ScrollTo(int tier) {
    StopScrolling();
    m_scrollRect->ScrollTo(TargetOf(tier));
    // Called directly, so that listeners need not rely on the scroll view to report a jump made by
    // code.
    OnMoved();
}

Task<> NimbraPassTrack::ScrollToAsync(int tier, float seconds, CancelToken ct, bool stopsAtTouch) {
    auto& content = m_scrollRect->Content()->Rect();
    Vec2 from = content.AnchoredPosition();
    // The jump is made only to learn where the content would end up. It also kills a scroll still
    // under way. The content is then put back and moved there by the tween, all before the next
    // frame.
    ScrollTo(tier);
    Vec2 to = content.AnchoredPosition();
    content.SetAnchoredPosition(from);
    Ref<Tween> scroll = m_scroll = AnchoredMoveTo(m_scrollRect->Content(), to, seconds);
    auto registration = ct.OnCancel([scroll] { scroll->Kill(); });
    // The loop ends however the tween ends. A newer scroll or StopScrolling kills it too, and the
    // caller then simply goes on, without an exception.
    while (scroll->IsRunning()) {
        if (stopsAtTouch && data::InputBridge::AnyKeyOrTouchHeld()) scroll->Kill();
        co_await NextFrame(ct);
    }
    registration.Dispose();
}

void NimbraPassTrack::StopScrolling() {
    if (auto scroll = std::exchange(m_scroll, nullptr)) scroll->Kill();
    m_scrollRect->Stop();
}

bool NimbraPassTrack::IsInView(const Ref<Entity>& object) const {
    Area view = m_scrollRect->Viewport()->Rect().World(), shown = object->Rect().World();
    // Only the height counts, and a sliver is enough. With a view from 0 to 1000, an item from 990
    // to 1190 is in view, but one from 1000 to 1200 is not.
    return shown.min.y < view.max.y && shown.max.y > view.min.y;
}

// --- the button to the orb

void NimbraPassScrollToTierButton::Describe(Fields& f) { STORED(m_button, m_scrollDuration); }

void NimbraPassScrollToTierButton::Setup(const Ref<NimbraPassTrack>& track) {
    m_track = track;
    m_moved = m_track->OnMoved.Add(this, &NimbraPassScrollToTierButton::UpdateVisibility);
    m_button->OnClick().Add(this, &NimbraPassScrollToTierButton::OnClick);
    UpdateVisibility();
}

void NimbraPassScrollToTierButton::UpdateVisibility() {
    // In an empty track this asks for tier -1, gets null and hides the button, so the track should
    // be built before Setup.
    auto last = m_track->Tier(m_track->Count() - 1);
    Owner()->SetActive(last && !m_track->IsInView(last->Owner()));
}

void NimbraPassScrollToTierButton::OnClick() {
    // The scroll is tied to the life of the track that it moves, not to the button, which hides
    // itself on the way.
    m_track->ScrollToAsync(m_track->Count() - 1, m_scrollDuration, m_track->DestroyToken(), /*stopsAtTouch=*/false)
        .Forget();
}

// --- the bar

void NimbraPassTierProgressBar::Describe(Fields& f) {
    STORED(m_mainProgressBar, m_tierText, m_tokenText, m_progress, m_completed);
}

void NimbraPassTierProgressBar::Setup(const Ref<NimbraPassEvent>& pass, int shownScore) {
    auto& tiers = pass->Rewards();
    int next = pass->GetTierForScore(shownScore);
    bool isComplete = next >= std::ssize(tiers);
    Show(m_completed, isComplete);
    Show(m_progress, !isComplete);
    if (isComplete) return;
    // The bar counts from the previous tier's price. With prices 10 and 30 and a score of 17, next
    // is 1 and the bar shows 7/20, filled to 0.35.
    m_from = next > 0 ? tiers[next - 1].price : 0;
    m_to = tiers[next].price;
    m_tierText->SetText(std::to_string(next + 1));
    SetProgress(shownScore);
}

void NimbraPassTierProgressBar::SetProgress(int score) {
    // A span of at least 1 avoids dividing by zero when two prices are equal. The clamp keeps
    // scores outside the tier at an empty or a full bar.
    int span = std::max(m_to - m_from, 1), done = std::clamp(score - m_from, 0, span);
    m_shownScore = score;
    m_mainProgressBar->SetFillAmount(static_cast<float>(done) / static_cast<float>(span));
    m_tokenText->SetText(fmt::format("{}/{}", done, span));
}

Task<> NimbraPassTierProgressBar::AnimateProgressAsync(int toScore, CancelToken ct) {
    constexpr float SECONDS = 0.6f;
    // The bar stops at the end of its tier: from 17 towards 45 with m_to at 30, it ends at 20/20.
    // Going on into the next tier takes another Setup.
    int to = std::min(toScore, m_to);
    // When all tiers are reached, Setup hides m_progress and leaves the old range in place, so
    // nothing may be animated then.
    if (to <= m_shownScore || !m_progress->IsActive()) co_return;
    using Filling = sound::NimbraPassRadioSession::OnBannerFill;
    audio::RadioChannel<Filling>::Send({.IsFilling = true});
    auto show = [this](float score) { SetProgress(static_cast<int>(std::lrint(score))); };
    auto fill = TweenFloat(static_cast<float>(m_shownScore), static_cast<float>(to), SECONDS, show, Owner());
    // Settled holds back a cancellation until the filling sound has been told to stop; the line
    // after that message throws it. Awaited directly, a cancelled fill would leave the sound on.
    co_await Settled(runtime::EndOf(fill, ct));
    audio::RadioChannel<Filling>::Send({.IsFilling = false});
    ct.ThrowIfCancelled();
}

// --- the challenge

void NimbraPassRewardChallenge::Describe(Fields& f) {
    STORED(m_challengeLockedContainer, m_challengeUnlockedContainer, m_challengeInfogram, m_unlockedButton,
           m_infogramButton);
}

void NimbraPassRewardChallenge::Setup(const NimbraPassEvent& pass, const Ref<EventPopupSwapButton>& swapButton) {
    Owner()->SetActive(pass.eoc && pass.eoc->enabled);
    m_challengeLockedContainer->SetActive(!pass.IsInChallenge());
    m_challengeUnlockedContainer->SetActive(pass.IsInChallenge());
    // Clearing first lets Setup run again without one click acting twice.
    m_unlockedButton->OnClick().Clear();
    m_unlockedButton->OnClick().Add([swapButton] { swapButton->SwitchPopup(); });
    m_infogramButton->OnClick().Clear();
    m_infogramButton->OnClick().Add(this, &NimbraPassRewardChallenge::ShowInfogram);
}

void NimbraPassRewardChallenge::ShowInfogram() { m_popupService->ShowFromBundle<ui::Popup>(m_challengeInfogram); }

COMPONENT(NimbraPassTrack);
COMPONENT(NimbraPassScrollToTierButton);
COMPONENT(NimbraPassTierProgressBar);
COMPONENT(NimbraPassRewardChallenge);

}  // namespace game::events::nimbrapass
