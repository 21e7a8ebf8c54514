#include "events/ui/MetaScreenReveal.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::events {

static Task<> Finished(Ref<Tween> tween, CancelToken ct) {
    while (tween->IsRunning()) co_await NextFrame(ct);
}

// --- The bars

void MetaRevealOverlayPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_top, m_bottom, m_button, RequireButtonPressToSkip);
    f.Operation("OnButtonPressed", this, &MetaRevealOverlayPopup::OnButtonPressed);
    f.Operation("OnClickAreaPressed", this, &MetaRevealOverlayPopup::OnClickAreaPressed);
}

void MetaRevealOverlayPopup::OnAwake() {
    Popup::OnAwake();
    m_button->SetActive(false);
}

Ref<Tween> MetaRevealOverlayPopup::MoveIn(float duration, float amount) {
    auto bars = TweenSequence::Make(Owner());
    bars->Append(AnchoredYTo(m_top, -amount, duration))->Join(AnchoredYTo(m_bottom, amount, duration));
    bars->SetEase(Ease::OutCubic);
    return bars;
}

Ref<Tween> MetaRevealOverlayPopup::MoveOut(float duration) {
    constexpr float BUTTON_SECONDS = 0.25f;
    auto bars = TweenSequence::Make(Owner());
    bars->Append(AnchoredYTo(m_top, 0, duration))->Join(AnchoredYTo(m_bottom, 0, duration));
    bars->Join(ScaleTo(m_button, 0, BUTTON_SECONDS));
    bars->SetEase(Ease::InCubic);
    return bars;
}

void MetaRevealOverlayPopup::OnButtonPressed() {
    if (!m_skipAllowed || std::exchange(m_isPressed, true)) return;
    m_button->SetActive(false);
    Signals::Send<Pressed>();
}

void MetaRevealOverlayPopup::OnClickAreaPressed() {
    constexpr float BUTTON_SECONDS = 0.25f;
    if (!m_skipAllowed || m_isPressed) return;
    if (!RequireButtonPressToSkip) return OnButtonPressed();
    if (m_button->IsActiveSelf()) return;
    m_button->SetActive(true);
    ScaleTo(m_button, 1, BUTTON_SECONDS)->SetFrom({})->SetEase(Ease::OutCubic);
}

// --- The film

void MetaScreenRevealAnimationController::BeginReveal() {
    if (std::exchange(m_isRevealInProgress, true)) return;
    Signals::Connect<MetaRevealOverlayPopup::Pressed>(this, &MetaScreenRevealAnimationController::OnSkipPressed);
    m_savedTimeScale = Time::Scale();
    Signals::Send(contracts::UIVisibilityEvent{.Visible = false});
}

void MetaScreenRevealAnimationController::EndReveal() {
    if (!std::exchange(m_isRevealInProgress, false)) return;
    Signals::Disconnect<MetaRevealOverlayPopup::Pressed>(this, &MetaScreenRevealAnimationController::OnSkipPressed);
    Time::SetScale(m_savedTimeScale);
    Signals::Send(contracts::UIVisibilityEvent{.Visible = true});
}

void MetaScreenRevealAnimationController::OnSkipPressed() {
    constexpr float FAST = 100;
    if (m_isRevealInProgress) Time::SetScale(FAST);
}

Task<> MetaScreenRevealAnimationController::ZoomInAsync(Ref<Entity> focusTarget, Ref<Entity> zoomTarget, CancelToken ct,
                                                        float speedMultiplier, float zoomAmount, bool isSkipAllowed) {
    constexpr float USUAL_ZOOM = 2, CAMERA_MOVE = 0.5f, SECONDS = 1, BARS = 450, BARS_AHEAD = 1.5f;
    CompleteMove();
    m_zoomTarget = zoomTarget;
    m_initialScale = zoomTarget->LocalScale();
    m_initialPosition = zoomTarget->Position();
    float duration = SECONDS * speedMultiplier;
    Vec2 centred = m_initialPosition * 2 - focusTarget->Position();
    auto move = Play(m_initialScale * (zoomAmount != 0 ? zoomAmount : USUAL_ZOOM),
                     Lerp(m_initialPosition, centred, CAMERA_MOVE), duration);
    CloseOverlayPopup();
    m_overlayPopup = ui::PopupHost::Show<MetaRevealOverlayPopup>();
    m_overlayPopup->SetSkipAllowed(isSkipAllowed);
    auto bars = m_overlayPopup->MoveIn(duration / BARS_AHEAD, BARS);
    co_await Finished(move, ct);
    co_await Finished(bars, ct);
}

Task<> MetaScreenRevealAnimationController::ZoomOutAsync(CancelToken ct) {
    constexpr float SECONDS = 0.5f;
    CompleteMove();
    if (m_zoomTarget) {
        auto move = Play(m_initialScale, m_initialPosition, SECONDS);
        auto bars = m_overlayPopup ? m_overlayPopup->MoveOut(SECONDS) : move;
        co_await Finished(move, ct);
        co_await Finished(bars, ct);
    }
    CloseOverlayPopup();
}

Ref<Tween> MetaScreenRevealAnimationController::Play(Vec2 scale, Vec2 position, float duration) {
    m_move = TweenSequence::Make(m_zoomTarget);
    m_move->Append(ScaleTo(m_zoomTarget, scale, duration)->SetEase(Ease::InOutSine));
    m_move->Join(MoveTo(m_zoomTarget, position, duration)->SetEase(Ease::InOutSine));
    return m_move;
}

void MetaScreenRevealAnimationController::CompleteMove() {
    if (auto move = std::exchange(m_move, nullptr); move && move->IsRunning()) move->Complete();
}

void MetaScreenRevealAnimationController::CloseOverlayPopup() {
    if (auto popup = std::exchange(m_overlayPopup, nullptr)) popup->CloseImmediate();
}

void MetaScreenRevealAnimationController::ResetToInitialState() {
    CompleteMove();
    if (auto target = std::exchange(m_zoomTarget, nullptr)) {
        target->SetLocalScale(m_initialScale);
        target->SetPosition(m_initialPosition);
    }
    CloseOverlayPopup();
}

void MetaScreenRevealAnimationController::Dispose() {
    ResetToInitialState();
    EndReveal();
}

COMPONENT(MetaRevealOverlayPopup);

}  // namespace game::events
