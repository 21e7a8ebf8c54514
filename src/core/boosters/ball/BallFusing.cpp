// Two equal birds that touch become one of the next kind.
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::boosters {

using records::BlastFlag;

static Ref<BoosterBall> BallOf(const Ref<Collider>& collider) {
    return collider->OwnerPtr()->FindInParents<BoosterBall>();
}

void BoosterBall::OnTriggerEnter(const Ref<Collider>& other) {
    auto ball = BallOf(other);
    if (ball && ball != this) AttemptMergeWithBooster(ball);
}

void BoosterBall::OnTriggerExit(const Ref<Collider>& other) {
    if (!m_mergeQueue.empty()) std::erase(m_mergeQueue, BallOf(other));
}

// TryFuseBoosters() is asked last, so it is not called while either ball explodes. A pair that
// cannot fuse yet but is mergable waits in m_mergeQueue, where OnUpdate() tries it again.
void BoosterBall::AttemptMergeWithBooster(const Ref<BoosterBall>& other) {
    if (!other || !m_boosterManager) return;
    if (!IsExploding() && !other->IsExploding() && m_boosterManager->TryFuseBoosters(this, other)) {
        // FourWay is asked before Horizontal, because flags that cover both directions may answer
        // to either. So Horizontal leads to FourWay, and FourWay to Circle.
        auto next = HasFlags(BlastFlag::FourWay)      ? BlastFlag::Circle
                    : HasFlags(BlastFlag::Horizontal) ? BlastFlag::FourWay
                                                      : BlastFlag::Horizontal;
        StartRoutine(BoosterFuseSequence(other, next));
    } else if (m_boosterManager->AreMergable(this, other)) {
        // OnUpdate() comes back here each frame for the partner in front, so without this test the
        // queue would grow by one entry per frame.
        if (std::find(m_mergeQueue.begin(), m_mergeQueue.end(), other) == m_mergeQueue.end())
            m_mergeQueue.push_back(other);
        RegisterUpdate();
    }
}

// Only the front partner is tried in a frame. It keeps its place while it is mergable and
// otherwise makes room for the next. An empty queue ends the updates until RegisterUpdate() is
// called again.
void BoosterBall::OnUpdate() {
    if (m_mergeQueue.empty()) return UnregisterUpdate();
    auto first = m_mergeQueue.front();
    if (first && m_boosterManager->AreMergable(this, first))
        AttemptMergeWithBooster(first);
    else
        m_mergeQueue.erase(m_mergeQueue.begin());
}

// While two birds fly together nothing else moves them. Whatever ends that, they are free again.
struct BoosterBall::Flight {
    Ref<BoosterBall> ball, smaller;

    Flight(const Ref<BoosterBall>& ball, const Ref<BoosterBall>& partner, const Ref<BoosterBall>& smaller)
        : ball(ball), smaller(smaller) {
        ball->m_isMerging = true;
        ball->m_mergingWith = partner;
        ball->PlayMergeAnimation();
        if (ball == smaller) Lift(-1);
        auto body = ball->RigidBody2D();
        // A kinematic body ignores forces but still moves by its velocity, so both velocities are
        // cleared; otherwise it would drift against SetPosition().
        body->SetType(BodyType::Kinematic);
        body->SetVelocity({});
        body->SetAngularVelocity(0);
    }

    // With a copy the destructor would lift the order twice: 5 goes to 4, back to 5, then to 6.
    Flight(const Flight&) = delete;

    ~Flight() {
        if (!ball) return;
        if (ball == smaller) Lift(1);
        ball->RigidBody2D()->SetType(BodyType::Dynamic);
        ball->m_isMerging = false;
        ball->m_mergingWith = nullptr;
    }

    void Lift(int places) const {  // The larger one is drawn in front.
        for (auto& animator : ball->m_animations)
            if (auto renderer = animator->Renderer()) renderer->SetOrder(renderer->Order() + places);
    }
};

Routine BoosterBall::BoosterFuseSequence(Ref<BoosterBall> other, BlastFlag newFlags) {
    constexpr float DURATION = 0.4f;
    // The level is taken before the flight, because other may be gone after any of its frames.
    // Levels 0 and 2 give 2.
    int level = std::max(m_boosterLevel, other->m_boosterLevel);
    {
        Ref<BoosterBall> self = this, smaller = m_boosterLevel < other->m_boosterLevel ? self : other;
        // Both end with this block, so the bodies are free and the draw order is restored before
        // one ball is disposed of and this one takes its new form. On equal levels other counts as
        // the smaller.
        Flight own(self, other, smaller), others(other, self, smaller);
        if (m_triggerCollider) m_triggerCollider->SetEnabled(false);
        PlayBoosterAudio(records::BoosterActionType::Merge, 0);
        // Each ball covers half the distance. From x = 4 and x = 0 half is 2, so after 0.2 of 0.4
        // seconds they are at 3 and 1, and they meet at 2.
        Vec2 from = Owner()->Position(), otherFrom = other->Owner()->Position(), half = (from - otherFrom) / 2;
        for (float time = 0; time < DURATION;) {
            time += Time::Delta();
            Owner()->SetPosition(from - half * (time / DURATION));
            if (other) other->Owner()->SetPosition(otherFrom + half * (time / DURATION));
            co_await Frames(1);
        }
    }
    if (other) {
        other->SetIsExploding(false);
        runtime::SceneObjectPool::Dispose(other->Owner());
    }
    BecomeNextKind(newFlags, level);
}

void BoosterBall::BecomeNextKind(BlastFlag newFlags, int level) {
    auto* parameters = Parameters();
    m_blastFlags = newFlags;
    m_boosterFormType = records::BoosterFormType::Fused;
    if (parameters && parameters->boosterMergeSizeIncrease) ++level;
    // Without parameters, two level 0 birds that become a Circle go from 0 to 1 here, and
    // ForceBigSizeIfNeeded() then makes it 2.
    if (newFlags == BlastFlag::Circle && level == 0 && !(parameters && parameters->boosterGuskAllowSmallSizeFromMerge))
        level = 1;
    // The increase can give 3, which is cut to 2. The inner min keeps the lower bound from passing
    // the upper one.
    m_boosterLevel =
        Clamp(level, parameters ? std::min(parameters->boosterMinimumSize, MaxBoosterLevel) : 0, MaxBoosterLevel);
    ForceBigSizeIfNeeded();

    if (m_triggerCollider) m_triggerCollider->SetEnabled(true);
    UpdateSprite(/*firstTime=*/false, /*frozen=*/false);
    UpdateSize();
    UpdateParticles();
    Signals::Send(
        contracts::BoosterFormedEvent{records::BoosterFormType::Fused, GetBoosterIntegerType(), m_boosterLevel});
    ShowAppearance();
}

}  // namespace game::boosters
