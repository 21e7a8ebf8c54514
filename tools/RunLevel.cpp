// tools/run-level: plays levels by itself, without a window. The script of that name says how to use it.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/root/GameRoot.h"
#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/level/facade/CoreManager.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/Spawnable.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/app/App.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawing.h"
#include "engine/render/ImageFile.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "framework/data/FNVHash32.h"
#include "levels/Packs.h"
#include "shared/contracts/IInventory.h"

using namespace game;
using contracts::LevelCompleted;

namespace {

// One physics step. Exact in binary, so that sums of it are: a level runs the same whenever it begins.
constexpr double FRAME = 1310.0 / 65536;
// Both limits count steps of FRAME and not real time: loading gives up after 1501 steps, a level
// after 60033.
constexpr double LONGEST_LEVEL = 20 * 60, SHORTEST_REST = 0.3, LONGEST_REST = 3,
                 LONGEST_LOAD = 30;  // seconds of the game's time

struct Options {
    std::vector<int> levels;  // played in turn, as many times as is asked for
    int times = 1;
    uint64_t seed = 1;
    std::vector<Vec2> taps;  // in the level; none: it chooses by itself
    // The path without its .png, to which TakePicture adds a number: "out.png" is kept as "out"
    // and becomes out-00.png, out-01.png. Empty means no pictures.
    std::string picture;
    std::string draft;  // A level file that is played in the place of every level.
};

// Reads pairs until a number is missing or cannot be read; a last x without its y is dropped.
std::vector<Vec2> ReadTaps(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw Error(path + " cannot be read");
    std::vector<Vec2> taps;
    for (Vec2 at; file >> at.x >> at.y;) taps.push_back(at);
    return taps;
}

// How an argument begins decides what it is: a letter means a draft file, which also queues
// DRAFT_LEVEL, and "--" an option whose value is the next argument. The rest goes to std::stoi,
// which throws when it finds no number.
Options Read(int argc, char** argv) {
    Options o;
    for (int i = 1; i < argc; ++i) {
        std::string option = argv[i];
        if (std::isalpha(option[0])) {
            o.draft = option;
            o.levels.push_back(DRAFT_LEVEL);
            continue;
        }
        if (!option.starts_with("--")) {
            o.levels.push_back(std::stoi(option));
            continue;
        }
        // Steps on to the value, so that the ++i of the loop then passes it by.
        if (++i == argc) throw Error(option + " needs a value");
        std::string value = argv[i];
        if (option == "--seed")
            o.seed = std::stoull(value);
        else if (option == "--times")
            o.times = std::stoi(value);
        else if (option == "--taps")
            o.taps = ReadTaps(value);
        else if (option == "--picture")
            o.picture = value.substr(0, value.size() - (value.ends_with(".png") ? 4 : 0));
        else
            throw Error("there is no option " + option);
    }
    // The test for an empty list must come first, since the least of no numbers is undefined. The
    // second test turns away "0" and "-5", which std::stoi accepts.
    if (o.levels.empty() || std::ranges::min(o.levels) < 1) throw Error("which level?");
    return o;
}

// The second field of statm counts resident pages: 25600 pages of 4096 bytes give 100. The result
// is 0 if the file cannot be read.
int MemoryInUse() {  // megabytes
    std::ifstream file("/proc/self/statm");
    long pages = 0, resident = 0;
    file >> pages >> resident;
    return static_cast<int>(resident * sysconf(_SC_PAGESIZE) >> 20);
}

// Play steps the frames and taps, while the signal handlers record the outcome and choose which
// level is loaded next. One Player plays all levels in a row, so Play first clears the outcome,
// frames and tap count of the level before.
class Player : public Object {
public:
    // PlayAll builds it after the GameRoot and before game.Play(), so the handlers are connected
    // and the first level is chosen when the game starts.
    explicit Player(const Options& options)
        : m_options(options),
          m_level(options.levels.front()),
          m_core(Scenes::Services()->Resolve<level::CoreManager>()) {
        m_core->OnCoreSceneLoaded().Add(this, &Player::OnLevelScene);
        Signals::Connect<LevelCompleted>(this, &Player::OnWon);
        Signals::Connect<contracts::LevelFailed>(this, &Player::OnLost);
        Signals::Connect<contracts::LevelCompleteExitSignal>(this, &Player::OnExit);
        Signals::Connect<SceneLoaded>(this, &Player::OnScene);
        Choose(m_level);
    }

