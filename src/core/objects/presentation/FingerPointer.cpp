/*
 * Runs one routine for the length of a level that plays a clip over a suitable piece whenever the
 * idle timer fills up. OnStart prepares the timer, the level and the signals before it starts the
 * routine, since Point uses the level without checking it. Matches and activated boosters set the
 * shared timer back to zero through ResetTimer.
 */
#include "core/objects/presentation/FingerPointer.h"

#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/tween/ClipPlayer.h"
#include "foundation/records/Presentation.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::objects {

void FingerPointer::Describe(Fields& f) { f("m_fingerFrequency", m_fingerFrequency); }

void FingerPointer::OnStart() {
    // Starting with a full timer shows the first hint right after the settling time, unless a
    // match or a booster resets it before then.
    m_timer = m_fingerFrequency;
    for (auto& child : Owner()->Children()) child->SetActive(false);
    m_tevikLevel = Scenes::Find<level::TevikLevel>();
    m_subscriptions.Add(Signals::Connect<contracts::MatchablesMatchedEvent>(this, &FingerPointer::ResetTimer));
    m_subscriptions.Add(Signals::Connect<contracts::BoosterActivatedEvent>(this, &FingerPointer::ResetTimer));
    if (m_tevikLevel) StartRoutine(Point());
}

void FingerPointer::OnDestroyed() {
    m_subscriptions.Clear();
    SceneBehaviour::OnDestroyed();
}

Routine FingerPointer::Point() {
    constexpr float SETTLING_SECONDS = 2;
    auto animation = Find<ClipPlayer>();
    while (!m_tevikLevel->IsLevelRunning()) co_await Frames(1);
    co_await Seconds(SETTLING_SECONDS);
    while (m_tevikLevel->IsLevelRunning()) {
        m_timer += Time::Delta();
        if (m_timer >= m_fingerFrequency) {
            // The timer stands still while the clip plays, so the next hint comes a full
            // m_fingerFrequency after the clip has ended.
            ResetTimer();
            Owner()->SetPosition(FindFingerPosition());
            animation->Play();
            while (animation->IsPlaying()) co_await Frames(1);
        }
        co_await Frames(1);
    }
}

Vec2 FingerPointer::FindFingerPosition() {
    auto placeOfOne = [&](auto& pieces) {
        return data::ListExt::At(pieces, m_random.Range(0, static_cast<int>(pieces.size())))->Owner()->Position();
    };
    if (auto& birds = m_tevikLevel->Boosters()->Boosters(); !birds.empty()) return placeOfOne(birds);
    if (auto groups = m_tevikLevel->Matcher()->FindAllMatches(); !groups.empty()) return placeOfOne(groups[0]);
    // With neither a booster nor a group, it points at the first matchable, or at a default
    // position if there is none.
    auto singles = m_tevikLevel->Spawner()->GetMatchables();
    return singles.empty() ? Vec2() : singles[0]->Owner()->Position();
}

COMPONENT(FingerPointer);

}  // namespace game::objects
