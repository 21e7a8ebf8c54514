// Whether each of the three protections of the win streak may forgive an attempt, and the record of its last use.
// All times are in milliseconds since 1970, by the trusted clock.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "shared/Forward.h"
#include "shared/contracts/IAdsCrashProtection.h"
#include "shared/contracts/IProtectedAttempts.h"

namespace game::contracts {
class ILevelAttemptsStatisticsStorage;
}  // namespace game::contracts

namespace game::events {

struct WinStreakProtectionData {
    int64_t ProtectionAvailabilityTime = 0;  // The protection may be used again from then on.
    records::LevelAttemptData LastProtectedAttempt;

    void Describe(Fields& f);
};

class ProtectionAvailabilityHandler : public Object {
public:
    using Attempt = records::LevelAttemptData;

    explicit ProtectionAvailabilityHandler(std::string prefsKey) : m_prefsKey(std::move(prefsKey)) {}

    // A protection stays available for the attempt that it has forgiven.
    virtual bool IsAvailable(int64_t now, const Attempt& attempt) = 0;
    virtual bool TryTriggerProtection(int64_t now, const Attempt& attempt) = 0;  // Returns whether it recorded a use.
    int64_t GetProtectionAvailabilityTime();
    std::optional<WinStreakProtectionData> LocalProtectionData();  // Returns nothing if it was never used.

protected:
    void Record(int64_t availabilityTime, const Attempt& attempt);

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<parameters::GameParametersBase> m_gameParameters;

private:
    std::string m_prefsKey;
};

// A protection that gives back the attempt's life, and then rests for a while.
class CrashProtectionAvailabilityHandler : public ProtectionAvailabilityHandler, public contracts::IProtectedAttempts {
public:
    using ProtectionAvailabilityHandler::ProtectionAvailabilityHandler;

    bool TryTriggerProtection(int64_t now, const Attempt& attempt) override;
    std::optional<Attempt> LastProtectedAttempt() override;

protected:
    virtual int CoolDownMinutes() = 0;

private:
    Inject<bases::LifeManagerBase> m_lifeManager;
};

class AdsCrashProtectionAvailabilityHandler : public CrashProtectionAvailabilityHandler,
                                              public contracts::IAdsCrashProtectionAvailabilityHandler {
public:
    AdsCrashProtectionAvailabilityHandler() : CrashProtectionAvailabilityHandler("adsCrashProtection") {}

    bool IsProtectionEnabled() override { return CoolDownMinutes() > 0; }

    bool IsAvailable(int64_t now, const Attempt& attempt) override { return IsProtectionAvailable(now, &attempt); }

    bool IsProtectionAvailable(int64_t nowMs, const Attempt* currentAttempt) override;

protected:
    int CoolDownMinutes() override;
};

// It returns when its cool-down has passed, or when enough levels have followed the protected one.
class GeneralWinStreakProtectionAvailabilityHandler : public CrashProtectionAvailabilityHandler {
public:
    GeneralWinStreakProtectionAvailabilityHandler()
        : CrashProtectionAvailabilityHandler("generalWinstreakProtection") {}

    bool IsAvailable(int64_t now, const Attempt& attempt) override;
    bool TryTriggerProtection(int64_t now, const Attempt& attempt) override;

protected:
    int CoolDownMinutes() override;

private:
    int LevelRange();
    int DrawLevelRange();
    bool IsLevelRangeRequirementMet(const Attempt& protectedAttempt, int range);

    Inject<contracts::ILevelAttemptsStatisticsStorage> m_statisticsStorage;
};

// It forgives an attempt in or just before which the player bought something. It has no cool-down and gives no life.
class PurchaseWSProtectionAvailabilityHandler : public ProtectionAvailabilityHandler {
public:
    PurchaseWSProtectionAvailabilityHandler() : ProtectionAvailabilityHandler("purchaseWSProtection") {}

    bool IsAvailable(int64_t now, const Attempt& attempt) override;
    bool TryTriggerProtection(int64_t now, const Attempt& attempt) override;

private:
    std::optional<Attempt> GetPreviousAttempt();

    Inject<contracts::ILevelAttemptsStatisticsStorage> m_statisticsStorage;
};

}  // namespace game::events
