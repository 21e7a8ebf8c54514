// Invites the player to the photoshoot.
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/kinds/photoshoot/Photoshoot.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/IPopupService.h"

namespace game::events::photoshoot {
namespace {

class PhotoshootEventJoinPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_customInfoPopup, m_infoButton);
    }

    void OnStart() override {
        Popup::OnStart();
        m_infoButton->OnClick().Add([this] { m_popupService->ShowFromBundle<ui::Popup>(m_customInfoPopup); });
        if (auto shoot = m_eventManager->GetEndedOrCurrentEvent<PhotoshootEvent>().As<PhotoshootEvent>())
            m_eventManager->SetInfoSeen(*shoot);
    }

private:
    Ref<Entity> m_customInfoPopup;
    Ref<Button> m_infoButton;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IPopupService> m_popupService;
};

COMPONENT(PhotoshootEventJoinPopup);

}  // namespace
}  // namespace game::events::photoshoot
