// The developers' menu and what leads to it. Both lie above all popups of the game.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/ui/controls/TabSystem.h"

namespace game::devtools {

// The controls that stay on the home screen and in levels. CheatControls.cpp puts them there.
class CheatBasePopup : public ui::CheatsPopup {
public:
    static constexpr const char* CheatEventsPrefsKey = "UseCheatEvents";

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;

    void BackButtonPress() override {}

    static void OverrideCanvasSorting(const Ref<Entity>& target, int sortingOrder);
    void ToggleEventDebugTool(bool newState);
    bool IsCheatInfoVisible() const;
    void SetCheatInfoVisible(bool visible);

private:
    Ref<Entity> m_cheatButtonGraphics, m_cheatInfoContainer, m_eventDebugToolContainer;
    Ref<RichText> m_versionText;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

class CheatPopup : public ui::Popup {  // The menu itself.
public:
    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;

    void BackButtonPress() override {}  // The back key does not close the menu.

    void OpenDebugLog();

    // Closes the menu if it is open, and then runs the action.
    static void CloseAndRun(Action<> action);
};

class OpenCheats : public Component {
public:
    void Describe(Fields& f) override { f.Operation("Open", this, &OpenCheats::Open); }

    void Open();
};

class TabSystemForCheats : public ui::TabSystem {  // Remembers the last tab of the home screen, and that of levels.
public:
    static constexpr float ScrollXRightEdge = -800;
    static inline int SelectedMainSceneTab = 0, SelectedCoreSceneTab = 2;

    void Describe(Fields& f) override;
    void AutoSelectTab() override;

protected:
    void OnSnappedTo(int tabIndex) override;

private:
    Ref<Entity> m_tabSelectionRect;
};

}  // namespace game::devtools
