#include "core/rules/safeguard/HeldTemplate.h"

#include "core/level/root/TemplateManager.h"
#include "engine/core/Game.h"

namespace game::rules {

CountResult CountHeldTemplate(const Ref<Entity>& held, int matchIndex, const ObjectScope& scope) {
    auto counter = held ? held->Find<IMechanicCounterProvider>() : nullptr;
    if (!counter || !scope.TemplateManager) return {};
    ObjectScope inside = scope;
    inside.ScopeKind = ObjectScope::Kind::Potential;
    inside.CheckerGuid = scope.TemplateManager->GetSpawnableTemplateGuid(held);
    inside.CheckerMatchIndex = matchIndex;
    inside.HpOrState = 1;
    return counter->OnCount(inside);
}

}  // namespace game::rules
