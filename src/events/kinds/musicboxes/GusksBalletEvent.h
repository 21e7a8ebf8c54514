// The music boxes: tokens that lie in levels bring tiers, and for each tier the player opens one of 15 boxes. Some hold
// a sticker. The last box holds the last sticker, which brings the big chest and a dance.
#pragma once
#include "events/framework/LadderManager.h"
#include "events/hub/EventStateDataContainer.h"
#include "shared/contracts/IEventScreens.h"

namespace game::events::musicboxes {

constexpr int BOX_COUNT = 15;
constexpr const char* CONFIGURATION = "MusicBoxes";

struct IconRevealBoundaries {  // The sticker comes with one of these boxes, counted from 1 as they are opened.
    int from = 0, to = 0;

    void Describe(Fields& f) { f("from", from)("to", to); }
};

class GusksBalletEvent : public SinglePlayerEvent {
public:
    GusksBalletEvent();

    int secondaryTokensEarned = 0;                      // The stickers, for the reports.
    std::vector<IconRevealBoundaries> iconRevealBoxes;  // One for each sticker.

    void Describe(Fields& f) override;

    bool HasLastChance() const override { return score > 0; }

    bool DontClearOnEnd() const override { return !RewardsClaimed() && NotificationCount() > 0; }

    int NotificationCount() const override;  // The boxes that may be opened.
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastRewardClaimed) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>& helper) const override;

private:
    int ClaimedTiersCount() const;
};

class GusksBalletEventManager : public LadderManager {
public:
    GusksBalletEventManager()
        : LadderManager("GusksBalletEventManager", records::EventType::MusicBoxes, CONFIGURATION) {}

    void OnEventsReceived(const EventList& events) override;

    std::optional<int> BundleCount(const Event& evt) override {
        return m_inventory->GetBundlesCountForBadges(evt.Id(), /*includeFinal=*/false);
    }

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }
};

enum class BoxState { None, Claimed, Collected };  // An open box is claimed if its prize was gone already.

struct BoxIndex {
    int Index = 0, State = 0;  // The state is a BoxState, stored as its number.

    void Describe(Fields& f) { f("Index", Index)("State", State); }
};

// What travels with the player: the open boxes, the stickers that were shown, and the score up to which boxes were
// offered.
class GusksBalletStateDataContainer : public EventStateDataContainer {
public:
    using EventStateDataContainer::EventStateDataContainer;

    std::vector<BoxIndex> GetAllBoxes();  // There are always 15.
    bool IsOpen(int box);
    int OpenCount();
    void SetBoxNewState(int box, BoxState state);

    int LastShownScore();
    void SetLastShownScore(int score);
    int LastStickersUnlockedShowed();
    void SetLastStickersUnlockedShowed(int count);

private:
    void SetNumber(const char* key, int value);
};

class GusksBalletDataProvider : public Object, public contracts::IEventDataProvider {
public:
    Ref<contracts::IEvent> PlimvaleEvent() override;  // An ended one stays until its last prize is claimed.
    GusksBalletStateDataContainer& StateDataContainer();

    // The number of open boxes at which each sticker comes. It is the same on each device.
    static std::vector<int> GetStickersUnlockTiers(const GusksBalletEvent& ballet);
    // Whether there is a sticker to show once so many more boxes are open.
    bool NewStickerUnlocked(int boxesInClaimingProcess);

private:
    std::optional<GusksBalletStateDataContainer> m_stateDataContainer;
    Inject<EventManager> m_eventManager;
};

}  // namespace game::events::musicboxes
