#include "meta/popups/spells/BrandedSpellPopups.h"

#include "engine/core/Game.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/skins/BrandedSpell.h"

namespace game::popups {

using skins::BRANDED_SPELL_PLACEMENT;

void BrandedSpellAdJoinPopup::Close() {
    if (IsDissappearing() || IsClosed()) return;
    m_landingScreenManager->AutoOpenPlayPopup(/*fromLandingScreen=*/false, "BrandedSpell");
    Popup::Close();
}

void BrandedSpellAdCompletedPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f.Operation("OnVisitClicked", this, &BrandedSpellAdCompletedPopup::OnVisitClicked);
}

void BrandedSpellAdCompletedPopup::OnAppeared() {
    if (!m_brandedSpellManager->IsNonAdSpell())
        m_osprinServices->OsprinAds()->AdsPlacementImpression(BRANDED_SPELL_PLACEMENT);
    Popup::OnAppeared();
}

void BrandedSpellAdCompletedPopup::OnVisitClicked() {
    if (IsDissappearing()) return;
    if (!m_brandedSpellManager->IsNonAdSpell()) m_osprinServices->OsprinAds()->AdsHandleClick(BRANDED_SPELL_PLACEMENT);
    Close();
}

COMPONENT(BrandedSpellAdJoinPopup);
COMPONENT(BrandedSpellAdCompletedPopup);

}  // namespace game::popups
