/*
 * Walks a new player through the first tier in one coroutine. Explain waits for the tier's reveal,
 * lifts the free gift above the shade, points at it, and then waits for either a claim or a tap on
 * the full-screen button. Afterwards it takes its additions off the gift and hides itself.
 */
#include "events/kinds/seasonpass/SeasonPassTutorial.h"

#include "engine/scene/Layers.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "events/kinds/seasonpass/SeasonPassReward.h"
#include "events/ui/PassSounds.h"
#include "events/ui/PassTierSide.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"

namespace game::events::seasonpass {

using runtime::Show;

void SeasonPassTutorial::Describe(Fields& f) { STORED(m_overlay, m_finger, m_firstPanel, m_fullScreenButton); }

Routine SeasonPassTutorial::Explain(Ref<SeasonPassReward> first) {
    constexpr float SECONDS = 0.25f;
    co_await first->RevealSequence("");
    PassSounds::TutorialInfo();
    Owner()->SetActive(true);
    auto gift = first->Free();
    auto canvas = gift->Owner()->FindOrAdd<Canvas>();  // It is drawn above the shade.
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(Layers::FindSorting("Popup"));
    canvas->SetOrder(50);
    m_finger->SetPosition(gift->Owner()->Position());

    // Whether the gift can be claimed is read once, because the tap itself changes the answer and
    // the later waits must keep to the same branch.
    bool isTapped = false, takesGift = gift->IsClaimable();
    auto raycaster = takesGift ? gift->Owner()->FindOrAdd<Raycaster>() : nullptr;
    Show(m_fullScreenButton, !takesGift);
    m_fullScreenButton->OnClick().Clear();
    m_fullScreenButton->OnClick().Add([&] { isTapped = true; });
    ScaleTo(m_firstPanel, 1, SECONDS)->SetFrom({})->SetEase(Ease::OutBack);
    while (takesGift ? gift->IsClaimable() : !isTapped) co_await Frames();
    // The handler refers to a local of this coroutine, so it must be gone before the coroutine
    // ends.
    m_fullScreenButton->OnClick().Clear();
    ScaleTo(m_firstPanel, 0, SECONDS)->SetEase(Ease::InBack);
    co_await Seconds(SECONDS);
    Show(m_finger, false);
    while (takesGift && !gift->IsCollected()) co_await Frames();
    if (raycaster) Destroy(raycaster);
    if (canvas) Destroy(canvas);
    Owner()->SetActive(false);
}

COMPONENT(SeasonPassTutorial);

}  // namespace game::events::seasonpass
