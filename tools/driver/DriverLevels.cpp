// The steps of the driver that enter and play levels. They know no popup by its class.
#include <fmt/format.h>

#include "core/level/facade/CoreManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "driver/Driver.h"
#include "engine/core/Json.h"
#include "engine/scene/Content.h"
#include "engine/ui/Button.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::driver {
namespace {

// All of these are seconds.
constexpr double SHORTEST_THOUGHT = 0.3, LONGEST_THOUGHT = 2.5;  // The bot waits this long for the pieces to settle.
// Transitions differ in length. The bot waits out the longest, so that a seed plays the same after any of them.
constexpr double FIRST_LOOK = 1.6;
constexpr double BETWEEN_LOOKS = 0.1, BETWEEN_ATTEMPTS = 0.5;
constexpr double LONGEST_WAIT_FOR_TURN = 60, LONGEST_WAY_TO_LEVEL = 180, LONGEST_WAY_HOME = 180;
constexpr double CALM_AT_HOME = 3;  // After this long without a popup, no more are expected.
constexpr double LONGEST_CALM = 5;  // After this long, waiting for a certain popup is in vain.

constexpr int MOST_MOVES = 400;

bool IsOutOfMoves() {
    return std::ranges::any_of(View::Popups(), [](auto& popup) {
        return static_cast<bool>(popup.template As<contracts::IOutOfMovesPopup>());
    });
}

// The tools for developers lie above every screen, and lead past none.
bool IsOfDeveloper(const Entity& control) {
    std::string name = View::NameOf(control);
    return name.starts_with("Cheat Controls/") || name.starts_with("Log Console/");
}

// Returns the place of a button whose name says that it leads on.
std::optional<Vec2> WayForward(bool intoLevel) {
    constexpr const char* WORDS[] = {"Play", "Retry", "Continue", "Claim", "Accept"};
    for (auto& control : View::Controls())
        for (auto* word : std::span(WORDS).subspan(intoLevel ? 0 : 2))
            if (control->Name().starts_with(word) || control->Name().ends_with(word))
                if (auto reach = View::ReachOf(control); reach.at) return reach.at;
    return {};
}

}  // namespace

// What is known about the level in the current scene.
struct Driver::LevelWatch {
    void OnLevelScene() {
        if (seed) Random::Shared().Seed(*seed);
        outcome.reset();
        bot.reset();
    }

    Ref<level::CoreManager> core = Scenes::Services()->Resolve<level::CoreManager>();
    std::optional<uint64_t> seed;
    std::optional<Outcome> outcome;
    std::optional<Bot> bot;
};

void Driver::WatchLevels() {
    m_levels = std::make_shared<LevelWatch>();
    auto notify = [weak = std::weak_ptr(m_levels)](auto change) {
        return Action<>([=] {
            if (auto watch = weak.lock()) change(*watch);
        });
    };
    m_levels->core->OnCoreSceneLoaded().Add(notify([](LevelWatch& watch) { watch.OnLevelScene(); }));
    Signals::Connect<contracts::LevelCompleted>(notify([](LevelWatch& watch) { watch.outcome = Outcome::Won; }));
    Signals::Connect<contracts::LevelFailed>(notify([](LevelWatch& watch) { watch.outcome = Outcome::Lost; }));
}

void Driver::SeedLevels(uint64_t seed) { m_levels->seed = seed; }

Ref<level::TevikLevel> Driver::Level() const { return m_levels ? m_levels->core->TevikLevelInstance() : nullptr; }

std::optional<Outcome> Driver::LevelOutcome() const {
    return !m_levels->outcome && IsOutOfMoves() ? Outcome::Lost : m_levels->outcome;
}

bool Driver::IsPlaying() const { return Level() && Level()->IsLevelRunning() && !LevelOutcome(); }

Bot* Driver::LevelBot() {
    if (!IsPlaying()) return nullptr;
    if (!m_levels->bot) m_levels->bot.emplace(Level());
    return &*m_levels->bot;
}

int Driver::MovesLeft() const {
    if (!Level() || !Level()->LevelGoals()->Progress()) Fail("No level has started.");
    return Level()->LevelGoals()->Progress()->MovesLeft();
}

