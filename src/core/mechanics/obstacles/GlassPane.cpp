/*
 * Puts the pane in front of the board when it starts, announces its mesh through
 * RegisterGlassPaneEvent, and answers a tap with a sound and, if a template is set, a brief effect
 * where the finger landed.
 */
#include "core/mechanics/obstacles/GlassPane.h"

#include "audio/Core.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Pointer.h"

namespace game::mechanics {

void GlassPane::Describe(Fields& f) { f("TouchEffect", m_touchEffect); }

void GlassPane::OnStart() {
    Owner()->SetLocalDepth(-1);
    // A tap goes to the object that comes last in the tree.
    if (auto level = Owner()->FindInParents<level::TevikLevel>()) level->ChangeObjectLayer(Owner(), level::FOREGROUND);
    if (auto mesh = Owner()->FindInChildren<Renderer>()) Signals::Send(rules::RegisterGlassPaneEvent{mesh});
}

void GlassPane::OnPointerClick(Pointer& pointer) {
    constexpr float EFFECT_SECONDS = 1;
    audio::Core::PostEvent("gameplay/glass/hit", Owner());
    // The template is optional. Without it a tap still makes its sound.
    if (!m_touchEffect) return;
    auto effect = Instantiate(m_touchEffect, Owner());
    effect->SetPositionAndAngle(pointer.World(), 0);
    // The delayed removal keeps repeated taps from piling up effects under the pane.
    Destroy(effect, EFFECT_SECONDS);
}

COMPONENT(GlassPane);

}  // namespace game::mechanics
