// Colliders are the shapes that touch each other and are found by queries and taps. Each has the layer of its own
// object and belongs to the nearest Body among its parents; without one it is static. It scales with its object.
//   "CircleCollider": { "radius": 0.2 }                        "BoxCollider": { "size": [1, 0.5], "trigger": true }
//   "PolygonCollider": { "points": [[0, 0], [2, 0], ...] }     any outline that does not cross itself
//   "EdgeCollider": { "points": [[0, 0], [2, 0], ...] }        a line, solid from both sides
#pragma once
#include <span>

#include "engine/Forward.h"
#include "engine/physics/Contact.h"
#include "engine/physics/PhysicsMaterial.h"

class b2Body;
class b2Fixture;

namespace game {

class Shapes;

class Collider : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool IsTrigger() const { return m_trigger; }  // A trigger reports overlaps and stops nothing.

    void SetTrigger(bool trigger);

    Vec2 Offset() const { return m_offset; }

    void SetOffset(Vec2 offset);

    const Ref<PhysicsMaterial>& Material() const { return m_material; }  // If null, the Body's material is used.

    void SetMaterial(const Ref<PhysicsMaterial>& material);
    Ref<Body> GetBody() const;  // Returns null for a collider without a Body.

    // Returns the world bounds of the current shape, even while the collider is disabled.
    virtual Area Bounds() const;
    virtual bool Contains(Vec2 point) const;
    virtual Vec2 Closest(Vec2 point) const;  // Returns the point itself if it is inside.

    bool Touches(const Ref<Collider>& other) const;  // Reflects the last step. Trigger overlaps count.

protected:
    void ShapeChanged();  // Call it after changing the fields that define the shape.

    // Returns the corners in the object's own space, for shapes that have any.
    virtual std::vector<Vec2> Corners() const { return {}; }

    virtual bool IsClosed() const { return true; }

    // Returns what is wrong with the fields, or "".
    virtual std::string Problem() const = 0;
    virtual void Build(Shapes& shapes) const = 0;

private:
    friend class Body;
    friend class Physics;
    friend class Shapes;
    friend class World;

    struct Touch {
        Collider* other;
        bool told;  // True once the listeners have been notified.
    };

    void Follow();  // Takes over the object's transform, layer and Body.
    void Leave();   // Leaves the simulation. What it touched is notified later.
    void RefreshMaterial();
    bool ForgetTouch(const Collider& other);  // Returns whether the listeners had been notified of the touch.
    std::vector<Vec2> WorldCorners() const;
    Touch* FindTouch(const Collider& other);
    bool Ignores(const Collider& other) const;

    bool m_trigger = false;
    Vec2 m_offset;
    Ref<PhysicsMaterial> m_material;

    int m_order = 0;  // Colliders are numbered in the order in which they became active.
    int m_layer = 0;
    bool m_changed = true, m_refused = false;
    Body* m_owner = nullptr;
    b2Body* m_body = nullptr;  // This belongs to its Body, or is a static body of its own.
    Affine m_place;            // It mapped the object's space to the body's when the shape was built.
    std::vector<b2Fixture*> m_fixtures;
    std::vector<Touch> m_touches;
    std::vector<Ref<Collider>> m_ignored;
    uint32_t m_query = 0;  // The last query that found this collider.
};

class CircleCollider : public Collider {
public:
    void Describe(Fields& f) override;

    float Radius() const { return m_radius; }

    void SetRadius(float radius);
    float WorldRadius() const;
    Area Bounds() const override;
    bool Contains(Vec2 point) const override;
    Vec2 Closest(Vec2 point) const override;

protected:
    std::string Problem() const override;
    void Build(Shapes& shapes) const override;

private:
    float m_radius = 0.5f;
};

class BoxCollider : public Collider {
public:
    void Describe(Fields& f) override;

    Vec2 Size() const { return m_size; }

    void SetSize(Vec2 size);

protected:
    std::vector<Vec2> Corners() const override;
    std::string Problem() const override;
    void Build(Shapes& shapes) const override;

private:
    Vec2 m_size{1, 1};
};

class PolygonCollider : public Collider {
public:
    void Describe(Fields& f) override;

    const std::vector<Vec2>& Points() const { return m_points; }

    void SetPoints(std::vector<Vec2> points);

protected:
    std::vector<Vec2> Corners() const override;
    std::string Problem() const override;
    void Build(Shapes& shapes) const override;

private:
    std::vector<Vec2> m_points;
    mutable std::vector<std::vector<Vec2>> m_parts;  // The convex parts are made when first needed.
};

class EdgeCollider : public Collider {
public:
    void Describe(Fields& f) override;

    const std::vector<Vec2>& Points() const { return m_points; }

    void SetPoints(std::vector<Vec2> points, bool closed = false);

protected:
    std::vector<Vec2> Corners() const override;

    bool IsClosed() const override { return false; }

    std::string Problem() const override;
    void Build(Shapes& shapes) const override;

private:
    std::vector<Vec2> m_points;
    bool m_closed = false;
};

}  // namespace game
