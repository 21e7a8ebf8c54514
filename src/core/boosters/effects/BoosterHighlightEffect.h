// BoosterHighlightEffect is the hint that points at a bird: what it would hit shines, and arrows show its reach.
#pragma once
#include <vector>

#include "framework/runtime/SceneBehaviour.h"

namespace game::rules {
class SuggestedMoveSystem;
}

namespace game::boosters {

class BoosterBall;
class BoosterExplosion;
class BoosterManager;
class BoosterPreviewArrow;

class BoosterHighlightEffect : public runtime::SceneBehaviour {
public:
    void Init(const Ref<BoosterManager>& boosterManager, const Ref<BoosterExplosion>& explosion,
              const Ref<rules::SuggestedMoveSystem>& suggestionSystem,
              const Ref<BoosterPreviewArrow>& boosterPreviewArrow);
    bool CanHighlight(const Ref<BoosterBall>& booster) const;
    // A hint that is not manual also ends when the hint system stops allowing suggestions.
    Routine ShowBoosterEffectHighlight(Ref<BoosterBall> booster, bool manual);

private:
    class Tinting;

    struct Arrows {
        std::vector<Ref<BoosterPreviewArrow>> all;
        float durationMultiplier = 0;  // A longer reach takes a larger share of the hint's time.
    };

    Arrows ProcessBoosterArrows(const Ref<BoosterBall>& booster) const;

    float m_boosterSuggestionDuration = 5, m_boosterSuggestionThickness = 1;
    Ref<BoosterManager> m_boosterManager;
    Ref<BoosterExplosion> m_boosterExplosion;
    Ref<rules::SuggestedMoveSystem> m_suggestionSystem;
    Ref<BoosterPreviewArrow> m_boosterPreviewArrow;
};

}  // namespace game::boosters
