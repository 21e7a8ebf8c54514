#include "core/hud/widgets/ExtraMovesFloater.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"

namespace game::hud {

void ExtraMovesFloater::Describe(Fields& f) { STORED(m_image, m_curve, m_timer, m_horizontalDisplacement); }

void ExtraMovesFloater::Setup(const Ref<Sprite>& image, Vec2 target, Action<> onComplete, float timerMultiplier) {
    if (!image) return;
    m_image->SetSprite(image);
    m_timer *= timerMultiplier;
    Setup(target, std::move(onComplete));
}

void ExtraMovesFloater::Setup(Vec2 target, Action<> onComplete) {
    StartRoutine(MoveSequence(target, std::move(onComplete)));
}

Routine ExtraMovesFloater::MoveSequence(Vec2 end, Action<> onComplete) {
    Vec2 start = OwnerPtr()->Position();
    for (float elapsed = 0; elapsed < m_timer;) {
        elapsed += Time::Delta();
        float t = Clamp01(m_curve.Evaluate(elapsed / m_timer));
        OwnerPtr()->SetPosition(Lerp(start, end - Vec2{m_horizontalDisplacement * (1 - t), 0}, t));
        co_await Frames();
    }
    if (onComplete) onComplete();
    Destroy(Owner());
}

COMPONENT(ExtraMovesFloater);

}  // namespace game::hud
