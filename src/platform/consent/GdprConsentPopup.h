// GdprConsentPopup asks for the consent to personalised advertising. Its texts come from the consent record.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::contracts {
struct GdprConsentUpdated;
}  // namespace game::contracts

namespace game::consent {

class GdprConsentPopup : public ui::Popup {
public:
    ENUM_MEMBER(Variant, AcceptOrDecline = 1, AcceptOnly, AcceptOrClose)

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void BackButtonPress() override {}

    // Exactly one of the actions runs later. For an unknown variant none does: it closes and returns false.
    bool Setup(const osprin::Consent& consent, int popupVariant, int placementVariant, Action<> onAccept,
               Action<> onDecline, Action<> onRespondedFromOptions);

private:
    void ShowSections(const osprin::Consent& consent);
    void HideDeclineButton();
    void OpenPage(const std::string& url);
    void OnGdprConsentUpdated(const contracts::GdprConsentUpdated& signal);
    void Respond(contracts::ConsentAnswer answer, bool isFromOptions, const Action<>& action);

    Ref<RichText> m_titleText, m_bodyText, m_acceptText, m_declineText, m_optionsText, m_privacyText;
    Ref<Button> m_acceptButton, m_declineButton, m_optionsButton, m_privacyButton, m_closeButton;
    Ref<Entity> m_spinner;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    int m_popupVariant = 0, m_placementVariant = 0;
    bool m_optionsViewed = false, m_privacyViewed = false, m_isWaitingForAnswer = false;
    Action<> m_onRespondedFromOptions;
};

}  // namespace game::consent
