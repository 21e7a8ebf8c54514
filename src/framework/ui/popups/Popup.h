// Popup: the base of every popup. The popup host makes it from its template, fills it with content and lets it in; it
// takes itself away when it has closed.
//   class PausePopup : public Popup { ... };   COMPONENT(PausePopup);      content/ui/popups/PausePopup.json
//   popup->OnCloseActions().push_back(Action<>(this, &Hud::Resume));       co_await popup->OnClosed();
#pragma once
#include "framework/signals/Reactive.h"
#include "framework/ui/popups/IPopup.h"
#include "framework/ui/popups/UIView.h"

namespace game::audio {
class UIRadioPacket;
}

namespace game::ui {

class UIAnimSequencePlayer;

class Popup : public UIView, public virtual ui::IPopup {
public:
    ENUM_MEMBER(State, Appearing, Idle, Disappearing, Closed)

    void Describe(Fields& f) override;  // Adds the operations Close and CloseImmediate, too.
    void OnDestroyed() override;

    // --- for the host
    void Init(const Ref<PopupHost>& host, const Content& content) override;
    void PlayAppearAnimation() override;

    virtual void BackButtonPress() { Close(); }  // An override may refuse the back key or send it elsewhere.

    virtual bool DismissesToolTips() const { return true; }  // It is asked at the opening and the closing.

    virtual bool ShowPopupPreview(int /*state*/) { return false; }  // Shows one of its looks for a picture.

    // --- for everybody
    void Close() override;          // Plays the animation. It does nothing for an inactive object.
    virtual void CloseImmediate();  // The popup is closed when the call returns.

    std::vector<Action<>>& OnCloseActions() override { return m_onClose; }  // They run in order once it has closed.

    Task<> OnClosed() const { return m_closed.Task(); }

    Ref<signals::IObservableFromEvent<>> OnPopupDestroy() const { return m_onPopupDestroy.AsObservable(); }

    Actions<>& RaiseAppeared() { return m_raiseAppeared; }

    Actions<>& RaiseDisappeared() { return m_raiseDisappeared; }  // It is sent when it begins to disappear.

    void ReAppear();

    bool IsAppearing() const { return m_state == State::Appearing; }

    bool IsDissappearing() const { return m_state == State::Disappearing; }

    bool IsClosed() const { return m_state == State::Closed; }

    bool IsOnTop() const;  // No popup is shown above it.

    bool IncludeInScreenshots() const { return m_includeInScreenshots; }

    bool ShowShade() const { return m_showShade; }  // A shade darkens what is behind the popup.

    bool Blocking() const { return m_blocking; }

    virtual void SetButtonsInteractable(bool enabled);

    virtual void SetAudioSkin(const std::string& skin) { m_audioSkin = skin; }

    void SetOutsideTapClose(bool value);
    void OverrideSorting(const std::string& sortingLayer, int order);  // Draws it above or below the other popups.

protected:
    virtual Routine CoAppear();
    virtual void OnAppeared();
    virtual void OnDisappearing();
    virtual Routine CoDisappear();
    virtual void OnDisappeared();

    const Ref<PopupHost>& Host() const { return m_host; }

    const Ref<UIAnimSequencePlayer>& AnimSequencePlayer() const { return m_animSequencePlayer; }

    const std::string& AudioSkin() const { return m_audioSkin; }

    const Ref<audio::UIRadioPacket>& OpenRadioPacket() const { return m_openRadioPacket; }

    const Ref<audio::UIRadioPacket>& CloseRadioPacket() const { return m_closeRadioPacket; }

    std::string AppearAnimName() const;
    std::string DisappearAnimName() const;

    Inject<Container> m_diContainer;  // It has made the popup and can make further objects.

private:
    Ref<audio::UIRadioPacket> m_openRadioPacket, m_closeRadioPacket;  // Without them, the default sounds play.
    bool m_includeInScreenshots = true, m_showShade = true, m_blocking = true;
    bool m_closeOnOutsideTap = false;
    std::string m_overrideAppearAnimName, m_overrideDisappearAnimName;  // "": the host's
    float m_enableButtonsDelay = 0.2f;  // In real seconds from the start of the appear animation.

    State m_state = State::Appearing;
    Ref<PopupHost> m_host;
    Ref<UIAnimSequencePlayer> m_animSequencePlayer;
    std::vector<Ref<Button>> m_buttons;
    std::string m_audioSkin;
    RoutineHandle m_appearing;
    std::vector<Action<>> m_onClose;
    CompletionSource<> m_closed;
    signals::ReactiveActionEvent<> m_onPopupDestroy;
    Actions<> m_raiseAppeared, m_raiseDisappeared;
};

// Makes the button on its object close the popup around it.
class PopupCloseButton : public Component {
public:
    void OnEnabled() override;
};

class CheatsPopup : public Popup {};  // A panel for developers. Closing all popups leaves it open.

}  // namespace game::ui
