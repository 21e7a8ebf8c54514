// Contracts through which the safeguard, magic and rescuables use mechanics without knowing their classes.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/objects/GoalElement.h"
#include "engine/core/Math.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {

// Locks, dispensers and lock mechanisms implement this, so that the safeguard supplies them and magic helps them.
class ICollector : public IGoalCollector {
public:
    enum class Kind { Lock, ObjectLock, Dispenser, PufferfishDispenser, LockMechanism };

    virtual Kind CollectorKind() = 0;
    virtual int RequiredAmountLeft() = 0;
    virtual void AddCollectedAmountSafeguard(int amount) = 0;

    virtual bool RequiresKey() { return false; }

    virtual bool IsPortalExit() { return false; }

    // A lock mechanism returns false while it does not collect.
    virtual bool Collecting() { return true; }

    virtual bool DeprioritizeAsMagicMatchableTarget() { return false; }
};

// An element implements this when magic must not treat it as one plain object with its template's guid.
class IMagicTarget {
public:
    virtual ~IMagicTarget() = default;

    // A breakable bar returns its targetable sub-blocks, which magic aims at instead of the bar.
    virtual std::optional<std::vector<Ref<Entity>>> MagicParts() { return {}; }

    // Returns the guid by which goals know what it gives, or nothing for its template's guid.
    virtual std::string CollectionGuid() { return ""; }

    // A rope returns its middle piece. The flyer goes there, and that object's IBlastable takes the hit.
    virtual Ref<Entity> MagicHitPoint() { return nullptr; }

    // Paint objects and paint balls return their colour, because they help with goals of that colour.
    virtual std::optional<int> PaintColor() { return {}; }

    // A nested destroyable that is an original, and not fragile, returns true.
    virtual bool IsLargePigBalloon() { return false; }
};

class IForceField {
public:
    virtual ~IForceField() = default;
    // Returns zero outside the field.
    virtual Vec2 GetForceDirectionAtPoint(Vec2 point) = 0;
};

// These mark a component's object as a key, a pufferfish, a leaf pile (with a polygon collider) or a gravity field.
struct IKey {
    virtual ~IKey() = default;
};

struct IPufferfish {
    virtual ~IPufferfish() = default;
};

struct ILeafPile {
    virtual ~ILeafPile() = default;
};

struct IGravityField {
    virtual ~IGravityField() = default;
};

// The force fields that a level places.
class ForceFields {
public:
    ForceFields() = default;
    explicit ForceFields(const Ref<level::TevikLevel>& level);

    bool Empty() const { return m_fields.empty(); }

    // Returns the average direction of the fields that act on the point, or nothing when none does.
    std::optional<Vec2> DirectionAt(Vec2 point) const;

private:
    std::vector<Ref<IForceField>> m_fields;
};

}  // namespace game::objects