void Driver::SetMovesLeft(int moves) {
    int change = moves - MovesLeft();
    auto& progress = *Level()->LevelGoals()->Progress();
    progress.SetMovesAmount(progress.MovesAmount() + change);
    Signals::Send(contracts::MoveCountEvent{.Moves = moves, .InstantUpdateUI = true});
}

// --- Getting into a level

void Driver::WaitForLevel(int number) {
    WaitUntil(number > 0 ? fmt::format("level {} to run", number) : "a level to run",
              [&] { return IsPlaying() && (number == 0 || m_levels->core->LastLoadedLevelNumber() == number); });
}

// Tries one way past the popup or scene that is shown. Later attempts try other ways.
void Driver::GetPastScreen(int attempt, bool intoLevel) {
    auto popup = View::TopPopup();
    if (!IsAtRest() || (!popup && Level())) return;
    if (IsOutOfMoves()) return PressBack();  // Its way forward would buy moves.
    if (auto place = WayForward(intoLevel); place && (attempt % 4 != 3 || !popup)) return TapAt(*place);
    // Some popups end only with a tap on the control that they point at. Those on tabs lead to another page. A tap in
    // the middle of an album's page only lifts a card.
    for (auto* pointedAt :
         {"TutorialButtonHighlightPopup/OpenMap", "TutorialButtonHighlightPopup/Badge", "TeamsUnlockedPopup/TeamTab",
          "GuidedTap/AlbumTab", "GuidedTap/SetItem", "SetPopup/Close", "Navigation/HomeTab"})
        if (auto control = Find(pointedAt); control.at) return TapAt(*control.at);
    if (!popup) return;
    // An ended event may ask whether the player really leaves what could still be taken.
    if (attempt % 4 >= 2)
        for (auto* leaving : {"ConfirmationPopup/Yes", "QuitPopup/Quit", "QuitPopup/Leave"})
            if (auto control = Find(leaving); control.at) return TapAt(*control.at);
    Vec2 middle = Screen::Size() / 2;
    if (auto hit = View::HitAt(middle); attempt % 2 == 0 && hit && hit->HasRect() && !hit->FindInParents<Button>())
        return TapAt(middle);
    auto controls = View::ReachableControls();
    std::erase_if(controls, [](auto& control) { return IsOfDeveloper(*control); });
    if (attempt % 8 == 6 && !controls.empty())
        return TapAt(*View::ReachOf(controls[static_cast<std::size_t>(attempt / 8) % controls.size()]).at);
    PressBack();
}

int Driver::LastLevel() {
    return static_cast<int>(Json::Parse(Content::Read("LevelPack/LevelList.json").value())["levelList"].Size());
}

void Driver::EnterLevel() {
    std::map<std::string, int> attemptsByScreen;
    for (int attempt = 0; !IsPlaying(); ++attempt) {
        if (attempt * BETWEEN_ATTEMPTS > LONGEST_WAY_TO_LEVEL) Fail("No way leads into a level.");
        for (double waited = 0; waited < BETWEEN_ATTEMPTS && !IsPlaying(); waited += FRAME) RunFrame();
        if (!IsPlaying() && IsAtRest()) GetPastScreen(attemptsByScreen[View::ScreenName()]++);
    }
}

bool Driver::IsHomeBusy() const {
    return Level() || View::TopPopup() || Service<contracts::ILandingScreenSequenceCoordinator>()->IsSequenceRunning();
}

void Driver::GoHome(double seconds) {
    std::map<std::string, int> attemptsByScreen;
    double calm = 0, start = SecondsPlayed();
    auto hasPlayButton = [this] { return CanTap("LevelButton/Play"); };  // A popup may come during the last wait.
    for (; calm < CALM_AT_HOME || !hasPlayButton(); Wait(BETWEEN_ATTEMPTS)) {
        if (SecondsPlayed() - start > seconds) return;
        if (SecondsPlayed() - start > LONGEST_WAY_HOME) Fail("No way leads to a calm home screen.");
        calm = !IsHomeBusy() && hasPlayButton() ? calm + BETWEEN_ATTEMPTS : 0;
        if (auto home = Find("Navigation/HomeTab"); calm == 0 && home.at) TapAt(*home.at);
        if (View::TopPopup() && IsAtRest()) GetPastScreen(attemptsByScreen[View::ScreenName()]++, /*intoLevel=*/false);
    }
}

