// LifeManager keeps the player's lives. They are stored on the device, and come back one by one by the server's clock.
#pragma once
#include "framework/data/DateTime.h"
#include "framework/runtime/Initializable.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/Forward.h"
#include "shared/bases/LifeManagerBase.h"

namespace game::economy {

// The stored count is never negative but may exceed the maximum, for example after a raised
// maximum has expired. Refills stop at the maximum and never lower the count.
class LifeManager : public bases::LifeManagerBase, public runtime::IInitializableWithInit {
public:
    using MaxLivesOrigin = server::MaxLivesOrigin;

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    int CurrentMaxLifeAmount(bool includeOverrideMaxLives) override;
    bool IsOverrideMaxLivesActive() const;
    int GetLives(bool updateLives) override;

    int GetVisibleLives() const { return m_visibleLives; }  // The top bar shows this count.

    void ConsumeLife() override;  // The caller checks for unlimited lives first.
    // The amount must be positive, or the call logs an error and changes nothing. With
    // ignoreMaxLives the count may grow up to INT32_MAX.
    void AddLives(int amount, bool callLivesChangedEvent, bool ignoreMaxLives,
                  bool callLivesChangedOnFloatingEvent) override;
    void AddLives(int amount, records::AddLifeUpdateMode addLifeUpdate, bool ignoreMaxLives) override;
    void SeasonPassActivated();  // Fills the lives up to the maximum.

    // Returns -1 when lives are full.
    float GetSecondsToNextLife() override;
    // Reads the stored count without adding lives that are due. It must not update them, because
    // it runs inside AddLives, which the update itself calls.
    int64_t GetSecondsToFullLives();
    data::DateTime GetLastLivesRefillDate();

    void ConsumeLifeRefillProduct(const parameters::IngameProduct& product, const std::string& usedCurrency,
                                  const std::string& placement) override;
    void ConsumeLivesProducts(bool claimingRewardBundle) override;
    // The response replaces the raised maximum completely, so one without it removes the stored
    // one.
    void UpdatePlayerStateResponse(const server::PlayerStateResponse& response) override;

    bool IsUnlimitedLivesEnabled() override { return GetUnlimitedLivesTimeLeft() != 0; }

    // Can also delete the old user data keys once their time is used up.
    double GetUnlimitedLivesTimeLeft();  // In seconds.
    void UserDataRemoveUnlimitedLivesKeys();

private:
    void Load();
    void OnLoginSuccess();
    int MaxLives() const;
    int StoredLives();
    void StoreLives(int lives);
    // At least one second, since UpdateLivesCount divides by it.
    int64_t Interval() const;
    int64_t NextRefillTime();
    void RestartRefill();
    void UpdateLivesCount();
    void DropExpiredOverride();
    void ShowLives();
    void OnFloaterArrived();
    void UpdateNotification();
    int64_t UserDataUnlimitedSeconds();

    bool m_isInit = false;
    int m_cachedBaseMaxLives = 0;
    // Empty without a raised maximum. Its amount may be below the base, and then has no effect.
    std::optional<server::OverrideMaxLivesResponse> m_cachedOverrideMaxLives;
    int m_visibleLives = 0;
    std::vector<Token> m_subscriptions;
    // Connected only while a reward is in flight.
    Token m_floaterArrival;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bases::UserDataBase> m_userData;
    Inject<ui::RewardObjectTargets> m_rewardObjectTargets;
};

}  // namespace game::economy
