#include "shared/contracts/LandingScreenEvent.h"

#include "Support.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::contracts {
namespace {

class LandingScreenEventTest : public GameTest {};

TEST_F(LandingScreenEventTest, TheFirstCompletionCounts) {
    auto step = New<LandingScreenEvent>(2, LandingScreenEventTypes::OfferCheck);
    auto waiting = step->WaitForCompletionObservableAsync();
    step->Complete(true);
    step->CompleteWithCount(3);
    EXPECT_TRUE(WaitFor(waiting));
    EXPECT_EQ(step->AddPopupCount, 1);

    auto silent = New<LandingScreenEvent>(2, LandingScreenEventTypes::OfferCheck);
    silent->CompleteWithCount(0);
    EXPECT_FALSE(WaitFor(silent->WaitForCompletionObservableAsync()));
}

// A payload is sent by reference, or copied by who keeps it: all copies speak of one reveal.
TEST_F(LandingScreenEventTest, ASenderWaitsForTheReceiverOfItsNotice) {
    std::optional<EnvelopeOpenSignal> kept;
    auto token = Signals::Connect<EnvelopeOpenSignal>([&](EnvelopeOpenSignal& e) { kept = e; });
    EnvelopeOpenSignal open(7);
    Signals::Send(open);
    token.Dispose();
    CancelSource impatient;
    auto cancelled = open.WaitForCompletionAsync(impatient.Token());
    auto patient = open.WaitForCompletionAsync();
    impatient.Cancel();
    RunFrames(2);
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    EXPECT_EQ(patient.Status(), TaskStatus::Pending);
    kept->Complete();
    kept->Complete();
    RunFrames(1);
    EXPECT_EQ(patient.Status(), TaskStatus::Succeeded);
    EXPECT_EQ(kept->EnvelopeDefinitionIndices, std::vector{7});
}

}  // namespace
}  // namespace game::contracts
