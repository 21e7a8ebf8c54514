// Levels have nothing to ask of live events.
#include "shared/contracts/ICoreEventHooks.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class EventHooks : public Object, public ICoreEventHooks, public IEventStateStore {
public:
    Ref<IEventSkin> GetSpecialIEventSkin() override { return nullptr; }

    std::vector<std::string> GetSpecialCollectiblesGuids() override { return {}; }

    std::vector<int> GetCountCreatedBoosterTypes() override { return {}; }

    Ref<Entity> GetBoosterCollectEffect(const Ref<IEvent>&) override { return nullptr; }

    Ref<Entity> GetMatchMadeEffect(const Ref<IEvent>&) override { return nullptr; }

    Ref<Entity> CreateLossAversionAnimation(const Ref<IEvent>&, const Ref<Entity>&, Action<> callback) override {
        if (callback) callback();
        return nullptr;
    }

    void LevelFailed() override {}

    bool SubmitScoreOperation(const Ref<IEvent>&, Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
        return false;
    }

    void ClaimNimbraHeistReward(const std::string&, int, int, int) override {}

    void SendKiteFestivalEventProgressAnalytics(const std::string&) override {}

    void SendReverOzuzEventProgressAnalytics(const std::string&) override {}

    void SendReverOzuzLevelFailed(const std::string&, int) override {}

    void SetEventState(const std::string&, const Parameters&) override {}

    void AddToEventState(const std::string&, const Json&, const std::string&) override {}

protected:
    Ref<events::EventStateBase> FindEventState(const Ref<IEvent>&, const std::string&) override { return nullptr; }
};

void InstallEventHooks(Container& c) { c.Single<EventHooks, ICoreEventHooks, IEventStateStore>(); }

STAND_IN(InstallEventHooks);

}  // namespace
}  // namespace game::standins
