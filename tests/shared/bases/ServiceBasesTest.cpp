#include "Support.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/bases/ErrorHandlerBase.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/OfferManagerBase.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/bases/TeamManagerBase.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IGameMode.h"
#include "shared/prefs/UserPreferences.h"

namespace game::bases {
namespace {

class ServiceBasesTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        services = Scenes::Services();
        Installer::Run("App", *services);
        services->Resolve<prefs::UserPreferences>()->Init();
        services->Resolve<server::ClientOperationManager>()->Init();
    }

    Ref<Container> services;
};

TEST_F(ServiceBasesTest, UserDataReadsNumbersFromItsTexts) {
    auto data = services->Resolve<UserDataBase>();
    data->SetData({{"word", "soon"}, {"large", "4294967297"}, {"empty", ""}});
    EXPECT_EQ(data->GetLong("word"), 0);
    EXPECT_EQ(data->GetInt("large"), 1) << "the low 32 bits";
    EXPECT_TRUE(data->HasKey("empty"));
    EXPECT_FALSE(data->HasKey("none"));
    data->Set("debt", -5);
    EXPECT_EQ(data->GetString("debt"), "-5");
}

TEST_F(ServiceBasesTest, UnlockingKeepsOneStateForEachThing) {
    using Type = PlayerProfileBase::UnlockType;
    auto profile = services->Resolve<PlayerProfileBase>();
    profile->Unlock(Type::PlayerBadge, 7);
    EXPECT_TRUE(profile->IsUnlocked(Type::PlayerBadge, "7"));
    EXPECT_FALSE(profile->IsUnlocked(Type::PlayerBadge, "7th"));
    EXPECT_FALSE(profile->IsUnlocked(Type::Teams, 7));
}

TEST_F(ServiceBasesTest, OfferTimesAreStoredMonthFirst) {
    OfferManagerBase::OfferTiming timing;
    data::DateTime shown;
    ASSERT_TRUE(data::DateTime::TryParse("2024-03-05T13:07:09.5Z", shown));
    timing.SetShowTime(shown);
    EXPECT_EQ(timing.Time, "03/05/2024 13:07:09");
    EXPECT_EQ(timing.ShowTime().Text(), "2024-03-05T13:07:09");
    for (auto broken : {"", "soon", "13/45/2024 13:07:09", "03/05/2024 later"}) {
        timing.PurchaseTime = broken;
        EXPECT_EQ(timing.SoldTime(), data::DateTime()) << broken;
    }
}

struct CountedLives : LifeManagerBase {
    int lives = 5;

    int CurrentMaxLifeAmount(bool) override { return 5; }

    void ConsumeLivesProducts(bool) override {}

    void ConsumeLife() override { --lives; }

    int GetLives(bool) override { return lives; }

    void AddLives(int amount, bool, bool, bool) override { lives += amount; }

    void AddLives(int amount, records::AddLifeUpdateMode, bool ignoreMaxLives) override {
        lives = ignoreMaxLives ? lives + amount : 5;
    }

    bool IsUnlimitedLivesEnabled() override { return false; }

    void ConsumeLifeRefillProduct(const parameters::IngameProduct&, const std::string&, const std::string&) override {}

    float GetSecondsToNextLife() override { return -1; }
};

TEST_F(ServiceBasesTest, WonLivesComeOnTopOfTheMost) {
    auto lives = services->Create<CountedLives>();
    auto inventory = lives->Inventory();
    inventory->AddItem(records::ItemType::Progress, records::InventoryStrings::LifeReward, 3, 0);
    for (int i = 0; i < 2; ++i) lives->ConsumeLifeReward(records::AddLifeUpdateMode::Immediate);
    EXPECT_EQ(lives->lives, 8);
    EXPECT_EQ(inventory->GetItemCount(records::ItemType::Progress, records::InventoryStrings::LifeReward), 0);
}

TEST_F(ServiceBasesTest, ATeamCountsOnceThePlayerIsInIt) {
    auto teams = services->Resolve<TeamManagerBase>();
    EXPECT_FALSE(teams->HasTeam());
    teams->OwnTeam = New<records::Team>();
    teams->OwnTeam->tag = "birds";
    teams->OwnTeam->members = {New<records::Member>()};
    teams->OwnTeam->members[0]->playerTag = "me";
    EXPECT_FALSE(teams->HasTeam());
    EXPECT_EQ(teams->OwnTag(), "");
    teams->OwnTeam->playerIndex = 0;
    EXPECT_TRUE(teams->HasTeam());
    EXPECT_EQ(teams->OwnTag(), "me");
}

TEST_F(ServiceBasesTest, TheLevelNumberIsThatOfTheGameMode) {
    auto core = services->Create<CoreManagerBase>();
    services->Resolve<contracts::ICoreProgress>()->SetCurrentLevelNumber(7);
    core->ExpertModeLevelNumber = 30;
    EXPECT_EQ(core->CurrentLevelNumber(), 7);
    services->Resolve<contracts::IGameModeWriter>()->SetActiveMode(records::LevelType::ExpertMode);
    EXPECT_EQ(core->CurrentLevelNumber(), 30);
}

class TestErrors : public ErrorHandlerBase {
public:
    void OnDiskError(DiskError&) override { ++seen; }

    void OnNetworkError(NetworkError& error) override { error.Action(); }

    int seen = 0;
};

COMPONENT(TestErrors);

TEST_F(ServiceBasesTest, ErrorsReachTheHandlerWhileItLives) {
    auto errors = Entity::Make("Errors")->Add<TestErrors>();
    int retried = 0;
    auto send = [&] {
        Signals::Send(ErrorHandlerBase::DiskError());
        Signals::Send(ErrorHandlerBase::NetworkError(Action<>([&] { ++retried; })));
    };
    errors->Init();
    send();
    EXPECT_EQ(errors->seen, 1);
    DestroyNow(errors->Owner());
    send();
    EXPECT_EQ(retried, 1);
}

}  // namespace
}  // namespace game::bases
