// StartScreen: a plain screen with a button that goes on with the game. Who leaves a level comes here.
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::root {

using namespace contracts;

class StartScreen : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("m_level", m_level).Operation("Play", this, &StartScreen::Play); }

    void OnStart() override {
        m_hasPlayedAll = m_progress->CurrentLevelNumber() > m_coreManager->TotalLevelCount();
        m_level->SetText(ui::Localizer::Localize(m_hasPlayedAll ? "LEVEL/allWon" : "LEVEL/number",
                                                 {{"level", m_progress->CurrentLevelNumber()}}));
        if (auto transition = m_popups->GetOpenedPopup<ILevelTransitionPopup>()) transition->Close();
    }

    void Play() {
        if (m_hasPlayedAll) m_progress->SetCurrentLevelNumber(1);
        Signals::Send<LoadCoreLevelEvent>();
    }

private:
    Ref<RichText> m_level;
    bool m_hasPlayedAll = false;
    Inject<ICoreProgress> m_progress;
    Inject<ICoreManager> m_coreManager;
    Inject<IPopupService> m_popups;
};

COMPONENT(StartScreen);

}  // namespace game::root
