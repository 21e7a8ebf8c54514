// The facade through which the screens and the level see the win streak. It has no state of its own.
#pragma once
#include "events/kinds/winstreak/WinStreakEvents.h"
#include "shared/Forward.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IWinStreak.h"

namespace game::contracts {
class ILandingScreenDataProvider;
struct BeforeStartLevelEvent;
}  // namespace game::contracts

namespace game::events {
class EventConfigurationProvider;
struct ProgressionBarAnimatorData;
}  // namespace game::events

namespace game::events::winstreak {

class WinStreakRefreshedEventManager : public Object,
                                       public IInitialize,
                                       public contracts::IEventDataProvider,
                                       public contracts::IWinStreakEventManager,
                                       public contracts::IWinStreakEventRefreshedManager {
public:
    using AnyEvent = Ref<contracts::IEvent>;
    using Location = records::EventBannerLocation;
    using Parameters = contracts::Parameters;

    void Initialize() override;

    // --- The event. Each of these is null while the player takes part in none.
    Ref<winstreak::WinStreakEventRefreshed> WinStreakEventRefreshed();

    AnyEvent GetParticipatingEvent() override { return WinStreakEventRefreshed(); }

    AnyEvent PlimvaleEvent() override { return WinStreakEventRefreshed(); }

    Ref<skins::EventSkin> Skin();
    Ref<skins::WinStreakRefreshedTemplates> Templates();
    Ref<Entity> GetInfoPopup();

    int TiersCount() override;
    contracts::WinStreakType GetWinStreakType() override;
    bool UseTovinWinStreak() override;
    bool UseNewWinStreakBanner() override;
    ui::LocalizationKey LossAversionText() override;

    // --- The streak.
    int GetStreak(bool limitToEventBoosterAmount) override;

    int CurrentStep() { return GetStreak(/*limitToEventBoosterAmount=*/true); }

    void SetStreak(int streak) override;

    bool HasWinStreak() override { return GetStreak(/*limitToEventBoosterAmount=*/false) > 0; }

    bool HasLossAversion() override;
    void LevelCompleted() override;
    void LevelFailed() override;

    // --- Its boosters. The level sizes them from the game parameters, so there is no definition.
    std::optional<BoosterDefinition> GetEventDefinitionForIndex(int) override { return {}; }

    std::vector<records::WinStreakSpawnData> GetBoosterSpawnData() override;
    int GetFlagIndex(records::BoosterType type) override;

    // --- What the player has seen.
    int LastShownStreak() override;
    void SetLastShownStreak(int streak) override;
    int LastShownTokensPlayButtonCount() override;
    void SetLastShownTokensPlayButtonCount(int count) override;
    bool HasEventInfoBeenShown(const AnyEvent& ev) override;
    bool HasEventTutorialBeenShown(const AnyEvent& ev) override;
    void SetEventTutorialShown(const AnyEvent& ev, bool shown) override;

    // --- What a banner animates.
    bool NeedToShowAnimation(Location bannerLocation, std::optional<int> streak = {});
    ProgressionBarAnimatorData GetMilestoneProgressionData(Location bannerLocation);
    ProgressionBarAnimatorData GetLossAversionProgressionData(Location bannerLocation);
    ProgressionBarAnimatorData GetPreLevelProgressionBarAnimatorData();

    // --- Popups. The callback gets true when the popup has closed, and false at once if none was shown.
    void ShowInfoPopup(Action<bool> callback = {}, const Parameters& analytics = {}) override;
    void ShowInfogram(const Ref<Entity>& popupTemplate, Action<bool> callback, const Parameters& analytics);
    void JoinEvent(const AnyEvent& ev, int popupLimitCount, Action<bool> callback) override;

private:
    void OnLevelStart(contracts::BeforeStartLevelEvent& e);
    void OnLevelOver();
    void SetLevelStarted(bool started);

    Inject<winstreak::WinStreakEventRefreshedManager> m_winStreakManagerRefreshed;
    Inject<EventConfigurationProvider> m_eventConfigurationProvider;
    Inject<parameters::GameParametersBase> m_gameParametersBase;
    Inject<contracts::ILandingScreenDataProvider> m_landingScreenManagement;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::IGameModeService> m_gameModeService;
};

}  // namespace game::events::winstreak
