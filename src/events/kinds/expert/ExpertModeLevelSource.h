// The levels of the expert mode, as the puzzle asks each game mode for its levels, and the order of the popups around a
// run.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "shared/Forward.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/Parameters.h"

namespace game::events {
class EventInMemoryCache;
class EventManager;
}  // namespace game::events

namespace game::events::expert {

class ExpertModeDataProvider;
class ExpertModeEvent;
class ExpertModeEventManager;
class ExpertModeRunRecorder;

class ExpertModeLevelSource : public Object,
                              public contracts::IGameModeLevelSource,
                              public contracts::ILandingScreenEventSource {
public:
    records::LevelType Mode() override { return records::LevelType::ExpertMode; }

    void LoadLevelInfo() override;

    std::string GetLevelTagForCurrentLevel() override { return ""; }

    Ref<ui::IPopup> OpenPlayPopup() override;
    void LoadCurrentLevel() override;
    bool TryOpenMetaEntryPoint() override;
    bool TryShowRunFailed(Action<> onClosed) override;
    bool TryShowLevelWon(Action<> onExit) override;
    std::string GetHudLevelText() override;  // "3/5"

    std::string GetPauseLevelNumber() override { return GetHudLevelText(); }

    Ref<skins::LevelDifficultySkin> DifficultySkin() override;
    float GetMovesModification() override;

    // Once a run is over, or without one, these are the saga's level and an empty list.
    int GetCurrentLevelNumber();
    std::vector<int> GetNextLevelsList();  // It begins with the current level.

    // The popup that celebrates a completed challenge opens at the next chance on the home screen.
    void QueueCompletedPopup(const Ref<ExpertModeEvent>& ev, const Ref<Entity>& original);

    // A popup that has already dropped the chest spares the next one its chest animation.
    void MarkChestDroppedInIntro() { m_chestDroppedInIntro = true; }

    bool ConsumeChestDroppedInIntro() { return std::exchange(m_chestDroppedInIntro, false); }

    // --- the landing screen
    bool WantsToRun(contracts::LandingScreenEventTypes type) override;
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    using Challenge = const Ref<ExpertModeEvent>&;

    bool IsLossPending(Challenge ev);
    bool IsLandingLossPending(Challenge ev);
    void Show(Challenge ev, Action<bool> onDone, const contracts::Parameters& analytics = {});
    Task<> ShowLossAsync(std::string eventId, Action<bool> onDone);
    void ShowCountdown(Challenge ev, Action<bool> onDone);
    Task<> ShowLevelWonAsync(Action<> onExit);
    bool TryShowCompletedPopup(Action<> onClosed);

    bool m_levelLaunched = false;  // A level was started since the popup after the last win opened.
    bool m_chestDroppedInIntro = false;
    Ref<ExpertModeEvent> m_completedEvent;
    Ref<Entity> m_completedPopupTemplate;

    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<ExpertModeRunRecorder> m_runRecorder;
    Inject<EventManager> m_eventManager;
    Inject<EventInMemoryCache> m_eventInMemoryCache;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IPlayerProfile> m_playerProfile;
};

}  // namespace game::events::expert
