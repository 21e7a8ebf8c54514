#include "platform/consent/GdprConsentPopup.h"

#include "engine/core/Game.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "platform/osprin/Consents.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"

namespace game::consent {

using analytics::Text;
using contracts::GdprConsentUpdated;
using Answer = contracts::ConsentAnswer;
using Section = osprin::Consents::Section;

static std::optional<Section> FindSection(const osprin::Consent& consent, std::string_view id) {
    auto found = std::ranges::find(consent.Sections, id, &Section::Id);
    return found == consent.Sections.end() ? std::nullopt : std::optional(*found);
}

void GdprConsentPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_titleText, m_bodyText, m_acceptText, m_declineText, m_optionsText, m_privacyText, m_spinner);
    STORED(m_acceptButton, m_declineButton, m_optionsButton, m_privacyButton, m_closeButton);
}

void GdprConsentPopup::OnEnabled() {
    Signals::Connect<GdprConsentUpdated>(this, &GdprConsentPopup::OnGdprConsentUpdated);
}

void GdprConsentPopup::OnDisabled() {
    Signals::Disconnect<GdprConsentUpdated>(this, &GdprConsentPopup::OnGdprConsentUpdated);
}

bool GdprConsentPopup::Setup(const osprin::Consent& consent, int popupVariant, int placementVariant, Action<> onAccept,
                             Action<> onDecline, Action<> onRespondedFromOptions) {
    if (!EnumOf(Variant()).Find(popupVariant)) {
        LogError("Invalid popup variant for GDPR consent: " + Text(popupVariant));
        CloseImmediate();
        return false;
    }
    m_popupVariant = popupVariant;
    m_placementVariant = placementVariant;
    m_onRespondedFromOptions = onRespondedFromOptions;
    m_isWaitingForAnswer = true;
    ShowSections(consent);
    m_spinner->SetActive(false);
    m_closeButton->Owner()->SetActive(Variant(popupVariant) == Variant::AcceptOrClose);
    if (Variant(popupVariant) != Variant::AcceptOrDecline) HideDeclineButton();

    m_acceptButton->OnClick().Add([=, this] { Respond(Answer::Yes, /*isFromOptions=*/false, onAccept); });
    for (auto& button : {m_declineButton, m_closeButton})
        button->OnClick().Add([=, this] { Respond(Answer::No, /*isFromOptions=*/false, onDecline); });

    m_analyticsManager->SendAnalyticsEvent(
        "gdpr_consent_shown", {{"popup_variant", Text(popupVariant)}, {"placement_variant", Text(placementVariant)}});
    Signals::Send(contracts::TutorialStepEvent{"Other", "GDPR"});
    return true;
}

void GdprConsentPopup::ShowSections(const osprin::Consent& consent) {
    auto show = [&](const char* id, const Ref<RichText>& label) {
        auto section = FindSection(consent, id);
        label->SetText(section ? section->Text : "");
        return section;
    };
    auto link = [this](const std::optional<Section>& section, const Ref<Button>& button, bool* viewed) {
        std::string url = section ? section->Url : "";
        button->Owner()->SetActive(!url.empty());
        button->OnClick().Add([=, this] {
            *viewed = true;
            OpenPage(url);
        });
    };
    show("title", m_titleText);
    show("body", m_bodyText);
    m_acceptButton->Owner()->SetActive(show("button-accept", m_acceptText).has_value());
    m_declineButton->Owner()->SetActive(show("button-decline", m_declineText).has_value());
    link(show("button-options", m_optionsText), m_optionsButton, &m_optionsViewed);
    link(show("button-privacy", m_privacyText), m_privacyButton, &m_privacyViewed);
}

void GdprConsentPopup::HideDeclineButton() {
    constexpr float WIDE_BUTTON = 830;
    m_declineButton->Owner()->SetActive(false);
    auto& accept = m_acceptButton->Owner()->Rect();
    accept.SetAnchoredPosition({0, accept.AnchoredPosition().y});
    accept.SetSize({WIDE_BUTTON, accept.Size().y});
}

// The player may answer on the page, so the records are refreshed when it closes.
void GdprConsentPopup::OpenPage(const std::string& url) {
    m_spinner->SetActive(true);
    osprin::Browser::Open(url, [](osprin::Browser::State state) {
        if (state == osprin::Browser::State::Hidden) Signals::Send<contracts::RequestConsentsUpdate>();
    });
}

void GdprConsentPopup::OnGdprConsentUpdated(const GdprConsentUpdated& signal) {
    m_spinner->SetActive(false);
    if (signal.Answer == Answer::Yes || signal.Answer == Answer::No)
        Respond(signal.Answer, /*isFromOptions=*/true, m_onRespondedFromOptions);
}

// Storing an answer refreshes the records while the popup is still closing. That must not count as a second answer.
void GdprConsentPopup::Respond(Answer answer, bool isFromOptions, const Action<>& action) {
    if (!std::exchange(m_isWaitingForAnswer, false)) return;
    m_analyticsManager->SendAnalyticsEvent("gdpr_consent_closed", {{"response", ToString(answer)},
                                                                   {"popup_variant", Text(m_popupVariant)},
                                                                   {"placement_variant", Text(m_placementVariant)},
                                                                   {"response_from_options", Text(isFromOptions)},
                                                                   {"options_viewed", Text(m_optionsViewed)},
                                                                   {"privacy_viewed", Text(m_privacyViewed)}});
    if (action) action();
    Close();
}

COMPONENT(GdprConsentPopup);

}  // namespace game::consent
