// Answers what the screens ask about the current Nimbra pass, and remembers what they have shown. An ended pass counts
// as the current one until it is concluded.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"
#include "events/ui/TierEventServices.h"
#include "shared/Forward.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/INimbraPass.h"

namespace game::skins {
class NimbraPassContent;
}  // namespace game::skins

namespace game::events {

class EventManager;

namespace nimbrapass {

class NimbraPassDataProvider;

// What was shown of the pass is in the event's state, so it ends with the event. The rest is the player's, and outlives
// the pass. Each value is read anew, because another player may have signed in.
class NimbraPassStateDataContainer {
public:
    explicit NimbraPassStateDataContainer(NimbraPassDataProvider& provider) : m_provider(provider) {}

    // clang-format off
    int LastShownTier() { return State()->LastTierShown; }
    void SetLastShownTier(int value) { Change([=](NimbraPassEventState& state) { state.LastTierShown = value; }); }
    int LastShownScore() { return State()->LastScoreShown; }
    void SetLastShownScore(int value) { Change([=](NimbraPassEventState& state) { state.LastScoreShown = value; }); }
    int LastShownBannerScore() { return State()->LastBannerScoreShown; }
    void SetLastShownBannerScore(int value) { Change([=](NimbraPassEventState& state) { state.LastBannerScoreShown = value; }); }
    bool VipBundleProcessed() { return State()->VipBundleProcessed; }
    void SetVipBundleProcessed(bool value) { Change([=](NimbraPassEventState& state) { state.VipBundleProcessed = value; }); }

    bool BannerLockedIntroduced() { return Number("NpBannerLockedIntroduced") != 0; }
    void SetBannerLockedIntroduced(bool value) { SetNumber("NpBannerLockedIntroduced", value); }
    bool DoublerTutorialShown() { return Number("NpDoublerTutorialShown") != 0; }
    void SetDoublerTutorialShown(bool value) { SetNumber("NpDoublerTutorialShown", value); }
    bool ChallengeInfogramShown() { return Number("NpChallengeInfogramShown") != 0; }
    void SetChallengeInfogramShown(bool value) { SetNumber("NpChallengeInfogramShown", value); }

    // The challenge as it was at the last connection, for a player who is offline.
    int64_t LastOnlineTime() { return Number("NpLastOnlineTime"); }  // Milliseconds since 1970.
    void SetLastOnlineTime(int64_t value) { SetNumber("NpLastOnlineTime", value); }
    int LastLeaderboardPosition() { return static_cast<int>(Number("NpLastLeaderboardPosition")); }  // Counts from 1.
    void SetLastLeaderboardPosition(int value) { SetNumber("NpLastLeaderboardPosition", value); }
    int LastLeaderboardScore() { return static_cast<int>(Number("NpLastLeaderboardScore")); }
    void SetLastLeaderboardScore(int value) { SetNumber("NpLastLeaderboardScore", value); }

    // clang-format on

    // The picture of the story that the home screen shows. The index is -1 if there is none.
    std::string LastStoryBeatBundleName();
    int LastStoryBeatImageIndex();
    void SetLastStoryBeat(const std::string& bundleName, int imageIndex);

    void ResetData();  // Forgets what was shown of the pass. Call it when the pass is concluded.
    void BeginPass();  // Also forgets the picture and the challenge of the pass before. Call it when a pass starts.

private:
    Ref<NimbraPassEventState> State();  // A copy. Without a pass it is a fresh one.
    void Change(Action<NimbraPassEventState&> edit);
    int64_t Number(const char* key);
    void SetNumber(const char* key, int64_t value);

    NimbraPassDataProvider& m_provider;
};

class NimbraPassDataProvider : public Object,
                               public contracts::IEventDataProvider,
                               public contracts::INimbraPassDataProvider {
public:
    using Pass = Ref<NimbraPassEvent>;

    NimbraPassStateDataContainer Container{*this};

    Pass CurrentPass();                     // A pass that the player cannot join yet counts too.
    std::string EventId();                  // It is empty without a current pass.
    Pass Find(const std::string& eventId);  // The present record. It is null if the pass has gone.
    Ref<skins::EventSkin> CurrentEventSkin();
    Ref<skins::NimbraPassContent> Content();  // The templates, pictures and titles of the current pass, or null.

    bool IsPurchased();  // Also right after the purchase, before the server has answered.

    // --- for the other features
    Ref<contracts::IEvent> PlimvaleEvent() override { return CurrentPass(); }

    Ref<Event> CurrentEvent() override { return CurrentPass(); }

    std::string StoryBeatsBundleName() override;

    std::string LastStoryBeatBundleName() override { return Container.LastStoryBeatBundleName(); }

private:
    friend class NimbraPassStateDataContainer;

    Inject<EventManager> m_eventManager;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<bases::UserDataBase> m_userData;
};

ENUM(NimbraPassFlowState, None, ShowEventEnded, ShowEventStart, ShowFlyers, ShowLockedBanner)

// Says what the step of the home screen has to do.
NimbraPassFlowState DetermineFlow(bool hasEvent, bool eventEnded, bool eventInfoShown, bool isPlayerEligible);

class NimbraPassTimerAsync : public EventTimerAsync {  // The event says from when on it looks urgent.
protected:
    float UrgentThresholdMinutes() const override;

private:
    Inject<NimbraPassDataProvider> m_dataProvider;
};

}  // namespace nimbrapass
}  // namespace game::events
