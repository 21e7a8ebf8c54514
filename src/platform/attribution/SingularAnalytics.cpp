/*
 * Turns signals about levels, payments, sessions, adverts and the shop into named attribution
 * events. Initialize connects the handlers and Dispose drops them. A handler that needs the
 * player's history loads a copy from the user prefs and hands it by reference to the helpers,
 * which save it as they change it. Events that happen once go through SetEvent and running totals
 * through IncreaseTrackedEvent, and both end in SendAnalytics. Counts gathered inside a level wait
 * in m_coreEventsCache until that level is won or lost.
 */
#include "platform/attribution/SingularAnalytics.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Items.h"
#include "framework/data/JsonHelper.h"
#include "platform/attribution/AttributionSignals.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPerformance.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PlayerSkillAnalyticsLogic.h"

namespace game::attribution {

using namespace contracts;
using enum SingularEvents;
using records::LevelType;

namespace {

// Ties a number to an event and to the history flag that records it as sent. The pointer to a
// member lets one loop serve a whole table.
struct OneOffEvent {
    int number;  // The level, day or tier that causes it.
    SingularEvents event;
    bool SingularUserHistory::* flag;
};

using H = SingularUserHistory;

// Kept in descending order, because SendLevelMilestone stops at the first entry that is reached
// and not yet sent.
constexpr OneOffEvent LEVEL_MILESTONES[] = {
    {900, Level900, &H::level900}, {770, Level770, &H::level770}, {700, Level700, &H::level700},
    {570, Level570, &H::level570}, {500, Level500, &H::level500}, {490, Level490, &H::level490},
    {450, Level450, &H::level450}, {400, Level400, &H::level400}, {390, Level390, &H::level390},
    {350, Level350, &H::level350}, {300, Level300, &H::level300}, {250, Level250, &H::level250},
    {200, Level200, &H::level200}};

// Matched by the exact day. A player who has no session on day 3 does not get that event later.
constexpr OneOffEvent RETENTION_DAYS[] = {{3, RetentionDay3, &H::retentionDay3},
                                          {7, RetentionDay7, &H::retentionDay7},
                                          {30, RetentionDay30, &H::retentionDay30}};

// The number is the age in whole days, so age 1 is the player's second day. The rows must follow
// each other day by day, because TrackDays reads the flag of the row before.
constexpr OneOffEvent REGULAR_DAYS[] = {
    {1, RegularPlayerDay2, &H::regularPlayerDay2}, {2, RegularPlayerDay3, &H::regularPlayerDay3},
    {3, RegularPlayerDay4, &H::regularPlayerDay4}, {4, RegularPlayerDay5, &H::regularPlayerDay5},
    {5, RegularPlayerDay6, &H::regularPlayerDay6}, {6, RegularPlayerDay7, &H::regularPlayerDay7}};

constexpr OneOffEvent PASS_STAGES[] = {{10, NimbraPassStage10, &H::nimbraPassStage10},
                                       {20, NimbraPassStage20, &H::nimbraPassStage20},
                                       {30, NimbraPassStage30, &H::nimbraPassStage30}};

// These levels are reported even beyond the configured limit.
constexpr int ALWAYS_REPORTED_LEVELS[] = {180, 210, 330, 480, 710, 1300, 1400, 1700, 2100, 2800, 4200};

// Used while no parameters are set.
constexpr int DEFAULT_LEVEL_PASSED_LIMIT = 100, DEFAULT_FIRST_SESSION_TARGET = 18;
// Measured on the finished name, after the value is filled in. A name of exactly 32 characters
// still passes.
constexpr std::size_t MAX_NAME_LENGTH = 32;
constexpr int MAX_DOLLAR_EVENTS = 200;
constexpr double TIME_REPORT_SECONDS = 30;

}  // namespace

// Until this has run, or if the game data has none, Parameters is null. The analytics then use the
// default limits and the built-in event names, and no thresholds apply.
void SingularSettings::Initialize() { Parameters = m_gameParameters->Data()->SingularParameters; }

void SingularAnalytics::Initialize() {
    // A second call would connect each handler twice and double the events.
    if (m_initialized) return;
    using Self = SingularAnalytics;
    using contracts::Singular;
    m_secondsTracked = 0;
    m_coreEventsCache.Clear();
    m_subscriptions = {
        Signals::Connect<PaymentMessage>(this, &Self::OnPayment),
        Signals::Connect<LevelCompleted>(this, &Self::OnLevelCompleted),
        Signals::Connect<LevelFailed>(this, &Self::OnLevelFailed),
        Signals::Connect<BeforeGameStartEvent>(this, &Self::OnSessionStarted),
        Signals::Connect<InventoryItemsConsumed>(this, &Self::OnItemsConsumed),
        Signals::Connect<IAPAttemptEvent>(this, &Self::OnIAPAttempt),
        Signals::Connect<ShopOpenedEvent>(this, &Self::OnShopOpened),
        Signals::Connect<EventLeaderboardRewardClaimedSignal>(this, &Self::OnEventLeaderboardRewardClaimed),
        Signals::Connect<contracts::AdFinishedEvent>(this, &Self::OnAdsViewed),
        Signals::Connect<Singular::ExtraMove>(this, &Self::OnExtraMove),
        Signals::Connect<Singular::TeamJoin>(this, &Self::OnJoinedTeam),
        Signals::Connect<Singular::TradeStore>(this, &Self::OnStoreTrade),
        Signals::Connect<Singular::BoosterActivate>(this, &Self::OnBoosterActivated),
        Signals::Connect<Singular::NimbraPassTierReached>(
            [self = Ref<Self>(this)](const Singular::NimbraPassTierReached& signal) {
                // The handler takes the bare tier and not the signal, so it is connected through a
                // lambda.
                if (self) self->OnNimbraPassTierReached(signal.Tier);
            }),
        m_timeAnalytics->OneSecondTick().Add(this, &Self::OnTrackTimeSpent)};
    if (auto history = GetUserSingularHistory(); history.AgeInDays() == 0) {
        history.SetFirstInitializeDateToNow();
        SetUserSingularHistory(history);
    }
    m_initialized = true;
}

void SingularAnalytics::Dispose() {
    m_initialized = false;
    // The list is emptied before its entries are disposed of, so a second Dispose finds nothing,
    // and Initialize can fill it again.
    for (auto& subscription : std::exchange(m_subscriptions, {})) subscription.Dispose();
}

// The order matters here, because isPayer still tells of earlier purchases until it is set near
// the end.
void SingularAnalytics::OnPayment(const PaymentMessage& message) {
    if (!message.HasSucceeded) return;
    auto history = GetUserSingularHistory();
    IncreaseTrackedEvent(SKA_MoneySpent, history, 1);
    SendDollarsSpent(message.UsdDefaultPrice);
    // The first purchase skips this, as isPayer is not set yet. The second within seven days sends
    // IAPFirst7Days2 and the third IAPFirst7Days3. From the fourth on, SetEvent finds the flag set
    // and sends nothing.
    if (history.isPayer && history.AgeInDays() < 7) {
        if (!history.IAPFirst7Days2)
            SetEvent(IAPFirst7Days2, history, &H::IAPFirst7Days2);
        else
            SetEvent(IAPFirst7Days3, history, &H::IAPFirst7Days3);
    }
    // The event name comes with the payment. An unknown one is logged, and the rest of the
    // handling goes on.
    if (auto event = FindSingularEventByName(message.SingularEvent))
        SendAnalytics(*event);
    else
        LogError("Misconfigured value " + message.SingularEvent + " for IAP " + message.ProductName +
                 " in Osprin Billing dashboard.");
    if (history.isPayer) return;
    SetEvent(IsPayer, history, &H::isPayer);
    // Only the first purchase decides the group: 20 dollars or more gives Payer20, 5 up to 20
    // gives Payer5, and less gives neither. A larger purchase later does not change it.
    if (message.UsdDefaultPrice >= 20)
        SetEvent(Payer20, history, &H::payer20);
    else if (message.UsdDefaultPrice >= 5)
        SetEvent(Payer5, history, &H::payer5);
}

// Sends one event for each dollar begun, so a price of 4.99 sends five and a price of 0 sends
// none.
void SingularAnalytics::SendDollarsSpent(float usdPrice) {
    float dollars = std::ceil(usdPrice);
    if (dollars > MAX_DOLLAR_EVENTS) {
        LogError(fmt::format("Unexpectedly high price for purchase ({}), capping analytics events to {}.", usdPrice,
                             MAX_DOLLAR_EVENTS));
        // Without the cap, a wrong price could send a flood of events from this loop.
        dollars = MAX_DOLLAR_EVENTS;
    }
    for (float sent = 0; sent < dollars; ++sent) SendAnalytics(DollarSpent);
}

void SingularAnalytics::OnLevelCompleted(const LevelCompleted& signal) {
    auto history = GetUserSingularHistory();
    TrackPlayerSkill(signal, history);
    // The cached counts go in before the attempt is counted, so that the booster average includes
    // the boosters of this level.
    SendCoreEvents(history);
    IncreaseTrackedEvent(SKA_MaxSagaLevel, history, 1);
    IncreaseTrackedEvent(SKA_LevelAttempts, history, 1);
    SendLevelEvents(signal.CurrentLevel, history);
    if (m_gameModeService->ActiveMode() == LevelType::NimbraPeak)
        SetEvent(NimbraPeakReached, history, &H::nimbraPeakReached);
    SendLevelMilestone(signal.CurrentLevel, history);
    // TrackPlayerSkill changes the history without saving it, and the helpers may return before
    // they save. This call keeps those changes in any case.
    SetUserSingularHistory(history);
}

void SingularAnalytics::TrackPlayerSkill(const LevelCompleted& signal, History& history) {
    using services::PlayerSkillResult;
    // Levels of this mode and reward levels are left out of the skill figures.
    if (signal.Mode == LevelType::NimbraPeak || signal.IsRewardLevel) return;
    // The logic object lives for this call only. Its state is loaded from the history and written
    // back below. The history stores the opposite of the first-try flag, so it is negated both
    // ways.
    services::PlayerSkillAnalyticsLogic logic{history.playerSkillLevelsCompleted, !history.playerSkillRetried,
                                              history.playerSkillTotalMovesUsed};
    auto attempts = m_playerStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared);
    auto result = logic.ProcessLevelCompleted(signal.CurrentLevel, attempts->GetLevelMovesSpend(signal.CurrentLevel),
                                              m_playerStatistics->IsCurrentLevelFirstTryAttempt());
    history.playerSkillLevelsCompleted = logic.LevelsCompleted;
    history.playerSkillRetried = !logic.AllFirstTryAttempt;
    history.playerSkillTotalMovesUsed = logic.TotalMovesUsed;
    // P90 includes P75, so a P90 result sends both events.
    if (result == PlayerSkillResult::P90) SendAnalytics(PlayerSkillP90);
    if (result != PlayerSkillResult::None) SendAnalytics(PlayerSkillP75);
}

