// Components that complete a template when it is loaded.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

// Replaces its object by an instance of a template, with the same name, placement and sibling index.
class TemplatePlaceholder : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("m_prefab", m_prefab); }

    void OnAwake() override;

protected:
    virtual void CopyPlacement(Entity& instance);

private:
    Ref<Entity> m_prefab;
};

// The instance also takes over the rectangle.
class UITemplatePlaceholder : public TemplatePlaceholder {
protected:
    void CopyPlacement(Entity& instance) override;
};

// Gives the canvas on its object the camera tagged "UICamera", or else the main camera.
class UICameraToCanvasSetter : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("setPlaneDistance", m_setPlaneDistance)("distance", m_distance); }

    void OnStart() override;

private:
    bool m_setPlaneDistance = false;
    int m_distance = 0;
};

}  // namespace game::ui
