// BoosterAdviceManager: decides whether a player who has failed a level is advised to take boosters into the next try.
#pragma once
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/contracts/IBoosters.h"

namespace game::boosters {

class BoosterAdviceManagerBase : public Object,
                                 public contracts::IBoosterAdviceManager,
                                 public contracts::IBoosterAdviceManagerCheats {};

class BoosterAdviceManager : public BoosterAdviceManagerBase, public runtime::IInitializableWithInit {
public:
    static constexpr const char* BoosterAdviceStatsKey = "BoosterAdviceStats";

    struct Stats {
        int failedAttempts = 0, failedAttemptsSinceLastAdvice = 0;
        int64_t lastAdviceTime = 0, lastUsedBoosterTime = 0;  // Minutes since 1970 by the server's clock; 0 is never.

        void Describe(Fields& f);
    };

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    bool ShouldShowBoosterAdvice(bool isExitLevel) override;
    void ResetStats() override;
    void SetFailedAttempts(int count);
    void SetFailedAttemptsSinceLastAdvice(int count);
    void SetLastAdviceTime();
    void SetLastUsedBoosterTime();
    int HighestBoosterCount() const;
    int BoosterCountOrZeroIfUnlimited(records::PreLevelBoosterID id, const std::string& timedItemId) const;

private:
    void SaveStats();
    void OnAdviceShown();
    void OnLevelFailed();
    void OnLevelCompleted();
    void OnItemsConsumed(const contracts::InventoryItemsConsumed& e);

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IUserPrefs> m_userPrefs;
    bool m_isInit = false;
    Stats m_stats;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::boosters
