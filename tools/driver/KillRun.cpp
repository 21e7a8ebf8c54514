#include "driver/KillRun.h"

#include <fmt/format.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstring>
#include <thread>

#include "driver/Driver.h"
#include "driver/View.h"
#include "driver/Workers.h"
#include "engine/files/Disk.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::driver {
namespace {

// The first character of a line that a process sends says what the line holds.
constexpr char STARTED = 'S', WON = 'W', PROBLEM = 'P';
constexpr double HOURS_BETWEEN_STARTS = 3;  // The lives come back in this time.

void KillIn(int microseconds) {
    sigevent event{};
    event.sigev_notify = SIGEV_SIGNAL;
    event.sigev_signo = SIGKILL;
    itimerspec when{.it_value = {.tv_nsec = (microseconds + 1) * 1000L}};
    timer_t timer;
    if (timer_create(CLOCK_MONOTONIC, &event, &timer) != 0 || timer_settime(timer, 0, &when, nullptr) != 0)
        throw Error("The timer for the kill cannot be set.");
}

// A moment that is drawn from the whole run seldom falls between two steps of a save, so this disk aims there.
class KillingDisk : public Disk {
public:
    explicit KillingDisk(int callsLeft) : m_callsLeft(callsLeft) {}

    ssize_t Write(int file, const char* bytes, std::size_t count, std::size_t at) override {
        return Count(Disk::Write(file, bytes, count, at));
    }

    int SetLength(int file, std::size_t length) override { return Count(Disk::SetLength(file, length)); }

    int Create(const std::string& path, int rights) override { return Count(Disk::Create(path, rights)); }

    // What a killed process has written stays, flushed or not. A real flush takes some milliseconds, in which the game
    // goes on.
    int Flush(int) override {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return Count(0);
    }

    int Rename(const std::string& from, const std::string& to) override { return Count(Disk::Rename(from, to)); }

private:
    template <class T> T Count(T result) {
        if (m_callsLeft-- == 0) std::raise(SIGKILL);
        return result;
    }

    std::atomic<int> m_callsLeft;  // The game saves on a thread of its own.
};

// The player learns of a win when the celebration begins.
bool IsWinShown() {
    auto bursts = View::Named("LevelCompletePopup/Burst");
    return !bursts.empty() && bursts.front()->Find<ui::SkeletalGraphicAnimator>()->IsAnimating();
}

void SendFindings(Driver& game) {
    for (auto& finding : game.TakeFindings()) SendLine(PROBLEM + finding);
}

void PlayUntilKilled(Driver& game, Random random) {
    enum Moment { AtStart, AtDiskCall, AtFrame, AtBatch, AtWin };

    constexpr Moment MOMENTS[] = {AtStart, AtDiskCall, AtDiskCall, AtFrame, AtFrame,
                                  AtFrame, AtBatch,    AtBatch,    AtWin,   AtWin};
    auto moment = MOMENTS[random.Next() % std::size(MOMENTS)];

    KillingDisk disk(moment == AtDiskCall ? random.Range(0, 60) : -1);
    Disk::Use(&disk);
    int framesLeft = moment == AtFrame ? random.Range(0, 4000) : -1, shown = 0;
    if (moment == AtStart) KillIn(random.Range(0, 400'000));
    game.Network().onArrival.Add([&](const Json&) {
        if (moment == AtBatch) KillIn(random.Range(0, 4000));  // This mostly falls into the server's transaction.
    });
    game.onFrame = [&](double) {
        if (moment == AtWin && game.IsOpen("LevelCompletePopup")) {
            KillIn(random.Range(0, 10'000));  // The win is being saved.
            moment = AtStart;
        }
        if (IsWinShown() && std::exchange(shown, game.NextLevel() - 1) != shown) SendLine(WON + std::to_string(shown));
        SendFindings(game);
        if (framesLeft-- == 0) KillIn(random.Range(0, 1000));
    };

    game.Restart();
    SendLine(STARTED + std::to_string(game.NextLevel()));
    for (;;) {
        game.EnterLevel();
        game.WinLevel();
    }
}

// Every win gives the same experience, so the total tells how many the server has counted.
void CountWins(Driver& game) {
    game.Restart();
    SendLine(STARTED + std::to_string(game.NextLevel()));
    game.EnterLevel();
    game.Sync();
    auto parameters = game.Service<parameters::GameParametersBase>();
    int xp = game.ItemCount("PlayerXP"), wins = game.NextLevel() - 1;
    for (int level = 1; level < game.ItemCount("PlayerLevel"); ++level)
        xp += parameters->GetPlayerXpRequiredForNextLevelUp(level);
    if (xp != wins * parameters->PlayerXpFromLevelComplete())
        SendLine(PROBLEM + fmt::format("The player has won {} levels but has {} XP in all.", wins, xp));
    if (auto inGame = Ledger::CountsInGame(); inGame != Ledger::CountsIn(game.StateOnServer()))
        SendLine(PROBLEM + std::string("The game and the server disagree on what the player owns."));
    SendFindings(game);
}

}  // namespace

KillReport RunKills(uint64_t seed, int kills) {
    ScratchFolder save;
    KillReport report;
    int unreported = 0;  // A kill may come after a win is saved and before it is reported, once for each process.

    auto work = [&](int round) {
        Options options{
            .seed = seed + (static_cast<uint64_t>(round) << 16), .mixesSound = false, .checkScreens = false};
        options.dataFolder = save.Path() + "/data";
        options.firstStart += round * HOURS_BETWEEN_STARTS * 3600;
        Driver game(options);
        round < kills ? PlayUntilKilled(game, Random(options.seed)) : CountWins(game);
    };
    auto done = [&](int round, const JobResult& result) {
        auto complain = [&](const std::string& what) {
            report.problems.push_back(fmt::format("Start {}: {}", round + 1, what));
        };
        for (auto& line : result.lines) {
            int number = std::atoi(line.c_str() + 1);
            if (line[0] == PROBLEM) complain(line.substr(1));
            if (line[0] == WON && number != report.wins + 1)
                complain(fmt::format("Level {} was won after level {}.", number, report.wins));
            if (line[0] == STARTED &&
                (number <= report.wins || number > report.wins + 1 + std::exchange(unreported, 0)))
                complain(fmt::format("The game starts at level {} after {} wins.", number, report.wins));
            if (line[0] != PROBLEM) report.wins = line[0] == WON ? number : number - 1;
        }
        if (round == kills && result.lines.empty()) complain("The last process has reported nothing.");
        if (round < kills && result.failure.starts_with(fmt::format("The game crashed: {}.", strsignal(SIGKILL)))) {
            ++report.kills;
            unreported = 1;
        } else if (!result.failure.empty()) {
            complain(result.failure);
        }
    };
    RunJobs(kills + 1, /*workers=*/1, work, done);
    return report;
}

}  // namespace game::driver
