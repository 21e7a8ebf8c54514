// Popup: the base of every popup. The popup host makes it from its template, fills it with content and lets it in; it
// takes itself away when it has closed.
//   class PausePopup : public Popup { ... };   COMPONENT(PausePopup);      content/ui/popups/PausePopup.json
//   popup->OnCloseActions().push_back(Action<>(this, &Hud::Resume));       co_await popup->OnClosed();
#pragma once
#include "foundation/signals/Reactive.h"
#include "framework/ui/popups/UIView.h"
#include "shared/contracts/IPopup.h"

namespace game::audio {
class UIRadioPacket;
}

namespace game {
class Button;
}

namespace game::ui {

class PopupHost;
class UIAnimSequencePlayer;

class Popup : public UIView, public virtual contracts::IPopup {
public:
    ENUM_MEMBER(State, Appearing, Idle, Disappearing, Closed)

    void Describe(Fields& f) override;  // the settings below, and the operations Close and CloseImmediate
    void OnDestroyed() override;

    // --- for the host
    void Init(const Ref<PopupHost>& host, const Content& content) override;
    void PlayAppearAnimation() override;

    virtual void BackButtonPress() { Close(); }  // overrides refuse the back key or send it elsewhere

    virtual bool DismissesToolTips() const { return true; }  // when it opens and when it closes

    virtual bool ShowPopupPreview(int /*state*/) { return false; }  // shows one of its looks, for pictures of it

    // --- for everybody
    void Close() override;          // with its animation; nothing while it closes, or while its object is inactive
    virtual void CloseImmediate();  // within the call

    std::vector<Action<>>& OnCloseActions() override { return m_onClose; }  // run once it has closed, in order

    Task<> OnClosed() const { return m_closed.Task(); }

    Ref<signals::IObservableFromEvent<>> OnPopupDestroy() const { return m_onPopupDestroy.AsObservable(); }

    Actions<>& RaiseAppeared() { return m_raiseAppeared; }

    Actions<>& RaiseDisappeared() { return m_raiseDisappeared; }  // when it begins to disappear

    void ReAppear();

    bool IsAppearing() const { return m_state == State::Appearing; }

    bool IsDissappearing() const { return m_state == State::Disappearing; }

    bool IsClosed() const { return m_state == State::Closed; }

    bool IncludeInScreenshots() const { return m_includeInScreenshots; }

    bool ShowShade() const { return m_showShade; }  // darkens what lies behind it

    bool Blocking() const { return m_blocking; }

    virtual void SetButtonsInteractable(bool enabled);

    virtual void SetAudioSkin(const std::string& skin) { m_audioSkin = skin; }

    void SetOutsideTapClose(bool value);
    void OverrideSorting(const std::string& sortingLayer, int order);  // draws it above or below the other popups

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

    Inject<Container> m_diContainer;  // made the popup; for objects that it makes itself

private:
    Ref<audio::UIRadioPacket> m_openRadioPacket, m_closeRadioPacket;  // Without them, the default sounds play.
    bool m_includeInScreenshots = true, m_showShade = true, m_blocking = true;
    bool m_closeOnOutsideTap = false;
    std::string m_overrideAppearAnimName, m_overrideDisappearAnimName;  // "": the host's
    float m_enableButtonsDelay = 0.2f;  // real seconds from the start of the appear animation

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

class CheatsPopup : public Popup {};  // a panel for developers; closing all popups leaves it open

}  // namespace game::ui
