/*
 * Turns entries into the trigger into RescueAreaReachedEvent signals, for rescuables and for
 * bubbles, depending on two switches. Apply() and SaveTo() carry these switches between the level
 * record and the fields, so a new setting has to be added to both.
 */
#include "core/mechanics/rescue/RescueArea.h"

#include "core/level/format/ElementRecords.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/objects/Matchable.h"
#include "core/objects/elements/Rescuable.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

using contracts::RescueAreaReachedEvent;
using level::RescueAreaData;

void RescueArea::Describe(Fields& f) { f("countRescuable", m_countRescuable)("countMatchable", m_countMatchable); }

void RescueArea::Apply(const RescueAreaData& data) {
    m_countRescuable = data.CountRescuable;
    m_countMatchable = data.CountMatchable;
}

void RescueArea::SaveTo(RescueAreaData& data) const {
    data.CountRescuable = m_countRescuable;
    data.CountMatchable = m_countMatchable;
}

void RescueArea::OnTriggerEnter(const Ref<Collider>& other) {
    if (!other->IsActiveAndEnabled()) return;
    auto rescuable = m_countRescuable ? other->Owner()->FindInParents<objects::Rescuable>() : nullptr;
    // The rescuable itself decides whether its arrival counts, and a false answer sends nothing. A
    // bubble below has no such check, so it is reported again whenever it enters.
    if (rescuable && rescuable->OnRescueAreaReached()) Signals::Send(RescueAreaReachedEvent{rescuable->Owner()});
    auto bubble = m_countMatchable ? other->Owner()->FindInParents<objects::Matchable>() : nullptr;
    if (bubble) Signals::Send(RescueAreaReachedEvent{bubble->Owner()});
}

COMPONENT(RescueArea);
LEVEL_DATA_KIND(RescueArea, RescueAreaData, RescueAreaData, 1, 1, 1);

}  // namespace game::mechanics
