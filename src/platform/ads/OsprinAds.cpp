/*
 * Keeps the game's own record of what the SDK last reported for each placement, and decides from
 * that record what may be shown. InitializeAds has to run first, since it creates the SDK object,
 * registers the placements and installs the handlers. Reports then arrive through the handlers,
 * and state changes pass through SetState, which also signals them to the game. The interstitial
 * and video routines watch the same record frame by frame, so clearing it in Dispose is what lets
 * them end.
 */
#include "platform/ads/OsprinAds.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/files/Crypto.h"
#include "engine/files/DeviceSettings.h"
#include "engine/files/Encoding.h"
#include "engine/net/Network.h"
#include "engine/render/Camera.h"
#include "platform/ads/BrandedSpellAd.h"
#include "platform/ads/TestAdCard.h"
#include "platform/attribution/AttributionSignals.h"
#include "platform/osprin/Session.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::ads {

using osprin::Ads;

// Sixteen random bytes give 32 hex digits, cut into groups of 8, 4, 4, 4 and 12. All digits are
// random, so no version is marked in them.
static std::string NewGuid() {
    auto hex = ToHex(Crypto::RandomBytes(16));
    return fmt::format("{}-{}-{}-{}-{}", hex.substr(0, 8), hex.substr(8, 4), hex.substr(12, 4), hex.substr(16, 4),
                       hex.substr(20));
}

// The handler name serves only the log text. On false the calling handler drops the report, so no
// entry is stored under an empty name.
static bool CheckPlacement(const std::string& placement, const char* handler) {
    if (placement.empty()) LogError(fmt::format("[ADS {}] placement was NULL", handler));
    return !placement.empty();
}

// --- Setting up

void OsprinAds::InitializeAds() {
    // A second call changes nothing until Dispose has set m_ads back to null.
    if (m_ads) return;
    // The SDK object belongs to the current session, and both RegisterPlacements and
    // InstallHandlers use it, so it has to exist before they run.
    m_ads = New<Ads>(m_osprinServices->Session());
    m_placementPositions.Clear();
    m_adsStates.Clear();
    m_adsNewContentCount.Clear();
    RegisterPlacements();
    InstallHandlers();
}

void OsprinAds::RegisterPlacements() {
    // An Area holds two corners, but the SDK call is given a corner and a size, so the size is
    // worked out here.
    auto addAt = [this](const char* placement, Area area) {
        Vec2 size = area.max - area.min;
        m_ads->AddPlacementNormalized(placement, area.min.x, area.min.y, size.x, size.y);
    };
    const Area wholeScreen{{0, 0}, {1, 1}}, newsFeed = GetNewsFeedSize(Screen::Size().x, Screen::Size().y);
    // Only this placement's area is recorded. NewsFeed.cpl gets the same area in the SDK but has
    // no entry here.
    m_placementPositions.Set("NewsFeed.xp", newsFeed);
    addAt("NewsFeed.liveops", wholeScreen);
    addAt("NewsFeed.xp", newsFeed);
    addAt("NewsFeed.cpl", newsFeed);
    addAt("PortfolioPromo.default", wholeScreen);
    for (auto placement : {"LevelStartInterstitial.default", "RewardVideo.ExtraTurns", "RewardVideo.SafetyNet"})
        m_ads->AddPlacement(placement);
    m_brandedSpellAd = m_container->Create<BrandedSpellAd>(Ref(this));
    auto parameters = m_gameParameters->Data();
    // These names come from the game parameters. An empty one means that no placement is set
    // there, and it is skipped.
    for (auto& placement : {parameters->outOfMovesPlacement, parameters->videoRewardChestPlacement,
                            parameters->PreLevelVideoRewardPlacement, parameters->FlashRaceRerunVideoRewardPlacement})
        if (!placement.empty()) m_ads->AddPlacement(placement);
}

void OsprinAds::InstallHandlers() {
    m_ads->SetStateChangedHandler({this, &OsprinAds::OnStateChanged});
    m_ads->SetRewardResultHandler({this, &OsprinAds::OnRewardResult});
    m_ads->SetNewContentHandler({this, &OsprinAds::OnNewContent});
    m_ads->SetRevenueHandler({this, &OsprinAds::OnRevenue});
    // The SDK calls the presenter when an advert has to be drawn, and PresentTestAd answers with a
    // card.
    m_ads->SetPresenter({this, &OsprinAds::PresentTestAd});
}

void OsprinAds::Dispose() {
    // The member is null before the SDK object is disposed, so calls that come back meanwhile find
    // no ads, and a second Dispose does nothing.
    if (auto ads = std::exchange(m_ads, nullptr)) {
        // The presenter goes first, so that no new card can open while the SDK object shuts down.
        ads->SetPresenter({});
        ads->Dispose();
    }
    if (auto branded = std::exchange(m_brandedSpellAd, nullptr)) branded->Dispose();
    // A placement without an entry reads as Failed, so IsOnScreen turns false and the waiting
    // routines leave their loops. With the reward results gone as well, a running video falls back
    // to RewardFailed.
    m_adsStates.Clear();
    m_adsRewardResults.Clear();
    m_adsNewContentCount.Clear();
}

