// The super bomb: while its event is charged, a second disc bird follows the first one at the same place.
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::events {
// Takes over the settings of the super bomb event and lets a second, enlarged ball follow a
// booster that has just been activated. SetupSuperBomb fills m_superBombStatus, which
// ActivateBooster reads before it starts SpawnSuperBombTask. The task creates the bomb once the
// first explosion runs or the wait is over, puts it at the front of the queue and lets it grow.
// Meanwhile the pending count keeps IsBusy true, so the bomb gets its turn only after the task has
// ended.
class SuperBombEvent;
}

namespace game::boosters {

static constexpr double LONGEST_WAIT = 1.4;  // In seconds, for the first bird's explosion.

void BoosterManager::SetupSuperBomb() {
    bool isUsable = m_gameModeService && m_gameModeService->Rules().SuperBombUsable && m_eventQuery;
    auto event = isUsable ? m_eventQuery->GetEndedOrCurrentEvent<events::SuperBombEvent>() : nullptr;
    auto bomb = event.As<contracts::ISuperBombEvent>();
    if (bomb && bomb->SuperBombActive()) m_superBombStatus = {true, bomb->WaitBeforeExplode(), bomb->SizeModifier()};
    if (auto& core = m_tevikLevel->CoreManagerRef())
        core->CoreManagerBase::IsSuperBombActive = m_superBombStatus.SuperBombActive;
}

Task<> BoosterManager::SpawnSuperBombTask(Ref<BoosterBall> previousBooster) {
    struct Pending {  // However it ends, the queue goes on.
        int& count;
        // Leaving before Begin must not lower a count that was never raised.
        bool isCounted = false;

        void Begin() {
            ++count;
            isCounted = true;
        }

        ~Pending() { count -= isCounted; }
    } pending{m_pendingSuperBombSpawns};

    auto ct = DestroyToken();
    auto flags = previousBooster->BlastFlags();
    int amount = previousBooster->GetMatchAmount();
    double start = Time::Unscaled();
    auto passed = [&] { return Time::Unscaled() - start; };
    auto isHeldUp = [&] {
        // While the camera holds things up the clock starts anew, so the limit runs from the end
        // of its movement.
        if (IsCameraMovingDelayActive()) start = Time::Unscaled();
        return passed() <= LONGEST_WAIT;
    };

    while (!m_boosterExplosion->ExplosionActive() && isHeldUp()) co_await NextFrame(ct);
    auto object = CreateBooster(flags, amount, previousBooster->Owner()->Position(), records::BoosterFormType::Matched,
                                /*isBrandedSpell=*/false, /*isMergeable=*/true);
    auto bomb = object ? object->Find<BoosterBall>() : nullptr;
    if (!bomb) co_return;
    bomb->SetupSuperBomb(m_superBombStatus.SizeModifier);
    // Counted before it is queued, so that OnFrame cannot start the bomb before it has grown.
    pending.Begin();
    InsertActivatedBoosterToQueueFront(bomb);
    while (m_boosterExplosion->ExplosionActive() && isHeldUp()) co_await NextFrame(ct);
    if (passed() > LONGEST_WAIT)
        LogError("[Super Bomb] Exploding waited for " + std::to_string(passed()) +
                 " seconds, which is longer than expected. Proceeding with booster activation to avoid blocking the "
                 "game.");

    Vec2 scale = object->LocalScale() * m_superBombStatus.SizeModifier;
    object->SetLocalScale(scale * 0.1f);
    bomb->DelayActivation();
    // The time already passed is part of the wait. With a wait of 2 and 0.8 passed, 1.2 are left:
    // 0.5 for growing and 0.7 for the final delay.
    float wait = m_superBombStatus.WaitBeforeExplode, left = std::max(0.0f, wait - static_cast<float>(passed()));
    float growth = Clamp(left, 0.01f, 0.5f);
    if (left > 0) Signals::Send(contracts::HapticsSignals::SuperBombEffectEvent{left});
    for (float progress = 0; progress < 1 && object;) {
        progress += Time::Delta() / growth;
        object->SetLocalScale(scale * Clamp01(progress));
        co_await NextFrame(ct);
    }
    co_await Delay(Clamp(left - growth, 0.0f, wait), ct);
}

}  // namespace game::boosters
