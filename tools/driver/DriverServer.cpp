// The steps of the driver that concern the game server.
#include "driver/Driver.h"
#include "engine/core/GivenClock.h"
#include "server/queue/ClientOperationManager.h"

namespace game::driver {

constexpr double LONGEST_SYNC = 600;  // Seconds. It outlasts a blocked limiter.

void Driver::JumpClock(double hours) {
    GivenClock::Jump(hours * 3600);
    RunFrame();
}

void Driver::Sync() {
    auto queue = Service<server::ClientOperationManager>();
    for (double end = SecondsPlayed() + LONGEST_SYNC; SecondsPlayed() < end; Wait(1)) {
        // A flush that waits for a batch shares its answer, which may be older than a change on the server.
        WaitUntil("the end of the running batch", [&] { return !queue->IsFlushing(); }, LONGEST_SYNC);
        auto succeeded = std::make_shared<std::optional<bool>>();
        queue->Flush([succeeded](bool result) { *succeeded = result; });
        // A re-login stops the flush without an answer.
        WaitUntil("the end of a flush", [&] { return succeeded->has_value() || !queue->IsInit(); }, LONGEST_SYNC);
        if (succeeded->value_or(false) && queue->QueueSize() == 0) return;
    }
    Fail("The game does not get its operations to the server.");
}

Json Driver::StateOnServer() {
    auto asking = m_network.AskForState();
    WaitUntil("the server's state", [&] { return asking.IsDone(); }, LONGEST_SYNC);
    auto answer = asking.Result();
    if (!answer) Fail("The server does not tell the player's state: " + answer.problem);
    return Json::Parse(answer.body);
}

void Driver::Audit() {
    SetOnline(true);
    m_network.SetFault(Fault::None);

    // The game runs on during a sync, and the answer does not hold what the server credits meanwhile.
    auto isStale = std::make_shared<bool>(true);
    auto onCredit = [isStale](const std::string&) { *isStale = true; };
    Token listeners[] = {m_network.onMessageClaimed.Add(onCredit), m_network.onTeamAction.Add(onCredit)};
    while (std::exchange(*isStale, false)) Sync();
    for (auto& listener : listeners) listener.Dispose();

    auto inGame = Ledger::CountsInGame();
    auto ledger = m_ledger;  // The game runs on while the server is asked.
    auto state = StateOnServer();
    ledger.BookCredits(state);
    for (auto& problem : ledger.Check(inGame, Ledger::CountsIn(state))) Report(problem);
}

}  // namespace game::driver
