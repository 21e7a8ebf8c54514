// Small components that the level gives to moving things.
#pragma once
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game {
class PhysicsMaterial;
}  // namespace game

namespace game::objects {

// After an object was put back into the play area it is left alone for a while.
class OutOfBoundsCooldownHandler : public runtime::SceneBehaviour {
public:
    void OnFrame() override;

    void SetCooldown(float seconds) { m_cooldown = seconds; }

    bool IsOnCooldown() const { return m_cooldown > 0; }

private:
    float m_cooldown = 0;
};

class VelocityLimiter : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnUpdate() override;
    runtime::FloatReference MaxVelocityRef;  // It is set before the first frame.

private:
    float m_maxSqrtVelocity = 64;  // The square of the limit.
    Ref<Body> m_body;
};

// Makes the object slippery when the game parameters want that.
class PhysicsMaterialSwapper : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void SwapToFrictionless();

private:
    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<PhysicsMaterial> m_swapMaterial;
};

// Takes another object along. It is the other that follows.
class TransformFollower : public runtime::SceneBehaviour {
public:
    void OnStart() override;
    void OnUpdate() override;
    Ref<Entity> TargetTransform;
};

// Gives the polygon collider on its object the shape of a regular polygon.
class PolygonColliderShape2D : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    int PolyType() const { return m_polygonSides; }

    float Radius() const { return m_radius; }

    float Rotation() const { return m_rotation; }

private:
    int m_polygonSides = 4;
    float m_radius = 0.5f, m_rotation = 0;
    Vec2 m_offset;
};

// These two mark objects for tools that draw or dress templates. The game itself does not read them.
class ExcludeFromSorting : public runtime::SceneBehaviour {};

class ExcludeFromSpriteOverride : public runtime::SceneBehaviour {  // It belongs on an object with a sprite.
public:
    void OnStart() override;
};

}  // namespace game::objects
