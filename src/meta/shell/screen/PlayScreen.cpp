#include "meta/shell/screen/PlayScreen.h"

#include "engine/core/Statics.h"
#include "engine/net/Network.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/journey/JourneyManager.h"
#include "meta/journey/WorldsVisualData.h"
#include "server/errors/NetworkErrorPopup.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/EventBannerSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/popups/CloudTransitionPopup.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::shell {

using namespace contracts;
using records::LevelType;
using ui::PopupHost;
using Variant = PlayScreen::PlayScreenType;

namespace {

// These outlive the scene, so that the next visit starts as the last one ended.
Variant s_previousPlayScreen = Variant::Unknown;
Ref<Entity> s_previousMetaBackgroundTemplate;

STATIC_RESET(ForgetPlayScreen) { PlayScreen::ResetCache(); }

Variant VariantOf(bool isInNimbraPeak) { return isInNimbraPeak ? Variant::NimbraPeak : Variant::Saga; }

}  // namespace

void PlayScreen::ScreenData::Describe(Fields& f) { STORED(levelType, interactionAreaRoot); }

void PlayScreen::ScreenData::SetActive(bool active) const {
    if (interactionAreaRoot) interactionAreaRoot->SetActive(active);
}

void PlayScreen::ResetCache() {
    s_previousPlayScreen = Variant::Unknown;
    s_previousMetaBackgroundTemplate = nullptr;
}

void PlayScreen::Describe(Fields& f) {
    f("Screens", m_screens);
    STORED(m_backgroundParent, m_journeyMapButton, m_progressVisualisation, m_badgeParentLeft, m_badgeParentRight);
    STORED(m_homeFeatures);
}

void PlayScreen::OnAwake() {
    m_progressVisualisationOriginalScale = m_progressVisualisation->LocalScale();
    if (LaunchesPeak()) {
        if (m_peak) m_peak->LoadNimbraPeakContent();
    } else {
        AssignWorldSkin();
    }
    bool peak = s_previousPlayScreen == Variant::Unknown
                    ? LaunchesPeak() && !m_rewardManager->IsSagaProgressRewardAvailable()
                    : s_previousPlayScreen == Variant::NimbraPeak;
    SetLevelScreen(peak, /*isFromCreation=*/true);
}

void PlayScreen::AssignWorldSkin() {
    if (!m_journeyManager->IsFeatureEnabled()) return;
    if (auto visuals = m_worldsVisualData->GetWorldVisualData(m_journeyManager->GetCurrentWorldId()))
        m_worldsVisualData->TryAssignLoadedSkin(visuals);
}

void PlayScreen::OnEnabled() {
    Signals::Connect<ResetPlayScreen>(this, &PlayScreen::OnResetPlayScreen);
    Signals::Connect<EventBannerUpdatedEvent>(this, &PlayScreen::OnEventBannerUpdated);
}

void PlayScreen::OnDisabled() {
    Signals::Disconnect<ResetPlayScreen>(this, &PlayScreen::OnResetPlayScreen);
    Signals::Disconnect<EventBannerUpdatedEvent>(this, &PlayScreen::OnEventBannerUpdated);
}

void PlayScreen::OnResetPlayScreen() {
    ResetCache();
    ClearBackground();
}

// --- The variant.

bool PlayScreen::LaunchesPeak() const { return m_gameModeService->DefaultLaunchMode() == LevelType::NimbraPeak; }

void PlayScreen::SetLevelScreen(bool isInNimbraPeak, bool isFromCreation) {
    auto shown = isInNimbraPeak ? LevelType::NimbraPeak : LevelType::Saga;
    for (auto& screen : m_screens) screen.SetActive(screen.levelType == shown);
    s_previousPlayScreen = VariantOf(isInNimbraPeak);
    ApplyMetaBackground(isFromCreation);
    m_journeyMapButton->SetActive(!LaunchesPeak());
    m_onLevelScreenSet();
}

