// Pieces of the play popup that follow the player's progress.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class IJourneyManagerForCore;
}  // namespace game::contracts

namespace game::skins {
class SeasonalCoreSkinManagerBase;
}  // namespace game::skins

namespace game::ui {

// Shows the scenery of the next level on its image. A scenery without a picture keeps the template's.
class LevelPicture : public runtime::SceneBehaviour {
public:
    void OnEnabled() override;

private:
    Inject<skins::SeasonalCoreSkinManagerBase> m_seasonalSkins;
    Inject<contracts::IJourneyManagerForCore> m_journey;
};

// Until boosters unlock, its label says at which level they do.
class BoosterCaption : public runtime::SceneBehaviour {
public:
    void OnEnabled() override;

private:
    Inject<contracts::ICoreProgress> m_progress;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::ui