    // Works in two phases: it steps until the level runs, then taps and steps until a handler
    // fills m_outcome. A lost level has come to an end as well and gives true.
    bool Play(int level, int next, uint64_t seed) {  // false: the level did not come to an end
        m_level = level;
        m_next = next;
        m_seed = seed;
        m_outcome.clear();
        m_frames.clear();
        m_taps = 0;
        m_waysOut = 0;
        for (double waited = 0; !IsRunning(); waited += FRAME) {
            if (waited > LONGEST_LOAD || m_waysOut > 1) return Report("not loaded");
            Step();
        }
        // The frames of loading are dropped, so that the printed times and LONGEST_LEVEL cover the
        // level alone.
        m_frames.clear();
        TakePicture();
        while (m_outcome.empty()) {
            if (static_cast<double>(m_frames.size()) * FRAME > LONGEST_LEVEL) return Report("without end");
            // CanTap also adds up the time of rest, so it has to be asked once for each round of
            // this loop.
            if (CanTap()) Tap();
            Step();
        }
        return Report(m_outcome);
    }

private:
    const Ref<level::TevikLevel>& Level() const { return m_core->TevikLevelInstance(); }

    bool IsRunning() const { return Level() && Level()->IsLevelRunning(); }

    void OnScene(SceneLoaded& e) {  // out of a level there is only the start screen
        if (e.scene->Name() != "DezeroRava") return;
        ++m_waysOut;
        // Posted and not sent here, so that loading does not begin while SceneLoaded is still
        // being handled.
        PostToMain([] { Signals::Send<contracts::LoadCoreLevelEvent>(); });
    }

    // Seeds when the scene is there and not in Play, so that random numbers drawn on the way
    // cannot change how the level runs.
    void OnLevelScene() { Random::Shared().Seed(m_seed); }

    static void Choose(int level) {
        Scenes::Services()->Resolve<contracts::ICoreProgress>()->SetCurrentLevelNumber(level);
    }

    // Play has by then moved m_level on to the level that is wanted. In OnLost it has not, which
    // is why that takes m_next.
    void OnExit() { Choose(m_level); }  // a won level is left when the next one is already waited for

    void OnWon(LevelCompleted&) { End("won"); }

    void OnLost(contracts::LevelFailed&) {
        End("lost");
        Choose(m_next);  // after a lost level the next one begins at once
    }

    // Notes the state at the moment of the signal, because Play looks at m_outcome only after the
    // step, when pieces may have moved on. m_movesLeft must be set before Checksum, which hashes
    // it.
    void End(const std::string& outcome) {
        m_outcome = outcome;
        m_movesLeft = Level()->LevelGoals()->Progress()->MovesLeft();
        m_checksum = Checksum();
    }

    void Step() {
        using Clock = std::chrono::steady_clock;
        auto started = Clock::now();
        // The game is given the same FRAME however long the step takes; the clock only measures.
        game::Frame::Run(FRAME);
        m_frames.push_back(std::chrono::duration<double, std::milli>(Clock::now() - started).count());
    }

    // m_rest is the unbroken time in which a move was possible. Settled pieces can be tapped after
    // 16 frames, since 15 make only 0.29984 s. Pieces that keep moving delay the tap to frame 151,
    // just over 3 s.
    bool CanTap() {
        bool canMove = Level()->CanMakeMove();
        m_rest = canMove ? m_rest + FRAME : 0;
        return canMove && (m_rest > LONGEST_REST || (m_rest > SHORTEST_REST && HasSettled()));
    }

    // Without pieces nothing counts as settled, so CanTap then waits for LONGEST_REST. A piece
    // that has no Body counts as resting.
    bool HasSettled() const {
        constexpr float SLOW = 0.3f;  // units a second
        auto& pieces = Level()->Spawner()->GetAllSpawnables();
        return !pieces.empty() && std::none_of(pieces.begin(), pieces.end(), [](auto& piece) {
            auto body = piece->template Find<Body>();
            return body && body->Velocity().Length() > SLOW;
        });
    }

    Ref<Entity> Choice() {  // a booster, else the largest group; null: there is no move
        auto matcher = Level()->Matcher();
        for (auto& booster : Level()->Boosters()->Boosters())
            if (booster && matcher->IsVisible(booster->Owner())) return booster->Owner();
        auto bubble = matcher->FindLargestAvailableMatch();
        return bubble ? bubble->Owner() : nullptr;
    }

    void Tap() {
        // Cleared even if no tap follows, so that the next attempt waits for a full rest again.
        m_rest = 0;
        Vec2 at;
        if (m_options.taps.empty()) {
            auto piece = Choice();
            if (!piece) return;
            at = piece->Position();
        } else {
            // When the given taps are used up, the level is only stepped on until it ends or
            // LONGEST_LEVEL is over.
            if (m_taps >= m_options.taps.size()) return;
            at = m_options.taps[m_taps];
        }
        // Counted before the picture is taken: number 00 shows the untouched level, 01 the level
        // after the first tap.
        ++m_taps;
        auto screen = Camera::WithTag("MainCamera")->ToScreen(at);
        Input::Press(0, screen);
        // The press is held for two frames and the release gets one of its own, so that the game
        // meets them in separate frames.
        Step();
        Step();
        Input::Release(0);
        Step();
        TakePicture();
    }