void OsprinAds::AddPlacement(const std::string& placement, Ads::RendererHandler readyDataHandler) {
    m_ads->AddPlacement(placement, std::move(readyDataHandler));
}

void OsprinAds::Refresh(const std::string& placement) {
    if (m_ads) m_ads->RefreshNativePlacement(placement);
}

// The feed has the shape of a 9:16 screen. It takes 80 % of the width, unless that needs over 90 % of the height.
Area OsprinAds::GetNewsFeedSize(float screenWidth, float screenHeight) {
    constexpr float ASPECT = 0.5625f, WIDTH = 0.8f, MAX_HEIGHT = 0.9f;
    // Short side over long side, so the result is the same whichever way round the two sides are
    // passed. Sizes are fractions of the screen, and this ratio turns a fraction of the width into
    // one of the height.
    float ratio = std::min(screenWidth, screenHeight) / std::max(screenWidth, screenHeight);
    // On 1080 by 1920 the ratio is 0.5625, so the feed takes 0.8 by 0.8 and its corner lies at
    // 0.1, 0.1.
    Vec2 size{WIDTH, ratio * WIDTH / ASPECT};
    // On 1536 by 2048 the ratio is 0.75 and the height would be about 1.07. It is held at 0.9, and
    // the width shrinks to 0.675 to keep the shape.
    if (size.y > MAX_HEIGHT) size = {ASPECT * MAX_HEIGHT / ratio, MAX_HEIGHT};
    Vec2 corner = (Vec2{1, 1} - size) * 0.5f;
    return {corner, corner + size};
}

// --- States

OsprinAds::State OsprinAds::GetAdState(const std::string& placement) const {
    // An empty name is only logged. The lookup still runs, and the caller gets an ordinary state.
    if (placement.empty())
        LogError("[OsprinAds] GetAdState placement is NULL or EMPTY. This is caused probably from misconfiguration.");
    return m_adsStates.Get(placement, State::Failed);
}

bool OsprinAds::IsOnline() const {
    return m_osprinServices->IsLoggedIn() && m_osprinServices->InternetReachability() != Reachability::None;
}

bool OsprinAds::IsAdsReady(const std::string& placement) { return IsOnline() && GetAdState(placement) == State::Ready; }

bool OsprinAds::IsAdsReadyOrHidden(const std::string& placement) {
    if (!IsOnline()) return false;
    auto state = GetAdState(placement);
    return state == State::Ready || state == State::Hidden;
}

// Being offline counts as failed even when the last reported state is Ready.
bool OsprinAds::IsAdsFailed(const std::string& placement) {
    return !IsOnline() || GetAdState(placement) == State::Failed;
}

// Reads the map directly, so the wait loops do not log an error in each frame for an empty name.
bool OsprinAds::IsOnScreen(const std::string& placement) const {
    auto state = m_adsStates.Get(placement, State::Failed);
    return state == State::Shown || state == State::Expanded;
}

bool OsprinAds::IsAnyAdVisible() {
    return std::ranges::any_of(m_adsStates, [this](auto& entry) { return IsOnScreen(entry.first); });
}

// States are set nowhere else, so the sound, the card and the signal stay in step with the record.
// The state is stored first because IsOnScreen and the signal's listeners may read it.
void OsprinAds::SetState(const std::string& placement, State state) {
    m_adsStates.Set(placement, state);
    // The advert is silenced if the player muted either the music or the effects.
    if (state == State::Expanded)
        Ads::SetAudioMuted(DeviceSettings::GetInt("MusicMuted") == 1 || DeviceSettings::GetInt("SfxMuted") == 1);
    // A placement that has left the screen must not leave its card behind.
    if (auto card = m_cards.Get(placement); card && !IsOnScreen(placement)) card->Close();
    Signals::Send(AdStateChanged{placement, state});
}

std::string OsprinAds::GetAdsStatesPrint() {
    std::string text;
    for (auto& [placement, state] : m_adsStates) {
        text += fmt::format("{} : {}\n", placement, ToString(state));
        // Placements without a recorded area get only their state line.
        if (auto* area = m_placementPositions.Find(placement))
            text += fmt::format("{} rect: (x:{:.2f}, y:{:.2f}, width:{:.2f}, height:{:.2f})\n", placement, area->min.x,
                                area->min.y, area->max.x - area->min.x, area->max.y - area->min.y);
    }
    return text;
}

// --- Showing

// A placement that stayed visible after a failure would switch off the back key for the rest of the session.
bool OsprinAds::ShowAds(const std::string& placement) {
    auto formerState = m_adsStates.Get(placement, State::Failed);
    // Expanded is set before the SDK is asked, so a routine that checks IsOnScreen right after
    // ShowAds does not end before the SDK's first report.
    SetState(placement, State::Expanded);
    bool isShown = false;
    if (m_ads) Guarded("Showing an advert", [&] { isShown = m_ads->Show(placement); });
    // When nothing was shown the earlier state returns, for example Ready, and the signal goes out
    // a second time.
    if (!isShown) SetState(placement, formerState);
    return isShown;
}

