#include "framework/ui/popups/CallbackPopups.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Button.h"

namespace game::ui {

void SortedPopup::SetContent(const Content& content) {
    Popup::SetContent(content);
    auto layer = GetContent<std::string>("overrideSortingLayer");
    if (!layer.empty()) OverrideSorting(layer, GetContent<int>("sortingOrder"));
}

void ButtonCallbackPopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f.Operation("ButtonClicked", this, &ButtonCallbackPopup::ButtonClicked);
}

void ButtonCallbackPopup::SetButtonAction(Action<> action) {
    OwnerPtr()->FindInChildren<Button>()->OnClick().Add(std::move(action));
}

void TwoButtonCallbackPopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f.Operation("Button1Clicked", this, &TwoButtonCallbackPopup::Button1Clicked);
    f.Operation("Button2Clicked", this, &TwoButtonCallbackPopup::Button2Clicked);
}

void ThreeButtonCallbackPopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f.Operation("Button1Clicked", this, &ThreeButtonCallbackPopup::Button1Clicked);
    f.Operation("Button2Clicked", this, &ThreeButtonCallbackPopup::Button2Clicked);
    f.Operation("Button3Clicked", this, &ThreeButtonCallbackPopup::Button3Clicked);
}

void GenericCallbackPopup::Close() {
    bool begins = !IsDissappearing() && !IsClosed();
    SortedPopup::Close();
    if (begins && IsDissappearing()) m_callback();
}

COMPONENT(ButtonCallbackPopup);
COMPONENT(TwoButtonCallbackPopup);
COMPONENT(ThreeButtonCallbackPopup);
COMPONENT(GenericCallbackPopup);

}  // namespace game::ui