void SingularAnalytics::SendLevelEvents(int level, const History& history) {
    auto& parameters = m_settings->Parameters;
    int firstSessionTarget = parameters ? parameters->FirstSessionLevelTarget : DEFAULT_FIRST_SESSION_TARGET;
    // By default this is level 18, won while the session count is still 1.
    if (history.CurrentValue(SKA_SessionCount) == 1 && level == firstSessionTarget)
        SendAnalytics(LevelPassedFirstSession, level);
    if (level <= (parameters ? parameters->LevelPassedEventsLimit : DEFAULT_LEVEL_PASSED_LIMIT)) {
        SendLevelPassed(level, history);
        // These levels count only up to the limit above. A listed level beyond it is not sent from
        // here.
        if (parameters && std::ranges::count(parameters->LevelPassedOrIAPEventsLevels, level) > 0)
            SendLevelPassedOrIAP(level, history);
    }
    // Each thousandth level is reported too, so level 3000 is sent although it is not in the list.
    if (level % 1000 == 0 || std::ranges::count(ALWAYS_REPORTED_LEVELS, level) > 0) SendLevelPassed(level, history);
}

// In the first 24 hours the level is sent twice, under the general event and under the event for
// that period.
void SingularAnalytics::SendLevelPassed(int level, const History& history) {
    SendAnalytics(LevelPassed, level);
    if (history.IsFirst24h()) SendAnalytics(LevelPassedFirst24h, level);
}

