// Tells the player that the coins are not enough. There is no shop yet, so its only button declines.
#include "engine/core/Game.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::standins {
namespace {

class NotEnoughCoinsPopup : public ui::TwoButtonCallbackPopup, public contracts::IOutOfCoinsPopup {
public:
    Actions<>& Callback1() override { return TwoButtonCallbackPopup::Callback1(); }

    Actions<>& Callback2() override { return TwoButtonCallbackPopup::Callback2(); }
};

COMPONENT(NotEnoughCoinsPopup);

}  // namespace
}  // namespace game::standins
