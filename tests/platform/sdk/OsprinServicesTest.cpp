// The login, the configuration and the SDK's services, against the game's own backend.
#include "platform/sdk/OsprinServices.h"

#include "Support.h"
#include "app/root/Application.h"
#include "backend/local/LocalBackend.h"
#include "engine/core/GivenClock.h"
#include "engine/files/Encoding.h"
#include "engine/net/Transport.h"
#include "foundation/records/AppConfig.h"
#include "framework/data/BuildSettings.h"
#include "platform/logs/OsprinGameLogs.h"
#include "platform/osprin/Ads.h"
#include "platform/osprin/PlayerComm.h"
#include "platform/osprin/Script.h"
#include "platform/payments/OsprinPayments.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "platform/sdk/OsprinAssets.h"
#include "platform/sdk/OsprinSessionManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IPlayerManager.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/prefs/UserPreferences.h"

namespace game::sdk {
namespace {

using contracts::AppConfigStatus;
using osprin::NetworkProvider;
using osprin::Script;
using Code = osprin::Session::ErrorCode;

class Sdk : public GameTest {
protected:
    void TearDown() override {
        m_game.reset();
        GameTest::TearDown();
    }

    template <class T> static Ref<T> Service() { return Scenes::Services()->Resolve<T>(); }

    static Ref<OsprinServices> Facade() { return Service<OsprinServices>(); }

    static Ref<OsprinSessionManager> Manager() { return Facade()->SessionManager(); }

    static int MaxLives() { return Service<parameters::GameParametersBase>()->MaxLives(); }

    static Ref<inventory::InventoryBase> Inventory() { return Service<inventory::InventoryBase>(); }

    static std::string CachePath(const char* name) {
        return Service<prefs::UserPreferences>()->UserDataPath() + "/" + name;
    }

    static void Operate(const std::vector<std::string>& words) { backend::LocalBackend::Current()->Command(words); }

    static void LoseNetwork() {
        Transport::SetFilter([](HttpRequest, CancelToken) -> Task<HttpAnswer> {
            return game::Run([](Async) -> Task<HttpAnswer> {
                co_await NextFrame();
                co_return HttpAnswer();
            });
        });
    }

    void Close() {
        m_game.reset();
        StaticReset::RunAll();
        Time::UseGivenClock();
    }

    // Starts the game, or starts it again. What is given runs before the login.
    void Start(const std::function<void()>& prepare = {}) {
        Close();
        m_game.emplace(root::ApplicationOptions{.startsServices = false});
        if (prepare) prepare();
        m_game->StartServices();
        RunFrames(30);
    }

