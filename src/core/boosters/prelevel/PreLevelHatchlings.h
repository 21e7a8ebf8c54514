// PreLevelHatchlings sends the hatchlings of a win streak against the board at the start of a level. They line up above
// the popups, dive one after another and explode where they land.
#pragma once
#include "engine/core/Math.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::level {
class TevikLevel;
}

namespace game::boosters {

Vec2 LevelToPopup(Vec2 position);  // Returns the place among the popups that covers a place in the level.

class PreLevelHatchlings : public runtime::SceneBehaviour {
public:
    static constexpr const char* HATCHLING_SKINS[] = {"Green", "Purple", "Pink", "Orange", "Yellow"};

    void Describe(Fields& f) override;

    // The position is among the popups; zero means the middle of the screen. The completion callback runs however the
    // attack ends.
    Task<> WaitForHatchlingsAsync(int hatchlings, Ref<level::TevikLevel> level, Vec2 topCenterPosition, CancelToken ct,
                                  Action<> onBeginAttack, Action<> completionCallback);

    Vec2 GetHatchlingAttackTarget(std::optional<Vec2> previous, Vec2 blastSize, level::TevikLevel& level) const;
    Vec2 FormationOffset(int index, int count) const;  // It is measured from the top centre.

private:
    struct Attack;

    Task<> WaitForLevelAsync(Ref<level::TevikLevel> level, CancelToken ct);
    Task<> ShowAndLaunchHatchlings(Ref<Attack> attack, int amount, Vec2 topCenter, CancelToken ct,
                                   Action<> onBeginAttack);
    void CreateHatchlings(Attack& attack, int amount);
    void Launch(const Ref<Attack>& attack, const Ref<Entity>& hatchling, Vec2 target, bool isFirst);
    void Land(Attack& attack, const Ref<Entity>& hatchling, Vec2 target, bool isFirst);

    Ref<Entity> m_placeholderHatchling;  // It is used if the event has no hatchling of its own.
    float m_distanceBetweenHatchlingsInFormation = 3;
    int m_hatchlingsPerRowInFormation = 5;
    float m_maxDelayBeforeHatchlingStart = 3, m_delayBetweenHatchlingAppearances = 0.1f;  // All delays are in seconds.
    float m_formationDelayBeforeAttackStart = 1, m_hatchlingAttackMoveDuration = 0.1f;
    float m_hatchlingDelayBetweenAttacks = 0.5f, m_hatchlingEndDelay = 0.5f;
    records::BlastFlag m_hatchlingBlastType = records::BlastFlag::Circle;
    Vec2 m_hatchlingBlastSize{0.3f, 0.3f};
    bool m_hatchlingAttacksDeprioritiseMatchables = false;

    Inject<Factory<skins::WinStreakRefreshedTemplates>> m_winstreakTemplateFactory;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::boosters
