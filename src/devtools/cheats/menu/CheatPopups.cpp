#include "devtools/cheats/menu/CheatPopups.h"

#include "devtools/cheats/log/ConsoleUI.h"
#include "engine/core/Game.h"
#include "engine/core/Statics.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Canvas.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/BuildConfig.h"

namespace game::devtools {

using ui::PopupHost;

static const std::string DEBUG_LAYER = "Debug";

// --- CheatBasePopup

void CheatBasePopup::Describe(Fields& f) {
    CheatsPopup::Describe(f);
    STORED(m_cheatButtonGraphics, m_cheatInfoContainer, m_eventDebugToolContainer, m_versionText);
}

void CheatBasePopup::OnAwake() {
    CheatsPopup::OnAwake();
    ToggleEventDebugTool(m_userPrefs->IsInit() && m_userPrefs->GetBool(CheatEventsPrefsKey));
    m_versionText->SetText(parameters::BuildConfig::BuildVersion() + " " +
                           parameters::EnvironmentDefines::BuildNumber());
}

void CheatBasePopup::OnStart() {
    CheatsPopup::OnStart();
    OverrideCanvasSorting(Owner(), -1);
}

void CheatBasePopup::OverrideCanvasSorting(const Ref<Entity>& target, int sortingOrder) {
    auto canvas = target->FindOrAdd<Canvas>();
    target->FindOrAdd<Raycaster>();  // A canvas of its own takes touches only with one.
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(Layers::FindSorting(DEBUG_LAYER));
    canvas->SetOrder(sortingOrder);
}

void CheatBasePopup::ToggleEventDebugTool(bool newState) { m_eventDebugToolContainer->SetActive(newState); }

bool CheatBasePopup::IsCheatInfoVisible() const { return m_cheatButtonGraphics->IsActiveSelf(); }

void CheatBasePopup::SetCheatInfoVisible(bool visible) {
    m_cheatButtonGraphics->SetActive(visible);
    m_cheatInfoContainer->SetActive(visible);
}

COMPONENT(CheatBasePopup);

// --- The menu

void CheatPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f.Operation("OpenDebugLog", this, &CheatPopup::OpenDebugLog);
}

void CheatPopup::Init(const Ref<PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    CheatBasePopup::OverrideCanvasSorting(Owner(), 0);
}

void CheatPopup::OpenDebugLog() {
    Signals::Send(ConsoleUI::OpenDebugLogEvent{});
    Close();
}

void CheatPopup::CloseAndRun(Action<> action) {
    auto popup = PopupHost::GetOpenedPopup<CheatPopup>();
    if (!popup) return action();
    if (popup->IsDissappearing()) return;  // A second tap.
    popup->OnCloseActions().push_back(std::move(action));
    popup->Close();
}

COMPONENT(CheatPopup);

void OpenCheats::Open() {
    auto entersLevel = [](auto& popup) { return bool(popup.template As<contracts::ILevelTransitionPopup>()); };
    if (std::ranges::none_of(PopupHost::GetVisiblePopups(), entersLevel)) PopupHost::Show<CheatPopup>();
}

COMPONENT(OpenCheats);

// --- The tabs

static int& SelectedTab() {
    bool isInLevel = Scenes::Active()->Name() == "CoreLevel";
    return isInLevel ? TabSystemForCheats::SelectedCoreSceneTab : TabSystemForCheats::SelectedMainSceneTab;
}

STATIC_RESET(ForgetCheatTabs) {
    TabSystemForCheats::SelectedMainSceneTab = 0;
    TabSystemForCheats::SelectedCoreSceneTab = 2;
}

void TabSystemForCheats::Describe(Fields& f) {
    TabSystem::Describe(f);
    f("m_tabSelectionRect", m_tabSelectionRect);
}

void TabSystemForCheats::AutoSelectTab() {
    int count = static_cast<int>(m_tabs.size());
    int index = std::clamp(SelectedTab(), 0, std::max(count - 1, 0));
    if (count > 0 && !CurrentTab()) TabSelected(m_tabs[static_cast<std::size_t>(index)].tab);
    if (index <= 1 || !m_tabSelectionRect) return;
    auto& strip = m_tabSelectionRect->Rect();
    float x = static_cast<float>(index + 1) / static_cast<float>(count) * ScrollXRightEdge;
    strip.SetAnchoredPosition({x, strip.AnchoredPosition().y});
}

void TabSystemForCheats::OnSnappedTo(int tabIndex) { SelectedTab() = tabIndex; }

COMPONENT(TabSystemForCheats);

}  // namespace game::devtools
