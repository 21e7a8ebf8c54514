/*
 * Registers the obstacle under its component type, finds its mesh on demand and sends a
 * NightmareCloudClearedEvent once the base class has raised its own destroyed event.
 */
#include "core/mechanics/obstacles/Mud.h"

#include "core/objects/ComponentType.h"
#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

void Mud::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_meshVisuals", m_meshVisuals);
}

void Mud::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Mud);
}

Ref<Renderer> Mud::Renderer() {
    // The search runs only while no renderer is set, so one given through SetRenderer wins.
    if (!m_meshVisuals) m_meshVisuals = Owner()->FindInChildren<game::Renderer>();
    return m_meshVisuals;
}

Ref<Entity> Mud::SeparableVisuals() { return Renderer()->Owner(); }

void Mud::RaiseDestroyedEvent(const std::string& templateGuid, int deltaCount, bool cleanUp) {
    Destroyable::RaiseDestroyedEvent(templateGuid, deltaCount, cleanUp);
    // This goes out whatever cleanUp says.
    Signals::Send<contracts::NightmareCloudClearedEvent>();
}

COMPONENT(Mud);

}  // namespace game::mechanics
