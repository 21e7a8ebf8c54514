// Popups that tell the player one thing and have one button.
//   PopupHost::Show<MessagePopup>("SHOP/title", "SHOP/thanks");
#pragma once
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"

namespace game::ui {

// Shows the content entries "title" and "message".
class MessagePopup : public SortedPopup {
public:
    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;

    const Ref<LocalizedRichText>& Message() const { return m_message; }

private:
    Ref<LocalizedRichText> m_message;
};

class TroubleMessagePopup : public MessagePopup {};  // The same for bad news.

class InfoPopup : public Popup {
public:
    void Describe(Fields& f) override;
    // An empty key keeps the text of the template. The callback runs after the call to action has closed the popup.
    void Setup(const std::string& titleLocalizationKey, const std::string& messageLocalizationKey,
               const std::string& ctaLocalizationKey, Action<> ctaCallback);

private:
    void OnCallToAction();

    Ref<LocalizedRichText> m_title, m_message, m_ctaText;
    Ref<Button> m_ctaButton, m_closeButton;
    Action<> m_ctaCallback;
};

class BigRewardChestWarningPopup : public Popup {
public:
    void Describe(Fields& f) override;
    void Setup(const std::string& messageLocalizationKey, Action<> okCallback);

private:
    void OnOk();

    Ref<LocalizedRichText> m_message;
    Ref<Button> m_okButton;
    Action<> m_okCallback;
};

// Is drawn above all other popups. The error handler adds its retry to the close actions.
class DiskErrorPopup : public ButtonCallbackPopup {
public:
    void OnStart() override;
};

class ExitGamePopup : public ButtonCallbackPopup {
public:
    void Describe(Fields& f) override;
    void OnConfirm();  // Quits the application.
};

}  // namespace game::ui