    std::optional<root::Application> m_game;
};

TEST_F(Sdk, AFreshInstallRegistersAndTheNextStartRestoresTheSamePlayer) {
    Start();
    ASSERT_TRUE(Facade()->IsLoggedIn());
    EXPECT_EQ(Manager()->CurrentUserLoginStatus, UserLoginStatus::NewUser);
    EXPECT_EQ(Facade()->CurrentPaymentStatus(), contracts::PaymentStatus::Initialized);
    auto player = Facade()->GetAccountId();
    EXPECT_EQ(Service<prefs::UserPreferences>()->CurrentUserId(), player);

    Start();
    EXPECT_EQ(Manager()->CurrentUserLoginStatus, UserLoginStatus::SameUser);
    EXPECT_EQ(Facade()->GetAccountId(), player);
    EXPECT_EQ(Facade()->SessionCount(), 2);

    auto session = Facade()->Session();
    Facade()->RetryLogin(/*force=*/false);
    EXPECT_EQ(Facade()->Session(), session);
    Facade()->RetryLogin(/*force=*/true);
    RunFrames(30);
    EXPECT_FALSE(session->IsAlive());
    EXPECT_TRUE(Facade()->IsLoggedIn());
}

TEST_F(Sdk, ALevelReachedOfflineSurvivesTheFirstLoginAndTheLossOfTheServersData) {
    Start(&LoseNetwork);
    EXPECT_FALSE(Facade()->IsLoggedIn());
    EXPECT_EQ(Facade()->CurrentAppConfigStatus(), AppConfigStatus::Cached);
    Inventory()->SetItemCount(records::ItemType::Progress, "SagaLevel", 7);
    RunFrames(2);

    Start();
    auto first = Facade()->GetAccountId();
    Service<server::ClientOperationManager>()->Flush();
    RunFrames(30);
    EXPECT_EQ(Inventory()->GetSagaLevel(), 7);

    Close();
    Files::Delete(Files::UserFolder() + "/server");
    Start();
    ExpectError("RestoreSession error: ErrorPlayerNotFound");
    EXPECT_TRUE(Facade()->IsLoggedIn());
    EXPECT_NE(Facade()->GetAccountId(), first);
    Start();
    EXPECT_EQ(Inventory()->GetSagaLevel(), 7);
}

TEST_F(Sdk, WhatIsSentWhileALoginStillLoadsTheConfigurationNamesTheOneInForce) {
    Start(&LoseNetwork);
    auto inForce = Facade()->AppConfigSignature();
    Transport::SetFilter({});
    for (int frame = 0; frame < 30 && Facade()->CurrentAppConfigStatus() != AppConfigStatus::Fetched; ++frame) {
        Facade()->RetryLogin(/*force=*/false);
        EXPECT_EQ(Facade()->AppConfigSignature(), inForce) << frame;
        RunFrames(1);
    }
    EXPECT_TRUE(Facade()->IsLoggedIn());
}

TEST_F(Sdk, EveryFailedLoginEndsWithOneNoticeAndOnlyABanStopsTheNextOne) {
    Start();
    for (auto code : {Code::ErrorNetworkFailure, Code::ErrorBanned}) {
        int notices = 0;
        Start([&] {
            Script::Current().Fail("identity/restore", code);
            Facade()->OnLogin().Add([&] { ++notices; });
        });
        EXPECT_FALSE(Facade()->IsLoggedIn());
        EXPECT_EQ(notices, 1);
        Facade()->RetryLogin(/*force=*/false);
        RunFrames(30);
        EXPECT_EQ(Facade()->IsLoggedIn(), code != Code::ErrorBanned);
        Close();
    }

    int notices = 0;
    Start([&] {
        Facade()->OnAppConfigFetched().Add([] { throw Error("A consumer is broken."); });
        Facade()->OnLogin().Add([&] { ++notices; });
    });
    ExpectError("DoLoginAsync failed");
    EXPECT_FALSE(Facade()->IsLoginInProgress());
    EXPECT_EQ(notices, 1);
    Close();
}

TEST_F(Sdk, ADeletedPlayerLosesTheDevicesDataAndANewOneIsRegistered) {
    Start();
    auto deleted = Facade()->GetAccountId();
    auto folder = Service<prefs::UserPreferences>()->UserDataPath();
    Start([] { Script::Current().Fail("identity/restore", Code::ErrorPlayerDeleted); });
    RunFrames(400);
    EXPECT_TRUE(Facade()->IsLoggedIn());
    EXPECT_NE(Facade()->GetAccountId(), deleted);
    EXPECT_FALSE(Files::Exists(folder));
}

TEST_F(Sdk, AnExpiredAccessTokenIsRenewedWithoutANewLogin) {
    Start();
    GivenClock::Jump(30 * 24 * 3600);
    EXPECT_TRUE(WaitFor(Facade()->Session()->Post("store/catalog", {})));
    EXPECT_FALSE(Facade()->Session()->GetAccessToken().IsExpired());
}

TEST_F(Sdk, ALoginThatReplacesARunningOneIsTheOnlyOneToEnd) {
    Start();
    int notices = 0;
    Facade()->OnLogin().Add([&] { ++notices; });
    for (int frames : {0, 1, 2}) {
        Facade()->RetryLogin(/*force=*/true);
        RunFrames(frames);
        notices = 0;
        Facade()->RetryLogin(/*force=*/true);
        RunFrames(30);
        EXPECT_EQ(notices, 1) << frames;
        EXPECT_TRUE(Facade()->IsLoggedIn());
    }
    Close();
}

TEST_F(Sdk, ALinkedNetworkLogsInAsItsPlayerAndItsRecordIsStoredEncrypted) {
    Start();
    auto owner = Facade()->GetAccountId();
    Facade()->Session()->GetCurrentPlayer()->AddNetwork(
        osprin::FacebookNetworkCredentialsBuilder::Create("secret-token"), /*acquireIfUsed=*/false, [] {},
        [](osprin::Player::ErrorCode code) { ADD_FAILURE() << ToString(code); });
    RunFrames(5);
    New<osprin::Session>(Facade()->Session()->Parameters())->RegisterPlayerAsync().Forget();
    RunFrames(5);
    Manager()->SaveCachedNetworkInfo({{NetworkProvider::ProviderFacebook, "fb-1", "secret-token", "", true}});
    auto stored = Service<contracts::IPlayerManager>()->GetPlayerPrefs()->GetString("OsprinNetworkInfo");
    EXPECT_EQ(FromBase64(stored).value().find("secret-token"), std::string::npos);

    Start();
    EXPECT_EQ(Facade()->GetAccountId(), owner);
    EXPECT_TRUE(Facade()->IsFacebookUserLoggedIn());
    EXPECT_FALSE(Manager()->LoadCachedNetworkInfo()->loginWithCredentials);
}

TEST_F(Sdk, TheConfigurationIsFetchedThenCachedAndABrokenOneIsRefused) {
    Start([] {
        EXPECT_THROW(Operate({"configure", "GameParameters", R"({"maxLives":"many"})"}), Error);
        Operate({"configure", "GameParameters", R"({"maxLives":8})"});
    });
    EXPECT_EQ(MaxLives(), 8);
    EXPECT_EQ(Facade()->CurrentAppConfigStatus(), AppConfigStatus::Fetched);

    Start(&LoseNetwork);
    EXPECT_EQ(MaxLives(), 8);

    // This server refuses such a value, but a later one may know it.
    Start([] {
        Operate({"configure", "GameParameters", R"({"maxLives":9})"});
        Transport::SetFilter([](HttpRequest request, CancelToken ct) -> Task<HttpAnswer> {
            return game::Run([=](Async) -> Task<HttpAnswer> {
                constexpr std::string_view KNOWN = R"("maxLives":9)";
                auto answer = co_await Transport::SendUnfiltered(request, ct);
                if (!request.url.ends_with("/configuration")) co_return answer;
                auto body = Json::Parse(answer.body);
                std::string document(body["configuration"].AsText());
                document.replace(document.find(KNOWN), KNOWN.size(), R"("maxLives":"many")");
                body.Set("configuration", document);
                body.Set("signature",
                         records::SignAppConfig(document, data::BuildSettings::Current().production.secret));
                answer.body = body.Write();
                co_return answer;
            });
        });
    });
    ExpectError("Failed to deserialize config");
    ExpectError("Failed to deserialize appConfig.json");
    EXPECT_EQ(MaxLives(), 8);
    EXPECT_EQ(Facade()->CurrentAppConfigStatus(), AppConfigStatus::Cached);

    ASSERT_TRUE(Files::Write(CachePath("appConfig.json"), R"({"GameConfigs":{}})"));
    Start(&LoseNetwork);
    ExpectError("Cached config is not valid");
    EXPECT_EQ(MaxLives(), 5);
    EXPECT_EQ(Files::Read(CachePath("appConfig.signature")).text, Facade()->AppConfigSignature());
}

// The expected text was computed with another implementation of HMAC-SHA256.
TEST(AppConfigSignature, PaddingIsAddedToTheKeyAndRemovedFromTheMessageAndTheResult) {
    EXPECT_EQ(records::SignAppConfig(R"({"a":1})", "secret"), "ntUWkJTn25DBqVaHxrjLNkUqkmRAIkM0G3ercy46g_I");
}

TEST_F(Sdk, ConcurrentCallersShareOneMetadataLoadAndAFailureIsAskedAgain) {
    Start([] {
        Script::Current().publishedAssets = {{"LevelNotes.txt", "Hello"}};
        Script::Current().Fail("LoadMetadata", contracts::IRemoteAssetStore::ErrorCode::ErrorOther, /*times=*/1000);
    });
    auto assets = Facade()->OsprinAssets();
    EXPECT_TRUE(WaitFor(assets->LoadFileList()).empty());

    Script::Current().Fail("LoadMetadata", 0);
    int before = Script::Current().Calls("LoadMetadata");
    auto first = assets->LoadFileList(), second = assets->LoadFileList();
    EXPECT_EQ(WaitFor(first).front(), "LevelNotes.txt");
    EXPECT_EQ(WaitFor(second), WaitFor(assets->LoadFileList()));
    EXPECT_EQ(Script::Current().Calls("LoadMetadata"), before + 1);
}

TEST_F(Sdk, AnAgeCheckLimitsFeaturesByTheirOwnConsents) {
    using enum FeatureEligibilityValue;
    using Answer = osprin::Consents::Answer;
    Start();
    Script::Current().consents = {{.Id = "agecheck"},
                                  {.Id = "agecheck-text-chat", .Properties = {{"default-answer", "answer-yes"}}},
                                  {.Id = "agecheck-text-input"}};
    FeatureEligibilityHelper::Init(/*respectFEVs=*/true, /*ageCheckEnabled=*/false);
    EXPECT_TRUE(FeatureEligibilityHelper::IsEligible(TextChat));
    EXPECT_FALSE(FeatureEligibilityHelper::IsEligible(Surveys));
    EXPECT_FALSE(FeatureEligibilityHelper::IsEligibleText());

    WaitFor(Facade()->Consents()->UpdateAnswerAsync("agecheck-text-input", "1.0", Answer::Yes, {}));
    FeatureEligibilityHelper::Init(/*respectFEVs=*/true, /*ageCheckEnabled=*/false);
    EXPECT_TRUE(FeatureEligibilityHelper::IsEligibleText());
}

TEST_F(Sdk, AMessagesRewardIsGivenOnceAndItsMarksAreKept) {
    Start();
    root::Application::SetNextLevel(7);
    int coins = Inventory()->GetCoins();
    auto comm = New<osprin::PlayerComm>(Facade()->Session());
    auto failed = [](osprin::PlayerComm::ErrorCode, const std::string& why) { ADD_FAILURE() << why; };
    auto fetch = [&] {
        comm->Sync([] {}, failed);
        RunFrames(5);
        return comm->GetFeedMessages("news").at(0);
    };
    comm->FeedNames = {"news"};
    auto message = fetch();
    EXPECT_FALSE(message->IsFeedIndexRead);
    for (int i = 0; i < 2; ++i) comm->ClaimMessageReward(message, [] {}, failed);
    comm->MarkMessageAsRead(message, [] {}, failed);
    Service<server::ClientOperationManager>()->Flush();
    RunFrames(30);
    EXPECT_EQ(Inventory()->GetCoins(), coins + 25);
    EXPECT_TRUE(fetch()->IsFeedIndexRead);
    EXPECT_TRUE(fetch()->GetRewardContentElements().at(0)->IsClaimed);
}

TEST_F(Sdk, EachOutcomeOfAPurchaseIsReportedOnceAndOnlyPaidOnesAreCredited) {
    using Purchase = Script::Purchase;

    struct Case {
        Purchase purchase;
        std::string report;
        std::size_t bundles;
    };

    Start();
    auto payments = Facade()->OsprinPayments();
    auto queue = Service<server::ClientOperationManager>();
    for (auto& [purchase, report, bundles] : std::vector<Case>{{Purchase::Succeeded, "Succeeded completed", 1},
                                                               {Purchase::Failed, "Failed", 0},
                                                               {Purchase::Lost, "Failed", 0},
                                                               {Purchase::Canceled, "Canceled", 0},
                                                               {Purchase::Pending, "Pending", 1},
                                                               {Purchase::Late, "none completed", 1}}) {
        Script::Current().purchase = purchase;
        std::string heard;
        auto hear = [&](Ref<payments::PurchaseData> data, bool completed) {
            heard += (data ? ToString(data->status) : "none") + (completed ? " completed" : "");
        };
        for (int tap = 0; tap < 2; ++tap) payments->TryPurchase({payments->GetProduct("coins_550"), hear});
        RunFrames(400);
        queue->Flush();
        RunFrames(10);
        EXPECT_EQ(heard, report);
        auto bought = Inventory()->GetBundles(records::InventoryItemBundleSourceType::IAP);
        EXPECT_EQ(bought.size(), bundles) << report;
        for (auto& bundle : bought) Inventory()->ApplyClaimBundleOperation(bundle->Id, /*flagEventClaimed=*/false);
    }
}

TEST_F(Sdk, APurchaseWhoseAnswerIsLostIsCreditedOnce) {
    Start();
    Transport::SetFilter([isLost = std::make_shared<bool>(true)](HttpRequest request, CancelToken ct) {
        bool loses = request.url.ends_with("store/purchase") && std::exchange(*isLost, false);
        return game::Run([loses, sending = Transport::SendUnfiltered(request, ct)](Async) -> Task<HttpAnswer> {
            auto answer = co_await sending;
            co_return loses ? HttpAnswer() : answer;
        });
    });
    Facade()->OsprinPayments()->TryPurchase({Facade()->OsprinPayments()->GetProduct("bundle_1")});
    RunFrames(100);
    EXPECT_EQ(Inventory()->GetBundles(records::InventoryItemBundleSourceType::IAP).size(), 1u);
}

TEST_F(Sdk, AnOrderThatWaitsForTheStoreFollowsThePlayerToANewPhone) {
    Start();
    Script::Current().purchase = Script::Purchase::Pending;
    Script::Current().lateSeconds = 1000;
    Transport::SetFilter([isInTunnel = std::make_shared<bool>(true)](HttpRequest request, CancelToken ct) {
        bool isLost = request.url.ends_with("store/order") && std::exchange(*isInTunnel, false);
        return isLost ? FromResult(HttpAnswer{.problem = "Nobody answers."})
                      : Transport::SendUnfiltered(std::move(request), ct);
    });
    Facade()->OsprinPayments()->TryPurchase({Facade()->OsprinPayments()->GetProduct("bundle_1")});
    RunFrames(100);
    auto bought = [] { return Inventory()->GetBundles(records::InventoryItemBundleSourceType::IAP).size(); };
    EXPECT_EQ(bought(), 0u);
    Close();
    osprin::OsprinSDK::Store("uncreditedPurchases", {});  // Only the lost phone has noted the order.
    for (int login = 0; login < 2; ++login) {
        Start();
        RunFrames(200);
        EXPECT_EQ(bought(), 1u);
        Close();
    }
}

TEST_F(Sdk, AnOrderThatWaitsForTheStoreOutlivesTheServersData) {
    Start();
    Script::Current().purchase = Script::Purchase::Pending;
    Script::Current().lateSeconds = 1000;
    Facade()->OsprinPayments()->TryPurchase({Facade()->OsprinPayments()->GetProduct("bundle_1")});
    RunFrames(100);
    Close();
    Files::Delete(Files::UserFolder() + "/server");
    Start();
    ExpectError("RestoreSession error: ErrorPlayerNotFound");
    RunFrames(200);
    EXPECT_EQ(Inventory()->GetBundles(records::InventoryItemBundleSourceType::IAP).size(), 1u);
}

TEST_F(Sdk, AnAdvertThatIsClosedEarlyGivesNoReward) {
    Start();
    auto ads = New<osprin::Ads>(Facade()->Session());
    std::string heard;
    ads->SetStateChangedHandler([&](const std::string&, osprin::Ads::State state) { heard += ToString(state) + " "; });
    ads->SetRewardResultHandler([&](const std::string&, osprin::Ads::RewardResult result, const std::string&) {
        heard += ToString(result) + " ";
    });
    ads->AddPlacement("Video");
    RunFrames(2);
    for (auto advert : {Script::Advert::Plays, Script::Advert::ClosedEarly}) {
        Script::Current().advert = advert;
        EXPECT_TRUE(ads->Show("Video"));
        RunFrames(120);
    }
    EXPECT_EQ(heard, "Ready Shown RewardCompleted Hidden Ready Shown RewardCanceled Hidden Ready ");
}

TEST_F(Sdk, ALogUploadCleansItsTag) {
    Start();
    Facade()->SetGameLogs(New<osprin::GameLogs>(Facade()->Session()));
    Container::Scope scope(Scenes::Services().Ptr(), &KeyName<logs::OsprinGameLogs>);
    Entity::Make("Console")->Add<logs::OsprinGameLogs>()->SendLogsWithTag("../crash #12!", false, /*withUI=*/false);
    auto upload = Json::Parse(Files::Read(osprin::OsprinSDK::Folder() + "/gamelogs/1.json").text);
    EXPECT_EQ(upload["items"][0]["fileName"].AsText(), "prefs crash 12.json");
}

}  // namespace
}  // namespace game::sdk