// Called when a listed level is won and also when a purchase is attempted. No flag is kept, so the
// same level can be sent more than once.
void SingularAnalytics::SendLevelPassedOrIAP(int level, const History& history) {
    SendAnalytics(LevelPassOrIAPAttempt, level);
    if (history.IsFirst24h()) SendAnalytics(LevelPassOrIAPAttemptFirst24h, level);
}

// A player who jumps far ahead reports one missed milestone with each later level.
void SingularAnalytics::SendLevelMilestone(int level, History& history) {
    // At level 420 with nothing sent yet, this sends the event for 400, and level 421 then sends
    // the one for 390.
    for (auto& milestone : LEVEL_MILESTONES)
        if (level >= milestone.number && !(history.*milestone.flag))
            return SetEvent(milestone.event, history, milestone.flag);
}

void SingularAnalytics::OnLevelFailed() {
    auto history = GetUserSingularHistory();
    // As after a win, the cached counts must go in before the attempt is counted.
    SendCoreEvents(history);
    IncreaseTrackedEvent(SKA_LevelAttempts, history, 1);
}

void SingularAnalytics::OnSessionStarted() {
    auto history = GetUserSingularHistory();
    IncreaseTrackedEvent(SKA_SessionCount, history, 1);
    // A separate counter with its own thresholds, which stops growing after the first 24 hours.
    if (history.IsFirst24h()) IncreaseTrackedEvent(SessionCountFirst24h, history, 1);
    TrackDays(history);
}

