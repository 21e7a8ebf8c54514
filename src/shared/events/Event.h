// One live event as the game server describes it. Every kind of event derives its record from this one.
#pragma once
#include "engine/core/Fields.h"
#include "foundation/records/Items.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/Parameters.h"
#include "shared/events/EventEnums.h"

namespace game::events {

class IEventManager;
class ILeaderboardHelper;

struct LevelEventRewards {  // Counts the tokens for a won level of each difficulty.
    int normal = 0, hard = 0, extreme = 0;

    void Describe(Fields& f) { f("normal", normal)("hard", hard)("extreme", extreme); }
};

struct EventNotificationsConfiguration {  // The texts are localization keys.
    bool sendStartNotifications = false;
    std::string startNotificationLocalizationTitle, startNotificationLocalization;
    bool sendEndNotifications = false;
    int hoursBeforeEndNotification = 0;
    std::string endNotificationLocalizationTitle, endNotificationLocalization;
    bool sendUnsubmittedNotifications = false;
    int minutesBeforeUnsubmittedNotification = 0;
    bool sendReminderNotifications = false;
    int reminderTimeMinutes = 0;
    std::string reminderLocalizationTitle, reminderLocalization;
    bool sendWarningNotifications = false;
    int warningTimeMinutes = 0;
    std::string warningLocalizationTitle, warningLocalization;

    void Describe(Fields& f);
};

class IEventBadgeStateHandler {
public:
    virtual ~IEventBadgeStateHandler() = default;
    virtual int NotificationCount() const = 0;
    virtual NotificationType Notification() const = 0;
    virtual BadgeCTA CallToAction() const = 0;
};

class Event : public contracts::IEvent, public IEventBadgeStateHandler {
public:
    int64_t start = 0, end = 0;  // Milliseconds since 1970, UTC.
    std::string id, eventId;     // The server sends one of the two. Read them with Id().
    records::EventType eventType = records::EventType::None;
    int requiredPlayerLevel = 0, requiredSagaLevel = 0;
    Json state, eventState;  // The server sends one of the two. Read them with State().
    std::string groupId;     // Names the player's leaderboard group.
    std::string assetBundle;
    int warmUpTimeSeconds = 0;
    std::string requiredEventId;
    bool requiredEventPassed = false;
    int position = 0, score = 0;
    bool scoreDoubler = false;
    int tokenMultiplier = 0, movesLeftMax = 0;
    bool manualClaiming = false, countCreatedBoosters = false;
    std::optional<LevelEventRewards> levelRewards;
    int64_t completed = 0;  // The trusted time at which the event was concluded on this device, or 0.
    std::string configuration;
    bool rewardsClaimed = false;
    std::optional<EventNotificationsConfiguration> notificationConfiguration;

    // Names match in any case, so a derived record must not describe a value under a second name.
    virtual void Describe(Fields& f);

    // The members that depend on the event's status ask this manager, and throw without one.
    virtual void Setup(const Ref<IEventManager>& manager);

    std::string Id() const override { return id.empty() ? eventId : id; }

    void SetId(const std::string& value) { id = eventId = value; }

    const Json& State() const override { return eventState.Members().empty() ? state : eventState; }

    void SetState(const Json& value) { state = eventState = value; }

    int Score() const override { return score; }

    void SetScore(int value) override { score = value; }

    int64_t End() const override { return end; }

    void SetEnd(int64_t value) override { end = value; }

    records::EventType EventType() const override { return eventType; }

    void SetEventType(records::EventType value) override { eventType = value; }

    std::string Configuration() const override { return configuration; }

    void SetConfiguration(const std::string& value) override { configuration = value; }

    virtual bool RewardsClaimed() const { return rewardsClaimed; }

    virtual void SetRewardsClaimed(bool value) { rewardsClaimed = value; }

    std::string AssetBundle() const override { return assetBundle; }

    int MovesLeftMax() const override { return movesLeftMax; }

    int RequiredPlayerLevel() const override { return requiredPlayerLevel; }

