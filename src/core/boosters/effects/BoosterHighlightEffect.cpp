/*
 * Previews a booster's blast by tinting what it would hit, raising the booster in the drawing
 * order and running arrows along its lines. One routine owns the whole effect: it collects the
 * targets, moves the sweep and the arrows in every frame and puts everything back at the end. It
 * ends early when CanHighlight no longer holds or, unless it was started by hand, when suggestions
 * are no longer allowed.
 */
#include "core/boosters/effects/BoosterHighlightEffect.h"

#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/boosters/effects/BoosterPreviewArrow.h"
#include "core/boosters/explosion/BoosterExplosion.h"
#include "core/objects/Interactable.h"
#include "core/objects/LevelElement.h"
#include "core/objects/Matchable.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "engine/core/Game.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::boosters {

using objects::Interactable;
using objects::Matchable;
using objects::MatchableState;
using records::BlastFlag;
using runtime::SceneObjectPool;

// Gives the things in a blast's area the hint material, and takes it back in Restore.
class BoosterHighlightEffect::Tinting {
public:
    // The kinds are tried in order and the first match wins, so an object is tinted in one way
    // only. The search climbs the parents, since the object that was hit may lie below the one
    // with the component.
    void Add(const Ref<Entity>& object, const Ref<Booster>& source) {
        if (auto bubble = object->FindInParents<Matchable>()) {
            bubble->UpdateMaterial(MatchableState::Hint);
            m_bubbles.push_back(bubble);
        } else if (auto obstacle = object->FindInParents<Interactable>()) {
            if (obstacle->HighlightDisabled()) return;
            // A meshed obstacle is tinted through its renderer, whose old material is remembered.
            // The others switch their own material and need no such record.
            if (auto meshed = obstacle.As<objects::IMeshedInteractable>()) return Add(meshed->Renderer());
            obstacle->UpdateMaterial(/*highlight=*/true);
            m_obstacles.push_back(obstacle);
        } else if (auto other = object->FindInParents<Booster>(); other && other != source) {
            Add(other->Renderer());
        }
    }

    static void Sweep(Vec2 start, float thickness, float timer) {
        // The hint materials are shared, so writing to these two moves the sweep on everything
        // that uses them, without visiting each object.
        for (auto& material : {Matchable::SharedHintMaterial(), Interactable::SharedHintMaterial()}) {
            if (!material) continue;
            material->values.vectors["_StartPosition"] = {start.x, start.y, 0};
            material->values.floats["_HintThickness"] = thickness;
            material->values.floats["_Timer"] = timer;
        }
    }

    void Restore() const {
        // Targets can disappear while the hint runs, so each reference is tested before it is
        // restored.
        for (auto& obstacle : m_obstacles)
            if (obstacle) obstacle->UpdateMaterial(/*highlight=*/false);
        for (auto& bubble : m_bubbles)
            if (bubble) bubble->UpdateMaterial(MatchableState::Clear);
        for (auto& [renderer, material] : m_renderers)
            if (renderer) renderer->SetMaterial(material);
    }

private:
    void Add(const Ref<Renderer>& renderer) {
        // A renderer that already has the hint material is skipped. If it were recorded twice, the
        // second record would hold the hint material as the old one, and Restore would leave the
        // object tinted.
        if (!renderer || renderer->SharedMaterial() == Matchable::SharedHintMaterial()) return;
        m_renderers.emplace_back(renderer, renderer->SharedMaterial());
        renderer->SetMaterial(Matchable::SharedHintMaterial());
    }

    std::vector<Ref<Matchable>> m_bubbles;
    std::vector<Ref<Interactable>> m_obstacles;
    std::vector<std::pair<Ref<Renderer>, Ref<Material>>> m_renderers;
};

void BoosterHighlightEffect::Init(const Ref<BoosterManager>& boosterManager, const Ref<BoosterExplosion>& explosion,
                                  const Ref<rules::SuggestedMoveSystem>& suggestionSystem,
                                  const Ref<BoosterPreviewArrow>& boosterPreviewArrow) {
    m_boosterManager = boosterManager;
    m_boosterExplosion = explosion;
    m_suggestionSystem = suggestionSystem;
    m_boosterPreviewArrow = boosterPreviewArrow;
}

