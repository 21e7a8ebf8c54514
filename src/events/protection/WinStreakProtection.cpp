// Decides, once the player is outside levels, whether an attempt that was not won resets the streaks of all events.
// An interruption that is plausibly not the player's doing is forgiven. An administrator can also restore a streak.
#include <fmt/format.h>

#include "engine/core/Game.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/hub/EventManager.h"
#include "events/protection/ProtectionAvailability.h"
#include "foundation/records/GameModes.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/events/EventContracts.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {

// The names of both enums are sent to analytics as text, and those of the second are also part of
// preference keys, so renaming a value changes both.
ENUM(WinStreakViolationType, Default, LevelMismatch, PurchaseCrash, AdsCrash, GeneralCrash)
ENUM(WSProtectedEventType, None, DefaultProtection, PurchaseCrashProtection, AdsCrashProtection, GeneralCrashProtection)

namespace {

using Attempt = records::LevelAttemptData;
using enum WinStreakViolationType;
using enum WSProtectedEventType;

// Followed by the name of the protection type, so that each type remembers its own last reported
// identifier.
constexpr auto ANALYTICS_KEY_PREFIX = "winStreakProtectionAnalytics-";
// Both are read from the remote preferences: the first is the order to restore, the second the
// streak to restore to.
constexpr auto FORCE_WIN_STREAK_SERVER_RESTORE = "WinStreakForcedByAdmin", WIN_STREAK_SERVER = "WinStreak";

struct WinStreakResetViolation {  // A reason why the streak must not be reset.
    std::string Message;
    WinStreakViolationType ViolationType = Default;
    int64_t Identifier = 0;  // Analytics report each value but 0 once.
};

using Violations = std::vector<WinStreakResetViolation>;

// The class keeps no state of its own between calls. The last reset, the last use of each
// protection and the last reported identifier are in the storage and the preferences, and they are
// what makes a repeated run for the same attempt harmless to the streak.
class WinStreakProtection : public Object, public IWinStreakProtection {
public:
    // Does nothing inside a level, where the attempt is still open, nor for a level and mode that
    // the history does not hold.
    void RunWinStreakResetSequence(bool isOnCoreScene, int currentLevel, bool isPeakMode) override {
        if (isOnCoreScene) return;
        auto history = m_storage->GetAttemptsHistory(records::LevelHistoryScope::Shared);
        auto found = std::ranges::find_if(history->LevelAttempts, [&](auto& record) {
            return record.Level == currentLevel && record.IsNimbraPeakLevel == isPeakMode;
        });
        if (found == history->LevelAttempts.end()) return;
        // A copy, so that the storage calls below cannot change the attempt while it is being
        // judged and recorded.
        Attempt current = *found;
        // This is more than a question: it can use up a protection, give a life and send
        // analytics. Call it once for each decision.
        if (IsProtected(current)) return;

        ResetWinStreakEventsSequence(current);
        m_storage->ResetConsecutiveLevelsCompleted();
        m_analyticsManager->SendAnalyticsEvent("winstreak_reset", {});
    }

    // Runs only while the remote flag is set. Each event gets the same streak, 0 if the server
    // holds none, and the restores are started without waiting for them.
    void RunWinStreakRestoreSequence() override {
        if (!m_remoteUserPrefs->GetBool(FORCE_WIN_STREAK_SERVER_RESTORE, false)) return;
        int streak = m_remoteUserPrefs->GetInt(WIN_STREAK_SERVER, 0);
        ForEachEvent("[WinStreak restore]", [&](EventKindManager& manager, const std::string& id) {
            manager.RestoreWinStreak(id, streak).Forget();
        });
        // Without this the next run would overwrite whatever streak the player has built since.
        m_remoteUserPrefs->SetBool(FORCE_WIN_STREAK_SERVER_RESTORE, false);
    }

private:
    // The first policy that objects decides.
    bool IsProtected(const Attempt& current) {
        // The default policy comes first, so that no protection is spent on an attempt that would
        // not have cost the streak anyway.
        auto recent = m_storage->GetMostRecentAttempt();
        if (auto violations = EvaluateDefaultPolicy(current, recent); !violations.empty()) {
            LogWSProtectedEvent(DefaultProtection, violations);
            return true;
        }

        struct Policy {
            WSProtectedEventType type;
            WinStreakViolationType violation;
            ProtectionAvailabilityHandler& handler;
            bool applies;
            const char* message;
        };

        // The order matters, as the first match ends the search. An attempt that the purchase
        // protection covers leaves the cool-downs of the other two untouched, and the general one
        // is left for what neither of the others explains. Reading recent is allowed here because
        // EvaluateDefaultPolicy objects when it is empty.
        const Policy policies[] = {
            {PurchaseCrashProtection, PurchaseCrash, *m_purchaseProtection, true,
             "[Purchase winstreak reset] Violation: purchase protection is available"},
            {AdsCrashProtection, AdsCrash, *m_adsProtection, recent->AdStarted && !recent->AdEnded,
             "[Ads winstreak reset] Violation: ad protection is available"},
            {GeneralCrashProtection, GeneralCrash, *m_generalProtection,
             !recent->LevelQuitNormally && recent->ActivationAdditionalRequirementsFulfilled,
             "[General WS protection] Violation: general protection is available"}};
        int64_t now = m_trustedTimeProvider->GetTimeMs();
        for (auto& policy : policies) {
            // The test of applies comes first, so that a handler is not asked about an attempt
            // that is none of its business.
            if (!policy.applies || !policy.handler.IsAvailable(now, current)) continue;
            // Read before the trigger, which replaces the stored time.
            int64_t identifier = policy.handler.GetProtectionAvailabilityTime();
            // The result is not needed: a crash handler returns false for an attempt it has
            // forgiven before, and that attempt is still protected.
            policy.handler.TryTriggerProtection(now, current);
            LogWSProtectedEvent(policy.type, {{policy.message, policy.violation, identifier}});
            return true;
        }
        return false;
    }

