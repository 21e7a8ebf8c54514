#include "shared/ui/controls/MetaNavigationState.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::ui {

namespace {

using ScreenType = MetaNavigationState::ScreenType;

struct State {
    int current = static_cast<int>(ScreenType::Home), min = 0, max = 0;
    Actions<int> onChangeStart, onChanged;
    signals::ReactiveActionProperty<ScreenType> active{ScreenType::Home};
};

std::optional<State> s_state;

STATIC_RESET(ForgetMetaNavigation) { s_state.reset(); }

State& Shared() {
    if (!s_state) s_state = State();
    return *s_state;
}

}  // namespace

int MetaNavigationState::CurrentScreenIndex() { return Shared().current; }

void MetaNavigationState::SetCurrentScreenIndex(int index) {
    if (std::exchange(Shared().current, index) != index) Shared().onChanged(index);
}

int MetaNavigationState::MinScreenIndex() { return Shared().min; }

void MetaNavigationState::SetMinScreenIndex(int index) { Shared().min = index; }

int MetaNavigationState::MaxScreenIndex() { return Shared().max; }

void MetaNavigationState::SetMaxScreenIndex(int index) { Shared().max = index; }

Actions<int>& MetaNavigationState::OnScreenChangeStart() { return Shared().onChangeStart; }

Actions<int>& MetaNavigationState::OnScreenChanged() { return Shared().onChanged; }

signals::ReactiveActionProperty<ScreenType>& MetaNavigationState::CurrentActiveScreen() { return Shared().active; }

Routine UntilHomeIsSeen() {
    constexpr float CALM_SECONDS = 0.5f;
    for (float calm = 0; calm < CALM_SECONDS; co_await Frames()) {
        bool isSeen = Scenes::Active()->Name() == "DezeroRava" && MetaNavigationState::IsOnPlayScreen() &&
                      !PopupHost::AnyPopupVisible();
        calm = isSeen ? calm + Time::Delta() : 0;
    }
}

}  // namespace game::ui
