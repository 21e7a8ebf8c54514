#include "events/kinds/nimbrapass/NimbraPassNarrativeTier.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/nimbrapass/NimbraPassContracts.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/ui/story/StoryBeats.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::events::nimbrapass {

void NimbraPassNarrativeTier::Describe(Fields& f) {
    STORED(m_lockedPreviewImage, m_lockedProgressText, m_unlockedPreviewImage, m_unlockedProgressText);
    STORED(m_viewStoryBeatsButton);
}

void NimbraPassNarrativeTier::OnAwake() {
    if (m_viewStoryBeatsButton)
        m_viewStoryBeatsButton->OnClick().Add(this, &NimbraPassNarrativeTier::OnViewStoryBeatsClicked);
}

void NimbraPassNarrativeTier::OnDestroyed() { m_loading.Cancel(); }

void NimbraPassNarrativeTier::Setup(int tierIndex, const Ref<NimbraPassEvent>& evt) {
    m_tierIndex = tierIndex;
    m_eventId = evt->Id();
    std::exchange(m_loading, {}).Cancel();
    int index = evt->GetStoryBeatIndexForTier(tierIndex);
    auto progress = fmt::format("{}/{}", index + 1, evt->backgroundUnlockTiers.size());
    for (auto& text : {m_lockedProgressText, m_unlockedProgressText})
        if (text) text->SetText(progress);
    LoadPreviewAsync(evt->StoryBeatsBundleName(), index, m_loading.Token()).Forget();
}

// The bundle is not loaded here. Until it is there, the template's own pictures stay.
Task<> NimbraPassNarrativeTier::LoadPreviewAsync(std::string bundleName, int index, CancelToken ct) {
    if (index < 0 || index >= m_pictures->Count(bundleName)) co_return;
    auto preview = co_await m_pictures->GetStoryBeatPreviewSpriteAsync(index, bundleName, ct);
    ct.ThrowIfCancelled();
    for (auto& image : {m_lockedPreviewImage, m_unlockedPreviewImage})
        if (image && preview) image->SetSprite(preview);
}

void NimbraPassNarrativeTier::OnViewStoryBeatsClicked() { ShowStoryBeatsAsync().Forget(); }

Task<> NimbraPassNarrativeTier::ShowStoryBeatsAsync() {
    auto pass = m_dataProvider->Find(m_eventId);
    auto tiers = pass ? pass->GetUnlockedNarrativeTiers() : std::vector<int>();
    if (tiers.empty()) co_return;
    auto start = std::ranges::find(tiers, m_tierIndex);
    using enum records::StoryBeatRevealMode;
    auto story = New<records::RevealPopupData>(
        records::RevealPopupData{.StoryBeatAssetBundle = pass->StoryBeatsBundleName(),
                                 .UnviewedStories = pass->GetStoryBeatIndexesForTiers(tiers),
                                 .AutoScrollingEnabled = true,
                                 .ClosingAllowed = true,
                                 .RevealMode = tiers.size() > 1 ? StoriesList : MaskReveal,
                                 .StartIndex = start == tiers.end() ? 0 : static_cast<int>(start - tiers.begin())});
    contracts::ShowStoryBeatRevealSignal reveal(story, DestroyToken());
    Signals::Send(reveal);
    // They count as viewed however the story ends, also if the track closes meanwhile.
    auto manager = Ref<NimbraPassEventManager>(m_nimbraPassEventManager);
    co_await Settled(reveal.WaitForCompletionAsync());
    manager->MarkStoryBeatsViewed(*pass, tiers);
    Signals::Send<RefreshMetaBackground>();
}

COMPONENT(NimbraPassNarrativeTier);

}  // namespace game::events::nimbrapass
