// Popups whose buttons do what their caller wants. The popup stays open unless the callback or the template closes it.
//   auto popup = PopupHost::Show<TwoButtonCallbackPopup>("SHOP/title", "SHOP/sure");
//   popup->Callback1().Add(this, &Shop::Buy);
// The template binds its buttons: "Button": { "onClick": [ "TwoButtonCallbackPopup.Button1Clicked" ] }
#pragma once
#include "framework/ui/popups/Popup.h"

namespace game::ui {

// Its content may lift it above other popups: "overrideSortingLayer" with "sortingOrder".
class SortedPopup : public Popup {
public:
    void SetContent(const Content& content) override;
};

class IButtonCallbackPopup : public virtual IPopup {
public:
    virtual Actions<>& Callback() = 0;
};

class ButtonCallbackPopup : public SortedPopup, public IButtonCallbackPopup {
public:
    void Describe(Fields& f) override;

    Actions<>& Callback() override { return m_callback; }

    void ButtonClicked() { m_callback(); }

    void SetButtonAction(Action<> action);  // The first button runs it besides its own action.

private:
    Actions<> m_callback;
};

class TwoButtonCallbackPopup : public SortedPopup {
public:
    void Describe(Fields& f) override;

    Actions<>& Callback1() { return m_callback1; }

    Actions<>& Callback2() { return m_callback2; }

    void Button1Clicked() { m_callback1(); }

    void Button2Clicked() { m_callback2(); }

private:
    Actions<> m_callback1, m_callback2;
};

class ThreeButtonCallbackPopup : public SortedPopup {
public:
    void Describe(Fields& f) override;

    Actions<>& Callback1() { return m_callback1; }

    Actions<>& Callback2() { return m_callback2; }

    Actions<>& Callback3() { return m_callback3; }

    virtual void Button1Clicked() { m_callback1(); }

    virtual void Button2Clicked() { m_callback2(); }

    void Button3Clicked() { m_callback3(); }

private:
    Actions<> m_callback1, m_callback2, m_callback3;
};

class GenericCallbackPopup : public SortedPopup {  // It calls back once when it begins to close, also by the back key.
public:
    void Close() override;

    Actions<>& Callback() { return m_callback; }

private:
    Actions<> m_callback;
};

}  // namespace game::ui