void Driver::Meet(const std::string& popup) {
    std::map<std::string, int> attemptsByScreen;
    double calm = 0;
    for (double end = SecondsPlayed() + LONGEST_WAY_HOME; !IsOpen(popup); Wait(BETWEEN_ATTEMPTS)) {
        if (SecondsPlayed() > end) Fail(popup + " does not appear.");
        if (View::TopPopup() && IsAtRest()) GetPastScreen(attemptsByScreen[View::ScreenName()]++, /*intoLevel=*/false);
        calm = IsHomeBusy() ? 0 : calm + BETWEEN_ATTEMPTS;
        if (calm < LONGEST_CALM) continue;
        Restart();  // A visit home introduces only one new thing.
        calm = 0;
    }
    WaitForPopup(popup);
}

// --- Playing

bool Driver::WaitForTurn() {
    if (!Level()) WaitForLevel();
    double thought = 0;
    int attempt = 0;
    for (double end = SecondsPlayed() + LONGEST_WAIT_FOR_TURN; SecondsPlayed() < end; Wait(BETWEEN_LOOKS)) {
        if (LevelOutcome() || !Level()) return false;
        auto* bot = LevelBot();
        if (!bot || Time::SinceSceneLoad() < FIRST_LOOK) continue;
        bool isFree = Level()->CanMakeMove() && !bot->AreGoalsMet();
        thought = isFree ? thought + BETWEEN_LOOKS : 0;
        bool isReady = thought > LONGEST_THOUGHT || (thought > SHORTEST_THOUGHT && bot->HasSettled());
        if (isReady && bot->HasMove()) return true;
        if (!View::TopPopup() || !IsAtRest() || (isFree && bot->HasMove())) continue;
        if (auto taps = bot->TutorialTaps();
            !taps.empty() && View::TopPopup().As<contracts::ICustomisableTutorialPopup>())
            TapAt(taps[static_cast<std::size_t>(attempt++) % taps.size()]);
        else
            GetPastScreen(attempt++);
        Wait(BETWEEN_ATTEMPTS);
    }
    Fail(fmt::format("The level offered no move for {} s, and did not end.", LONGEST_WAIT_FOR_TURN));
}

void Driver::PassTutorials() {
    while (WaitForTurn() && !LevelBot()->TutorialTaps().empty()) MakeMove();
}

bool Driver::MakeMove(Bot::Aim aim) {
    if (!WaitForTurn()) return false;
    TapAt(LevelBot()->Choose(aim).value());
    return true;
}

Outcome Driver::PlayLevel() {
    for (int moves = 0; MakeMove(); ++moves)
        if (moves > MOST_MOVES) Fail("The level does not end.");
    return LevelOutcome().value_or(Outcome::Lost);
}

void Driver::WinLevel() {
    for (int moves = 0; WaitForTurn(); ++moves) {
        if (moves > MOST_MOVES) Fail(fmt::format("The level is not won after {} moves.", MOST_MOVES));
        auto& goals = Level()->LevelGoals();
        bool endsWithLastMove = goals->HasRewardGoal() || goals->Progress()->Goals().empty();
        if (MovesLeft() == 1 && !endsWithLastMove) SetMovesLeft(2);
        TapAt(LevelBot()->Choose(Bot::Aim::Win).value());
    }
    if (LevelOutcome() != Outcome::Won) Fail("The level was lost.");
    Wait(BETWEEN_LOOKS);  // The win is saved in the frame after its news.
}

void Driver::LoseLevel() {
    constexpr int MOVES_TO_WASTE = 4;  // An attempt with fewer moves does not count as a failure.
    if (WaitForTurn()) SetMovesLeft(std::min(MovesLeft(), MOVES_TO_WASTE));
    for (int moves = 0; MakeMove(Bot::Aim::Lose); ++moves)
        if (moves > MOST_MOVES) Fail("The level does not end.");
    if (LevelOutcome() != Outcome::Lost) Fail("The level was won by accident.");
}

}  // namespace game::driver
