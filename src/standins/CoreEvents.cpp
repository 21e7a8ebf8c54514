// No live event waits for the end of a level.
#include "shared/contracts/ICoreEvents.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class KiteFestival : public Object, public IKiteFestivalCoreEvent {
public:
    int RewardLevel() override { return 0; }

    bool LossAversionCanBeShown() override { return false; }

    void SubmitScore(const std::string&) override {}

    void SetTutorialShown() override {}

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }

    void SendEventActionAnalytics(const std::string&, const std::string&) override {}
};

class ReverOzuz : public Object, public IReverOzuzCoreEvent {
public:
    bool ShouldShowPopupAfterFailure() override { return false; }

    void SendEventActionAnalytics(const std::string&, const std::string&, int) override {}

    void FailEventRound() override {}

    void ShowEventPopup(Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
    }

    bool NeedsLevelCompleteInteraction() override { return false; }

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }
};

class Wager : public Object, public IWagerCoreEvent {
public:
    void SubmitScore(const std::string&) override {}

    void KeepGoing(const std::string&) override {}

    int GetCurrentPlayerLeaderboardScore(const Ref<IEvent>&) override { return 0; }

    bool IsCastleEvent() override { return false; }

    void SetWagerEventLevelScore(const std::vector<Ref<records::TokenInfo>>&) override {}

    void ShowEventPopup(Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
    }

    bool NeedsLevelCompleteInteraction() override { return false; }

    bool NeedsLossAversionAnimation() override { return false; }

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }
};

class NimbraHeist : public Object, public INimbraHeistCoreEvent {
public:
    void SaveCrossroadChoice(int) override {}

    void SetLastShownDetails(const std::string&) override {}

    void ClearStateAfterFailure(const std::string&) override {}

    bool ShouldShowLossAversion() override { return false; }

    bool ShouldShowPopupAfterFailure() override { return false; }

    void SendRoundEndAnalytics(const std::string&) override {}

    void FailSafeCrossroads(const Ref<IEvent>&, const Ref<events::NimbraHeistEventState>&, bool) override {}

    void ShowEventPopup(Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
    }

    bool NeedsLevelCompleteInteraction() override { return false; }

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }

    void SendEventActionAnalytics(const std::string&, const std::string&) override {}
};

class Photoshoot : public Object, public IPhotoshootCoreEvent {
public:
    bool LossAversionCanBeShown() override { return false; }

    void OnLevelFailed(LevelFailed&) override {}

    Ref<events::PhotoshootEventState> GetPhotoshootEventState(const std::string&) override { return nullptr; }

    void SendEventActionAnalytics(const std::string&, const std::string&) override {}
};

class FlowerCoop : public Object, public IFlowerCoopCoreEvent {
public:
    void SendEventActionAnalytics(const std::string&, const std::string&) override {}
};

void InstallCoreEvents(Container& c) {
    c.Single<KiteFestival, IKiteFestivalCoreEvent>();
    c.Single<ReverOzuz, IReverOzuzCoreEvent>();
    c.Single<Wager, IWagerCoreEvent>();
    c.Single<NimbraHeist, INimbraHeistCoreEvent>();
    c.Single<Photoshoot, IPhotoshootCoreEvent>();
    c.Single<FlowerCoop, IFlowerCoopCoreEvent>();
}

STAND_IN(InstallCoreEvents);

}  // namespace
}  // namespace game::standins
