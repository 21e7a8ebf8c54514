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

    void SetLocalization(const std::string& key);

private:
    Ref<Button> m_AcceptButton;
    Ref<LocalizedRichText> m_Text;
    signals::ReactiveActionEvent<> m_onAccept;
};

}  // namespace game::ui