// Only asks the SDK. The recorded state is left alone here and follows the SDK's report.
void OsprinAds::HideAds(const std::string& placement) {
    if (m_ads) m_ads->Hide(placement);
}

void OsprinAds::PresentTestAd(const std::string& placement, Action<bool> onEnded) {
    // The card is kept by placement so that SetState can close it. If Play gave none, nothing else
    // would report the end, so it is done here. That is why onEnded is copied into Play and not
    // moved.
    if (!m_cards.Set(placement, TestAdCard::Play(onEnded))) onEnded(false);
}

void OsprinAds::ShowInterstitial(const std::string& placement, Action<> onClose) {
    StartRoutine(CoShowInterstitial(placement, std::move(onClose)));
}

// The arguments are taken by value because the routine outlives the call that started it, and
// references could dangle after the first wait.
Routine OsprinAds::CoShowInterstitial(std::string placement, Action<> onClose) {
    if (IsAdsReady(placement) && ShowAds(placement))
        while (IsOnScreen(placement)) co_await Frames();
    // Runs even if nothing was shown, so the caller can continue in either case.
    if (onClose) onClose();
}

void OsprinAds::ShowVideoForReward(const std::string& placement, Action<> onComplete, Action<> onFail) {
    StartRoutine(CoShowVideoForReward(placement, std::move(onComplete), std::move(onFail)));
}

Routine OsprinAds::CoShowVideoForReward(std::string placement, Action<> onComplete, Action<> onFail) {
    // Stays in place when the advert is not ready. In that case no analytics events are sent, and
    // onFail is called.
    auto result = RewardResult::RewardFailed;
    if (IsAdsReady(placement)) {
        // Both events carry these parameters, so the random value links the start of a video with
        // its end.
        contracts::Parameters video = {{"ad_type", NewGuid()}, {"ad_cat", placement}};
        double startTime = Time::Real();
        // A result left from an earlier video would end the wait at once and could reward the
        // player again.
        m_adsRewardResults.Remove(placement);
        bool isShown = ShowAds(placement);
        m_analyticsManager->SendAnalyticsEvent("videoad_started", video);
        while (isShown && IsOnScreen(placement) && !m_adsRewardResults.Contains(placement)) co_await Frames();
        // If the advert left the screen without any result, it counts as failed.
        result = m_adsRewardResults.Get(placement, RewardResult::RewardFailed);
        video.Add("action", ToString(result));
        // The time on screen in seconds, or 0 if the advert was never shown.
        video.Add("action_sub1", analytics::Text(isShown ? Time::Real() - startTime : 0, /*decimals=*/1));
        m_analyticsManager->SendAnalyticsEvent("videoad_completed", video);
    }
    bool isRewarded = result == RewardResult::RewardCompleted || result == RewardResult::RewardConfirmed;
    if (auto& callback = isRewarded ? onComplete : onFail) callback();
}

// What the game calls shown is the SDK's Available event. The impression is tracked separately.
void OsprinAds::AdsPlacementShown(const std::string& placement) {
    if (m_ads && !placement.empty()) m_ads->TrackEvent(placement, Ads::EventType::Available);
}

void OsprinAds::AdsPlacementImpression(const std::string& placement) {
    if (m_ads && !placement.empty()) m_ads->TrackEvent(placement, Ads::EventType::Impression);
}

void OsprinAds::AdsHandleClick(const std::string& placement) {
    if (m_ads && !placement.empty()) m_ads->HandleClick(placement);
}

// --- The SDK's handlers

void OsprinAds::OnStateChanged(const std::string& placement, State state) {
    if (CheckPlacement(placement, "STATE")) SetState(placement, state);
}

void OsprinAds::OnRewardResult(const std::string& placement, RewardResult result, const std::string&) {
    // CoShowVideoForReward finds the result on its next frame and stops waiting.
    if (CheckPlacement(placement, "REWARD RESULT")) m_adsRewardResults.Set(placement, result);
}

void OsprinAds::OnNewContent(const std::string& placement, int count) {
    if (CheckPlacement(placement, "NEW CONTENT")) m_adsNewContentCount.Set(placement, count);
}

void OsprinAds::OnRevenue(const std::string& placement, const Ads::Revenue& revenue) {
    if (!CheckPlacement(placement, "REVENUE")) return;
    // Passes the revenue on as a signal, so this class needs no link to the attribution code
    // beyond the signal's type.
    Signals::Send(attribution::SingularAdImpression{placement, revenue.AdType, revenue.NetworkName, revenue.EcpmSource,
                                                    revenue.Ecpm});
}

static void InstallOsprinAds(Container& c) { c.Single<OsprinAds, contracts::IOsprinAds>(); }

INSTALLER("App", InstallOsprinAds);

}  // namespace game::ads
