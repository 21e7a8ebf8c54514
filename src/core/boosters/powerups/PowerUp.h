// PowerUp: one kind of power-up. It finds what a tap would hit, and performs the effect on the board.
#pragma once
#include "engine/scene/Assets.h"
#include "engine/scene/Entity.h"
#include "foundation/records/Items.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class Matchable;
}

namespace game::boosters {

class PowerUpManager;

class PowerUp : public ConfigAsset {
public:
    using PowerUpItemID = records::InventoryEnums::PowerUpItemID;

    void Describe(Fields& f) override { f("type", m_type)("size", m_size); }

    PowerUpItemID PowerUpType() const { return m_type; }

    // Returns false when there is nothing to act on. Nothing is sent or counted then.
    bool Activate(Vec2 position, const Ref<PowerUpManager>& manager);
    void OnPowerUpActivated(const Ref<PowerUpManager>& manager);
    void Highlight(Vec2 position, const Ref<PowerUpManager>& manager);  // Pulses what would be hit.
    // These are raised above the dark mask while the power-up is aimed. An object may be listed twice.
    std::vector<Ref<Entity>> GetAvailableTargets(const Ref<level::TevikLevel>& level);
    static bool FindClosestRemovablePosition(Vec2 targetPosition, Ref<Entity>& closest);
    static std::vector<Ref<objects::Matchable>> GetColourRemovalTargets(const Ref<level::TevikLevel>& level,
                                                                        Vec2 position);

private:
    bool Blasts() const { return m_type == PowerUpItemID::CherryBomb || m_type == PowerUpItemID::Hammer; }

    template <class Overlay>
    void PlayOverlay(const Ref<PowerUpManager>& manager, Vec2 overlayPosition, Vec2 tapPosition, Action<> effect);
    bool ActivateHammer(Vec2 position, const Ref<PowerUpManager>& manager);
    bool ActivateColourRemoval(Vec2 position, const Ref<PowerUpManager>& manager);
    void ActivateChargedBooster(Vec2 position, const Ref<PowerUpManager>& manager);
    void HighlightBlastArea(Vec2 position, const Ref<level::TevikLevel>& level);

    PowerUpItemID m_type = PowerUpItemID::Undefined;
    float m_size = 0;  // The radius of the blast, in world units.
};

}  // namespace game::boosters
