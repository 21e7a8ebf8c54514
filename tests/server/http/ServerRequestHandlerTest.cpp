#include "server/http/ServerRequestHandler.h"

#include "server/ServerTest.h"
#include "server/http/Limiter.h"
#include "server/http/NetRequests.h"

namespace game::server {
namespace {

class RequestHandlerTest : public ServerTest {
protected:
    void Send(RequestType type = RequestType::Optional, const std::string& otherServer = "") {
        auto request = New<RequestTemplate<std::vector<int>>>();
        request->Get(otherServer, "numbers", {{"a", "1"}, {"b", "c d"}});
        auto record = [this](GameRequestError error, std::vector<int>) { outcomes += ToString(error) + " "; };
        StartRoutine(Service<ServerRequestHandler>()->Run(request, record, type));
    }

    std::string TakeOutcomes() { return std::exchange(outcomes, ""); }
};

TEST_F(RequestHandlerTest, EachKindOfAnswerEndsTheRequestOnceWithItsError) {
    const std::pair<HttpAnswer, std::string> CASES[] = {
        {{.outcome = HttpOutcome::HttpError, .status = 503, .body = "[1]"}, "ServerError "},
        {{.outcome = HttpOutcome::Success, .status = 200, .body = "[1]"}, "NoError "},
        {{.outcome = HttpOutcome::Success, .status = 200, .body = ""}, "ServerError "},
        {{.outcome = HttpOutcome::Success, .status = 200, .body = "[1"}, "ServerError "},
        {{.outcome = HttpOutcome::NoConnection}, "NoConnectivity "},
    };
    for (auto& [answer, error] : CASES) {
        Send();
        EXPECT_EQ(SentPath(), "numbers?a=1&b=c+d");
        EXPECT_EQ(Service<ServerRequestHandler>()->ActiveRequests(), 1);
        Answer(answer);
        EXPECT_EQ(TakeOutcomes(), error);
    }
}

TEST_F(RequestHandlerTest, TimeOutsGrowAndThenBlockForFourMinutesAcrossALogin) {
    Configure(R"("limiterParameters":{})");
    Send(RequestType::Mandatory);
    RunFrames(145, /*seconds=*/1);
    EXPECT_EQ(TakeOutcomes(), "LimitingExecution ");
    ASSERT_EQ(pending.size(), 3u);
    EXPECT_TRUE(
        WasReported("server_request_limiters requestUrl=numbers?a=1&b=c+d error=TimeoutError httpCode=0 "
                    "limiterName=TimeoutServerRequestHandler timeoutAmount=240 failCount=3"));
    pending.clear();

    LogInAgain();
    RunFrames(1, /*seconds=*/225);
    Send();
    EXPECT_EQ(TakeOutcomes(), "LimitingExecution ");
    RunFrames(1, /*seconds=*/15);
    Send();
    RunFrames(58, /*seconds=*/1);
    Answer("[]");
    EXPECT_EQ(TakeOutcomes(), "NoError ");
}

TEST_F(RequestHandlerTest, FailuresOfAnotherServerNeverBlock) {
    for (int i = 0; i < 5; ++i) {
        Send(RequestType::Optional, "https://elsewhere.test");
        EXPECT_TRUE(pending.at(0).request.url.starts_with("https://elsewhere.test/numbers"));
        AnswerWithError();
        EXPECT_EQ(TakeOutcomes(), "ServerError ");
    }
}

TEST_F(RequestHandlerTest, AMandatoryRequestKeepsTryingWithGrowingPausesUntilItsLoginEnds) {
    Send(RequestType::Mandatory);
    int attempts = 0;
    for (int frame = 0; frame < 600; ++frame, RunFrames(1, /*seconds=*/0.1))
        if (!pending.empty() && ++attempts) Answer(HttpAnswer{});
    EXPECT_GT(attempts, 8);
    EXPECT_LT(attempts, 16);
    EXPECT_EQ(outcomes, "");

    LogInAgain();
    RunFrames(400, /*seconds=*/0.1);
    EXPECT_EQ(outcomes, "NotInitError ");
}

TEST_F(RequestHandlerTest, NothingIsSentWithoutALogin) {
    sdk->accountId = "";
    Send();
    EXPECT_EQ(outcomes, "OsprinError ");
    EXPECT_TRUE(pending.empty());
}

TEST(LimiterTest, ASuccessUndoesOneFailureAndALiftedLimitIsOneFailureAway) {
    auto clock = New<data::CustomDateTimeProvider>(data::DateTimeUtils::EPOCH);
    auto limiter = New<Limiter>(clock, "", parameters::LimiterSettings{3, 240});
    for (bool success : {false, true, false, false}) limiter->ReportExecute(success);
    EXPECT_TRUE(limiter->CanExecute());
    for (double wait : {240.0, -1.0}) {
        limiter->ReportExecute(/*isSuccess=*/false);
        EXPECT_FALSE(limiter->CanExecute());
        clock->AdvanceTime(wait);
        EXPECT_TRUE(limiter->CanExecute());
    }
    limiter->ApplySettings({80, -5});
    EXPECT_EQ(std::pair(limiter->FailThreshold(), limiter->ResetTimeoutInSeconds()), std::pair(50, 1));
}

TEST_F(RequestHandlerTest, TheMonitorReportsTooMuchTrafficOfTheLastIntervalOnly) {
    struct OnlineSdk : FakeOsprinServices {
        Reachability InternetReachability() override { return Reachability::Local; }
    };

    auto journal = New<NetRequestsJournal>(3);
    for (int size : {1000, 10, 20, 30}) journal->Record({.PacketSize = size, .OperationsCount = 1});
    EXPECT_THROW(journal->GetLastRequests(4, 1), ArgumentError);
    auto monitor =
        New<NetRequestsMonitor>(journal, 500, NetRequestsMonitor::Thresholds{2, 40, 2}, New<OnlineSdk>(), queue);
    monitor->OnMonitoringIntervalElapsed();
    EXPECT_EQ(TakeErrors(), (std::vector<std::string>{"Packet size threshold exceeded: 50/40, interval sec: 0.5",
                                                      "requests threshold exceeded: 3/2, interval sec: 0.5"}));

    RunFrames(40);
    monitor->StartMonitoringAsync();
    monitor->StartMonitoringAsync();
    RunFrames(40);
    for (int i = 0; i < 3; ++i) journal->Record({});
    RunFrames(20);
    monitor->Dispose();
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"requests threshold exceeded: 3/2, interval sec: 0.5"});
}

}  // namespace
}  // namespace game::server
