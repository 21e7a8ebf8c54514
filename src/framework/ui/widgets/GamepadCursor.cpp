/*
 * Lets a gamepad move a virtual mouse and decides when its cursor is shown. GamepadCursorStarter
 * makes the cursor object once a gamepad is connected. From then on OnUpdate runs only while there
 * is a gamepad: it unregisters itself when the last one is gone, and a device change registers it
 * again. Each update sets the size and speed of the cursor, then shows or hides it by the stick,
 * other pointers and the shared count of blockers.
 */
#include "framework/ui/widgets/GamepadCursor.h"

#include "engine/core/Game.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/VirtualMouse.h"

namespace game::ui {

void GamepadCursor::Describe(Fields& f) {
    f("m_screenHeightsPerSecond", m_screenHeightsPerSecond)("m_referenceScreenHeight", m_referenceScreenHeight);
    f("m_dpadStartScreenHeightsPerSecond", m_dpadStartScreenHeightsPerSecond);
    f("m_dpadAccelerationScreenHeightsPerSecondSquared", m_dpadAccelerationScreenHeightsPerSecondSquared);
}

void GamepadCursor::OnAwake() {
    Scenes::Keep(Owner());
    m_virtualMouseInput = Find<VirtualMouse>();
    m_virtualMouseInput->SetEnabled(false);
    m_virtualMouseInput->SetPosition(Screen::Size() / 2);
    m_dpadScreenHeightsPerSecond = m_dpadStartScreenHeightsPerSecond;
    SetVisible(false);
}

void GamepadCursor::OnEnabled() {
    Gamepad::OnDeviceChange().Add(this, &GamepadCursor::OnDeviceChange);
    if (Gamepad::Count() > 0) RegisterUpdate();
}

void GamepadCursor::OnDisabled() {
    Gamepad::OnDeviceChange().Remove(this, &GamepadCursor::OnDeviceChange);
    UnregisterUpdate();
    if (m_virtualMouseInput) SetVirtualMouseEnabled(false);
}

void GamepadCursor::SetVisible(bool isVisible) {
    m_isVisible = isVisible;
    if (auto& cursor = m_virtualMouseInput->cursor) cursor->SetEnabled(isVisible);
}

void GamepadCursor::SetVirtualMouseEnabled(bool enabled) {
    if (m_virtualMouseInput->IsEnabled() == enabled) return;
    // The button and the cursor are switched off before the virtual mouse itself. Turning it on
    // leaves both alone, since OnUpdate sets them later in the same call.
    if (!enabled) {
        m_virtualMouseInput->buttonEnabled = false;
        SetVisible(false);
    }
    m_virtualMouseInput->SetEnabled(enabled);
}

void GamepadCursor::OnUpdate() {
    SetVirtualMouseEnabled(Gamepad::Count() > 0);
    if (Gamepad::Count() == 0) return UnregisterUpdate();

    auto& mouse = *m_virtualMouseInput;
    bool allowed = mouse.stickEnabled = !GamepadCursorBlocker::IsAnyActive();
    ApplyScale();
    ApplySpeed();
    // This is asked on every update, even when the stick moves, because it also records the
    // pointer. Otherwise an old movement would count as a new one later.
    bool otherPointer = IsOtherPointerInUse();
    // The stick shows the cursor and wins over other pointers. Without it, the cursor stays as it
    // was until another pointer is used.
    m_isVisible = mouse.StickValue() != Vec2() || (m_isVisible && !otherPointer);
    mouse.cursor->SetEnabled(m_isVisible && allowed);
    // The button keeps its setting while it is held, so hiding the cursor does not cut a press
    // short.
    if (!mouse.IsButtonHeld()) mouse.buttonEnabled = m_isVisible && allowed;
}

// The size follows the height of the screen alone, so the scaling of the canvas is taken out.
void GamepadCursor::ApplyScale() {
    float canvasScale = Canvas::RootOf(*OwnerPtr())->ScaleFactor();
    // On a screen 960 high with a reference of 1920 and a canvas scale of 0.5, this gives 960 /
    // 1920 / 0.5 = 1.
    m_virtualMouseInput->cursor->Owner()->SetLocalScale(Screen::Size().y / m_referenceScreenHeight / canvasScale);
}

void GamepadCursor::ApplySpeed() {
    float speed = m_screenHeightsPerSecond;
    if (m_virtualMouseInput->IsDpadActive()) {
        // The D-pad starts slowly for fine aim and speeds up to the speed of the stick. By default
        // it goes from 0.05 to 1 at 3 per second, in about 0.32 seconds. Unscaled time keeps this
        // the same when the game is slowed.
        float gain = m_dpadAccelerationScreenHeightsPerSecondSquared * Time::UnscaledDelta();
        speed = m_dpadScreenHeightsPerSecond = std::min(m_dpadScreenHeightsPerSecond + gain, speed);
    } else {
        m_dpadScreenHeightsPerSecond = m_dpadStartScreenHeightsPerSecond;
    }
    m_virtualMouseInput->cursorSpeed = speed * Screen::Size().y;
}

bool GamepadCursor::IsOtherPointerInUse() {
    Vec2 pointer = Input::PointerPosition();
    // The exchange stands first so that it always runs. A pointer at the virtual mouse's own
    // position does not count as another one.
    bool moved = std::exchange(m_lastPointer, pointer) != pointer && pointer != m_virtualMouseInput->Position();
    return moved ||
           std::ranges::any_of(Input::Touches(), [](auto& touch) { return touch.id != VirtualMouse::TOUCH_ID; });
}

COMPONENT(GamepadCursor);
COMPONENT(GamepadCursorBlocker);

namespace {

STATIC_RESET(ForgetCursorBlockers) { GamepadCursorBlocker::ResetActiveCount(); }

class GamepadCursorStarter : public Object, public IInitialize {
public:
    void Initialize() override {
        Gamepad::OnDeviceChange().Add(this, &GamepadCursorStarter::MakeCursor);
        // A gamepad that is already connected may cause no change event, so the check also runs
        // once right away.
        MakeCursor();
    }

private:
    void MakeCursor() {
        // The test of m_cursor keeps a second gamepad from making a second cursor.
        if (!m_cursor && Gamepad::Count() > 0) m_cursor = Instantiate(Assets::Get<Entity>("ui/GamepadCursor"));
    }

    Ref<Entity> m_cursor;
};

void InstallGamepadCursor(Container& c) { c.Single<GamepadCursorStarter>(); }

INSTALLER("App", InstallGamepadCursor);

}  // namespace

}  // namespace game::ui