void SingularAnalytics::TrackDays(History& history) {
    // The fraction is cut off, so the day changes at full 24-hour steps from the first start and
    // not at midnight.
    int days = static_cast<int>(history.AgeInDays());
    for (auto& day : RETENTION_DAYS)
        if (day.number == days) SetEvent(day.event, history, day.flag);
    // The first row has no row before it, so it needs only the right day.
    bool cameOnPreviousDay = true;
    for (auto& day : REGULAR_DAYS) {
        // With sessions at age 1 and 3 but not 2, the flag for age 2 is unset, so age 3 sends
        // nothing. Its own flag then stays unset too, which ends the chain for the later days.
        if (day.number == days && cameOnPreviousDay) SetEvent(day.event, history, day.flag);
        cameOnPreviousDay = history.*day.flag;
    }
}

void SingularAnalytics::OnTrackTimeSpent(double seconds) {
    m_secondsTracked += seconds;
    // The history is loaded only past this point, so the ticks before it cost no reading or
    // parsing.
    if (m_secondsTracked <= TIME_REPORT_SECONDS) return;
    auto history = GetUserSingularHistory();
    IncreaseOrCacheEvent(SKA_TimeSpent, RoundHalfEven(static_cast<float>(m_secondsTracked)), history);
    m_minutesTracked += static_cast<float>(m_secondsTracked / 60);
    if (m_minutesTracked > 1) {
        // Whole minutes are reported and the fraction is carried over. At 1.5 minutes this reports
        // 1 and keeps 0.5.
        int minutes = static_cast<int>(m_minutesTracked);
        IncreaseOrCacheEvent(PlayedMinutesTotal, minutes, history);
        if (history.IsFirst24h()) IncreaseOrCacheEvent(PlayedMinutesFirst24h, minutes, history);
        m_minutesTracked -= static_cast<float>(minutes);
    }
    m_secondsTracked -= TIME_REPORT_SECONDS;
}

void SingularAnalytics::OnItemsConsumed(const InventoryItemsConsumed& signal) {
    using Ids = records::InventoryStrings;
    bool isCoins = signal.ItemId == Ids::CurrencyHardCoin || signal.ItemId == Ids::CurrencyHardCoinPaid;
    // Both coin ids add to the same total. Other items and amounts of zero or less are ignored.
    if (signal.ItemType != records::ItemType::Currency || !isCoins || signal.AmountConsumed <= 0) return;
    auto history = GetUserSingularHistory();
    IncreaseTrackedEvent(SKA_TotalHcSpent, history, signal.AmountConsumed);
}

void SingularAnalytics::OnIAPAttempt() {
    auto history = GetUserSingularHistory();
    SendAnalytics(IAPAttempt);
    if (history.IsFirst24h()) SendAnalytics(IAPAttemptFirst24h);
    // An attempt counts for all listed levels at once. With 20 and 40 in the list, both are sent,
    // whatever level the player has reached.
    if (auto parameters = m_settings->Parameters)
        for (int level : parameters->LevelPassedOrIAPEventsLevels) SendLevelPassedOrIAP(level, history);
}

