// DraggableObject lets a level editor select, move, turn and scale its object. In the game it removes itself.
#pragma once
#include <optional>

#include "engine/Forward.h"
#include "engine/scene/Component.h"
#include "engine/scene/Entity.h"

namespace game::objects {

class ICustomDraggable {
public:
    virtual ~ICustomDraggable() = default;
    virtual bool HasCustomControls() = 0;
    virtual Area GetCustomBounds() = 0;
};

class DraggableObject : public Component {
public:
    enum class DragAction { Idle, Move, Remove, Rotate, Scale, Mirror };

    void OnAwake() override { Destroy(Ref<Component>(this)); }

    void Init();
    void Select(bool state);
    void StartDrag(Vec2 mousePosition);
    // Places and sizes snap to multiples of the step, and angles to that many quarter turns.
    void UpdateDrag(DragAction action, Vec2 mousePosition, float step);
    void EndDrag();

    bool IsSelected() const { return m_isSelected; }

    bool IsMoving() const { return m_lastDragAction.has_value(); }

    bool CanBeMoved() const;
    // The bounds are relative to the object's position, and a little larger while it is selected.
    Area SelectionBounds() const;

    Vec2 LeftTopCornerPos() const { return Corner({SelectionBounds().min.x, SelectionBounds().max.y}); }

    Vec2 RightBottomCornerPos() const { return Corner({SelectionBounds().max.x, SelectionBounds().min.y}); }

    bool WasSelectedOnTouchDown = false;

private:
    struct DragStart {
        Vec2 offset, scale;
        float angle = 0;
    };

    void UpdateBounds();
    void Scale(Vec2 moved, float step);
    Ref<SpriteRenderer> SlicedSprite() const;

    Vec2 Corner(Vec2 offset) const { return Owner()->Position() + offset.Turned(Owner()->Angle()); }

    bool m_isSelected = false;
    std::optional<DragStart> m_start;
    std::optional<DragAction> m_lastDragAction;
    Area m_selectionBounds;
};

}  // namespace game::objects
