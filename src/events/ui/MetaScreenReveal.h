// MetaScreenRevealAnimationController turns the home screen into a short film: the controls step aside, the view moves
// in on a piece of the background, and bars close in above and below. A tap hurries the film to its end.
//   m_film->BeginReveal();
//   co_await m_film->ZoomInAsync(piece, background, DestroyToken(), /*speedMultiplier=*/1, /*zoomAmount=*/1.5f, true);
//   ...
//   co_await m_film->ZoomOutAsync(DestroyToken());
//   m_film->EndReveal();
// Its owner calls Dispose when it is destroyed, which also ends a film that still runs.
#pragma once
#include "engine/tween/Tween.h"
#include "framework/ui/popups/Popup.h"

namespace game::events {

class MetaRevealOverlayPopup : public ui::Popup {
public:
    struct Pressed {};  // This signal is sent once when the player hurries on.

    void Describe(Fields& f) override;
    void OnAwake() override;

    void BackButtonPress() override { OnButtonPressed(); }

    void SetSkipAllowed(bool allowed) { m_skipAllowed = allowed; }

    Ref<Tween> MoveIn(float duration, float amount);
    Ref<Tween> MoveOut(float duration);
    void OnButtonPressed();
    void OnClickAreaPressed();

private:
    Ref<Entity> m_top, m_bottom, m_button;
    bool RequireButtonPressToSkip = false;  // If true, the first tap only brings in the button.
    bool m_skipAllowed = true, m_isPressed = false;
};

class MetaScreenRevealAnimationController : public Object {
public:
    void BeginReveal();
    void EndReveal();

    bool IsRevealInProgress() const { return m_isRevealInProgress; }

    // The focus moves towards the middle of the screen. A zoom amount of 0 means the usual one.
    Task<> ZoomInAsync(Ref<Entity> focusTarget, Ref<Entity> zoomTarget, CancelToken ct, float speedMultiplier = 1,
                       float zoomAmount = 0, bool isSkipAllowed = true);
    Task<> ZoomOutAsync(CancelToken ct);
    void ResetToInitialState();
    void Dispose();

private:
    Ref<Tween> Play(Vec2 scale, Vec2 position, float duration);
    void CompleteMove();
    void CloseOverlayPopup();
    void OnSkipPressed();

    Ref<Entity> m_zoomTarget;
    Vec2 m_initialScale, m_initialPosition;
    bool m_isRevealInProgress = false;
    float m_savedTimeScale = 1;
    Ref<MetaRevealOverlayPopup> m_overlayPopup;
    Ref<TweenSequence> m_move;
};

}  // namespace game::events