void SingularAnalytics::OnShopOpened() {
    auto history = GetUserSingularHistory();
    SetEvent(OpenedShop, history, &H::openedShop);
    // The two flags are separate. A first visit within 24 hours sends both events, and a later
    // first visit sends only OpenedShop.
    if (history.IsFirst24h()) SetEvent(OpenedShopFirst24h, history, &H::openedShopFirst24h);
}

void SingularAnalytics::OnAdsViewed(const contracts::AdFinishedEvent& signal) {
    // AdViewed needs a finished advert, while the attempt events below are also sent for one that
    // was broken off.
    if (signal.completed) SendAnalytics(AdViewed);
    if (signal.AdType != contracts::AdFinishedEvent::AdTypes::ExtraMoves) return;
    auto history = GetUserSingularHistory();
    SetEvent(ExtraMovesAdAttempt, history, &H::extraMovesAdAttempt);
    if (history.IsFirst24h()) SetEvent(ExtraMovesAdAttemptFirst24h, history, &H::extraMovesAdAttemptFirst24h);
}

void SingularAnalytics::OnExtraMove() {
    auto history = GetUserSingularHistory();
    SetEvent(UsedCoinsExtraMoves, history, &H::usedCoinsExtraMoves);
}

void SingularAnalytics::OnJoinedTeam() {
    auto history = GetUserSingularHistory();
    SetEvent(JoinedTeam, history, &H::joinedTeam);
}

void SingularAnalytics::OnStoreTrade() {
    auto history = GetUserSingularHistory();
    SetEvent(TradedInPimsysStore, history, &H::tradedInPimsysStore);
}

// Only counted in memory. SendCoreEvents moves the count into the history when the level ends.
void SingularAnalytics::OnBoosterActivated() { ++m_coreEventsCache[SKA_BoostersActivated]; }

void SingularAnalytics::OnNimbraPassTierReached(int tier) {
    auto history = GetUserSingularHistory();
    // The loop does not stop at the first match, so a jump straight to tier 20 sends the events
    // for stages 10 and 20.
    for (auto& stage : PASS_STAGES)
        if (tier >= stage.number) SetEvent(stage.event, history, stage.flag);
}

void SingularAnalytics::OnEventLeaderboardRewardClaimed(const EventLeaderboardRewardClaimedSignal& signal) {
    using Type = records::EventType;
    // Only these three event types count as a bird challenge. Others leave the history unread.
    if (signal.EventType != Type::Rusk && signal.EventType != Type::Quillo && signal.EventType != Type::Gusk) return;
    auto history = GetUserSingularHistory();
    SetEvent(BirdChallengeReward, history, &H::birdChallengeReward);
    if (signal.Position == 1) SetEvent(BirdChallengeWinner, history, &H::birdChallengeWinner);
}

// Finds the built-in name, lets the parameters replace it, fills in the value and checks the
// length. An event that fails a check is logged and not sent.
void SingularAnalytics::SendAnalytics(SingularEvents event, std::optional<int> value) {
    constexpr std::string_view PLACEHOLDER = "{value}";
    auto wireName = GetEventName(event);
    if (!wireName)
        return LogError("[SingularAnalytics] Event type -" + ToString(event) +
                        "- is not registered with an event name attribute");
    std::string name = m_settings->Parameters ? m_settings->Parameters->GetEventReportName(*wireName) : "";
    if (name.empty()) name = *wireName;
    // With the value 20, a name such as "lvl_{value}" becomes "lvl_20". A name without the
    // placeholder stays as it is and the value is dropped.
    if (auto at = name.find(PLACEHOLDER); value && at != std::string::npos)
        name.replace(at, PLACEHOLDER.size(), std::to_string(*value));
    if (name.size() > MAX_NAME_LENGTH)
        return LogError(fmt::format("Singular event name is too long: {} ({}/32) ", name, name.size()));
    m_osprinServices->LogPostInstallEvent(name);
    // Comes last, so listeners hear only of events that were passed on.
    Signals::Send(SingularEventSent{name});
}

// Sends an event once in the lifetime of the history. The caller's copy is changed as well, so
// several calls in a row on one copy do not undo each other.
void SingularAnalytics::SetEvent(SingularEvents event, History& history, Flag flag) {
    if (std::exchange(history.*flag, true)) return;
    // Saved before sending, so that code reached through the sending already finds the flag in the
    // stored history.
    SetUserSingularHistory(history);
    SendAnalytics(event);
}

