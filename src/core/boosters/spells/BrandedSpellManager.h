// BrandedSpellManager runs a campaign that gives levels an extra booster every few moves, in a sponsor's look.
#pragma once
#include "engine/core/Container.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::contracts {
struct BrandedSpellDataUpdated;
}  // namespace game::contracts

namespace game::skins {
class BrandedSpellSkin;
}  // namespace game::skins

namespace game::boosters {

class BoosterManager;

// A campaign with advertising comes from the ads service and lasts for one won level. One without comes from the game
// parameters and lasts for its range of levels.
class BrandedSpellManager : public Object,
                            public runtime::IInitializableWithInit,
                            public contracts::IBrandedSpellManager,
                            public contracts::ILandingScreenEventSource {
public:
    ENUM_MEMBER(BrandedSpellState, None, Activated, Completed)

    bool IsInit() const override { return m_isInit; }

    void Init() override;

    void BeforeReset() override {}

    void Reset() override;

    bool IsActive() override { return m_brandedState == BrandedSpellState::Activated; }

    Ref<Entity> CreateBooster() override;
    void SetBoosterSprite(const Ref<Image>& image) override;
    bool SetBannerSprite(const Ref<Image>& image) override;
    std::string GetBrandUrl() override;
    bool IsNonAdSpell() override;
    std::string GetCampaignName() override;

    int GetSpawnedBoostersCount() override { return m_boosterSpawnCount; }

    Ref<signals::IObservableFromEvent<bool>> OnStateActivated() override { return m_onStateActive.AsObservable(); }

    bool WantsToRun(contracts::LandingScreenEventTypes type) override;
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    Ref<skins::BrandedSpellSkin> GetSkin() const;

    const Ref<skins::BrandedSpellData>& GetActiveSpell() const { return m_activeAdData; }

    void ChangeState(BrandedSpellState state);
    bool IsReadyToShow();

private:
    using Step = Ref<contracts::LandingScreenEvent>;

    void OnDataUpdated(const contracts::BrandedSpellDataUpdated& signal);
    void SetCampaign(const Ref<skins::BrandedSpellData>& campaign);
    void DisconnectCampaignHandlers();
    Ref<skins::BrandedSpellData> NonAdCampaignToLoad() const;  // Returns null if none is due.
    void LoadNonAdCampaign();

    void Join(const Step& evt);
    void ShowCompleted(const Step& evt);
    void DropCampaign();
    // onDone gets true when the popup has closed, and false at once if it cannot be opened.
    void ShowCampaignPopup(const Ref<Entity>& popup, const std::string& nameSuffix, Action<bool> onDone);
    Routine ShowBoosterInfo();

    void OnMoveCount(const contracts::MoveCountEvent& e);
    void OnCoreLevelLoaded();
    void OnLevelInfoLoaded(const contracts::LoadLevelInfoDoneEvent& e);
    void OnBeforeStartLevel();
    void OnLevelCompleted();
    void OnBoosterActivated(const contracts::BoosterActivatedEvent& e);

    Ref<BoosterManager> m_boosterManager;
    Ref<skins::BrandedSpellData> m_activeAdData;
    BrandedSpellState m_brandedState = BrandedSpellState::None;
    int m_boosterSpawnMoveCounter = 0;    // Moves used since the last spell booster.
    bool m_isSpellBoosterActive = false;  // One waits on the board. Moves do not count meanwhile.
    int m_currentLevelDifficulty = 0, m_levelCompletionCounter = 0, m_boosterSpawnCount = 0;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<contracts::IAssetBundleLocalRepository> m_assetBundleLocalRepository;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    signals::ReactiveActionEvent<bool> m_onStateActive;
    std::vector<Token> m_campaignHandlers;
    bool m_isInit = false;
};

}  // namespace game::boosters
