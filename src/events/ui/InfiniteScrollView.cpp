#include "events/ui/InfiniteScrollView.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"

namespace game::events {

void ScrollViewAnimator::Describe(Fields& f) {
    STORED(m_shiftAnimationDuration, m_orbIncreaseAnimationDuration, m_mainItemTargetScale, m_defaultScale);
}

Task<> ScrollViewAnimator::AnimateShiftAsync(std::vector<Ref<Entity>> elements, int shiftFrom, int shiftTo) {
    if (elements.size() < 2) co_return;
    // A movement that still runs jumps to its end, so the elements stand one step apart when the step is measured.
    auto sequence = GetSequence(/*complete=*/true);
    float step =
        (elements[1]->LocalPosition().x - elements[0]->LocalPosition().x) * static_cast<float>(shiftFrom - shiftTo);
    for (auto& element : elements)
        sequence->Insert(0, LocalMoveTo(element, element->LocalPosition() + Vec2(step, 0), m_shiftAnimationDuration)
                                ->SetEase(Ease::InOutQuad));
    auto scale = [&](int index, Vec2 to) {
        auto& element = elements[static_cast<std::size_t>(index)];
        sequence->Insert(0, ScaleTo(element, to, m_orbIncreaseAnimationDuration)->SetEase(Ease::OutBack));
    };
    scale(shiftTo, m_mainItemTargetScale);
    scale(shiftFrom, m_defaultScale);
    co_await sequence->Done();
}

COMPONENT(ScrollViewAnimator);

}  // namespace game::events