void PlayScreen::SetLevelScreenWithTransition(bool isInNimbraPeak) {
    if (s_previousPlayScreen == Variant::Unknown || s_previousPlayScreen == VariantOf(isInNimbraPeak))
        return m_journeyMapButton->SetActive(!LaunchesPeak());

    auto clouds = PopupHost::GetOpenedPopup<ui::CloudTransitionPopup>(/*showIfNotOpen=*/true);
    clouds->Open([self = Ref<PlayScreen>(this), clouds, isInNimbraPeak] {
        PopupHost::CloseIfVisible<IJourneyMapPopup>();
        if (self) self->SetLevelScreen(isInNimbraPeak, /*isFromCreation=*/false);
        clouds->Close();
    });
}

void PlayScreen::SetProgressVisualisationVisible(bool isVisible) {
    m_progressVisualisation->SetLocalScale(isVisible ? m_progressVisualisationOriginalScale : Vec2());
}

void PlayScreen::SetBadgeGroupsVisible(bool isVisible) {
    m_badgeParentLeft->SetActive(isVisible);
    m_badgeParentRight->SetActive(isVisible);
}

void PlayScreen::SetHomeFeaturesVisible(bool isVisible) {
    for (auto& feature : m_homeFeatures) feature->SetLocalScale(isVisible ? 1 : 0);
}

// --- The background.

void PlayScreen::ApplyMetaBackground(bool isFromCreation) {
    if (TryApplyEventBackground()) return;
    if (!LaunchesPeak() && m_storyBeat && m_storyBeat->HasStoryBeatBackground() && m_backgroundParent->ChildCount() > 0)
        return;

    // After a level the old world stays until its successor has been unlocked on screen.
    bool keepsWorld = isFromCreation && !LaunchesPeak() && s_previousMetaBackgroundTemplate;
    Ref<Entity> background =
        keepsWorld ? s_previousMetaBackgroundTemplate : m_journeyManager->GetMetaBackgroundTemplate();
    s_previousMetaBackgroundTemplate = background;
    if (m_currentBackground && background == m_currentBackgroundTemplate) return;  // Its animations must not restart.

    ClearBackground();
    m_currentBackground = Instantiate(background, m_backgroundParent);
    m_currentBackgroundTemplate = background;
    UpdateBackgroundCoverScale();
}

bool PlayScreen::TryApplyEventBackground() {
    using enum skins::EventSkin::BackgroundState;
    auto skin = m_eventBackground->GetSpecialEventSkin();
    auto state = skin ? skin->BgState() : None;
    if (state == SinglePlayer) return TryApplySinglePlayerBackground(skin);
    if (state == SeasonPass) LogError("SeasonPass background state is deprecated, use SinglePlayer.");
    if (state != Texture2D || !skin->MetaBackground) return false;
    ApplyMetaBackgroundSprite(skin->MetaBackground);
    return true;
}

bool PlayScreen::TryApplySinglePlayerBackground(const Ref<skins::EventSkin>& skin) {
    if (skin == m_currentEventBackgroundSkin) return true;
    auto& background = skin->MetaBagObj();
    if (!background || !background->Find<ISinglePlayerEventMetaBackground>()) {
        LogError("The event skin " + skin->Path() +
                 (background ? " has a background without an ISinglePlayerEventMetaBackground."
                             : " has no background template."));
        return false;
    }
    ClearBackground();
    m_currentEventBackgroundSkin = skin;
    m_currentBackground = Instantiate(background, m_backgroundParent);
    UpdateBackgroundCoverScale();
    m_currentBackground->Find<ISinglePlayerEventMetaBackground>()->Setup(m_eventBackground->GetBackgroundEvent());
    return true;
}

void PlayScreen::OnEventBannerUpdated(EventBannerUpdatedEvent& e) {
    if (e.MetaBackground) ApplyMetaBackgroundSprite(e.MetaBackground);
}

void PlayScreen::ApplyMetaBackgroundSprite(const Ref<Sprite>& sprite) {
    ClearBackground();
    m_currentBackground = Entity::Make("SkinBackground", m_backgroundParent);
    m_currentBackground->SetLayer(m_backgroundParent->Layer());
    auto image = m_currentBackground->Add<Image>();
    image->SetSprite(sprite);
    image->SetNativeSize();
    UpdateBackgroundCoverScale();
}

void PlayScreen::ClearBackground() {
    m_backgroundParent->ClearChildren();
    m_currentBackground = m_currentBackgroundTemplate = nullptr;
    m_currentEventBackgroundSkin = nullptr;
}

