// The popups that ask for the player's age: alone, or together with the terms of service. The back key closes neither.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "platform/osprin/Consents.h"
#include "shared/Forward.h"

namespace game::ui {
class LinkOpener;
}

namespace game::consent {

class AgeCheckPopup : public ui::Popup {
public:
    static Task<> AgeCheckFlowAsync(Ref<contracts::IOsprinServices> osprinServices, CancelToken ct = {});

    static inline int Age = -1;  // The age that the last popup confirmed, or -1 if it closed without one.

    void Describe(Fields& f) override;
    void OnStart() override;
    void Close() override;

    void BackButtonPress() override {}

    void OnSliderMoved();
    void OnButtonPressed();
    int SliderValue() const;

protected:
    static Task<bool> WaitForAge(Ref<AgeCheckPopup> popup, CancelToken ct);

    virtual std::string AnalyticsPopupType() const { return "AgeCheck"; }

    virtual void PrepareSections();

    Ref<RichText> m_titleText, m_continueText;
    Inject<contracts::IOsprinServices> m_osprinServices;

private:
    void SendAnalytics(const std::string& eventName);

    Ref<Slider> m_slider;
    Ref<ClipPlayer> m_lockedAnimation;
    Ref<RichText> m_yearsNumber, m_bodyText, m_yearsText;
    Ref<Image> m_buttonImage;
    Ref<Sprite> m_buttonActive, m_buttonDisabled;
    bool m_isSliderMoved = false;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

class AgeAndTosPopup : public AgeCheckPopup {
public:
    // The terms count as accepted only with the state TosStateAccepted.
    static Task<osprin::TosDialog::TosDialogOperationResult> AgeAndTosCheckAsync(
        Ref<contracts::IOsprinServices> osprinServices, CancelToken ct = {});

    void Describe(Fields& f) override;
    void OnStart() override;

    Ref<osprin::Consent> TosConsent;  // It is null until the platform has delivered it.

private:
    std::string AnalyticsPopupType() const override { return "TermsOfServiceWithAgeCheck"; }

    void PrepareSections() override;
    Routine PrepareTerms();
    void ShowTerms();
    std::string MakeLink(const std::string& id, const std::string& fallback);

    Ref<ui::LinkOpener> m_linkOpener;
    Ref<RichText> m_tosText;
};

}  // namespace game::consent
