#include "core/mechanics/water/WaterLocks.h"

#include "audio/Core.h"
#include "core/mechanics/water/Waterfall.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/RichText.h"

namespace game::mechanics {

static constexpr auto OPENING_SOUND = "gameplay/waterlock_break";

// --- LockWater

void LockWater::Describe(Fields& f) {
    Lock::Describe(f);
    f("m_goalSprite", m_goalSprite);
}

void LockWater::UpdateVisuals() {
    if (!m_goalSpriteMapping) return;
    m_goalSprite->SetSprite(Rainbow() ? m_goalSpriteMapping->GenericMatchableSprite()
                                      : m_goalSpriteMapping->GetMatchableSprite(MatchIndex(), /*magic=*/false));
}

void LockWater::SetNumber(int number, bool soundEffect) {
    m_text->SetText(std::to_string(number));
    PlayNumberUpdateAudio(soundEffect);
}

void LockWater::PlayDestroyAnimation() { Find<Waterfall>()->Open(Level()); }

void LockWater::PlayLockOpenAudio() { audio::Core::PostEvent(OPENING_SOUND); }

Routine LockWater::DelayedDestroySelf() {
    return Find<Waterfall>()->ReleaseWaterAndVanish([this] { onDestroyed(); });
}

COMPONENT(LockWater);

// --- ObjectLockWater

void ObjectLockWater::PlayDestroyAnimation() { Find<Waterfall>()->Open(Level()); }

void ObjectLockWater::PlayLockOpenAudio() { audio::Core::PostEvent(OPENING_SOUND); }

Routine ObjectLockWater::DelayedDestroySelf() {
    return Find<Waterfall>()->ReleaseWaterAndVanish([this] { onDestroyed(); });
}

COMPONENT(ObjectLockWater);

}  // namespace game::mechanics
