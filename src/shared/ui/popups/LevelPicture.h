// LevelPicture: shows the scenery of the next level on its image. A scenery without a picture keeps the template's.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::contracts {
class IJourneyManagerForCore;
}  // namespace game::contracts

namespace game::skins {
class SeasonalCoreSkinManagerBase;
}  // namespace game::skins

namespace game::ui {

class LevelPicture : public runtime::SceneBehaviour {
public:
    void OnEnabled() override;

private:
    Inject<skins::SeasonalCoreSkinManagerBase> m_seasonalSkins;
    Inject<contracts::IJourneyManagerForCore> m_journey;
};

}  // namespace game::ui
