/*
 * Implements the base behaviour shared by live events: the mapping of their fields, time left, and
 * the state of badge and popup. Status is not kept in the event but asked of the event manager by
 * id, so Setup must come before any status query. Derived events can override many of these
 * answers.
 */
#include "shared/events/Event.h"

#include "engine/core/Game.h"
#include "shared/events/IEventManager.h"

namespace game::events {

using records::EventStatus;

void EventNotificationsConfiguration::Describe(Fields& f) {
    f("sendStartNotifications", sendStartNotifications);
    f("startNotificationLocalizationTitle", startNotificationLocalizationTitle);
    f("startNotificationLocalization", startNotificationLocalization);
    f("sendEndNotifications", sendEndNotifications)("hoursBeforeEndNotification", hoursBeforeEndNotification);
    f("endNotificationLocalizationTitle", endNotificationLocalizationTitle);
    f("endNotificationLocalization", endNotificationLocalization);
    f("sendUnsubmittedNotifications", sendUnsubmittedNotifications);
    f("minutesBeforeUnsubmittedNotification", minutesBeforeUnsubmittedNotification);
    f("sendReminderNotifications", sendReminderNotifications)("reminderTimeMinutes", reminderTimeMinutes);
    f("reminderLocalizationTitle", reminderLocalizationTitle)("reminderLocalization", reminderLocalization);
    f("sendWarningNotifications", sendWarningNotifications)("warningTimeMinutes", warningTimeMinutes);
    f("warningLocalizationTitle", warningLocalizationTitle)("warningLocalization", warningLocalization);
}

void Event::Describe(Fields& f) {
    // Both spellings of the id and of the state are mapped, since either may arrive. Id() and
    // State() pick the filled one.
    f("start", start)("end", end)("id", id)("eventId", eventId)("eventType", eventType);
    f("requiredPlayerLevel", requiredPlayerLevel)("requiredSagaLevel", requiredSagaLevel);
    f("state", state)("eventState", eventState)("groupId", groupId)("assetBundle", assetBundle);
    f("warmUpTimeSeconds", warmUpTimeSeconds);
    f("requiredEventId", requiredEventId)("requiredEventPassed", requiredEventPassed);
    f("position", position)("score", score)("scoreDoubler", scoreDoubler)("tokenMultiplier", tokenMultiplier);
    f("movesLeftMax", movesLeftMax)("manualClaiming", manualClaiming)("countCreatedBoosters", countCreatedBoosters);
    f("levelRewards", levelRewards)("completed", completed)("configuration", configuration);
    f("rewardsClaimed", rewardsClaimed)("notificationConfiguration", notificationConfiguration);
    f("ChallengeModeId", m_challengeModeId)("IsChallengeMode", m_isChallengeMode);
}

void Event::Setup(const Ref<IEventManager>& manager) { m_manager = manager; }

// The key comes from the type alone, so two events of the same type share it.
std::string Event::EventStateKey() const { return game::ToString(eventType); }

std::string Event::ToString() const {
    std::string name = TypeName(typeid(*this));
    // Strips the namespaces from the type name. Without a colon, rfind gives npos, adding 1 wraps
    // to 0, and nothing is erased.
    name.erase(0, name.rfind(':') + 1);
    return name + " - " + EventStateKey() + " (" + Id().substr(0, 8) + ")";
}

double Event::GetTimeLeft(int64_t serverTime) const {
    // Converts milliseconds to seconds and goes negative after the end: an end of 5000 at time
    // 2000 gives 3, at time 6000 it gives -1.
    return (static_cast<double>(end) - static_cast<double>(serverTime)) / 1000;
}

bool Event::StatusMatches(EventStatus status) const { return Manager()->StatusMatches(Id(), status); }

// The time passed in is ignored. The manager's status decides, unlike HasEventStarted, which
// compares the clock.
bool Event::HasEventEnded(int64_t) const { return StatusMatches(EventStatus::Ended); }

bool Event::IsPlayerEligible() const {
    return StatusMatches(EventStatus::PlayerLevelEligible | EventStatus::SagaLevelEligible);
}

// The task is not awaited, so the clearing may still be under way when this returns.
void Event::ClearState() { Manager()->ClearState(Id()).Forget(); }

bool Event::RequiresToShowPopup(bool& handled) const {
    // Set whatever the answer is, so the caller can tell a decided "no" from an undecided one.
    handled = true;
    return !StatusMatches(EventStatus::InfoSeen);
}

NotificationType Event::Notification() const {
    // Offline outranks the news mark, but just for events with a leaderboard.
    if (HasLeaderboard() && Manager()->IsOffline()) return NotificationType::Offline;
    // An event stays new until its start was seen. After that, a score of 0 with the info unseen
    // still marks it, while a score of 5 does not.
    bool isNew = !StatusMatches(EventStatus::StartSeen) || (Score() == 0 && !StatusMatches(EventStatus::InfoSeen));
    return isNew ? NotificationType::Exclamation : NotificationType::None;
}

BadgeCTA Event::CallToAction() const {
    // Ended is tested before Joined, so a joined event that is over shows Finished instead of a
    // timer.
    if (StatusMatches(EventStatus::Ended)) return BadgeCTA::Finished;
    return StatusMatches(EventStatus::Joined) ? BadgeCTA::Timer : BadgeCTA::None;
}

}  // namespace game::events
