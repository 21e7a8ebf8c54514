// The popups that open and end the campaign of a sponsored booster. Their templates come in the campaign's bundle.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::landing {
class LandingScreenManager;
}

namespace game::popups {

class BrandedSpellAdJoinPopup : public ui::Popup {
public:
    void Close() override;  // It asks the landing screen for the play popup.

private:
    Inject<landing::LandingScreenManager> m_landingScreenManager;
};

// For a campaign with advertising, it reports the impression and the click.
class BrandedSpellAdCompletedPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnVisitClicked();

protected:
    void OnAppeared() override;

private:
    Inject<contracts::IBrandedSpellManager> m_brandedSpellManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::popups
