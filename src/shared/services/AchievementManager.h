// AchievementManager: counts what the player does and reports it as achievements. The counts are the player's own, kept
// in the preferences; the platform is always told the whole count, so that a lost report does no harm.
#pragma once
#include "engine/core/Container.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"

namespace game::contracts {
struct BoosterExplosionSequenceEnded;
struct GoalCollectorProgressedEvent;
struct PowerUpUsedEvent;
}  // namespace game::contracts

namespace game::services {

class IAchievementPlatformService;
struct Unlockable;

// As the platform issued them.
struct AchievementIds {
    static constexpr const char *MorningCoffee = "PlimvaleAchieve001", *SatisfyingPop = "PlimvaleAchieve002",
                                *ExplosionsTrainee = "PlimvaleAchieve003", *Eventful = "PlimvaleAchieve004",
                                *UnchainMyFlock = "PlimvaleAchieve005", *CoolUnderPressure = "PlimvaleAchieve006",
                                *SerialNimbraer = "PlimvaleAchieve007", *MotherHen = "PlimvaleAchieve008",
                                *BetterTogether = "PlimvaleAchieve009", *TidyingUp = "PlimvaleAchieve010",
                                *NiceBooty = "PlimvaleAchieve011", *TovinLining = "PlimvaleAchieve012",
                                *HatchlingHero = "PlimvaleAchieve013", *PowerNapper = "PlimvaleAchieve014",
                                *WinningSeason = "PlimvaleAchieve015", *SeriousNimbraer = "PlimvaleAchieve016",
                                *InItToWinIt = "PlimvaleAchieve017", *Rockstar = "PlimvaleAchieve018",
                                *NimbraLegend = "PlimvaleAchieve019";
};

class AchievementManager : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void TrackDailyPlay();
    void OnLevelCompleted(const contracts::LevelCompleted& level);
    void OnBoosterActivated(const contracts::BoosterActivatedEvent& booster);
    void OnBoosterSequence(const contracts::BoosterExplosionSequenceEnded& sequence);
    void OnGoalProgress(const contracts::GoalCollectorProgressedEvent& goal);
    void OnPowerUpUsed(const contracts::PowerUpUsedEvent& powerUp);
    void TryUnlockBetterTogether(const char* key);  // The key names the half that was done.

    void TryUnlock(const Unlockable& achievement);                // Each player gets it once.
    int Count(const char* key);                                   // Adds one and returns the new count.
    void CountSteps(const char* key, const char* achievementId);  // It also reports them.
    void ReportUnlocked();

    Inject<IAchievementPlatformService> m_platform;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<data::IDateTimeProvider> m_dateTimeProvider;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::services
