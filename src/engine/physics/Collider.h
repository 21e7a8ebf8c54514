// Colliders: the shapes that touch, are found by queries and by touches of the player. Each has the layer of its own
// object and belongs to the nearest Body among its parents; without one it stands still. Scaled objects have scaled
// colliders.
//   "CircleCollider": { "radius": 0.2 }                        "BoxCollider": { "size": [1, 0.5], "trigger": true }
//   "PolygonCollider": { "points": [[0, 0], [2, 0], ...] }     any outline that does not cross itself
//   "EdgeCollider": { "points": [[0, 0], [2, 0], ...] }        a line, solid from both sides
#pragma once
#include <span>

#include "engine/physics/Contact.h"
#include "engine/physics/PhysicsMaterial.h"

class b2Body;
class b2Fixture;

namespace game {

class Body;
class Shapes;

class Collider : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool IsTrigger() const { return m_trigger; }  // tells of touches instead of stopping what comes

    void SetTrigger(bool trigger);

    Vec2 Offset() const { return m_offset; }

    void SetOffset(Vec2 offset);

    const Ref<PhysicsMaterial>& Material() const { return m_material; }  // null: that of the Body

    void SetMaterial(const Ref<PhysicsMaterial>& material);
    Ref<Body> GetBody() const;  // null: it stands still

    // In the world, of the shape as it is now, whether it is switched on or not.
    virtual Area Bounds() const;
    virtual bool Contains(Vec2 point) const;
    virtual Vec2 Closest(Vec2 point) const;  // the point itself when it lies inside

    bool Touches(const Ref<Collider>& other) const;  // as of the last step; also as a trigger

protected:
    void ShapeChanged();  // after a change of the fields that make the shape

    // The corners around it, in the object's own space, for shapes that have some.
    virtual std::vector<Vec2> Corners() const { return {}; }

    virtual bool IsClosed() const { return true; }

    // Says what is wrong with the fields, or nothing.
    virtual std::string Problem() const = 0;
    virtual void Build(Shapes& shapes) const = 0;

private:
    friend class Body;
    friend class Physics;
    friend class Shapes;
    friend class World;

    struct Touch {
        Collider* other;
        bool told;  // its listeners know
    };

    void Follow();  // takes over the object's place, layer and Body
    void Leave();   // out of the simulation; what it touched is told later
    void RefreshMaterial();
    bool ForgetTouch(const Collider& other);  // whether its listeners knew of it
    std::vector<Vec2> WorldCorners() const;
    Touch* FindTouch(const Collider& other);
    bool Ignores(const Collider& other) const;

    bool m_trigger = false;
    Vec2 m_offset;
    Ref<PhysicsMaterial> m_material;

    int m_order = 0;  // in which they became active
    int m_layer = 0;
    bool m_changed = true, m_refused = false;
    Body* m_owner = nullptr;
    b2Body* m_body = nullptr;  // its Body's, or one of its own that stands still
    Affine m_place;            // from its object's space to that of the body, when the shape was built
    std::vector<b2Fixture*> m_fixtures;
    std::vector<Touch> m_touches;
    std::vector<Ref<Collider>> m_ignored;
    uint32_t m_query = 0;  // the last one that found it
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
    mutable std::vector<std::vector<Vec2>> m_parts;  // convex ones, made when first needed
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
