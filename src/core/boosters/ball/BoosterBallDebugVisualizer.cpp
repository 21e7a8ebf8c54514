/*
 * Fits three outlines to a booster's blast shapes and writes one size as text while a user
 * preference is set. On each refresh the preference decides whether the container is active, and
 * only then are the shapes and sizes read from the BoosterBall.
 */
#include "core/boosters/ball/BoosterBallDebugVisualizer.h"

#include "core/boosters/ball/BoosterBall.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/RichText.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::boosters {

using records::BlastFlag;

void BoosterBallDebugVisualizer::Describe(Fields& f) {
    f("m_debugContainer", m_debugContainer)("m_debugText", m_debugText);
    f("m_debugVisualizerHorizontal", m_debugVisualizerHorizontal);
    f("m_debugVisualizerVertical", m_debugVisualizerVertical);
    f("m_debugVisualizerCircular", m_debugVisualizerCircular);
}

void BoosterBallDebugVisualizer::RefreshDebugVisuals() {
    bool isShown = m_userPrefs && m_userPrefs->GetBool(DEBUG_EXPLOSION_PREVIEW);
    m_debugContainer->SetActive(isShown);
    if (!isShown) return;
    auto ball = Find<BoosterBall>();
    float scale = Owner()->WorldScale().y;
    auto show = [&](const Ref<SpriteRenderer>& outline, BlastFlag shape, float perUnit) {
        outline->SetEnabled(ball->HasFlags(shape));
        // Dividing by the owner's scale cancels it out. A circle of size 2 at a scale of 0.5 gets
        // 2 * (2 / 0.5) = 8.
        if (outline->IsEnabled()) outline->SetSize(ball->GetBlastSize(shape) * (perUnit / scale));
    };
    show(m_debugVisualizerHorizontal, BlastFlag::Horizontal, 1);
    show(m_debugVisualizerVertical, BlastFlag::Vertical, 1);
    show(m_debugVisualizerCircular, BlastFlag::Circle, 2);  // The size is twice its radius.
    // With Vertical masked out, a ball that has both lines is measured by its horizontal one.
    Vec2 size = ball->GetBlastSize(ball->BlastFlags() & ~BlastFlag::Vertical);
    m_debugText->SetText(WriteJson(std::min(size.x, size.y)).Write());
}

COMPONENT(BoosterBallDebugVisualizer);

}  // namespace game::boosters
