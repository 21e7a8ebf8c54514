#include "platform/osprin/Session.h"

#include "Support.h"
#include "backend/core/Call.h"
#include "engine/core/Text.h"
#include "engine/net/Transport.h"

namespace game::osprin {
namespace {

// A guest of the server at port 8460, which is at another port at the next start of the game.
TEST_F(GameTest, ASessionGoesOnAtAnotherPortAndNoOtherUserOfTheMachineGetsItsToken) {
    backend::Backend backend("");
    int port = 8460;
    bool knowsSeals = true;  // Older versions of the server do not.
    std::string seen;        // By whoever serves at the game's port.
    Transport::SetFilter([&](HttpRequest request, CancelToken) {
        seen += request.body;
        auto answer = backend.Handle({.method = request.method,
                                      .target = request.url.substr(Transport::ServerUrl().size()),
                                      .body = request.body,
                                      .now = 1'800'000'000'000,
                                      .port = port});
        if (!knowsSeals && request.body.find('.') != std::string::npos) answer = backend::Refused(401, "Unknown");
        return game::Run([answer](Async) -> Task<HttpAnswer> {
            co_await NextFrame();
            auto outcome = answer.status == 200 ? HttpOutcome::Success : HttpOutcome::HttpError;
            co_return HttpAnswer{.outcome = outcome, .status = answer.status, .body = answer.body};
        });
    });
    OsprinSDK::InitializeCompat("Corvane", "Plimvale");
    auto at = [](const std::string& url) {
        Transport::SetServerUrl(url);
        return New<Session>(IdentitySessionParameters{.ServerUrl = url});
    };
    auto first = at("http://127.0.0.1:8460");
    ASSERT_TRUE(WaitFor(first->RegisterPlayerAsync()));
    auto secret = std::string(Split(first->RefreshToken(), '.')[0]);
    ASSERT_TRUE(WaitFor(first->RestoreAsync(secret))) << "An older version gave the secret alone.";
    seen.clear();

    // Another user passes all requests on to the right server.
    auto next = at("http://127.0.0.1:8470");
    EXPECT_EQ(WaitFor(next->RestoreFormerAsync()).FailureCode(), Session::ErrorCode::ErrorPlayerNotFound);
    EXPECT_NE(seen, "");
    EXPECT_EQ(seen.find(secret), std::string::npos);

    port = 8470;
    EXPECT_TRUE(WaitFor(next->RestoreFormerAsync()));
    EXPECT_EQ(next->GetCurrentPlayer()->PlayerId, first->GetCurrentPlayer()->PlayerId);

    knowsSeals = false;
    EXPECT_TRUE(WaitFor(next->RestoreAsync()));
    EXPECT_EQ(next->GetCurrentPlayer()->PlayerId, first->GetCurrentPlayer()->PlayerId);
}

}  // namespace
}  // namespace game::osprin
