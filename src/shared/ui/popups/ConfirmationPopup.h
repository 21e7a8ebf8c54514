// ConfirmationPopup: a question with a yes and a no button. The back key closes it without an answer.
//   ConfirmationPopup::Show("TEAM/leaveTitle", "TEAM/leave", Action<>(this, &Team::Leave));
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::ui {

class ConfirmationPopup : public Popup {
public:
    // The popup closes before a callback runs. An empty button key keeps the text of the template.
    static Ref<ConfirmationPopup> Show(const std::string& titleLocalizationKey,
                                       const std::string& messageLocalizationKey, Action<> yesCallback,
                                       Action<> noCallback = {}, const std::string& customYesKey = "",
                                       const std::string& customNoKey = "");

    void Describe(Fields& f) override;
    void OnAwake() override;

    // Both forms bind the buttons to the callbacks directly, so the popup stays open.
    void Setup(const std::string& titleLocalizationKey, const std::string& messageLocalizationKey, Action<> yesCallback,
               Action<> noCallback, const std::string& customYesKey = "", const std::string& customNoKey = "");
    virtual void Setup(Action<> yesCallback, Action<> noCallback);

    void OnClose(bool accepted);  // Closes the popup and runs the stored callback of that answer.
    void SetButtonLocalizationKeys(const std::string& yesButtonLocalizationKey,
                                   const std::string& noButtonLocalizationKey);
    void FlipButtonColors();

    const Ref<LocalizedRichText>& Title() const { return m_title; }

    const Ref<LocalizedRichText>& Message() const { return m_message; }

protected:
    const Ref<Button>& NoButton() const { return m_noButton; }

private:
    void BindButtons(Action<> yesAction, Action<> noAction);

    Ref<LocalizedRichText> m_title, m_message, m_buttonYesText, m_buttonNoText;
    Ref<Button> m_yesButton, m_noButton;
    Action<> m_yesCallback, m_noCallback;
    Actions<> m_onYes, m_onNo;
};

// Asks whether the player really declines an offer. The back key counts as "no".
class DenyOfferPopup : public ConfirmationPopup {
public:
    void BackButtonPress() override;
};

}  // namespace game::ui
