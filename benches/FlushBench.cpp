// The flush that follows a won level. It may take three bare SQLite transactions, and 1 ms of the main thread.
#include <chrono>
#include <thread>

#include "Compare.h"
#include "app/root/Application.h"
#include "backend/core/Database.h"
#include "backend/local/LocalBackend.h"
#include "engine/files/Files.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "events/hub/EventManager.h"
#include "server/operations/LevelCompleteOperations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/SyncManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IUserPrefs.h"

using namespace game;

namespace {

constexpr int ROUNDS = 50, LEVEL_WITH_ALL_EVENTS = 31;

double Nanoseconds() {
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// No level is played here, so each event gets a fixed score.
Ref<server::OperationBase> WinWithScores(int level) {
    std::vector<contracts::EventScore> scores;
    auto hub = Scenes::Services()->Resolve<events::EventManager>();
    for (auto& ev : hub->GetAllParticipatingEvents(/*onlyEligible=*/true))
        scores.push_back({.eventId = ev->Id(), .score = 1});
    return New<server::SagaLevelCompleteOperation>(level, server::LevelCompletionResult::Success, nullptr, scores, 0);
}

// Frames follow each other without a pause. The main thread pays for the call, and for the frame that takes the answer.
template <bool MAIN_THREAD_ONLY, bool WITH_EVENTS> void FlushAfterWin(benchmark::State& state) {
    ScratchFolder folder;
    StaticReset::RunAll();
    {
        root::Application game;
        backend::LocalBackend::Current()->Command({"events", WITH_EVENTS ? "all" : "none"});
        auto queue = Scenes::Services()->Resolve<server::ClientOperationManager>();
        while (!root::Application::HasSettled()) Frame::Run(0.02);
        double onMainThread = 0;
        int level = 1;
        if (WITH_EVENTS) {  // The events arrive and load their looks before the measure begins.
            root::Application::SetNextLevel(level = LEVEL_WITH_ALL_EVENTS);
            queue->Flush();
            while (!root::Application::HasSettled()) Frame::Run(0.02);
        }
        for (auto _ : state) {
            state.PauseTiming();
            if (WITH_EVENTS)
                queue->ApplyOperation(WinWithScores(level++));
            else
                Scenes::Services()->Resolve<bases::SyncManager>()->CompleteLevel(level++, records::LevelType::Saga, {});
            Scenes::Services()
                ->Resolve<contracts::IUserPrefs>()
                ->Save();  // The level does this, before its popup shows.
            state.ResumeTiming();

            std::optional<bool> succeeded;
            double started = Nanoseconds();
            queue->Flush([&](bool result) { succeeded = result; });
            onMainThread += Nanoseconds() - started;
            while (!succeeded) {
                std::this_thread::yield();
                started = Nanoseconds();
                Frame::Run(0);
                if (succeeded) onMainThread += Nanoseconds() - started;
            }
            if (!*succeeded) state.SkipWithError("The flush failed.");
        }
        if (MAIN_THREAD_ONLY) state.counters[Compare::FIGURE] = onMainThread / static_cast<double>(state.iterations());
    }
    StaticReset::RunAll();
}

void BareTransaction(benchmark::State& state) {
    ScratchFolder folder;
    if (!Files::MakeFolder(Files::UserFolder())) return state.SkipWithError("There is no folder for the database.");
    backend::Database db(Files::UserFolder() + "/bare.db");
    db.Run("CREATE TABLE counters (value INTEGER)");
    db.Run("INSERT INTO counters VALUES (0)");
    for (auto _ : state) db.Run("UPDATE counters SET value = value + 1");
}

const Compare s_flush("the flush of a won level, no live events", &FlushAfterWin<false, false>,
                      "a bare SQLite transaction", &BareTransaction, ROUNDS);
const Compare s_withEvents("the flush of a won level, with live events", &FlushAfterWin<false, true>,
                           "a bare SQLite transaction", &BareTransaction, ROUNDS);
const Compare s_mainThread("the main thread's share of that flush", &FlushAfterWin<true, true>, "", nullptr, ROUNDS);

}  // namespace
