// Button: calls its listeners when it is tapped.
//   "Button": { "onClick": [ "Popup.Close" ] }        m_play->OnClick().Add(this, &Menu::Play);
#pragma once
#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/Control.h"

namespace game {

class Button : public Control, public IPointerClick {
public:
    void Describe(Fields& f) override;
    void OnPointerClick(Pointer& pointer) override;
    void Click();  // Acts like a tap. It does nothing while the button is not interactable.

    AuthoredEvent<>& OnClick() { return m_onClick; }

private:
    AuthoredEvent<> m_onClick;
};

}  // namespace game
