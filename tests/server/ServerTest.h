// The game's services with a logged-in player, and a game server whose answers the test gives by hand.
#pragma once
#include <deque>

#include "engine/files/FileWriter.h"
#include "engine/net/Transport.h"
#include "framework/runtime/StartUp.h"
#include "server/http/ServerRequestHandler.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/IPlayerStateReader.h"
#include "server/state/UserData.h"
#include "shared/FakeOsprinServices.h"
#include "shared/Fakes.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::server {

class ServerTest : public GameTest {
protected:
    struct Exchange {
        HttpRequest request;
        CompletionSource<HttpAnswer> answer{};
    };

    void SetUp() override {
        GameTest::SetUp();
        auto services = Scenes::Services();
        Installer::Run("App", *services);
        sdk->accountId = "player";
        services->Instance<contracts::IOsprinServices>(sdk);
        services->Instance<contracts::IAnalyticsManager>(analytics);
        services->Start();
        queue = Service<ClientOperationManager>();
        inventory = Service<inventory::InventoryBase>();
        prefs = Service<contracts::IUserPrefs>();
        Transport::SetFilter([this](HttpRequest request, CancelToken ct) {
            auto answer = pending.emplace_back(std::move(request)).answer;
            ct.OnCancel([answer] { answer.TrySetCancelled(); });
            return answer.Task();
        });
        prefs.As<runtime::IInitializableWithInit>()->Init();
        StartServices();
    }

    template <class T> static Ref<T> Service() { return Scenes::Services()->Resolve<T>(); }

    template <class... T> static bool IsAnyOf(const runtime::StartUp::Service& service) {
        return (service.As<T>() || ...);
    }

    // Only the client of the game server runs, with the services that hold a part of the player's state.
    static std::vector<runtime::StartUp::Service> ServicesUnderTest() {
        auto services = runtime::StartUp::List(*Scenes::Services());
        std::erase_if(services, [](auto& service) {
            return !IsAnyOf<ClientOperationManager, ServerRequestHandler, UserData, inventory::InventoryBase,
                            contracts::ILifeManager, contracts::IRewardManager, IPlayerStateReader>(service);
        });
        return services;
    }

    static void StartServices() {
        for (auto& service : ServicesUnderTest())
            if (auto atOnce = service.As<runtime::IInitializableWithInit>())
                atOnce->Init();
            else
                service.As<runtime::IInitializableWithInitCallback>()->Init([](auto) {});
    }

    // Resets the services and starts them again from what they stored, which the test may change in between.
    void LogInAgain(const std::function<void()>& meanwhile = [] {}) {
        auto services = ServicesUnderTest();
        for (auto& service : services) service->BeforeReset();
        for (auto& service : services) service->Reset();
        meanwhile();
        StartServices();
    }

    void Configure(const std::string& members) {
        auto parameters = Service<parameters::GameParametersBase>();
        auto data = New<parameters::GameParameterData>(*parameters->Data());
        ReadJson(Json::Parse("{" + members + "}"), *data);
        parameters->SetData(data);
    }

    // Answers the oldest open request.
    void Answer(HttpAnswer answer) {
        while (FileWriter::IsBusy()) RunFrames(1);  // A request with operations leaves once they are on the disk.
        ASSERT_FALSE(pending.empty()) << "No request is waiting for an answer.";
        auto exchange = std::move(pending.front());
        pending.pop_front();
        exchange.answer.TrySetResult(std::move(answer));
        RunFrames(2);
    }

    void Answer(const std::string& body) { Answer({.outcome = HttpOutcome::Success, .status = 200, .body = body}); }

    void AnswerWithError() { Answer({.outcome = HttpOutcome::HttpError, .status = 500}); }

    static std::string State(int lastOperationId, int coins = 200, const std::string& moreMembers = "") {
        return R"({"lastOperationId":)" + std::to_string(lastOperationId) +
               R"(,"profile":{"avatar":1},"inventory":{"items":[)" + R"({"type":"Currency","id":"HardCoin","amount":)" +
               std::to_string(coins) + R"(},{"type":"Progress","id":"SagaLevel","amount":1}]})" +
               (moreMembers.empty() ? "" : ",") + moreMembers + "}";
    }

    // Its outcome is appended to the outcomes, as + or -. The request leaves once the operations are on the disk.
    void Flush(RequestType type = RequestType::Optional) {
        queue->Flush([this](bool succeeded) { outcomes += succeeded ? "+" : "-"; }, type);
        while (FileWriter::IsBusy()) RunFrames(1);
    }

    records::ClientOperationResult AddCoins(int amount) {
        return inventory->ApplyInventoryOperation(records::ItemType::Currency, amount, "HardCoin", {});
    }

    std::vector<int> QueuedIds() const {
        std::vector<int> ids;
        for (auto& operation : queue->Operations()) ids.push_back(operation->opID);
        return ids;
    }

    Json SentBody() const { return Json::Parse(pending.at(0).request.body); }

    std::string SentPath() const { return pending.at(0).request.url.substr(Transport::ServerUrl().size() + 1); }

    bool WasReported(const std::string& event) const { return std::ranges::count(analytics->events, event) > 0; }

    Ref<FakeOsprinServices> sdk = New<FakeOsprinServices>();
    Ref<RecordingAnalytics> analytics = New<RecordingAnalytics>();
    Ref<ClientOperationManager> queue;
    Ref<inventory::InventoryBase> inventory;
    Ref<contracts::IUserPrefs> prefs;
    std::deque<Exchange> pending;
    std::string outcomes;
};

}  // namespace game::server
