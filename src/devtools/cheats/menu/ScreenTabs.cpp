// The tabs that start live events, steps of the home screen, and popups.
#include <fmt/format.h>

#include "devtools/cheats/menu/BaseCheatTab.h"
#include "devtools/cheats/menu/CheatPopups.h"
#include "devtools/cheats/menu/CheatWidgets.h"
#include "devtools/popups/DeveloperForms.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/framework/CheatEvents.h"
#include "events/hub/EventManager.h"
#include "framework/data/ContentListing.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/prefs/UserPreferences.h"
#include "shared/ui/popups/DeveloperPopups.h"

namespace game::devtools {

// Lists the known events with buttons to replay or delete them, and starts new ones on this
// device. An event can come from a ready strategy or from a form for a leaderboard of a chosen
// type.
class EventsCheatTab : public BaseCheatTab {
public:
    static constexpr const char* ASSET_BUNDLE_KEY = "CheatEventAssetBundle";  // A setting of the device.

    static std::string AssetBundleName() { return DeviceSettings::GetText(ASSET_BUNDLE_KEY); }

    // Saves at once, so the name is still there if the game is stopped soon after.
    static void SetAssetBundleName(const std::string& name) {
        DeviceSettings::SetText(ASSET_BUNDLE_KEY, name);
        DeviceSettings::Save();
    }

    void CreateWidgets() override {
        if (auto panel = AddItemToContentPanel<ScoreCheatPanel>(2, 3, "ScorePanel"))
            panel->Initialize(m_playerStatistics, m_eventManager);
        // The choice is kept in the user preferences for later, and an open cheat popup is told as
        // well, so that the tool appears or goes away immediately.
        AddToggle("Event debugger", m_userPrefs->GetBool(CheatBasePopup::CheatEventsPrefsKey), [this](bool isOn) {
            m_userPrefs->SetBool(CheatBasePopup::CheatEventsPrefsKey, isOn);
            if (m_cheatBasePopup) m_cheatBasePopup->ToggleEventDebugTool(isOn);
        });
        auto bundle = AssetBundleName();
        AddButton(bundle.empty() ? "No bundle" : bundle, [this] { AskForBundle(); });
        for (auto& ev : m_eventManager->GetAllEvents()) AddEventButtons(ev);
        // Everything below creates events and needs the optional cheat events. Without them the
        // tab still lists the events there are.
        if (!m_cheatEvents) return;
        AddSimpleLabel("Start an event on this device", 2, 0.7f);
        auto strategies = m_strategies->Strategies();
        // Sorted by name, so the buttons do not depend on the order in which the strategies were
        // registered.
        std::ranges::sort(strategies, {}, [](auto& strategy) { return strategy->Name(); });
        for (auto& strategy : strategies) AddButton(strategy->Name(), [this, strategy] { Start(*strategy); });
        AddButton("Leaderboard of any type", [this] { AskForCustomEvent(); });
    }

private:
    void AskForBundle() {  // It names the template and the pictures of the events that are started from now on.
        // The name is saved even if the tab has gone by the time the popup is answered. If the tab
        // is still there, it is rebuilt, because the button's label is the bundle's name.
        OpenSetTextPopup("Bundle", AssetBundleName(), [self = Ref(this)](const std::string& name) {
            SetAssetBundleName(name);
            if (self) self->RefreshWidgets();
        });
    }

    void AskForCustomEvent() {
        auto form = ui::PopupHost::Show<AddCustomDebugEventPopup>();
        form->OverrideSorting("Debug", 10);
        // The form's values are read when its first button is used, not when it opens, so the
        // handler keeps a pointer to the form.
        form->Callback1().Add([self = Ref(this), form = form.Ptr()] {
            if (self) self->AddCustomEvent(*form);
        });
    }

