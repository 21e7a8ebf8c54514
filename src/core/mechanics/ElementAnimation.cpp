#include "core/mechanics/ElementAnimation.h"

#include "core/level/root/TevikLevel.h"
#include "core/rules/flyers/InGameFlyerManager.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/runtime/Config.h"

namespace game::mechanics {

void PlayAlone(const Ref<objects::SkeletalAnimator>& animator, const Animation& animation) {
    if (!animator) return;
    animator->ClearStack();
    animator->SetAnimation(animation, 0, /*clearTracks=*/false);
}

void PlayThen(const Ref<objects::SkeletalAnimator>& animator, const Animation& first, const Animation& next) {
    if (!animator) return;
    animator->ClearStack();
    animator->PushAnimation(next, 0, /*clearTracks=*/false);
    animator->SetAnimation(first, 0, /*clearTracks=*/false);
}

Routine WaitForAnimation(Ref<objects::SkeletalAnimator> animator) {
    constexpr float LONGEST_SECONDS = 1.5f;
    for (float time = 0; time < LONGEST_SECONDS && animator && !animator->CurrentAnimationEnded();
         time += Time::Delta())
        co_await Frames(1);
}

void EntranceFlight::Start(const Ref<level::TevikLevel>& level, Vec2 from, const Ref<Entity>& element,
                           const Ref<Entity>& figure, Action<float> onLanded) const {
    constexpr float DISPOSE_SECONDS = 0.3f;
    auto flyers = level->IngameFlyerManagerRef();
    auto land = [flyers, figure, onLanded](Ref<Entity> flying, Ref<Entity> target) {
        if (flying) flying->Find<SpriteRenderer>()->SetEnabled(false);
        flyers->DisposeAfterDelay(flying, DISPOSE_SECONDS);
        if (!target) return;
        figure->SetActive(true);
        onLanded(flying ? flying->Angle() : 0);
    };
    auto takeOff = [figure, picture = sprite](Ref<Entity> flying, Ref<Entity>) {
        auto renderer = flying->Find<SpriteRenderer>();
        renderer->SetSprite(picture);
        renderer->SetEnabled(true);
        figure->SetActive(false);
    };
    rules::FlyerSettings settings{.target = element,
                                  .startPosition = from,
                                  .flightPath = curve->CurrentValue(),
                                  .duration = duration,
                                  .startScale = startScale,
                                  .randomiseDirection = tumbles,
                                  .allowFlip = tumbles,
                                  .preventRotation = !tumbles,
                                  .onEnd = land};
    flyers->SpawnFlyer(flyer, settings, takeOff);
}

}  // namespace game::mechanics
