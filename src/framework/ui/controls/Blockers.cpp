#include "framework/ui/controls/Blockers.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"

namespace game::ui {

COMPONENT(TouchBlocker);

void InteractionBlocker::BlockInteractions(bool block) {
    if (!block) {
        // The record is used instead of a search, which would miss a canvas that was deactivated in between.
        for (auto& [raycaster, wasEnabled] : std::exchange(m_raycastersStates, {}))
            if (raycaster) raycaster->SetEnabled(wasEnabled);
        return;
    }
    for (auto& raycaster : Scenes::FindAll<Raycaster>()) {
        if (std::ranges::any_of(m_raycastersStates, [&](auto& state) { return state.first == raycaster; })) continue;
        m_raycastersStates.emplace_back(raycaster, raycaster->IsEnabled());
        raycaster->SetEnabled(false);
    }
}

static void InstallInteractionBlocker(Container& c) { c.Single<InteractionBlocker>(); }

INSTALLER("App", InstallInteractionBlocker);

}  // namespace game::ui
