// CoreModifiersManager triggers the configured modifiers for players who struggle, keeps the active ones across
// restarts, applies them to levels and reports them to analytics (CoreModifiersReports.cpp).
#pragma once
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/difficulty/CoreModifiers.h"
#include "shared/difficulty/RecentAttempts.h"

namespace game::difficulty {

// Declared by name only, so includers of this header do not pull in DifficultyConfigs.h; code that
// reads through m_config has to include it.
class CoreModifiersConfig;

// Carries no data, so a receiver that wants to know what is active now has to ask the manager.
struct CoreModifiersUpdatedSignal {};  // Sent after each successful trigger.

class CoreModifiersManager : public Object,
                             public runtime::IInitializableWithInit,
                             public contracts::ICoreModifiersManagerForCore {
public:
    using Modifier = Ref<CoreModifierBase>;

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;  // The stored modifiers stay.

    void ApplyCoreModifiers() override;

    // This is the live list, not a copy: adding or removing modifiers can invalidate a loop over
    // it. Entries may already have expired, which is why AddPlayerStateAnalytics checks IsExpired
    // itself.
    const std::vector<Modifier>& ActiveModifiers() const { return m_activeModifiers; }

    // A window of 0 means the current level.
    RecentAttempts::Statistics GetAttemptStatistics(int levelWindow) const;

    // Asks for the whole statistics again on each call; code that needs failures and out-of-moves
    // together can call GetAttemptStatistics once.
    int GetFailsAmount(int levelWindow) const { return GetAttemptStatistics(levelWindow).Fails; }

    int GetOOMAmount(int levelWindow) const { return GetAttemptStatistics(levelWindow).OutOfMoves; }

    // AppendInfoString passes Targeting's FailWindowSize here but LevelWindowSize to
    // GetFailsAmount. The two windows are separate settings and must not be swapped.
    int GetLevelCountWithFailsWithinWindow(int levelWindow) const { return m_attempts.CountFailedLevels(levelWindow); }

    void SaveCurrentState();
    void UpdateActiveModifiersHelp();  // Removes what has expired, and saves.
    void ClearAllActiveModifiers();

    contracts::Parameters GetLevelSummaryAnalytics() override;

    // Goes by what was applied, not by what is active: a modifier that is active but has not been
    // applied leaves this false.
    bool AnyModifierAffectedDuringLevel() override { return !m_appliedModifiersForAnalytics.empty(); }

    void AddPlayerStateAnalytics(Json& parameters) override;
    void AppendInfoString(const CoreModifierBase& modifier, std::string& text) const;  // For the developers' overlay.

private:
    void OnAppConfigFetched();
    void OnBeforeStartLevel();
    void OnMoveCount(const contracts::MoveCountEvent& e);
    void OnPayment(const contracts::PaymentMessage& payment);
    void OnLevelCompleteExit();

    bool IsFeatureEnabled() const;
    bool DoesModeAllowModifiers() const;
    bool IsFirstDailySession() const;
    // An empty leftAmount means that no amount was given, which is not the same as 0 left.
    void CheckForModifierTrigger(TriggerTypes triggerType, std::optional<int> leftAmount = {});
    bool MaySequencerTrigger(const DynamicSequencerModifier& sequencer, std::optional<int> leftAmount) const;
    bool TryTriggerModifier(const Modifier& modifier, bool restoring);
    bool Qualifies(const CoreModifierBase& modifier, const Targeting& targeting, bool restoring);
    bool HadSuperBombAtLevelStart();
    bool MakeRoomFor(const CoreModifierBase& modifier, int priority, float helpAmount);

    Modifier GetActiveModifier(CoreModifierTypes type) const;
    bool WasApplied(const CoreModifierBase& modifier) const;
    void ApplyModifier(const Modifier& modifier);
    void ClearExpiredModifiers();
    std::vector<Modifier> LoadStoredModifiers();

    std::string DifficultySegment() const;
    void AddAppliedModifiers(contracts::Parameters& parameters) const;
    void LogAppliedModifiers(const std::string& problem) const;

    Inject<CoreModifiersConfig> m_config;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IOsprinServices> m_osprinServices;
    RecentAttempts m_attempts;

    // Both lists hold references. The reports read LevelsCompleted and CurrentTargeting when they
    // are written, so they show the values of that moment, not those from when the modifier was
    // applied. Entries of the applied list need a CurrentTargeting, since the analytics
    // dereference it.
    std::vector<Modifier> m_activeModifiers, m_appliedModifiersForAnalytics;
    signals::CompositeDisposable m_subscriptions;
    bool m_isInit = false, m_newSession = false, m_isApplying = false;
};

}  // namespace game::difficulty
