/*
 * Shows a story picture by opening an animated book. The popup starts a task for each model it
 * gets: the task sets the pages, plays the opening, waits briefly for a tap and then may start a
 * zoom effect that is given the popup's Close. The model's token cancels the task at its waits.
 */
#include "events/ui/story/BookReveal.h"

#include "engine/input/Input.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"

namespace game::events {

static constexpr const char* OPENING = "BookOpen";

static bool IsTapBeginning() {
    // Only a touch that has just begun counts, not a finger that is held down.
    return std::ranges::any_of(Input::Touches(), [](auto& touch) { return touch.phase == Touch::Phase::Down; });
}

void BookRevealControl::Describe(Fields& f) { STORED(m_book, m_leftPage, m_rightPage); }

void BookRevealControl::SetSprites(const std::vector<Ref<Sprite>>& sprites, const Ref<Sprite>& previousSprite) {
    if (sprites.empty() || !m_rightPage || !m_leftPage)
        return LogError("The storybook has no pages, or no picture to show on them.");
    // Without a previous picture the left page keeps what it had.
    if (previousSprite) m_leftPage->SetSprite(previousSprite);
    m_rightPage->SetSprite(sprites.front());
}

Task<> BookRevealControl::PlayAnimationAsync(CancelToken ct, bool reverse, bool waitForInput) {
    constexpr double SECONDS_FOR_A_TAP = 1.5;
    if (!m_book || !m_book->Has(OPENING)) {
        LogError("The storybook has no animation that opens it.");
        co_return;
    }
    m_book->Play(OPENING, reverse ? -1.0f : 1.0f);
    // The clip gets a frame to start before it is polled.
    co_await NextFrame(ct);
    // A hidden book does not move, and must not be waited for.
    co_await WaitUntil([book = m_book] { return !book || !book->IsActiveAndEnabled() || !book->IsPlaying(OPENING); },
                       ct);
    if (!waitForInput) co_return;
    // The clock starts after the opening: if that ends at 10.0, the wait is over at 11.5 or at the
    // first tap.
    double end = Time::Now() + SECONDS_FOR_A_TAP;
    co_await WaitUntil([end] { return Time::Now() >= end || IsTapBeginning(); }, ct);
}

void BookRevealControl::DisableAnimator() {
    if (m_book) m_book->Stop();
}

void BookRevealPopup::Describe(Fields& f) {
    PopupModelControlBase::Describe(f);
    STORED(m_bookRevealControl, m_zoomEffect);
}

void BookRevealPopup::OnAwake() {
    PopupModelControlBase::OnAwake();
    OverrideSorting("Popup", 100);
}

void BookRevealPopup::OnModelUpdate(const Ref<BookRevealPopupModel>& model) {
    RunBookRevealAsync(model, OnModelTokenSource.Token()).Forget();
}

// OnModelUpdate does not await this task, so errors are handled here: they are logged and the
// popup closes instead of staying stuck. Without the zoom effect the task ends and leaves the
// popup open.
Task<> BookRevealPopup::RunBookRevealAsync(Ref<BookRevealPopupModel> model, CancelToken ct) {
    try {
        m_bookRevealControl->SetSprites(model->StoryBeatSprites, model->PreviousSprite);
        co_await m_bookRevealControl->PlayAnimationAsync(ct, /*reverse=*/false, /*waitForInput=*/true);
        if (!model->PlayZoomEffect) co_return;
        m_zoomEffect->StartZoomEffect(model->ZoomIn, {static_cast<Popup*>(this), &Popup::Close},
                                      model->ZoomEffectParameters);
    } catch (const CancelledError&) {
        throw;  // Another model has come, or the popup is gone.
    } catch (...) {
        LogException("BookRevealPopup", std::current_exception());
        Close();
    }
}

COMPONENT(BookRevealControl);
COMPONENT(BookRevealPopup);

}  // namespace game::events
