#include "platform/consent/AgePopups.h"

#include <fmt/format.h>

#include "engine/core/Text.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/osprin/Analytics.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/ui/controls/LinkOpener.h"

namespace game::consent {
namespace {

using contracts::IOsprinServices;
using osprin::TosDialog;
using ui::Localizer;

const osprin::Consents::Section* FindSection(const Ref<osprin::Consent>& consent, const std::string& id) {
    if (!consent) return nullptr;
    auto found = std::ranges::find(consent->Sections, id, &osprin::Consents::Section::Id);
    return found == consent->Sections.end() ? nullptr : &*found;
}

std::string TextOf(const Ref<osprin::Consent>& consent, const std::string& id, const std::string& fallback) {
    auto* section = FindSection(consent, id);
    return section ? section->Text : fallback;
}

}  // namespace

// --- The age alone

void AgeCheckPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_slider, m_lockedAnimation, m_yearsNumber, m_buttonImage, m_buttonActive, m_buttonDisabled);
    STORED(m_titleText, m_bodyText, m_continueText, m_yearsText);
    f.Operation("OnSliderMoved", this, &AgeCheckPopup::OnSliderMoved);
    f.Operation("OnButtonPressed", this, &AgeCheckPopup::OnButtonPressed);
}

void AgeCheckPopup::OnStart() {
    Age = -1;
    m_buttonImage->SetSprite(m_buttonDisabled);
    m_yearsNumber->SetText(std::to_string(SliderValue()));
    PrepareSections();
    SendAnalytics("age_check_shown");
    Signals::Send(contracts::TutorialStepEvent{"Other", AnalyticsPopupType(), 0});
}

void AgeCheckPopup::PrepareSections() {
    auto consent = m_osprinServices->AgeCheckConsent();
    m_titleText->SetText(TextOf(consent, "title", Localizer::Localize("AGE_CHECK/Title")));
    m_bodyText->SetText(TextOf(consent, "body", Localizer::Localize("AGE_CHECK/Message")));
    m_continueText->SetText(TextOf(consent, "answer-continue", Localizer::Localize("AGE_CHECK/ButtonText")));
    m_yearsText->SetText(TextOf(consent, "years", Localizer::Localize("AGE_CHECK/Years")));
}

void AgeCheckPopup::SendAnalytics(const std::string& eventName) {
    m_analyticsManager->SendAnalyticsEvent(eventName, {{"popup_version", "0"}, {"popup_type", AnalyticsPopupType()}});
}

int AgeCheckPopup::SliderValue() const { return RoundHalfEven(m_slider->Value()); }

void AgeCheckPopup::OnSliderMoved() {
    m_isSliderMoved = true;
    m_buttonImage->SetSprite(m_buttonActive);
    m_yearsNumber->SetText(std::to_string(SliderValue()) +
                           (SliderValue() == static_cast<int>(m_slider->Most()) ? "+" : ""));
}

void AgeCheckPopup::OnButtonPressed() {
    if (!m_isSliderMoved) {
        m_lockedAnimation->Play();
        return;
    }
    Age = SliderValue();
    Close();
}

void AgeCheckPopup::Close() {
    if (!IsDissappearing() && !IsClosed()) SendAnalytics("age_check_closed");
    Popup::Close();
}

Task<bool> AgeCheckPopup::WaitForAge(Ref<AgeCheckPopup> popup, CancelToken ct) {
    Age = -1;
    co_await WaitUntil([popup] { return !popup || popup->IsClosed(); }, ct);
    if (Age < 0) LogError("AgeCheckPopup closed without setting age.");
    co_return Age >= 0;
}

Task<> AgeCheckPopup::AgeCheckFlowAsync(Ref<IOsprinServices> osprinServices, CancelToken ct) {
    if (!co_await WaitForAge(ui::PopupHost::Show<AgeCheckPopup>(), ct)) co_return;
    auto answered = New<bool>(false);
    osprinServices->SetPlayerAge(Age, [answered](bool) { *answered = true; });
    co_await WaitUntil([answered] { return *answered; }, ct);
}

// --- The age and the terms