    int RequiredSagaLevel() const override { return requiredSagaLevel; }

    int Position() const { return position; }

    std::string EventStateKey() const;

    std::string PlayerPrefsName() const override { return "GenericEvent"; }

    std::string ToString() const;

    // A challenge is an event that is linked to a main event.
    virtual std::string ChallengeModeId() const { return m_challengeModeId; }

    virtual void SetChallengeModeId(const std::string& value) { m_challengeModeId = value; }

    bool IsChallengeMode() const { return m_isChallengeMode; }

    virtual std::string RequiredEventId() const { return {}; }

    bool ChallengeLocked() const { return !requiredEventId.empty() && !requiredEventPassed; }

    bool IsSeasonPassEvent() const { return configuration == "SeasonPass" || configuration == "SeasonPassChallenge"; }

    bool IsDoublerEvent() const { return IsSeasonPassEvent() || eventType == records::EventType::NimbraPass; }

    // Time and status.
    double GetTimeLeft(int64_t serverTime) const override;

    virtual bool HasEventStarted(int64_t currentTime) const { return currentTime >= start; }

    virtual bool HasEventEnded(int64_t currentTime) const;
    virtual bool IsPlayerEligible() const;
    void ClearState() override;

    virtual bool DontClearOnEnd() const { return false; }

    virtual bool HasLastChance() const { return false; }

    virtual bool IsOfferEvent() const { return false; }

    // Score and rewards.
    int GetMaxScore() const override { return std::numeric_limits<int>::max(); }

    virtual bool MaxScoreReached() const { return score >= GetMaxScore(); }

    virtual bool CanAffordAnyReward() const { return false; }

    virtual bool AllEventRewardsClaimed() const { return false; }

    virtual bool HasReachedNewTier() const { return false; }

    virtual int GetCurrentTier() const { return -1; }

    virtual float GetProgressToNextReward(int /*score*/) const { return 0; }

    virtual int GetChestType() const { return SMALL_CHEST; }

    std::optional<records::InventoryItemStacked> GetAvatarReward(
        Func<bool, const records::InventoryItemStacked&> /*isAvatar*/) const override {
        return {};
    }

    // The badge and the tokens.
    int NotificationCount() const override { return 0; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;

    virtual int BadgeProgress() const { return Score(); }

    virtual int BadgePosition() const { return position; }

    virtual bool RequiresBadgeTutorial() const { return false; }

    virtual bool ShowProgressRingInBadge() const { return false; }

    virtual bool IsBadgeTappable() const { return true; }

    virtual bool ShowMetaFlyers() const { return true; }

    virtual std::string TokenPrefix() const { return {}; }

    virtual std::string TokenExtraText() const { return {}; }

    // Popups.
    virtual bool RequiresToShowPopup(bool& handled) const;

    virtual bool RequiresToShowPopupForLastSeenScore(int /*lastSeenScore*/) const { return false; }

    virtual bool RequiresToSkipStartPopup() const { return true; }

    virtual bool HasBuiltInInfoFlow() const { return false; }

    virtual std::vector<std::string> AdditionalAssetBundles() const { return {}; }

    // Analytics.
    virtual std::string AnalyticsName() const { return configuration; }

    virtual contracts::Parameters GetProgressAnalyticsParameters(int /*lastPurchased*/) const { return {}; }

    virtual contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const { return {}; }

    virtual contracts::Parameters GetPopupOpenedAnalyticsParameters() const { return {}; }

    virtual std::pair<std::string, std::string> GetTriggerDataForPopupAnalytics() const { return {}; }

protected:
    static constexpr int SMALL_CHEST = 4;

    // An event with a leaderboard returns true, so that its badge shows when the game is offline.
    virtual bool HasLeaderboard() const { return false; }

    Ref<IEventManager> Manager() const { return m_manager.Lock(); }

    bool StatusMatches(records::EventStatus status) const;

private:
    Weak<IEventManager> m_manager;
    std::string m_challengeModeId;
    bool m_isChallengeMode = false;
};

}  // namespace game::events
