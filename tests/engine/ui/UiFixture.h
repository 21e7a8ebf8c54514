// A screen with a camera and a canvas, and a finger.
#pragma once
#include "Support.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace game {

class UiTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Screen::SetSize({1080, 1920});  // One pixel is one unit of the canvas.
        camera = Entity::Make("Camera")->Add<Camera>();
        canvas = Entity::Make("Canvas")->Add<Canvas>();
        canvas->Owner()->Add<Raycaster>();
    }

    void TearDown() override {
        camera = nullptr;
        canvas = nullptr;
        GameTest::TearDown();
        Screen::SetSize({540, 960});
    }

    // A touch area, placed by its middle from the middle of its parent.
    Ref<Entity> Box(const std::string& name, Vec2 at, Vec2 size, Ref<Entity> parent = nullptr) {
        auto e = Entity::Make(name, parent ? parent : canvas->Owner());
        e->Rect().SetSize(size);
        e->Rect().SetAnchoredPosition(at);
        e->Add<Graphic>();
        return e;
    }

    static constexpr Vec2 MIDDLE{540, 960};

    // Points are measured from the middle of the screen.
    void Press(Vec2 at, int id = 0) {
        Input::Press(id, MIDDLE + at);
        RunFrames(1);
    }

    void Move(Vec2 at, int id = 0) {
        Input::Move(id, MIDDLE + at);
        RunFrames(1);
    }

    void Release(int id = 0) {
        Input::Release(id);
        RunFrames(1);
    }

    void Tap(Vec2 at) {
        Press(at);
        Release();
    }

    Ref<Camera> camera;
    Ref<Canvas> canvas;
};

}  // namespace game
