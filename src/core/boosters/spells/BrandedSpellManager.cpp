#include "core/boosters/spells/BrandedSpellManager.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/ILoadedLevelInfo.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/BrandedSpell.h"
#include "shared/ui/popups/GenericPlayPopup.h"

namespace game::boosters {

using namespace contracts;
using skins::BrandedSpellData;
using State = BrandedSpellManager::BrandedSpellState;

void BrandedSpellManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    m_activeAdData = nullptr;
    m_brandedState = State::None;
    Signals::Connect<BrandedSpellDataUpdated>(this, &BrandedSpellManager::OnDataUpdated);
}

void BrandedSpellManager::Reset() {
    if (!std::exchange(m_isInit, false)) return;
    m_boosterManager = nullptr;
    m_levelCompletionCounter = m_boosterSpawnCount = m_boosterSpawnMoveCounter = 0;
    m_brandedState = State::None;
    Signals::Disconnect<BrandedSpellDataUpdated>(this, &BrandedSpellManager::OnDataUpdated);
    DisconnectCampaignHandlers();
}

void BrandedSpellManager::ChangeState(BrandedSpellState state) {
    if (std::exchange(m_brandedState, state) != state) m_onStateActive.Invoke(IsActive());
}

// --- The campaign

void BrandedSpellManager::OnDataUpdated(const BrandedSpellDataUpdated& signal) { SetCampaign(signal.Data); }

void BrandedSpellManager::SetCampaign(const Ref<BrandedSpellData>& campaign) {
    using Self = BrandedSpellManager;
    m_activeAdData = campaign;
    DisconnectCampaignHandlers();
    m_campaignHandlers = {Signals::Connect<MoveCountEvent>(this, &Self::OnMoveCount),
                          Signals::Connect<CoreLevelLoaded>(this, &Self::OnCoreLevelLoaded),
                          Signals::Connect<LoadLevelInfoDoneEvent>(this, &Self::OnLevelInfoLoaded),
                          Signals::Connect<BeforeStartLevelEvent>(this, &Self::OnBeforeStartLevel),
                          Signals::Connect<LevelCompleted>(this, &Self::OnLevelCompleted),
                          Signals::Connect<BoosterActivatedEvent>(this, &Self::OnBoosterActivated)};
}

void BrandedSpellManager::DisconnectCampaignHandlers() {
    for (auto& handler : std::exchange(m_campaignHandlers, {})) handler.Dispose();
}

Ref<BrandedSpellData> BrandedSpellManager::NonAdCampaignToLoad() const {
    auto spell = m_gameParameters->Data()->BrandedSpellData;
    if (!spell || spell->assetBundle.empty()) return nullptr;
    auto campaign = New<BrandedSpellData>();
    campaign->SpellData = spell;
    int level = m_coreProgress->CurrentSagaLevel();
    bool isOver = !campaign->IsAllowedLevel(level) && !campaign->IsAllowedLevel(level + 1);
    return campaign->ShouldStartLoading(level) && !isOver ? campaign : nullptr;
}

void BrandedSpellManager::LoadNonAdCampaign() {
    auto campaign = NonAdCampaignToLoad();
    if (!campaign) return;
    skins::LoadBrandedSpellSkin(m_assetBundleManager, campaign, [self = Ref(this), campaign](bool isLoaded) {
        if (self && self->m_isInit && isLoaded && campaign->Skin) self->SetCampaign(campaign);
    });
}

void BrandedSpellManager::DropCampaign() {
    if (m_activeAdData && m_activeAdData->SpellData)
        m_assetBundleLocalRepository->UnloadAssetBundle(m_activeAdData->SpellData->assetBundle, /*forceUnload=*/false);
    m_activeAdData = nullptr;
    m_boosterSpawnCount = 0;
    DisconnectCampaignHandlers();
}

Ref<skins::BrandedSpellSkin> BrandedSpellManager::GetSkin() const {
    return m_activeAdData ? m_activeAdData->Skin : nullptr;
}

std::string BrandedSpellManager::GetBrandUrl() { return m_activeAdData ? m_activeAdData->BrandUrl() : ""; }

bool BrandedSpellManager::IsNonAdSpell() { return !m_activeAdData || m_activeAdData->NonAdVersion(); }

std::string BrandedSpellManager::GetCampaignName() { return m_activeAdData ? m_activeAdData->CampaignName() : ""; }

void BrandedSpellManager::SetBoosterSprite(const Ref<Image>& image) {
    if (auto skin = GetSkin(); skin && skin->BoosterSprite() && image) image->SetSprite(skin->BoosterSprite());
}

bool BrandedSpellManager::SetBannerSprite(const Ref<Image>& image) {
    auto skin = GetSkin();
    if (!skin || !skin->BannerSprite() || !image) return false;
    image->SetSprite(skin->BannerSprite());
    return true;
}

// --- The landing screen

bool BrandedSpellManager::IsReadyToShow() {
    if (!m_activeAdData || m_brandedState != State::None || m_popupService->IsOpen<ui::GenericPlayPopup>())
        return false;
    if (!IsNonAdSpell() && !m_osprinServices->OsprinAds()->IsAdsReady(skins::BRANDED_SPELL_PLACEMENT)) return false;
    return m_activeAdData->RequirementsMeet(m_currentLevelDifficulty, m_coreProgress->CurrentSagaLevel(),
                                            m_levelCompletionCounter);
}

// The step also runs for a campaign without advertising that is due, because nothing else loads it. Such a campaign
// lasts for its range of levels, so the step resumes it after a restart, without the popup.
bool BrandedSpellManager::WantsToRun(LandingScreenEventTypes) {
    if (!m_activeAdData) return static_cast<bool>(NonAdCampaignToLoad());
    if (m_brandedState == State::Completed) return true;
    return IsReadyToShow() && (IsNonAdSpell() || !m_userPrefs->GetBool(m_activeAdData->StartPopupKey()));
}

