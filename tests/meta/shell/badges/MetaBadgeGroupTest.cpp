#include "meta/shell/badges/MetaBadgeGroup.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/ui/ScrollView.h"
#include "meta/shell/badges/ScrollableBadgeColumn.h"
#include "shared/contracts/signals/EventBannerSignals.h"

namespace game::shell {
namespace {

class FakeBadgeHandler : public MetaBadgeHandler, public IPrioritizedBadge {
public:
    int GetActiveBadgesCount() override { return count; }

    int GetPriority() override { return priority; }

    void Init() override {
        if (priority < 0) throw Error("broken");
        isInit = true;
    }

    int count = 0, priority = 0;
    bool isInit = false;
};

class MetaBadgeGroupTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Scenes::Services()->Instance(config);
        auto page = Entity::Make("Page");
        page->Rect().SetSize({1080, 1920});
        auto root = Instantiate(Assets::Get<Entity>("ui/home/BadgeColumn"), page);
        column = root->Find<ScrollableBadgeColumn>();
        group = root->FindInChildren<MetaBadgeGroup>();
        group->Owner()->ClearChildren();
        RunFrames(1);  // The real handlers are destroyed at the end of a frame.
    }

    Ref<FakeBadgeHandler> Add(int count, int priority = 0, float height = 200) {
        auto handler = Entity::Make("Badge", group->Owner())->Add<FakeBadgeHandler>();
        handler->Owner()->Rect().SetSize({180, height});
        handler->count = count;
        handler->priority = priority;
        return handler;
    }

    bool CanDrag() {
        RunFrames(3);
        return column->Find<ScrollView>()->IsEnabled();
    }

    Ref<landing::LandingScreenManagementConfig> config = New<landing::LandingScreenManagementConfig>();
    Ref<ScrollableBadgeColumn> column;
    Ref<MetaBadgeGroup> group;
};

TEST_F(MetaBadgeGroupTest, CountsAndSortsItsBadgesAlsoWhenAHandlerFails) {
    auto broken = Add(0, -1), low = Add(2, 1), high = Add(3, 5);
    group->Setup();
    ExpectError("MetaBadgeGroup Badges failed to init Badge");
    EXPECT_TRUE(low->isInit && high->isInit);
    EXPECT_EQ(group->Owner()->Child(0), high->Owner());
    EXPECT_EQ(group->Owner()->Child(2), broken->Owner());
    EXPECT_EQ(group->GetVisibleIndex(high), 3);

    EXPECT_TRUE(low->CanAddBadge());
    ++low->count;
    EXPECT_FALSE(low->CanAddBadge() || low->HasTooManyBadges());
    ++low->count;
    EXPECT_TRUE(low->HasTooManyBadges());
    config->Data().ScrollableBadgeColumnsEnabled = true;
    column->SetScrollEnabled(true);
    EXPECT_TRUE(low->CanAddBadge());
}

TEST_F(MetaBadgeGroupTest, MovesAsideForABannerOnlyOnce) {
    group->Setup();
    float rest = group->Owner()->LocalPosition().y;
    for (auto [visible, offset] : {std::pair{true, -170.0f}, {true, -170.0f}, {false, 0.0f}, {false, 0.0f}}) {
        Signals::Send(contracts::EventBannerUpdatedEvent{.BannerVisible = visible});
        EXPECT_FLOAT_EQ(group->Owner()->LocalPosition().y, rest + offset);
    }
}

TEST_F(MetaBadgeGroupTest, ScrollsOnlyWhileItOverflowsAndIsNotLocked) {
    config->Data().ScrollableBadgeColumnsEnabled = true;
    auto first = Add(1, 0, column->Viewport().Size().y + 1);
    group->Setup();
    EXPECT_FALSE(CanDrag());
    auto last = Add(1);
    EXPECT_TRUE(CanDrag());

    column->UnlockInput();
    column->LockInput();
    column->LockInput();
    column->UnlockInput();
    EXPECT_FALSE(CanDrag());
    column->UnlockInput();
    EXPECT_TRUE(CanDrag());

    WaitFor(column->ScrollIntoViewAsync(last->Owner(), {}));
    EXPECT_NEAR(column->Content()->Rect().AnchoredPosition().y, 201, 0.1);
    EXPECT_TRUE(column->ScrollIntoViewAsync(last->Owner(), {}).IsDone());
}

}  // namespace
}  // namespace game::shell
