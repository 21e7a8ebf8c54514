// MovesInfo: the number of moves left. It walks to each new number one by one, and pulses when few are left.
#pragma once
#include "engine/core/Math.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::hud {

class IMovesInfo {
public:
    virtual ~IMovesInfo() = default;
    virtual int TargetMovesAmount() const = 0;
    virtual void SetTargetMovesAmount(int moves) = 0;  // The counter walks there.
    virtual int ShownMovesAmount() const = 0;
};

class MovesInfo : public runtime::SceneBehaviour, public IMovesInfo {
public:
    bool FirstPlusMovesFlyerSpawned = false;  // The block that gives moves sets it for this level.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate() override;

    int TargetMovesAmount() const override { return m_target; }

    void SetTargetMovesAmount(int moves) override { m_target = moves; }

    int ShownMovesAmount() const override { return m_shown; }

private:
    void OnMovesChanged(contracts::MoveCountEvent& data);
    void UpdateMovesAmount(int moves);
    void Pulse();
    bool IsRewardLevel();

    int m_highlightLimit = 5;
    Color m_highlightColor{1, 0.35f, 0.3f, 1};
    float m_highlightScale = 1.15f;
    bool m_highlightInRewardLevels = false;
    Ref<ClipPlayer> m_clips;  // "Bump" at every step
    Inject<contracts::ICoreManager> m_coreManager;
    Ref<RichText> m_text;
    std::optional<bool> m_isRewardLevel;  // It has no value until somebody asks.
    int m_target = 0, m_shown = 0;
    double m_lastTimeUpdatedMoves = 0;  // In real time.
    bool m_firstUpdate = true;
};

}  // namespace game::hud
