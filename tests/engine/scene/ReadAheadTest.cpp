#include "engine/scene/ReadAhead.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

using ReadAheadTest = GameTest;

// Whatever an event's files name is loaded, and nothing that is no asset. Else the log would have an error.
TEST_F(ReadAheadTest, AllThatAnEventNeedsIsReadInSmallPortions) {
    std::vector<std::string> events;
    for (auto& name : Content::List(".event.json", "events")) events.push_back(name + ".event");
    ASSERT_FALSE(events.empty());
    std::size_t read = 0, mostInFrame = 0;
    Assets::OnRead().Add([&](const std::string&) { ++read; });
    auto reading = ReadAhead(events);
    while (!reading.IsDone()) {
        mostInFrame = std::max(mostInFrame, std::exchange(read, 0));
        RunFrames(1);
    }
    EXPECT_LT(mostInFrame, 40u);

    read = 0;
    for (auto& name : events) Assets::Get<ConfigAsset>(name);
    EXPECT_EQ(read, 0u);
    EXPECT_TRUE(ReadAhead(events).IsDone());
}

}  // namespace
}  // namespace game
