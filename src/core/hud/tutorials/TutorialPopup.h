// TutorialPopup: explains a new element in two stages, and then closes itself.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::contracts {
class IMechanicTutorialBundleHandler;
}  // namespace game::contracts

namespace game::records {
enum class TutorialTypeCore : int;
}

namespace game::hud {

class MechanicTutorialData;
class MechanicTutorialLayout;

class TutorialPopup : public ui::Popup, public contracts::ITutorialPopup {
public:
    void Describe(Fields& f) override;
    bool ShowPopupPreview(int index) override;  // The index is the topic.

    void Setup(records::TutorialTypeCore typeCore);
    bool TryShowNewTutorial(records::TutorialTypeCore typeCore);
    const std::vector<std::string>& MechanicGuidsInTutorial() const;

private:
    Ref<MechanicTutorialLayout> m_mechanicTutorialLayout;
    Ref<MechanicTutorialData> m_mechanicTutorialData;
    Inject<contracts::ILevelDifficultySkinHandlerBase> m_levelDifficultySkinHandler;
    Inject<contracts::IMechanicTutorialBundleHandler> m_mechanicTutorialBundleHandler;
};

}  // namespace game::hud
