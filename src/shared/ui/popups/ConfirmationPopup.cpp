#include "shared/ui/popups/ConfirmationPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::ui {

Ref<ConfirmationPopup> ConfirmationPopup::Show(const std::string& titleLocalizationKey,
                                               const std::string& messageLocalizationKey, Action<> yesCallback,
                                               Action<> noCallback, const std::string& customYesKey,
                                               const std::string& customNoKey) {
    auto popup = PopupHost::Show<ConfirmationPopup>();
    if (!popup) return nullptr;
    popup->m_yesCallback = std::move(yesCallback);
    popup->m_noCallback = std::move(noCallback);
    popup->Setup(
        titleLocalizationKey, messageLocalizationKey, [popup] { popup->OnClose(/*accepted=*/true); },
        [popup] { popup->OnClose(/*accepted=*/false); }, customYesKey, customNoKey);
    return popup;
}

void ConfirmationPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_title, m_message, m_buttonYesText, m_buttonNoText, m_yesButton, m_noButton);
}

void ConfirmationPopup::OnAwake() {
    Popup::OnAwake();
    // A button's role is looked up at the click, because `FlipButtonColors` exchanges the two.
    for (auto& button : {m_yesButton, m_noButton})
        button->OnClick().Add([this, button] { button == m_yesButton ? m_onYes() : m_onNo(); });
}

void ConfirmationPopup::Setup(const std::string& titleLocalizationKey, const std::string& messageLocalizationKey,
                              Action<> yesCallback, Action<> noCallback, const std::string& customYesKey,
                              const std::string& customNoKey) {
    m_title->SetText(titleLocalizationKey);
    m_message->SetText(messageLocalizationKey);
    if (!customYesKey.empty()) m_buttonYesText->SetText(customYesKey);
    if (!customNoKey.empty()) m_buttonNoText->SetText(customNoKey);
    BindButtons(std::move(yesCallback), std::move(noCallback));
}

void ConfirmationPopup::Setup(Action<> yesCallback, Action<> noCallback) {
    m_yesCallback = yesCallback;
    m_noCallback = noCallback;
    BindButtons(std::move(yesCallback), std::move(noCallback));
}

void ConfirmationPopup::BindButtons(Action<> yesAction, Action<> noAction) {
    if (yesAction) m_onYes.Add(std::move(yesAction));
    if (noAction) m_onNo.Add(std::move(noAction));
}

void ConfirmationPopup::OnClose(bool accepted) {
    auto callback = accepted ? m_yesCallback : m_noCallback;
    m_yesCallback = m_noCallback = {};
    Close();
    if (callback) callback();
    audio::Core::PostEvent(accepted ? "ui/ui_select" : "ui/ui_back");
}

void ConfirmationPopup::SetButtonLocalizationKeys(const std::string& yesButtonLocalizationKey,
                                                  const std::string& noButtonLocalizationKey) {
    if (m_buttonYesText) m_buttonYesText->SetText(yesButtonLocalizationKey);
    if (m_buttonNoText) m_buttonNoText->SetText(noButtonLocalizationKey);
}

// A button's colour is spread over its sprites and its label, so the two buttons trade places, names and texts instead.
void ConfirmationPopup::FlipButtonColors() {
    auto yes = m_yesButton->Owner(), no = m_noButton->Owner();
    Vec2 yesPlace = yes->Rect().AnchoredPosition();
    yes->Rect().SetAnchoredPosition(no->Rect().AnchoredPosition());
    no->Rect().SetAnchoredPosition(yesPlace);
    std::string yesName = yes->Name();
    yes->SetName(no->Name());
    no->SetName(yesName);

    std::string yesKey = m_buttonYesText->LocalizationKey(), noKey = m_buttonNoText->LocalizationKey();
    std::swap(m_yesButton, m_noButton);
    std::swap(m_buttonYesText, m_buttonNoText);
    SetButtonLocalizationKeys(yesKey, noKey);
}

void DenyOfferPopup::BackButtonPress() { NoButton()->Click(); }

COMPONENT(ConfirmationPopup);
COMPONENT(DenyOfferPopup);

}  // namespace game::ui
