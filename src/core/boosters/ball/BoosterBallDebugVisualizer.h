// For developers: draws what a booster bird would blast, while the preference "DebugExplosionPreview" is set.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::boosters {

class BoosterBallDebugVisualizer : public runtime::SceneBehaviour {
public:
    static inline const std::string DEBUG_EXPLOSION_PREVIEW = "DebugExplosionPreview";
    void Describe(Fields& f) override;

    void OnFrame() override { RefreshDebugVisuals(); }

private:
    void RefreshDebugVisuals();
    Ref<Entity> m_debugContainer;
    Ref<RichText> m_debugText;  // It shows the width of the band, or the radius.
    Ref<SpriteRenderer> m_debugVisualizerHorizontal, m_debugVisualizerVertical, m_debugVisualizerCircular;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::boosters