bool BoosterHighlightEffect::CanHighlight(const Ref<BoosterBall>& booster) const {
    // The routine asks this again in every frame, so activating the booster, or any other active
    // one, also ends a running hint.
    return m_boosterManager && booster && booster->IsActiveAndEnabled() && !booster->Activated() &&
           m_boosterManager->BoosterCount() > 0 && !m_boosterManager->HasActiveBoosters();
}

Routine BoosterHighlightEffect::ShowBoosterEffectHighlight(Ref<BoosterBall> booster, bool manual) {
    constexpr int RAISED_BY = 5;
    if (!CanHighlight(booster)) co_return;
    Tinting tinting;
    // The search can also return targets that are not marked as exploded, and these stay untinted.
    for (auto& target : m_boosterExplosion->FindBlastAreaColliders(booster, /*highlight=*/true))
        if (target.Exploded) tinting.Add(target.Object, booster);
    auto arrows = ProcessBoosterArrows(booster);
    auto bird = booster->Renderer();
    if (bird) bird->SetOrder(bird->Order() + RAISED_BY);

    for (float time = 0; time < m_boosterSuggestionDuration && CanHighlight(booster);) {
        // The position is read anew in each frame, so sweep and arrows follow a booster that
        // moves.
        Vec2 position = booster->Owner()->Position();
        float share = time / m_boosterSuggestionDuration;
        Tinting::Sweep(position, m_boosterSuggestionThickness, share);
        for (auto& arrow : arrows.all) {
            // An arrow runs on its own shorter or longer clock. With a multiplier of 0.5 it is
            // halfway at a share of 0.25, done at 0.5 and hidden after that.
            arrow->UpdateTime(share / arrows.durationMultiplier);
            arrow->Owner()->SetPosition(position);
            arrow->Owner()->SetActive(share <= arrows.durationMultiplier);
        }
        time += Time::Delta();
        co_await Frames(1);
        // This leaves the loop and not the routine, because the cleanup below must still run.
        if (!manual && m_suggestionSystem && !m_suggestionSystem->SuggestionsAllowed()) break;
    }

    tinting.Restore();
    for (auto& arrow : arrows.all) SceneObjectPool::Dispose(arrow->Owner());
    // Subtracting the same amount, instead of writing back a saved order, keeps a change that was
    // made to the order in the meantime.
    if (bird) bird->SetOrder(bird->Order() - RAISED_BY);
}

BoosterHighlightEffect::Arrows BoosterHighlightEffect::ProcessBoosterArrows(const Ref<BoosterBall>& booster) const {
    using enum BoosterPreviewArrow::Direction;
    // A reach of 5 gives a multiplier of 1, which fills the whole hint. A reach of 2.5 gives 0.5,
    // so its arrows finish in half the time.
    constexpr float REACH_OF_A_WHOLE_HINT = 5;
    Arrows arrows;
    // A ball with a single line gets the Horizontal tint, even if that line is vertical.
    auto tint = booster->BlastFlags() == BlastFlag::FourWay ? BlastFlag::FourWay : BlastFlag::Horizontal;
    auto create = [&](std::initializer_list<BoosterPreviewArrow::Direction> directions, float reach) {
        for (auto direction : directions) {
            auto object = SceneObjectPool::New(m_boosterPreviewArrow->Owner());
            // The arrows become siblings of the booster, so its own turning and scaling do not
            // carry over to them.
            object->SetParent(booster->Owner()->Parent());
            arrows.all.push_back(object->Find<BoosterPreviewArrow>());
            arrows.all.back()->Setup(direction, reach, tint);
        }
        // All arrows share one multiplier. With both lines present, the vertical reach is written
        // last and counts.
        arrows.durationMultiplier = reach / REACH_OF_A_WHOLE_HINT;
    };
    // Without an arrow to copy, the hint consists of the tint and the raised booster.
    if (!m_boosterPreviewArrow) return arrows;
    if (booster->HasFlags(BlastFlag::Horizontal))
        create({left, right}, booster->GetBlastSize(BlastFlag::Horizontal).x / 2);
    if (booster->HasFlags(BlastFlag::Vertical)) create({up, down}, booster->GetBlastSize(BlastFlag::Vertical).y / 2);
    return arrows;
}

COMPONENT(BoosterHighlightEffect);

}  // namespace game::boosters
