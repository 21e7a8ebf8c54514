// Records which page of the meta game is showing. The landing screen writes it, and many features read it.
#pragma once
#include "engine/core/Routine.h"
#include "framework/signals/Reactive.h"

namespace game::ui {

class MetaNavigationState {
public:
    // The index of a screen is its number in this list.
    ENUM_MEMBER(ScreenType, Shop, Album, Home, Teams, Leaderboard)

    static int CurrentScreenIndex();
    static void SetCurrentScreenIndex(int index);
    static int MinScreenIndex();
    static void SetMinScreenIndex(int index);
    static int MaxScreenIndex();
    static void SetMaxScreenIndex(int index);

    static bool IsOnPlayScreen() { return CurrentScreenIndex() == static_cast<int>(ScreenType::Home); }

    static bool IsOnAlbumScreen() { return CurrentScreenIndex() == static_cast<int>(ScreenType::Album); }

    static bool IsOnShopScreen() { return CurrentScreenIndex() == static_cast<int>(ScreenType::Shop); }

    static Actions<int>& OnScreenChangeStart();
    static Actions<int>& OnScreenChanged();

    // This value changes only when the transition to a screen has ended.
    static signals::ReactiveActionProperty<ScreenType>& CurrentActiveScreen();
};

// Waits until nothing hides the home screen, because nobody would read a message behind a popup or on another page.
// Between two popups, the screen is free for a moment.
Routine UntilHomeIsSeen();

}  // namespace game::ui
