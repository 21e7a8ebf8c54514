/*
 * Fills message popups from localisation keys and connects their buttons. InfoPopup and
 * BigRewardChestWarningPopup keep one callback from Setup and attach their buttons through
 * ListenOnce, so a second Setup replaces the callback without doubling the listeners. Their
 * handlers close the popup first and then run the callback, if there is one.
 */
#include "shared/ui/popups/MessagePopups.h"

#include "engine/core/Game.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::ui {

// A repeated setup must not add the listener a second time.
static void ListenOnce(const Ref<Button>& button, const Action<>& listener) {
    if (!button) return;
    // Relies on Remove matching by object and method, because each Setup passes a newly built
    // Action.
    button->OnClick().Remove(listener);
    button->OnClick().Add(listener);
}

void MessagePopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f("m_message", m_message);
}

bool MessagePopup::ShowPopupPreview(int state) {
    static const std::pair<std::string, std::string> PREVIEWS[] = {{"ConnectSuccessTitle", "ConnectSuccess"},
                                                                   {"ConnectSuccessTitle", "ConnectSuccessReload"},
                                                                   {"ConnectFailureTitle", "ConnectFailure"}};
    // States 0 to 2 exist; others return false and leave the content alone. State 1 combines the
    // success title with the reload message.
    if (state < 0 || state >= std::ssize(PREVIEWS)) return false;
    auto& [title, message] = PREVIEWS[state];
    SetContent({{"title", "SETTINGS/facebook" + title}, {"message", "SETTINGS/facebook" + message}});
    return true;
}

void InfoPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_title, m_message, m_ctaText, m_ctaButton, m_closeButton);
}

void InfoPopup::Setup(const std::string& titleLocalizationKey, const std::string& messageLocalizationKey,
                      const std::string& ctaLocalizationKey, Action<> ctaCallback) {
    // A label that the template does not assign is skipped, so a layout may leave out the title,
    // the message or the button text.
    auto show = [](const Ref<LocalizedRichText>& label, const std::string& key) {
        if (label && !key.empty()) label->SetText(key);
    };
    show(m_title, titleLocalizationKey);
    show(m_message, messageLocalizationKey);
    show(m_ctaText, ctaLocalizationKey);
    m_ctaCallback = std::move(ctaCallback);
    ListenOnce(m_ctaButton, Action<>(this, &InfoPopup::OnCallToAction));
    ListenOnce(m_closeButton, Action<>(this, &InfoPopup::Close));
}

// The callback is read from the member after Close, so Close must leave this object alive until
// the handler returns.
void InfoPopup::OnCallToAction() {
    Close();
    if (m_ctaCallback) m_ctaCallback();
}

void BigRewardChestWarningPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_message, m_okButton);
}

// Unlike InfoPopup::Setup, this needs an assigned message label and passes on even an empty key.
void BigRewardChestWarningPopup::Setup(const std::string& messageLocalizationKey, Action<> okCallback) {
    m_message->SetText(messageLocalizationKey);
    m_okCallback = std::move(okCallback);
    ListenOnce(m_okButton, Action<>(this, &BigRewardChestWarningPopup::OnOk));
}

void BigRewardChestWarningPopup::OnOk() {
    Close();
    if (m_okCallback) m_okCallback();
}

void DiskErrorPopup::OnStart() { OverrideSorting("Debug", 1); }

void ExitGamePopup::Describe(Fields& f) {
    ButtonCallbackPopup::Describe(f);
    f.Operation("OnConfirm", this, &ExitGamePopup::OnConfirm);
}

void ExitGamePopup::OnConfirm() { Frame::Quit(); }

COMPONENT(MessagePopup);
COMPONENT(TroubleMessagePopup);
COMPONENT(InfoPopup);
COMPONENT(BigRewardChestWarningPopup);
COMPONENT(DiskErrorPopup);
COMPONENT(ExitGamePopup);

}  // namespace game::ui