    // Only the newest attempt can cost the streak, and only once.
    Violations EvaluateDefaultPolicy(const Attempt& current, const std::optional<Attempt>& recent) {
        const std::string prefix = "[winstreak reset] Violation:";
        // These two checks return at once. The first means that the attempt has already cost the
        // streak, and the second that there is no recent attempt for the checks below to read.
        if (auto lastReset = m_storage->LastResetRemoteAttempt(); lastReset && lastReset->Equals(current))
            return {{prefix + " current level is the same as last reset attempt"}};
        if (!recent) return {{prefix + " history is empty"}};

        // From here on all objections are collected instead of stopping at the first. Any one of
        // them is enough to keep the streak.
        Violations violations;
        auto flag = [](bool value) { return value ? "True" : "False"; };
        // The level serves as identifier, so repeated checks on the same level are reported once.
        // The other objections keep the type Default and are not reported.
        if (!recent->Equals(current))
            violations.push_back(
                {fmt::format("{} Last level {} nimbraPeak {} != current {} nimbraPeak {}", prefix, recent->Level,
                             flag(recent->IsNimbraPeakLevel), current.Level, flag(current.IsNimbraPeakLevel)),
                 LevelMismatch, current.Level});
        // An attempt given up early does not count as a loss. With a limit of 1, leaving before
        // the first move keeps the streak, and leaving after one move does not.
        if (int limit = m_gameParameters->Data()->ClearFirstTryEventMovesLimit; recent->MovesUsed < limit)
            violations.push_back({fmt::format("{}Moves {} < limit {}", prefix, recent->MovesUsed, limit)});
        if (recent->Completed) violations.push_back({prefix + " Last level completed"});
        if (recent->IsRewardLevel) violations.push_back({prefix + " Last level reward"});
        if (recent->Attempts < 1) violations.push_back({prefix + " Attempts < 1"});
        return violations;
    }

    // Drops what is not meant for analytics or was reported last time, and sends nothing if that
    // leaves the list empty. If 12 is stored for the type, another mismatch on level 12 is silent,
    // while one on level 13 is sent and replaces it.
    void LogWSProtectedEvent(WSProtectedEventType type, Violations violations) {
        std::string typeName = ToString(type), key = ANALYTICS_KEY_PREFIX + typeName, names;
        int64_t reported = m_userPrefs->GetLong(key);
        std::erase_if(violations, [&](auto& violation) {
            return violation.ViolationType == Default || violation.Identifier == 0 || violation.Identifier == reported;
        });
        if (violations.empty()) return;
        for (auto& violation : violations) {
            LogInfo(violation.Message);
            names += (names.empty() ? "" : ",") + std::string(ToString(violation.ViolationType));
        }
        m_analyticsManager->SendAnalyticsEvent("winstreak_loss_prevented",
                                               {{"protection_type", typeName}, {"violations", names}});
        // The first identifier is enough, since at most one violation gets this far: the default
        // policy gives a type other than Default to a mismatch alone, and the other policies pass
        // a single violation.
        m_userPrefs->SetLong(key, violations.front().Identifier);
    }

    void ResetWinStreakEventsSequence(const Attempt& current) {
        ForEachEvent("[WinStreak reset]", [&](EventKindManager& manager, const std::string& id) {
            Guarded("[WinStreak reset]", [&] {
                if (manager.WinStreakResetConditionsAreMet(id)) manager.ResetWinStreak(id);
                // The attempt is noted even if this event did not meet its conditions, so that
                // EvaluateDefaultPolicy stops the next run for it.
                m_storage->UpdateLastResetRemoteAttempt(current);
            });
        });
    }

    // Reset and restore share this walk, so both work on the same set: the events that the player
    // takes part in and is eligible for.
    template <class F> void ForEachEvent(const std::string& logPrefix, F visit) {
        for (auto& ev : m_eventQuery->GetAllParticipatingEvents(/*onlyEligible=*/true)) {
            auto manager = m_eventManagerMapping->TryGetEventManagerByEventId(ev->Id());
            if (!manager) return LogError(logPrefix + " Event manager not found");
            visit(*manager, ev->Id());
        }
    }

    // The handlers are injected as their concrete classes, because the policies need the
    // availability and trigger methods of ProtectionAvailabilityHandler.
    Inject<AdsCrashProtectionAvailabilityHandler> m_adsProtection;
    Inject<GeneralWinStreakProtectionAvailabilityHandler> m_generalProtection;
    Inject<PurchaseWSProtectionAvailabilityHandler> m_purchaseProtection;
    Inject<contracts::ILevelAttemptsStatisticsStorage> m_storage;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<EventManagerMapping> m_eventManagerMapping;
    Inject<contracts::ITrustedTimeProvider> m_trustedTimeProvider;
    Inject<contracts::IUserPrefs> m_userPrefs;
    // Holds the restore order that comes from the server, while m_userPrefs holds the identifiers
    // reported last.
    Inject<IEventUserPrefsRemote> m_remoteUserPrefs;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

void InstallWinStreakProtection(Container& c) { c.Single<WinStreakProtection, IWinStreakProtection>(); }

INSTALLER("App", InstallWinStreakProtection);

}  // namespace
}  // namespace game::events
