/*
 * Gives the notice popups their few actions: the blocker switches whether its image takes touches,
 * the update popups open the active platform's store page, and the tracking popup can withhold the
 * way to decline.
 */
#include "shared/ui/popups/NoticePopups.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Graphic.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::ui {

void InputBlockerPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_blockerImage", m_blockerImage);
}

void InputBlockerPopup::SetBlockingActive(bool active) { m_blockerImage->SetTouchable(active); }

void UpdatePopup::Describe(Fields& f) {
    Popup::Describe(f);
    f.Operation("OpenStore", this, &UpdatePopup::OpenStore);
}

void UpdatePopup::OpenStore() { Machine::OpenUrl(m_gameParameters->Data()->StoreUrlForActivePlatform()); }

void TrackingPermissionPopup::Describe(Fields& f) {
    TwoButtonCallbackPopup::Describe(f);
    f("CloseButton", m_closeButton);
}

void TrackingPermissionPopup::SetupLayout(bool showCloseButton) {
    // One flag governs both the close button and the back key. Until SetupLayout(true) runs, the
    // back key does nothing.
    m_allowDecline = showCloseButton;
    if (m_closeButton) m_closeButton->SetActive(showCloseButton);
}

void TrackingPermissionPopup::BackButtonPress() {
    // Goes through the second button, so that its listeners hear a decline.
    if (m_allowDecline) Button2Clicked();
}

COMPONENT(InputBlockerPopup);
COMPONENT(ForceUpdatePopup);
COMPONENT(SoftUpdatePopup);
COMPONENT(SoftForceUpdatePopup);
COMPONENT(NewSagaLevelsAvailablePopup);
COMPONENT(TrackingPermissionPopup);

}  // namespace game::ui