// One increase passes at most one threshold. The next one is reported by a later increase.
void SingularAnalytics::IncreaseTrackedEvent(SingularEvents event, History& history, int amount) {
    // An event that is not tracked is neither counted nor saved, so its total stands still.
    if (!IsTracked(event, history)) return;
    int trigger = NextTrigger(event, history);
    auto& entry = history.Entry(event);
    entry.currentValue += amount;
    // With thresholds 5 and 10, a rise from 4 to 11 sends 5 now, and the next increase sends 10. A
    // negative trigger means that none is left, and the total still grows.
    if (trigger >= 0 && entry.currentValue >= trigger) {
        SendAnalytics(event, trigger);
        entry.lastSentValue = trigger;
    }
    // Each new attempt changes the divisor of the average, so this is where it is worked out
    // again.
    if (event == SKA_LevelAttempts) UpdateBoosterAverage(history);
    SetUserSingularHistory(history);
}

void SingularAnalytics::UpdateBoosterAverage(History& history) {
    int trigger = NextTrigger(SKA_AvgBoostersPerAttempt, history);
    // Without a threshold to reach, the average is not updated either.
    if (trigger < 0) return;
    double boosters = history.CurrentValue(SKA_BoostersActivated), attempts = history.CurrentValue(SKA_LevelAttempts);
    auto& average = history.Entry(SKA_AvgBoostersPerAttempt);
    // Rounded up, so 7 boosters in 3 attempts give 3. The divisor is at least 1, which avoids a
    // division by zero.
    average.currentValue = static_cast<int>(std::ceil(boosters / std::max(attempts, 1.0)));
    if (average.currentValue < trigger) return;
    SendAnalytics(SKA_AvgBoostersPerAttempt);
    // Not saved here. IncreaseTrackedEvent saves the history right after this method returns.
    average.lastSentValue = trigger;
}

// During a level the amount is only added up in memory, so the history is not written and no event
// is sent in the middle of play.
void SingularAnalytics::IncreaseOrCacheEvent(SingularEvents event, int amount, History& history) {
    if (Scenes::Active()->Name() == "CoreLevel")
        m_coreEventsCache[event] += amount;
    else
        IncreaseTrackedEvent(event, history, amount);
}

void SingularAnalytics::SendCoreEvents(History& history) {
    // The cache is emptied before the loop, so no amount can be counted a second time.
    for (auto& [event, amount] : std::exchange(m_coreEventsCache, {})) IncreaseTrackedEvent(event, history, amount);
}

bool SingularAnalytics::IsTracked(SingularEvents event, const History& history) const {
    // Events outside this group do not depend on the settings or on the player's age.
    if (!IsSkaEvent(event)) return true;
    auto& parameters = m_settings->Parameters;
    return parameters && parameters->EnableTrackedEvents &&
           history.AgeInDays() * 24 < parameters->StopSendingTrackedEventsAfter;
}

// Returns the first threshold above the last one sent, or -1 if there is none.
int SingularAnalytics::NextTrigger(SingularEvents event, const History& history) const {
    auto name = GetEventName(event);
    if (!name || !m_settings->Parameters) return -1;
    int lastSent = history.LastSentValue(event);
    // The first match in list order wins, so each event's thresholds must be listed in ascending
    // order. With 10 before 5, the 5 would be passed over.
    for (auto& trigger : m_settings->Parameters->EventTriggers)
        if (trigger.eventName == *name && trigger.triggerValue > lastSent) return trigger.triggerValue;
    return -1;
}

// A history that cannot be read starts again.
SingularUserHistory SingularAnalytics::GetUserSingularHistory() const {
    return data::JsonHelper::DeserializeNoThrow<History>(m_userPrefs->GetString(KEY, "{}"));
}

// Replaces the whole stored record. A handler must therefore go on with the copy it loaded and not
// mix in an older one.
void SingularAnalytics::SetUserSingularHistory(const History& history) { m_userPrefs->SetString(KEY, ToJson(history)); }

// Both are single instances, so the analytics read the same settings object that its Initialize
// fills.
static void InstallSingularAnalytics(Container& c) {
    c.Single<SingularSettings>();
    c.Single<SingularAnalytics, ISingularAnalytics>();
}

INSTALLER("App", InstallSingularAnalytics);

}  // namespace game::attribution
