/*
 * Fills a progress bar from the old value to the new one when the level-complete sequence ends.
 * Setup stores the goal and subscribes, Fill starts the routine, and m_isFilling holds the popup
 * until FillUp is done.
 */
#include "shared/ui/tokens/TokenProgress.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Ease.h"
#include "engine/ui/Slider.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::ui {

void TokenProgress::Describe(Fields& f) { STORED(m_bar, m_full); }

void TokenProgress::Setup(const records::TokenInfo& token, const Ref<contracts::ILevelComplete>& levelComplete) {
    bool hasGoal = levelComplete && token.ProgressAfter > token.ProgressBefore;
    Owner()->SetActive(hasGoal);
    if (!hasGoal) return;
    m_bar->SetSilently(token.ProgressBefore);
    m_reached = token.ProgressAfter;
    m_cue = levelComplete->RaiseEndOfSequence().Add(this, &TokenProgress::Fill);
}

void TokenProgress::Fill() {
    m_cue.Dispose();
    // An inactive bar must not hold the popup, so the flag is set only if the bar can be seen.
    m_isFilling = IsActiveAndEnabled();
    StartRoutine(FillUp());
}

Routine TokenProgress::FillUp() {
    constexpr float SECONDS = 0.7f, SECONDS_TO_SEE_IT = 0.6f;
    float from = m_bar->Value();
    audio::Core::PostEvent("ui/ui_event_progressbar_advance");
    for (float time = 0; time < SECONDS; time += Time::Delta()) {
        m_bar->SetSilently(Lerp(from, m_reached, Evaluate(Ease::InOutQuad, time / SECONDS)));
        co_await Frames();
    }
    // The loop stops short of the last step, so the exact goal is set here. A goal of 1 or more
    // counts as full.
    m_bar->SetSilently(m_reached);
    if (m_reached >= 1) {
        audio::Core::PostEvent("ui/ui_event_progressbar_reachend");
        m_full->Play("Full");
    }
    co_await Seconds(SECONDS_TO_SEE_IT);
    m_isFilling = false;
}

COMPONENT(TokenProgress);

}  // namespace game::ui