    // Makes an event that ends two days from now and offers it to the event manager. Looking it up
    // by its id afterwards tells whether it was accepted.
    void AddCustomEvent(const AddCustomDebugEventPopup& form) {
        auto ev = m_cheatEvents->CreateEventTemplate<events::LevelCollectionEvent>(form.EventType, InSeconds(2 * DAY));
        ev->configuration = form.EventName;
        ev->assetBundle = form.AssetBundleName;
        m_eventManager->AddCheatEvent(ev);
        if (m_eventManager->GetEventById(ev->Id())) return ClosePopup();
        // An event the manager did not take is removed from the cheat events again, so that no
        // leftover stays behind. The message is sorted at 20, above the form at 10, and the cheat
        // popup stays open.
        m_cheatEvents->RemoveCheatEvent(ev->Id());
        ui::DebugPopup::Show("Events", "No kind takes a plain leaderboard of this type.")->OverrideSorting("Debug", 20);
    }

    void Start(events::IAddCheatEventStrategyBase& strategy) {
        // If the strategy adds no event, the popup stays open, so that another one can be tried.
        if (!strategy.AddEvent(m_configurations->BuiltInConfigurations(), AssetBundleName(), {})) return;
        ClosePopup();
    }

    // Adds two widgets for each event. The second is a delete button for cheat events and an empty
    // space for others, which keeps the pairs in line.
    void AddEventButtons(const Ref<events::Event>& ev) {
        auto id = ev->Id();
        AddButton("Start popup again: " + ev->configuration, [this, id] {
            // The handler keeps the id and looks the event up on each click, because the event may
            // have ended since the button was made.
            if (auto found = m_eventManager->GetEventById(id)) m_eventManager->ResetStartShownPrefsKey(found);
        });
        if (m_cheatEvents && m_cheatEvents->IsCheatEvent(id))
            AddButton("Delete " + ev->configuration, [this, id] {
                // The event is removed first, so that both the badges and the rebuilt list are
                // made without it.
                m_cheatEvents->RemoveCheatEvent(id);
                Signals::Send(events::RefreshEventBadgesEvent{});
                RefreshWidgets();
            });
        else
            AddSpacer(1, 1);
    }

    Inject<events::EventManager> m_eventManager;
    Inject<events::EventConfigurationProvider> m_configurations;
    Inject<events::AddEventStrategyFactoryCheats> m_strategies;
    Inject<events::ICheatEvents> m_cheatEvents{Optional};
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
};

COMPONENT(EventsCheatTab);

class LandingScreenCheatTab : public BaseCheatTab {  // Shows each step of the way home again.
public:
    void CreateWidgets() override {
        SetupButtonGridAndSearchBar(2);
        AddButton("All steps", [coordinator = Ref(m_coordinator)] {
            CheatPopup::CloseAndRun([coordinator] { coordinator->RunSequenceAsync().Forget(); });
        });
        for (auto& rule : m_manager->EffectiveRules()) {
            contracts::LandingScreenEventTypes type;
            // A rule whose signal does not match a landing screen type can't be run as a single
            // step, so it gets no button.
            if (!landing::LandingScreenManager::TryParseSignal(rule->SignalType, type)) continue;
            AddButton(ToString(type), [coordinator = Ref(m_coordinator), type] {
                CheatPopup::CloseAndRun([=] { coordinator->RunSingleEventIfIdleAsync(type).Forget(); });
            });
        }
    }

private:
    Inject<landing::LandingScreenManager> m_manager;
    Inject<contracts::ILandingScreenSequenceCoordinator> m_coordinator;
};

COMPONENT(LandingScreenCheatTab);

class PopupCheatTab : public BaseCheatTab {  // Opens any popup, with sample content if it has some.
public:
    void CreateWidgets() override {
        SetupButtonGridAndSearchBar(2);
        for (auto* folder : {"ui/popups", "events/*/popups"})
            for (auto& path : data::ContentListing::In(folder))
                AddButton(path.substr(path.rfind('/') + 1),
                          [path] { CheatPopup::CloseAndRun([path] { Open(path); }); });
    }

private:
    // Runs after the cheat popup was told to close. If the asset can't be loaded as a popup,
    // nothing is shown.
    static void Open(const std::string& path) {
        auto original = Assets::TryGet<ui::Popup>(path);
        auto popup = original ? ui::PopupHost::Show(original) : nullptr;
        if (popup) popup->ShowPopupPreview(0);
    }
};

COMPONENT(PopupCheatTab);

}  // namespace game::devtools
