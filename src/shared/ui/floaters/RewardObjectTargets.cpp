/*
 * Keeps the list of places to which rewards fly, and lets scene objects enter themselves in it.
 * Definitions are shared objects: a flight counts itself in the one that the search returned, and
 * screens that register the same item can end up with the same one. The component registers its
 * items when enabled, checks them again shortly after its start and removes them when destroyed.
 */
#include "shared/ui/floaters/RewardObjectTargets.h"

#include "engine/core/Game.h"
#include "framework/runtime/SceneObjectExtensions.h"

namespace game::ui {

using records::ItemType;
using Definition = RewardObjectTargets::Definition;

// Sees only definitions that are still in the list; a flight to a removed one no longer counts.
bool RewardObjectTargets::AnyFloatingTarget() const {
    return std::ranges::any_of(m_targets, [](auto& target) { return target->FliersActive > 0; });
}

bool RewardObjectTargets::ConditionMet(Condition source, Condition target) {
    return source == Condition::Any || target == Condition::Any || source == target;
}

// The order of registration decides, not the closest condition: if an Any entry was added before a
// HomeTab entry for the same item, a search for HomeTab returns the Any entry.
Ref<Definition> RewardObjectTargets::FindTarget(ItemType itemType, const std::string& itemId,
                                                Condition condition) const {
    for (auto& target : m_targets)
        if (target->ItemType == itemType && ConditionMet(target->Condition, condition) &&
            (itemType == ItemType::Avatar || target->ItemId == itemId))
            return target;
    return nullptr;
}

Ref<Definition> RewardObjectTargets::AddTarget(ItemType itemType, const std::string& itemId, Condition condition) {
    auto target = New<Definition>();
    target->ItemType = itemType;
    target->ItemId = itemId;
    target->Condition = condition;
    return m_targets.emplace_back(target);
}

Ref<Definition> RewardObjectTargets::FindOrAddTarget(ItemType itemType, const std::string& itemId,
                                                     Condition condition) {
    auto found = FindTarget(itemType, itemId, condition);
    return found ? found : AddTarget(itemType, itemId, condition);
}

// Of the given definition only the type and id are used. A match is overwritten, so the last
// caller sets the place for all who share it. The condition is written as well, because the match
// may differ: a stored Any entry becomes HomeTab when registered again with HomeTab. Without a
// highlighted object, the former highlight stays.
Ref<Definition> RewardObjectTargets::AddTarget(const Definition& definition, const Ref<Entity>& targetTransform,
                                               std::optional<Vec2> position, Condition condition,
                                               const Ref<Entity>& highlighted, bool isActive) {
    auto target = FindOrAddTarget(definition.ItemType, definition.ItemId, condition);
    target->Position = position;
    target->TargetTransform = targetTransform;
    target->Condition = condition;
    if (highlighted) target->HighlightInfo = {highlighted, isActive};
    return target;
}

void RewardObjectTargets::RemoveTarget(const Ref<Definition>& definition) { std::erase(m_targets, definition); }

// Conditions are ignored here, so the home and the other definitions of an item are both told. The
// copied list also keeps a definition alive if a callback removes it, and it is still called in
// this round.
void RewardObjectTargets::Notify(Action<int> Definition::* callback, ItemType itemType, const std::string& itemId,
                                 int count) const {
    for (auto& target : std::vector(m_targets))  // A callback may add or remove targets.
        if (auto call = (*target).*callback; call && target->ItemType == itemType && target->ItemId == itemId)
            call(count);
}

void RewardObjectTargets::OnStart(ItemType itemType, const std::string& itemId, int count) const {
    Notify(&Definition::OnStart, itemType, itemId, count);
}

void RewardObjectTargets::OnReachTarget(ItemType itemType, const std::string& itemId, int count) const {
    Notify(&Definition::OnReachTarget, itemType, itemId, count);
}

void RewardObjectTarget::Describe(Fields& f) {
    f("m_customFlightTarget", m_customFlightTarget)("m_targetingPrecondition", m_targetingPrecondition);
    f("m_disabledWhenNotTargeted", m_disabledWhenNotTargeted)("m_definitions", m_definitions);
}

void RewardObjectTarget::OnStart() {
    constexpr float REFRESH_DELAY = 2;  // By then, a screen that shared the definitions has removed them.
    runtime::SceneBehaviourExt::DoAfterDelay(Ref<Component>(this), REFRESH_DELAY, {this, &RewardObjectTarget::Refresh});
    // Switching the object off does not unregister it, so flights still find it while it is
    // hidden.
    if (m_disabledWhenNotTargeted) Owner()->SetActive(false);
}

void RewardObjectTarget::OnEnabled() { Refresh(); }

void RewardObjectTarget::OnDestroyed() { Unregister(); }

// The first definition decides for all. If another screen shared it and removed it on closing, it
// is missing from the list, and the whole set is registered anew. Unregister comes first so that
// no leftovers stay in m_registered.
void RewardObjectTarget::Refresh() {
    if (!m_targets) return;
    if (!m_registered.empty() && std::ranges::count(m_targets->Targets(), m_registered.front()) > 0) return;
    Unregister();
    Register();
}

// Without items, only the component is destroyed, not its object. A custom flight target changes
// where icons land, but the highlight still goes to the owner.
void RewardObjectTarget::Register() {
    if (m_definitions.empty()) return Destroy(Ref<Component>(this));
    auto place = m_customFlightTarget ? m_customFlightTarget : Owner();
    for (auto& item : m_definitions)
        m_registered.push_back(m_targets->AddTarget({.ItemType = item.ItemType, .ItemId = item.ItemId}, place,
                                                    std::nullopt, m_targetingPrecondition, Owner(),
                                                    !m_disabledWhenNotTargeted));
}

void RewardObjectTarget::Unregister() {
    for (auto& definition : std::exchange(m_registered, {}))
        if (m_targets) m_targets->RemoveTarget(definition);
}

COMPONENT(RewardObjectTarget);

static void InstallRewardTargets(Container& c) { c.Single<RewardObjectTargets>(); }

INSTALLER("App", InstallRewardTargets);

}  // namespace game::ui
