/*
 * Runs each placement through a cycle. Load waits until no cap holds, decides from the script
 * whether there is an advert, and announces Ready or Failed. Show starts Play, which goes on when
 * the presenter, a timer or Hide sets the shared result, then reports the outcome and loads again.
 * The views behind the caps are kept in the SDK's store and not in this object. Dispose stops the
 * cycle through the token of m_lifetime.
 */
#include "platform/osprin/Ads.h"

#include "engine/core/Game.h"
#include "platform/osprin/Analytics.h"
#include "platform/osprin/Script.h"

namespace game::osprin {
namespace {

constexpr float ADVERT_SECONDS = 2, CAP_CHECK_SECONDS = 5;

// An advertising network limits how often one device gets an advert. Without that, free rewards would be endless.
struct FrequencyCap {
    std::string_view placement;
    int viewsPerDay;  // It counts the last 24 hours.
    int64_t pause;    // In milliseconds.
};

constexpr FrequencyCap CAPS[] = {{"RewardVideo.Chest", 3, 30 * MINUTE},
                                 {"RewardVideo.PreLevelBooster", 4, 10 * MINUTE},
                                 {"RewardVideo.ExtraLife", 5, 0},
                                 {"RewardVideo.ExtraTurns", 5, 0},
                                 {"RewardVideo.SafetyNet", 2, 0},
                                 {"RewardVideo.FlashRace", 2, 0},
                                 {"LevelStartInterstitial.default", 4, 20 * MINUTE}};

const FrequencyCap* CapOf(std::string_view placement) {
    auto cap = std::ranges::find(CAPS, placement, &FrequencyCap::placement);
    return cap == std::end(CAPS) ? nullptr : cap;
}

// Returns the times of the last day's views, oldest first. A clock that was once ahead must not block adverts for long.
Json RecentViews(const std::string& placement) {
    Json views;
    for (auto& time : OsprinSDK::Stored("views " + placement).Items())
        if (std::abs(Time::Utc() - time.AsNumber()) < InSeconds(DAY)) views.Add(time);
    return views;
}

void CountView(const std::string& placement) {
    if (!CapOf(placement)) return;
    auto views = RecentViews(placement);
    // RecentViews has already dropped the old times, so the stored list stays short, and appending
    // keeps it in order.
    views.Add(static_cast<int64_t>(Time::Utc()));
    OsprinSDK::Store("views " + placement, views);
}

bool IsCapped(const std::string& placement) {
    auto* cap = CapOf(placement);
    auto views = RecentViews(placement);
    if (!cap || views.Items().empty()) return false;
    // With a cap of 3 views and a pause of 30 minutes, one view 10 minutes ago blocks the
    // placement for 20 more, and three views block it until the oldest is a day old. A pause of 0
    // never blocks, as no distance is below 0.
    return std::ssize(views.Items()) >= cap->viewsPerDay ||
           std::abs(Time::Utc() - views.Items().back().AsNumber()) < InSeconds(cap->pause);
}

bool s_isAudioMuted = false;

STATIC_RESET(UnmuteAds) { s_isAudioMuted = false; }

Task<> EndAfter(float seconds, bool completed, CompletionSource<bool> ended) {
    co_await DelayReal(seconds);
    // Hide or Dispose may have ended the advert during the delay, and then this changes nothing.
    ended.TrySetResult(completed);
}

}  // namespace

AdDismissalResult AdDismissalResult::FromDictionary(const Json& dictionary) {
    return {dictionary["completed"].AsBool(),       dictionary["forceCloseClicked"].AsBool(),
            dictionary["forceCloseShown"].AsBool(), dictionary["adDuration"].AsInt(),
            dictionary["forceCloseDelay"].AsInt(),  dictionary["backgroundDuration"].AsInt()};
}

void Ads::Dispose() {
    OsprinService::Dispose();
    // The handlers go before the cancelling, so that nothing woken by it can call them. The map is
    // emptied before its adverts are cancelled, so code that resumes at once cannot change it
    // during the loop.
    m_onStateChanged = {};
    m_onRewardResult = {};
    m_onNewContent = {};
    m_onRevenue = {};
    m_lifetime.Cancel();
    for (auto& [name, placement] : std::exchange(m_placements, {}))
        if (placement.showing) placement.showing->TrySetCancelled();
}

void Ads::SetAudioMuted(bool muted) { s_isAudioMuted = muted; }

bool Ads::IsAudioMuted() { return s_isAudioMuted; }

void Ads::AddPlacement(const std::string& placement, RendererHandler handler) {
    ThrowIfDisposed();
    if (placement.empty()) throw ArgumentError("Placement identifier cannot be null or empty");
    if (m_placements.try_emplace(placement, Placement{.renderer = handler}).second) Load(placement).Forget();
}

void Ads::AddPlacementNormalized(const std::string& placement, float x, float y, float width, float height) {
    if (m_placements.contains(placement)) return;
    AddPlacement(placement);
    // An x of 0.1 and a width of 0.8 give a right edge at 0.9. Load waits a frame before it
    // announces anything, so the area is set by then.
    Registered(placement).area = {{x, y}, {x + width, y + height}};
}

// An entry of a std::map stays in place when others are added, but Dispose empties the map. So
// Load and Play look theirs up again after a wait.
Ads::Placement& Ads::Registered(const std::string& placement) {
    ThrowIfDisposed();
    auto found = m_placements.find(placement);
    if (found == m_placements.end()) throw ArgumentError(placement + " is not a valid placement identifier");
    return found->second;
}

void Ads::Announce(const std::string& placement, State state) {
    // A copy lets the handler replace itself during the call. It may also dispose of this service,
    // and the check then stops the caller before it touches the placement again.
    if (auto handler = m_onStateChanged) handler(placement, state);
    m_lifetime.Token().ThrowIfCancelled();
}

// No campaign supplies native content here, so a placement with its own renderer stays empty.
Task<> Ads::Load(std::string placement) {
    Registered(placement).isLoading = true;
    co_await NextFrame(m_lifetime.Token());
    // Failed is announced once, before the wait, and isLoading stays set until the cap ends.
    if (IsCapped(placement)) Announce(placement, State::Failed);
    while (IsCapped(placement)) co_await DelayReal(CAP_CHECK_SECONDS, m_lifetime.Token());
    auto& slot = Registered(placement);
    slot.isLoading = false;
    bool hasContent = !slot.renderer && (Script::Current().hasNewsFeed || !placement.starts_with("NewsFeed."));
    slot.hasAd = hasContent && Script::Current().advert != Script::Advert::Unavailable;
    Announce(placement, slot.hasAd ? State::Ready : State::Failed);
}

bool Ads::Show(const std::string& placement) {
    auto& slot = Registered(placement);
    if (!slot.hasAd || slot.showing || Script::Current().advert == Script::Advert::FailsToShow) return false;
    // The result is stored before Play first waits, so a second Show in the same frame is refused.
    Play(placement, slot.showing.emplace()).Forget();
    return true;
}

Task<> Ads::Play(std::string placement, CompletionSource<bool> ended) {
    co_await NextFrame(m_lifetime.Token());
    Announce(placement, State::Shown);
    if (Script::Current().advert == Script::Advert::ClosedEarly)
        EndAfter(ADVERT_SECONDS / 4, /*completed=*/false, ended).Forget();
    else if (m_presenter)
        m_presenter(placement, [ended](bool completed) { ended.TrySetResult(completed); });
    else
        EndAfter(ADVERT_SECONDS, /*completed=*/true, ended).Forget();

    bool completed = co_await ended.Task();
    // The result may be set inside a presenter's callback or Hide, so the rest waits for the next
    // frame.
    co_await NextFrame(m_lifetime.Token());
    auto& slot = Registered(placement);
    slot.showing.reset();
    slot.hasAd = false;
    // A rewarded video that is closed early does not use up a view, but an interstitial does.
    bool wasRewardMissed = !completed && placement.starts_with("RewardVideo.");
    if (!wasRewardMissed) CountView(placement);
    if (auto handler = m_onRevenue) handler(placement, {"test", "none", "none", 0});
    if (auto handler = m_onRewardResult)
        handler(placement, completed ? RewardResult::RewardCompleted : RewardResult::RewardCanceled, "");
    Announce(placement, State::Hidden);
    co_await Load(placement);
}

void Ads::Hide(const std::string& placement) {
    if (auto showing = Registered(placement).showing) showing->TrySetResult(false);
}

// A test advert leads nowhere, so its click is only counted.
void Ads::HandleClick(const std::string& placement) {
    if (Registered(placement).hasAd) TrackEvent(placement, EventType::Click);
}

void Ads::RefreshNativePlacement(const std::string& placement) {
    auto& slot = Registered(placement);
    // A placement that waits for its cap is loading too, so a refresh does nothing then.
    if (slot.isLoading) return;
    if (!slot.hasAd) throw Error("Not allowed to manually refresh " + placement);
    Load(placement).Forget();
}

void Ads::TrackEvent(const std::string& placement, EventType type, const std::string&) {
    // Available and Unavailable may be reported without an advert.
    bool needsAd = type == EventType::Impression || type == EventType::Click;
    if (!Registered(placement).hasAd && needsAd)
        throw Error("You are not allowed to post " + ToString(type) + " event for the given placement");
    Analytics::LogStatic("ads_placement_" + ToLower(ToString(type)), {{"placement", placement}});
}

}  // namespace game::osprin