    // What lies where when the level ends. A difference anywhere before shows here.
    uint32_t Checksum() const {
        // The bits of the numbers are hashed without rounding, so the least difference counts. So
        // does the order: the same objects listed differently give another value.
        data::FNVHash32 hash;
        auto add = [&](Entity& object) {
            for (float number : {object.Position().x, object.Position().y, object.Angle()})
                hash.InputInt(std::bit_cast<int32_t>(number));
        };
        for (auto& goal : Level()->LevelGoals()->Progress()->Goals()) hash.InputInt(goal->Amount);
        hash.InputInt(m_movesLeft);
        for (auto& spawnable : Level()->Spawner()->GetAllSpawnables()) add(*spawnable->OwnerPtr());
        for (auto& [id, object] : Level()->LevelObjectInstances())
            if (object) add(*object->OwnerPtr());
        return hash.Value;
    }

    // Needs at least one entry in m_frames, which the steps before each call provide. The result
    // follows m_outcome and not the text passed in: it is still empty when Play reports "without
    // end", which gives false.
    bool Report(const std::string& outcome) {
        std::vector<double> sorted = m_frames;
        std::sort(sorted.begin(), sorted.end());
        // With 101 frames, part(0.5) is sorted[50], the median, and part(0.99) is sorted[99].
        auto part = [&](double share) {
            return sorted[static_cast<std::size_t>(share * static_cast<double>(sorted.size() - 1))];
        };
        std::printf(
            "level %d seed %llu: %s, %d taps, %d moves left, %zu frames of %.2f ms (99%% below %.2f), %08x, %d MB\n",
            m_level, static_cast<unsigned long long>(m_seed), outcome.c_str(), static_cast<int>(m_taps), m_movesLeft,
            sorted.size(), part(0.5), part(0.99), m_checksum, MemoryInUse());
        // Each line appears when its level ends, even if the output goes into a pipe.
        std::fflush(stdout);
        return !m_outcome.empty();
    }

    void TakePicture() {
        if (m_options.picture.empty()) return;
        char number[16];
        std::snprintf(number, sizeof number, "-%02zu.png", m_taps);
        std::ofstream file(m_options.picture + number, std::ios::binary);
        file << WritePng(*Drawing::Picture());
        // The flush brings out a failed write; a file that could not be opened fails here too.
        if (!file.flush()) throw Error(m_options.picture + number + " cannot be written");
    }

    Options m_options;
    int m_level, m_next = 0;
    Ref<level::CoreManager> m_core;
    uint64_t m_seed = 1;
    std::string m_outcome;
    std::vector<double> m_frames;  // milliseconds
    std::size_t m_taps = 0;
    int m_waysOut = 0;  // since the last level: a lost one may lead out once, one that cannot be built always does
    double m_rest = 0;
    int m_movesLeft = 0;
    uint32_t m_checksum = 0;
};

// Each level is passed with its follower, and the last leads back to the first: levels 3 and 7 are
// played as (3, 7) and (7, 3). The seed grows by one a round, so seed 5 played three times uses 5,
// 6 and 7.
bool PlayAll(const Options& options) {
    root::GameRoot game;
    Player player(options);
    game.Play();
    auto& levels = options.levels;
    for (int i = 0; i < options.times; ++i)
        for (std::size_t k = 0; k < levels.size(); ++k)
            if (!player.Play(levels[k], levels[(k + 1) % levels.size()], options.seed + static_cast<uint64_t>(i)))
                return false;
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    // The process id keeps runs that go on at the same time apart.
    auto folder = std::filesystem::temp_directory_path() / ("plimvale-run-" + std::to_string(getpid()));
    int result = 0;
    try {
        auto options = Read(argc, argv);
        Files::SetRoot(folder.string());  // nobody's progress is touched
        if (!options.draft.empty()) UseDraft(options.draft, folder / "content");
        App app;
        Time::SetFixedStep(static_cast<float>(FRAME));
        // Won and lost levels both give 0; 1 means that a level did not end or that an error was
        // thrown.
        result = PlayAll(options) ? 0 : 1;
        // The Player and the GameRoot are gone by now, as they were local to PlayAll, while the
        // App still lives.
        StaticReset::RunAll();
        while (SweepDestroyed()) {}  // what is left now is a leak
    } catch (const std::exception& e) {
        std::fprintf(stderr, "tools/run-level: %s\n", e.what());
        result = 1;
    }
    // Stands behind the try block, so that the folder is removed after an error as well.
    std::filesystem::remove_all(folder);
    return result;
}