void BrandedSpellManager::StartLandingScreenEvent(const Step& evt) {
    if (!m_activeAdData) LoadNonAdCampaign();
    if (m_activeAdData && m_brandedState == State::Completed) return ShowCompleted(evt);
    // Closing the invitation begins a level, so it waits for a visit on which the player has nothing else open.
    if (IsReadyToShow() && !ui::PopupHost::AnyPopupVisible()) return Join(evt);
    if (!m_activeAdData) ChangeState(State::None);
    evt->Complete(/*popupOpened=*/false);
}

void BrandedSpellManager::Join(const Step& evt) {
    ChangeState(State::Activated);
    if (m_userPrefs->GetBool(m_activeAdData->StartPopupKey())) return evt->Complete(/*popupOpened=*/false);
    m_userPrefs->SetBool(m_activeAdData->StartPopupKey(), true);
    if (!IsNonAdSpell()) m_osprinServices->OsprinAds()->AdsPlacementShown(skins::BRANDED_SPELL_PLACEMENT);
    ShowCampaignPopup(GetSkin() ? GetSkin()->JoinPopup() : nullptr, "Intro",
                      [evt](bool shown) { evt->Complete(shown); });
}

void BrandedSpellManager::ShowCompleted(const Step& evt) {
    ChangeState(State::None);
    ShowCampaignPopup(GetSkin() ? GetSkin()->CompletedPopup() : nullptr, "Outro", [self = Ref(this), evt](bool shown) {
        if (self) self->DropCampaign();
        evt->Complete(shown);
    });
}

void BrandedSpellManager::ShowCampaignPopup(const Ref<Entity>& popup, const std::string& nameSuffix,
                                            Action<bool> onDone) {
    auto shown = popup ? m_popupService->ShowFromBundle<ui::IPopup>(popup) : nullptr;
    if (!shown) return onDone(false);
    auto parameters =
        analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "ads", "", /*autoTriggered=*/true);
    parameters.Set("popup_name", GetCampaignName() + nameSuffix);
    m_analyticsManager->SendAnalyticsEvent("popup_opened", parameters);
    shown->OnCloseActions().push_back([onDone] { onDone(true); });
}

// --- Levels

void BrandedSpellManager::OnMoveCount(const MoveCountEvent& e) {
    constexpr int SPELL_MATCH_COUNT = 10;
    if (!IsActive() || !m_activeAdData || m_isSpellBoosterActive || !m_boosterManager) return;
    if (e.Type != records::MoveEventType::Remove) return;
    if (++m_boosterSpawnMoveCounter <= m_activeAdData->MovesBeforeNewBooster()) return;
    m_boosterSpawnMoveCounter = 0;
    Vec2 position = m_boosterManager->Level()->Spawner()->GetSpawnPosition(/*spawnScreen=*/1, /*spawnPoint=*/0);
    m_boosterManager->CreateBooster(records::BlastFlag::Circle, SPELL_MATCH_COUNT, position,
                                    records::BoosterFormType::Matched, /*isBrandedSpell=*/true, /*isMergeable=*/true);
}

Ref<Entity> BrandedSpellManager::CreateBooster() {
    auto skin = GetSkin();
    if (!skin) return nullptr;
    m_isSpellBoosterActive = true;
    ++m_boosterSpawnCount;
    if (!m_userPrefs->GetBool(m_activeAdData->TutorialKey())) StartRoutine(ShowBoosterInfo());
    return skin->BoosterTemplate();
}

Routine BrandedSpellManager::ShowBoosterInfo() {
    m_userPrefs->SetBool(m_activeAdData->TutorialKey(), true);
    auto popup = GetSkin()->InfogramPopup();
    if (!popup) co_return;
    if (m_popupService->IsOpen<ICustomisableTutorialPopup>()) co_await Frames();
    ShowCampaignPopup(popup, "Info", [](bool) {});
}

void BrandedSpellManager::OnCoreLevelLoaded() { m_boosterManager = Scenes::Find<BoosterManager>(); }

void BrandedSpellManager::OnLevelInfoLoaded(const LoadLevelInfoDoneEvent& e) {
    if (e.LoadedLevelInfo && e.LevelGoalDataFound) m_currentLevelDifficulty = e.LoadedLevelInfo->Difficulty();
}

void BrandedSpellManager::OnBeforeStartLevel() { m_boosterSpawnMoveCounter = m_boosterSpawnCount = 0; }

void BrandedSpellManager::OnLevelCompleted() {
    m_boosterManager = nullptr;
    if (m_brandedState == State::Completed) return;
    ++m_levelCompletionCounter;
    if (!IsActive()) return;
    bool goesOn =
        IsNonAdSpell() && m_activeAdData && m_activeAdData->IsAllowedLevel(m_coreProgress->CurrentSagaLevel() + 1);
    if (!goesOn) ChangeState(State::Completed);
}

void BrandedSpellManager::OnBoosterActivated(const BoosterActivatedEvent& e) {
    if (e.IsSpellBooster) m_isSpellBoosterActive = false;
}

static void InstallBrandedSpellManager(Container& c) {
    c.Single<BrandedSpellManager, IBrandedSpellManager>();
    landing::BindDirectRule<IBrandedSpellManager>(c, LandingScreenEventTypes::BrandedSpellCheck);
}

INSTALLER("App", InstallBrandedSpellManager);
START_UP(42, IBrandedSpellManager);

}  // namespace game::boosters
