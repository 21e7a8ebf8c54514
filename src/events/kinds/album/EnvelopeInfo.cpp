// Explains an envelope wherever its icon is tapped: first in a tooltip, and after a tap on that in a popup.
#include "engine/ui/Button.h"
#include "events/kinds/album/AlbumSignals.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/NotificationBases.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/ui/popups/MessagePopups.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::events::album {
namespace {

using contracts::EnvelopeInfoTooltipSignal;
using ui::PopupHost;

class EnvelopeInfoTooltipController : public Object, public IInitialize {
public:
    void Initialize() override {
        Signals::Connect<EnvelopeInfoTooltipSignal>(this, &EnvelopeInfoTooltipController::ShowTooltip);
        Signals::Connect<EnvelopeInfoPopupSignal>(this, &EnvelopeInfoTooltipController::ShowPopup);
    }

private:
    void ShowTooltip(const EnvelopeInfoTooltipSignal& signal) {
        auto id = signal.EnvelopeItemId;
        auto rules = m_dataProvider->GetRulesData();
        auto* envelope = rules ? rules->FindEnvelope(id) : nullptr;
        auto tooltip =
            envelope ? PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>(id, /*keepExisting=*/true) : nullptr;
        if (!tooltip) return;
        tooltip->SetText(
            ui::Localizer::Localize("EVENTS/NIMBRA_ALBUM_GENERIC/EnvelopeToolTip", {{"n", envelope->SnapCount}}),
            /*animated=*/true);
        tooltip->ShrinkToText();
        auto button = tooltip->Owner()->FindOrAdd<Button>();
        button->OnClick().Clear();
        button->OnClick().Add([tooltip, id] {
            tooltip->Close();
            Signals::Send(EnvelopeInfoPopupSignal{id});
        });
    }

    void ShowPopup(const EnvelopeInfoPopupSignal&) {
        auto popup = PopupHost::Show<ui::InfoPopup>();
        if (!popup) return;
        popup->Setup("EVENTS/NIMBRA_ALBUM_GENERIC/EnvelopeInfoPopupTitle",
                     "EVENTS/NIMBRA_ALBUM_GENERIC/EnvelopeInfoPopupDescription",
                     "EVENTS/NIMBRA_ALBUM_GENERIC/EnvelopeInfoPopupCTAButton", [this] {
                         auto rules = m_dataProvider->GetRulesData();
                         if (rules) m_supportDesk->ShowFAQSection(rules->GetHelpshiftFaqSectionId());
                     });
    }

    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<bases::HelpshiftManagerBase> m_supportDesk;
};

void InstallEnvelopeInfo(Container& c) { c.Single<EnvelopeInfoTooltipController>().AtStart(); }

INSTALLER("App", InstallEnvelopeInfo);

}  // namespace
}  // namespace game::events::album
