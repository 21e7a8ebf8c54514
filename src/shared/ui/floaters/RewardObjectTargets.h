// The places to which rewards fly. A screen registers one for each item that it keeps, by code or by a component:
//   "RewardObjectTarget": { "m_definitions": [ { "ItemType": "PowerUp", "ItemId": "Hammer" } ] }
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/RewardDisplay.h"

namespace game::ui {

class RewardObjectTargets : public ConfigAsset {
public:
    using Definition = records::RewardObjectTargetDefinition;
    using Condition = Definition::TargetingCondition;

    const std::vector<Ref<Definition>>& Targets() const { return m_targets; }

    bool AnyFloatingTarget() const;  // True while a reward is in flight.

    static bool ConditionMet(Condition source, Condition target);
    // Returns the first match, or null. The target of an avatar matches every id.
    Ref<Definition> FindTarget(records::ItemType itemType, const std::string& itemId,
                               Condition condition = Condition::Any) const;
    Ref<Definition> AddTarget(records::ItemType itemType, const std::string& itemId,
                              Condition condition = Condition::Any);
    Ref<Definition> FindOrAddTarget(records::ItemType itemType, const std::string& itemId,
                                    Condition condition = Condition::Any);
    // Returns the stored definition, not the given one. The highlighted object is raised during flights, and afterwards
    // it is active if isActive says so.
    Ref<Definition> AddTarget(const Definition& definition, const Ref<Entity>& targetTransform,
                              std::optional<Vec2> position, Condition condition,
                              const Ref<Entity>& highlighted = nullptr, bool isActive = true);
    void RemoveTarget(const Ref<Definition>& definition);

    // These call back every definition of the item.
    void OnStart(records::ItemType itemType, const std::string& itemId, int count) const;
    void OnReachTarget(records::ItemType itemType, const std::string& itemId, int count) const;

private:
    void Notify(Action<int> Definition::* callback, records::ItemType itemType, const std::string& itemId,
                int count) const;
    std::vector<Ref<Definition>> m_targets;
};

// Registers its object as the target of some items for as long as it exists.
class RewardObjectTarget : public Component {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDestroyed() override;

private:
    struct Item {
        records::ItemType ItemType = records::ItemType::Currency;
        std::string ItemId;

        void Describe(Fields& f) { f("ItemType", ItemType)("ItemId", ItemId); }
    };

    void Refresh();
    void Register();
    void Unregister();

    Ref<Entity> m_customFlightTarget;
    RewardObjectTargets::Condition m_targetingPrecondition = RewardObjectTargets::Condition::Any;
    bool m_disabledWhenNotTargeted = false;
    std::vector<Item> m_definitions;
    std::vector<Ref<RewardObjectTargets::Definition>> m_registered;
    Inject<RewardObjectTargets> m_targets;
};

}  // namespace game::ui
