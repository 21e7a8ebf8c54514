#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/flowercoop/FlowerCoopEvent.h"

namespace game::events::flowercoop {
namespace {

class AddFlowerCoopEventStrategyCheats : public AddCheatEventStrategyBase<FlowerCoopEvent> {
public:
    AddFlowerCoopEventStrategyCheats() : AddCheatEventStrategyBase(Source::FlowerCoop) {}

protected:
    void Prepare(Event& evt, const Arguments&) override {  // Four partners have already joined.
        auto& garden = dynamic_cast<FlowerCoopEvent&>(evt);
        FlowerCoopEventState state;
        state.FlowerToTagMapping.clear();
        garden.slots.clear();
        for (int i = 1; i <= FLOWERS; ++i) {
            SlotPlayer partner;
            partner.name = "Friendly Friend " + std::to_string(i);
            partner.playerTag = "testfriend" + std::to_string(i);
            partner.avatar = i < FLOWERS ? 3 : 4;
            partner.score = 79;
            state.FlowerToTagMapping.push_back(partner.playerTag);
            garden.slots.push_back({.partner = partner});
        }
        garden.SetState(WriteJson(state));
    }
};

CHEAT_EVENT(AddFlowerCoopEventStrategyCheats);

}  // namespace
}  // namespace game::events::flowercoop
