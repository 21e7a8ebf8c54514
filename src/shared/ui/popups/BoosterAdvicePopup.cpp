/*
 * Shows icons for the boosters in stock and decides what the back button does. Icons and ids are
 * matched by position, so the container needs a child for each id, in the same order.
 */
#include "shared/ui/popups/BoosterAdvicePopup.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "shared/contracts/ISkins.h"
#include "shared/inventory/InventoryBase.h"

namespace game::ui {

void BoosterAdvicePopup::Describe(Fields& f) {
    TwoButtonCallbackPopup::Describe(f);
    f("m_boosterIconsContainer", m_boosterIconsContainer)("m_boosterIds", m_boosterIds);
}

void BoosterAdvicePopup::OnStart() {
    for (std::size_t i = 0; i < m_boosterIds.size(); ++i)
        m_boosterIconsContainer->Child(i)->SetActive(m_inventory->GetPreLevelBoosterCount(m_boosterIds[i]) > 0);
}

// Without a second callback, back closes the popup; otherwise it acts as the second button.
void BoosterAdvicePopup::BackButtonPress() { Callback2().Empty() ? Close() : Button2Clicked(); }

void BoosterAdvicePopup::SetDifficultySkin(records::DifficultyLabelType difficulty) {
    m_difficultySkinHandler->ApplyDifficultySkin(this, Bits(difficulty));
}

COMPONENT(BoosterAdvicePopup);

}  // namespace game::ui
