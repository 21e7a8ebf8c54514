// LegacyDynamicDifficultyManager is the older safety net. After enough failures in recent levels it grants extra moves
// and bigger blasts for the next few levels. It runs beside the core modifiers.
#pragma once
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/difficulty/RecentAttempts.h"

namespace game::difficulty {

class LegacyDynamicDifficultyConfig;

struct BonusMultiplierState {
    std::string ConfigId;
    bool PremiumConfig = false;
    records::LevelType LevelType = records::LevelType::Saga;
    float BonusMovesMultiplier = 0, BonusBoosterWidth = 0, BonusGuskSize = 0;
    int BonusStartLevel = 0;

    void Describe(Fields& f);
};

class LegacyDynamicDifficultyManager : public Object,
                                       public runtime::IInitializableWithInit,
                                       public contracts::ILegacyDifficultyManagerForCore {
public:
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    // All three are 0 while no bonus is valid for the current level.
    float GetCurrentMultiplier() override { return CurrentBonus().BonusMovesMultiplier; }

    float GetCurrentBonusBoosterWidth() override { return CurrentBonus().BonusBoosterWidth; }

    float GetCurrentBonusGuskSize() override { return CurrentBonus().BonusGuskSize; }

    std::string GetDebugInfo() const;

private:
    void OnAppConfigFetched();
    void OnPayment(const contracts::PaymentMessage& payment);
    void OnLevelCompleted();
    void OnLevelFailed();

    BonusMultiplierState CurrentBonus();
    bool IsStateValid(int levelNumber);
    void CheckNewMultiplier();
    void ClearState();
    int LastBonusStart() const;

    Inject<LegacyDynamicDifficultyConfig> m_config;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
    RecentAttempts m_attempts;

    std::optional<BonusMultiplierState> m_state;
    signals::CompositeDisposable m_subscriptions;
    bool m_isInit = false;
    bool m_purchasedThisSession = false;  // From then on, new bonuses use the premium values.
};

}  // namespace game::difficulty