void PlayScreen::UpdateBackgroundCoverScale() {
    if (!m_currentBackground) return;
    // An event's picture may have any size, so the background's own size counts.
    Vec2 area = m_backgroundParent->Rect().Size(), size = m_currentBackground->Rect().Size();
    if (size.x > 0 && size.y > 0) m_currentBackground->SetLocalScale(std::max(area.x / size.x, area.y / size.y));
}

// --- The end of the saga's levels.

void PlayScreen::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    RunEndOfContentSequence([evt](bool popupOpened) { evt->Complete(popupOpened); });
}

void PlayScreen::RunEndOfContentSequence(Action<bool> onComplete) {
    if (m_rewardManager->IsSagaProgressRewardAvailable()) {
        SetLevelScreenWithTransition(/*isInNimbraPeak=*/false);
        return onComplete(false);
    }
    if (HasNewLevels()) {
        PopupHost::Show<ui::NewSagaLevelsAvailablePopup>()->OnCloseActions().push_back(
            [onComplete] { onComplete(true); });
        return;
    }
    if (m_osprinServices->InternetReachability() == Reachability::None) return onComplete(false);
    if (!m_peak || !m_peak->HasEvent() || (LaunchesPeak() && m_peak->HasEventStartBeenShown()))
        return ContinueInLaunchMode(onComplete);
    DownloadLevelsAndEnterPeak(std::move(onComplete)).Forget();
}

// Returns true once, if an update has brought levels to a player who had won all.
bool PlayScreen::HasNewLevels() {
    constexpr auto HAS_WON_ALL = "HasWonAllLevels";
    int count = m_levels->TotalLevelCount();
    if (count == 0) return false;  // The levels have not been listed yet.
    bool hasWonAll = m_progress->CurrentLevelNumber() > count, hadWonAll = m_userPrefs->GetBool(HAS_WON_ALL);
    if (hasWonAll != hadWonAll) m_userPrefs->SetBool(HAS_WON_ALL, hasWonAll);
    return hadWonAll && !hasWonAll;
}

void PlayScreen::ContinueInLaunchMode(const Action<bool>& callback) {
    SetLevelScreenWithTransition(LaunchesPeak());
    callback(false);
}

Task<> PlayScreen::DownloadLevelsAndEnterPeak(Action<bool> callback) {
    constexpr int PACKS_AHEAD = 5;
    CancelToken destroyed = DestroyToken();
    co_await Settled(m_levels->TryDownloadLevelsAsync(CancelSource::Linked({destroyed}), {}, PACKS_AHEAD,
                                                      /*showDownloadConfirmation=*/true,
                                                      /*removeUnmatchedAssets=*/false,
                                                      /*removeUnusedAssets=*/false));
    if (!destroyed.IsCancelled()) co_await Settled(m_peak->WaitForContentAsync());
    destroyed.IsCancelled() ? callback(false) : EnterPeak(callback);
}

void PlayScreen::EnterPeak(const Action<bool>& callback) {
    bool remote = m_levels->CurrentLevelContentType() == records::LevelContentType::OsprinAssets;
    if (LaunchesPeak() && m_peak->HasLevelContentForEvent()) {  // Wherever the levels of the saga come from.
        m_peak->JoinEvent([self = Ref<PlayScreen>(this), callback](bool showPopup) {
            if (self) self->SetLevelScreenWithTransition(/*isInNimbraPeak=*/true);
            callback(showPopup);
        });
    } else if (remote && m_peak->DoesNeedUpdateForEvent()) {
        Signals::Send<SoftForceUpdateEvent>();
        callback(false);
    } else if (!remote && LaunchesPeak()) {
        PopupHost::Show<errors::NetworkErrorPopup>()->OnCloseActions().push_back([callback] { callback(true); });
    } else {
        ContinueInLaunchMode(callback);
    }
}

COMPONENT(PlayScreen);

static void InstallEndOfContentRule(Container& c) {
    landing::BindSceneLocatorRule<PlayScreen>(c, LandingScreenEventTypes::EndOfContentProgress);
}

INSTALLER("App", InstallEndOfContentRule);

}  // namespace game::shell