void AgeAndTosPopup::Describe(Fields& f) {
    AgeCheckPopup::Describe(f);
    STORED(m_linkOpener, m_tosText);
}

void AgeAndTosPopup::OnStart() {
    AgeCheckPopup::OnStart();
    osprin::Analytics::LogStatic(
        "gdpr_api", {{"gdpr_event", "tos_dialog_shown"}, {"locale", Localizer::Instance()->CurrentLocale()}});
}

void AgeAndTosPopup::PrepareSections() {
    AgeCheckPopup::PrepareSections();
    StartRoutine(PrepareTerms());
}

Routine AgeAndTosPopup::PrepareTerms() {
    constexpr double TosConsentMissingErrorLogThresholdSeconds = 2;
    double start = Time::Real();
    bool isLate = false;
    while (!(TosConsent = m_osprinServices->TosConsent())) {
        if (Time::Real() - start > TosConsentMissingErrorLogThresholdSeconds && !std::exchange(isLate, true))
            LogError(fmt::format("TosConsent was unavailable for over {} seconds when showing AgeAndTosPopup!",
                                 TosConsentMissingErrorLogThresholdSeconds));
        co_await Frames(1);
    }
    if (isLate)
        LogError(fmt::format("TosConsent was ultimately received, although unexpectedly late after {:.1f} seconds.",
                             Time::Real() - start));
    ShowTerms();
}

void AgeAndTosPopup::ShowTerms() {
    if (TosConsent->Sections.empty()) return LogError("TosConsent sections are null!");
    m_titleText->SetText(TextOf(TosConsent, "title", m_titleText->Text()));
    m_continueText->SetText(TextOf(TosConsent, "button-accept", m_continueText->Text()));
    Localizer::LocaleParameters body{TextOf(TosConsent, "body-embedded-links", "")};
    m_tosText->SetText(body.InsertArguments({{"TOS", MakeLink("link-tos", "[Terms of Service]")},
                                             {"PRIVACY_NOTICE", MakeLink("link-privacy-notice", "[Privacy Notice]")}}));
}

std::string AgeAndTosPopup::MakeLink(const std::string& id, const std::string& fallback) {
    auto* section = FindSection(TosConsent, id);
    m_linkOpener->LinkIdToUrlMap[id] = section ? section->Url : "";
    m_linkOpener->LinkIdToCustomBehaviourMap[id] = [id] {
        osprin::Analytics::LogStatic("gdpr_api", {{"gdpr_event", "tos_dialog_url_opened"},
                                                  {"link_id", id},
                                                  {"locale", Localizer::Instance()->CurrentLocale()}});
    };
    return fmt::format("<color=#EE00EE><b><link=\"{}\">{}</link></b></color>", id,
                       section && !section->Text.empty() ? section->Text : fallback);
}

Task<TosDialog::TosDialogOperationResult> AgeAndTosPopup::AgeAndTosCheckAsync(Ref<IOsprinServices> osprinServices,
                                                                              CancelToken ct) {
    auto popup = ui::PopupHost::Show<AgeAndTosPopup>();
    auto shownTerms = New<Ref<osprin::Consent>>();
    popup->OnCloseActions().push_back([popup, shownTerms] { *shownTerms = popup->TosConsent; });
    if (!co_await WaitForAge(popup, ct)) co_return TosDialog::TosState::TosStateNotAccepted;
    try {
        if (!*shownTerms) throw Error("The terms had not arrived.");
        auto result = co_await osprinServices->HandleAgeAndTosCombinedAcceptance(*shownTerms, Age, ct);
        if (!result || !result->IsSuccessful()) co_return TosDialog::TosState::TosStateUnknown;
        osprin::Analytics::LogStatic("gdpr_api", {{"gdpr_event", "tos_dialog_accepted"}});
        co_return TosDialog::TosState::TosStateAccepted;
    } catch (const CancelledError&) { throw; } catch (const std::exception& failure) {
        LogError(std::string("Failed to handle age and TOS acceptance: ") + failure.what());
    }
    co_return TosDialog::TosState::TosStateUnknown;
}

COMPONENT(AgeCheckPopup);
COMPONENT(AgeAndTosPopup);

}  // namespace game::consent
