// Rock is an obstacle that ignores matches beside it. Only blasts and other direct hits wear it down.
#pragma once
#include "core/objects/Destroyable.h"
#include "core/objects/LevelElement.h"

namespace game::mechanics {

class Rock : public objects::Destroyable, public objects::ICriticalCameraObject {
public:
    static constexpr int EDITOR_MAX_HEALTH = 3;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override {}

    bool IsStatic() const;

    bool IsCriticalForCamera() override { return IsStatic(); }

protected:
    void RegisterComponentTypes() override;
};

}  // namespace game::mechanics
