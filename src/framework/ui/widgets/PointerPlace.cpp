/*
 * Scales the pointer from screen pixels to units of the parent and moves a rectangle there, within
 * a margin.
 */
#include "framework/ui/widgets/PointerPlace.h"

#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Entity.h"

namespace game::ui {

Vec2 PlaceAtPointer(const Ref<Entity>& object, Vec2 margin) {
    Vec2 layer = object->Parent()->Rect().Size(), screen = Screen::Size(), pointer = Input::PointerPosition();
    // Pointer 540 on a screen 1080 wide and a layer 400 wide gives 200. With a margin of 250 the
    // rectangle stops at 150, yet 200 is returned.
    Vec2 touch(pointer.x / screen.x * layer.x, pointer.y / screen.y * layer.y), most = layer - margin;
    object->Rect().SetAnchors({0, 0}, {0, 0});
    object->Rect().SetAnchoredPosition({std::min(touch.x, most.x), std::min(touch.y, most.y)});
    return touch;
}

}  // namespace game::ui
