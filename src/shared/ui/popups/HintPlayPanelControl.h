// HintPlayPanelControl: a one-time hint on the play popup, with a text and an accept button.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"

namespace game::ui {

class HintPlayPanelControl : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    Ref<signals::IObservableFromEvent<>> OnButtonClicked() const { return m_onAccept.AsObservable(); }

    bool IsButtonTapped() const { return m_isButtonTapped; }  // Otherwise, the hint was closed by a tap beside it.

    void SetLocalization(const std::string& key);

private:
    void Accept() { m_onAccept.Invoke(); }

    Ref<Button> m_AcceptButton;
    Ref<LocalizedRichText> m_Text;
    signals::ReactiveActionEvent<> m_onAccept;
    bool m_isButtonTapped = false;
};

}  // namespace game::ui
