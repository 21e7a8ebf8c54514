#include "shared/ui/controls/EnvelopeInfoTapTarget.h"

#include "engine/ui/Image.h"
#include "engine/ui/UiFixture.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::ui {
namespace {

using EnvelopeInfoTapTargetTest = UiTest;

TEST_F(EnvelopeInfoTapTargetTest, OnlyEnvelopesTellWhatIsInThem) {
    std::vector<std::string> told;
    Signals::Connect<contracts::EnvelopeInfoTooltipSignal>(
        [&](contracts::EnvelopeInfoTooltipSignal& e) { told.push_back(e.EnvelopeItemId); });
    auto object = Entity::Make("Icon", canvas->Owner());
    object->Rect().SetSize({100, 100});
    auto icon = object->Add<Image>();
    for (bool touchable : {false, true}) {
        icon->SetTouchable(touchable);
        EnvelopeInfoTapTarget::Apply(icon, "Rare", true);
        Tap({});
        EXPECT_EQ(std::exchange(told, {}), std::vector<std::string>{"Rare"});
        EnvelopeInfoTapTarget::Apply(icon, "Coin", false);  // The icon is used again.
        EXPECT_EQ(icon->IsTouchable(), touchable);
        Tap({});
        EXPECT_TRUE(told.empty());
    }
}

}  // namespace
}  // namespace game::ui
