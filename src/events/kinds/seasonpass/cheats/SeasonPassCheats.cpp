/*
 * Adds a season pass on demand, and with it the level challenge that follows its last tier. The
 * pass is made first, since the challenge needs its id as a requirement. The pass then gets the
 * challenge's id in return, so the two point at each other.
 */
#include "engine/scene/Scene.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassEvent.h"

namespace game::events {
namespace {

// The challenge after the last tier has no record of its own in the schedule.
class AddChallengeCheats : public AddCollectionEventStrategyBase {
public:
    AddChallengeCheats()
        : AddCollectionEventStrategyBase(Source::CollectionEvent, records::EventType::Level, "SeasonPassChallenge") {}

    std::string PassId;

protected:
    Ref<Event> MakeDefault() override {
        auto challenge = New<LevelCollectionEvent>();
        challenge->rewards = {{{"Currency", "HardCoin", 1000}, {"Avatar", "11", 1}},
                              {{"Currency", "HardCoin", 500}},
                              {{"Currency", "HardCoin", 100}}};
        return challenge;
    }

    void Adjust(Event& evt) override { evt.requiredEventId = PassId; }
};

class AddNewSeasonPassEventStrategyCheats : public AddCheatEventStrategyBase<SeasonPassEvent> {
public:
    AddNewSeasonPassEventStrategyCheats() : AddCheatEventStrategyBase(Source::SeasonPassEvent) {}

    // The argument "false" leaves out the challenge.
    Ref<Event> AddEvent(const Configurations& eventConfigs, const std::string& assetBundleName,
                        const Arguments& args) override {
        auto pass = AddCheatEventStrategyBase::AddEvent(eventConfigs, assetBundleName, args);
        // Without a pass there is nothing to tie a challenge to. The case of the argument does not
        // matter, so "False" works too.
        if (!pass || (!args.empty() && ToLower(args.front()) == "false")) return pass;
        auto strategy = Scenes::Services()->Create<AddChallengeCheats>();
        // The id must be in place before AddEvent, since Adjust copies it into the new record.
        strategy->PassId = pass->Id();
        // If the challenge cannot be added, the pass is still returned on its own.
        if (auto challenge = strategy->AddEvent(eventConfigs, assetBundleName, args))
            pass->SetChallengeModeId(challenge->Id());
        return pass;
    }
};

CHEAT_EVENT(AddNewSeasonPassEventStrategyCheats);

}  // namespace
}  // namespace game::events
