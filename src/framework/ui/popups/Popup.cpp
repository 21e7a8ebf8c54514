#include "framework/ui/popups/Popup.h"

#include "audio/radio/UIRadioSession.h"
#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/popups/UIAnimSequencePlayer.h"

namespace game::ui {

void Popup::Describe(Fields& f) {
    f("m_openRadioPacket", m_openRadioPacket)("m_closeRadioPacket", m_closeRadioPacket);
    f("m_includeInScreenshots", m_includeInScreenshots)("m_showShade", m_showShade)("m_blocking", m_blocking);
    f("m_overrideAppearAnimName", m_overrideAppearAnimName);
    f("m_overrideDisappearAnimName", m_overrideDisappearAnimName);
    f("m_enableButtonsDelay", m_enableButtonsDelay)("m_closeOnOutsideTap", m_closeOnOutsideTap);
    f.Operation("Close", this, &Popup::Close);
    f.Operation("CloseImmediate", this, &Popup::CloseImmediate);
}

void Popup::Init(const Ref<PopupHost>& host, const Content& content) {
    m_buttons = OwnerPtr()->FindAllInChildren<Button>(Include::Inactive);
    m_animSequencePlayer = OwnerPtr()->FindInChildren<UIAnimSequencePlayer>();
    m_host = host;
    SetContent(content);
    SetButtonsInteractable(false);
    m_state = State::Appearing;
    if (m_closeOnOutsideTap) SetOutsideTapClose(true);
}

void Popup::OnDestroyed() {
    UIView::OnDestroyed();
    if (m_host && !IsClosed()) m_host->PopupClosed(this);  // Somebody has destroyed it without closing it.
    m_closed.TrySetCancelled();
    m_onPopupDestroy.Invoke();
}

// --- coming

std::string Popup::AppearAnimName() const {
    return m_overrideAppearAnimName.empty() && m_host ? m_host->DefaultAppearAnimName() : m_overrideAppearAnimName;
}

void Popup::PlayAppearAnimation() { ReAppear(); }

void Popup::ReAppear() {
    m_appearing.Stop();
    m_appearing = StartRoutine(CoAppear());
}

Routine Popup::CoAppear() {
    if (m_animSequencePlayer) {
        m_animSequencePlayer->Play(AppearAnimName(), true);
        if (m_openRadioPacket)
            m_openRadioPacket->Send();
        else
            audio::RadioChannel<audio::UIRadioSession::OnDefaultPopupOpen>::Send();
        audio::RadioChannel<audio::UIRadioSession::OnPopupShown>::Send({this, m_openRadioPacket});
        m_animSequencePlayer->SetPaused(true);
        co_await Drawing::ReadPages(Owner());
        m_animSequencePlayer->SetPaused(false);
        double started = Time::Real();
        while (Time::Real() - started <= m_enableButtonsDelay) co_await Frames();
        SetButtonsInteractable(true);
        while (m_animSequencePlayer->Animating()) co_await Frames();
    }
    OnAppeared();
}

void Popup::OnAppeared() {
    m_state = State::Idle;
    SetButtonsInteractable(true);
    m_raiseAppeared();
}

// --- going

std::string Popup::DisappearAnimName() const {
    return m_overrideDisappearAnimName.empty() && m_host ? m_host->DefaultDisappearAnimName()
                                                         : m_overrideDisappearAnimName;
}

void Popup::Close() {
    if (IsDissappearing() || IsClosed() || !OwnerPtr()->IsActive()) return;
    if (DismissesToolTips()) PopupHost::CloseToolTipsAndEffects();
    OnDisappearing();
    StartRoutine(CoDisappear());
}

void Popup::CloseImmediate() {
    if (IsDissappearing() || IsClosed()) return;
    OnDisappearing();
    OnDisappeared();
}

void Popup::OnDisappearing() {
    m_appearing.Stop();  // It would enable the buttons again.
    if (m_animSequencePlayer) m_animSequencePlayer->SetPaused(false);
    m_state = State::Disappearing;
    m_buttons = OwnerPtr()->FindAllInChildren<Button>(Include::Inactive);  // Rows may have come after Init.
    SetButtonsInteractable(false);
    m_raiseDisappeared();
}

Routine Popup::CoDisappear() {
    if (m_animSequencePlayer) {
        m_animSequencePlayer->Play(DisappearAnimName(), true);
        if (m_closeRadioPacket)
            m_closeRadioPacket->Send();
        else
            audio::RadioChannel<audio::UIRadioSession::OnDefaultPopupClose>::Send();
        audio::RadioChannel<audio::UIRadioSession::OnPopupHidden>::Send({this, m_closeRadioPacket});
    }
    do co_await Frames();
    while (m_animSequencePlayer && m_animSequencePlayer->Animating());
    OnDisappeared();
}

void Popup::OnDisappeared() {
    Destroy(Owner());  // The object lives until the frame ends, so the lines below can use it.
    if (m_host) m_host->PopupClosed(this);
    m_closed.TrySetResult();
    for (std::size_t i = 0; i < m_onClose.size(); ++i)  // One of them may add another.
        if (auto action = m_onClose[i]) Guarded("close action", action);
    m_onClose.clear();
    m_state = State::Closed;
}

// --- its parts

void Popup::SetButtonsInteractable(bool enabled) {
    if (auto group = Find<CanvasGroup>()) {
        group->SetInteractable(enabled);
        return;
    }
    for (auto& button : m_buttons)
        if (button) button->SetInteractable(enabled);
}

bool Popup::IsOnTop() const {
    auto& popups = PopupHost::GetVisiblePopups();
    return popups.empty() || popups.back().Get() == this;
}

void Popup::SetOutsideTapClose(bool value) {
    auto overlay = OwnerPtr()->FindChild("Overlay");
    if (!overlay) {
        overlay = Entity::Make("Overlay", Owner());
        overlay->SetFirstSibling();
        overlay->Rect().SetAnchors({0, 0}, {1, 1});
        overlay->Rect().SetSizeDelta({0, 400});  // It reaches beyond the upper and lower edge.
        overlay->Add<Graphic>();
    }
    auto button = overlay->FindOrAdd<Button>();
    button->SetInteractable(value);
    button->OnClick().Clear();
    button->OnClick().Add(this, &Popup::Close);
}

void Popup::OverrideSorting(const std::string& sortingLayer, int order) {
    auto canvas = OwnerPtr()->FindOrAdd<Canvas>();
    OwnerPtr()->FindOrAdd<Raycaster>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(Layers::FindSorting(sortingLayer));
    canvas->SetOrder(order);
}

void PopupCloseButton::OnEnabled() {
    auto button = Find<Button>();
    auto popup = OwnerPtr()->FindInParents<Popup>();
    if (!button || !popup) return;
    button->OnClick().Clear();
    button->OnClick().Add(popup, &Popup::Close);
}

COMPONENT(Popup);
COMPONENT(PopupCloseButton);
COMPONENT(CheatsPopup);

}  // namespace game::ui
