#include "core/hud/tutorials/TutorialPopup.h"

#include "core/hud/tutorials/MechanicTutorialData.h"
#include "core/hud/tutorials/MechanicTutorialLayout.h"
#include "engine/core/Game.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/ISkins.h"

namespace game::hud {

using records::TutorialTypeCore;

void TutorialPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_mechanicTutorialLayout", m_mechanicTutorialLayout)("m_mechanicTutorialData", m_mechanicTutorialData);
}

bool TutorialPopup::ShowPopupPreview(int index) {
    Setup(static_cast<TutorialTypeCore>(index));
    return true;
}

void TutorialPopup::Setup(TutorialTypeCore typeCore) {
    m_levelDifficultySkinHandler->ApplyTutorialDifficultySkin(this);
    TryShowNewTutorial(typeCore);
}

bool TutorialPopup::TryShowNewTutorial(TutorialTypeCore typeCore) {
    auto* tutorial = m_mechanicTutorialData->GetTutorial(typeCore);
    if (!tutorial) {
        LogError("Could not find Mechanic definition in MechanicTutorialData for type: " + ToString(typeCore));
        return false;
    }
    auto looks = Find<ui::CompositeStateSwitcher>();
    if (!looks) return false;
    looks->ChangeState("NewMechanicTutorials");
    m_mechanicTutorialLayout->Setup(tutorial, m_mechanicTutorialBundleHandler);
    return true;
}

const std::vector<std::string>& TutorialPopup::MechanicGuidsInTutorial() const {
    return m_mechanicTutorialLayout->Guids();
}

COMPONENT(TutorialPopup);

}  // namespace game::hud
