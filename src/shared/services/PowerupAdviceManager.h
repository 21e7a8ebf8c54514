// PowerupAdviceManager: advises power-ups to a player who fails, has some and does not use them. How hard one must
// struggle, and how often advice may come, is set in the game parameters.
#pragma once
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/bases/PowerupAdviceManagerBase.h"

namespace game::parameters {
struct PowerupAdviceParameters;
}  // namespace game::parameters

namespace game::services {

class PowerupAdviceManager : public bases::PowerupAdviceManagerBase, public runtime::IInitializableWithInit {
public:
    static constexpr const char* PowerupAdviceStatsKey = "PowerupAdviceStats";

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    bool ShownInCurrentLevel() const override { return m_level.shown; }

    float HighlightDuration() const override;
    bool IsSoundEnabled() const override;
    bool ShouldShowPowerupAdvice(int highestPowerupCount, bool isDynamicCamera) override;
    void ResetStats() override;

    static inline bool LogsReasons = false;  // Developers can have it say why no advice is due.

    // For developers, too. Each saves the record.
    void SetFailedAttempts(int count);
    void SetFailedAttemptsSinceLastHighlight(int count);
    void SetLastHighlightTime();    // Sets the present time.
    void SetLastUsedPowerupTime();  // Sets the present time.

private:
    struct Stats {
        int failedAttempts = 0;                                  // They count since the last level that was won.
        int failedAttemptsSinceLastHighlight = 0;                // They also count since the last advice.
        int64_t lastHighlightTime = 0, lastUsedPowerupTime = 0;  // In minutes since 1970, UTC. 0 means never.

        void Describe(Fields& f) {
            f("failedAttempts", failedAttempts)("failedAttemptsSinceLastHighlight", failedAttemptsSinceLastHighlight)(
                "lastHighlightTime", lastHighlightTime)("lastUsedPowerupTime", lastUsedPowerupTime);
        }
    };

    struct LevelState {
        bool shown = false, preLevelScrollCompleted = false, lastCameraWaypointReached = false;
        double lastActionTime = 0;  // In seconds since the scene loaded.
        int movesLeft = INT32_MAX;
        std::string_view lastReason;  // A decision's reason is logged once, although the question comes every second.
    };

    struct Decision {
        bool advise;
        std::string_view reason;
        int64_t measured = 0, threshold = 0;
    };

    Decision Decide(int highestPowerupCount, bool isDynamicCamera) const;
    Ref<parameters::PowerupAdviceParameters> Settings() const;  // Null means that there is no advice.
    void SaveStats();

    void OnAdviceShown();

    void OnLevelLoading() { m_level = {}; }

    void OnPreLevelScrollCompleted() { m_level.preLevelScrollCompleted = true; }

    void OnLastCameraWaypointReached() { m_level.lastCameraWaypointReached = true; }

    void OnMoveCount(const contracts::MoveCountEvent& e);
    void OnPlayerActed();
    void OnLevelFailed();
    void OnLevelCompleted();
    void OnItemsConsumed(const contracts::InventoryItemsConsumed& e);

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::ITrustedTimeProvider> m_trustedTimeProvider;
    bool m_isInit = false;
    Stats m_stats;
    LevelState m_level;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::services
