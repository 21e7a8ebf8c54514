#include "driver/Monkey.h"

#include <fmt/format.h>

#include <filesystem>
#include <fstream>

#include "core/level/root/TevikLevel.h"
#include "driver/Script.h"
#include "engine/app/Machine.h"
#include "engine/scene/Content.h"
#include "engine/ui/InputField.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/consent/AgePopups.h"
#include "shared/contracts/ICoreManager.h"

namespace game::driver {
namespace {

constexpr double LONGEST_RANDOM_SEARCH = 8;  // After these seconds without a change it tries every way out in turn.

// Digits are left out, because a clock that runs is no sign that the player can do anything.
std::string SummariseScreen() {
    std::string state = Scenes::Active()->Name();
    state.append(Machine::OpenedUrls().size(), '@');  // A tap that leads out of the game is something to do.
    for (auto& popup : View::Popups()) state += fmt::format(" {}", popup->Owner()->Id());
    for (auto& text : View::Texts())
        std::ranges::copy_if(text, std::back_inserter(state), [](char c) { return c < '0' || c > '9'; });
    return state;
}

}  // namespace

Monkey::Monkey(Driver& game)
    : m_game(game), m_random(game.Settings().seed), m_isUnlucky(game.Settings().seed % 4 == 0) {}

void Monkey::Do(const std::string& step) {
    if (m_stopped) return;
    onStep(step);
    try {
        RunStep(m_game, step);
    } catch (const std::exception& e) { Stop(e.what()); }
    m_now = m_game.SecondsPlayed();
    for (auto& finding : m_game.TakeFindings()) onFinding(finding);
    if (m_game.HasQuit()) Do("restart");
}

void Monkey::Stop(const std::string& finding) {
    m_stopped = true;
    onFinding(finding);
}

void Monkey::SetUp() {
    auto options = m_game.Settings();
    Do(fmt::format("seed {}", options.seed));
    Do(fmt::format("size {} {}", options.size.x, options.size.y));
    if (!options.language.empty()) Do("language " + options.language);
}

void Monkey::Begin(int level) {
    auto options = m_game.Settings();
    SetUp();
    Do("events all");
    // Reward levels have popups of their own, and are too rare to be left to chance.
    if (level == 0 && options.seed % 5 == 0) level = FIRST_REWARD_LEVEL;
    if (level == 0) {
        Do("begin");
        if (m_stopped || m_random.Chance(0.25f)) return;
        level = m_random.Range(1, m_game.Service<contracts::ILevelLibrary>()->TotalLevelCount() + 1);
    }
    // Poor and rich players meet different popups.
    constexpr const char* POOR = " HardCoin 0 CherryBomb 0 Hammer 0 Shuffle 0 Booster1 0 Booster2 0 Booster3 0";
    constexpr const char* RICH = " HardCoin 5000 CherryBomb 5 Hammer 5 Shuffle 5 Booster1 5 Booster2 5 Booster3 5";
    auto possessions = std::array{"", POOR, RICH}[options.seed % 3];
    // Every other player is one win away from the chest of a new player level.
    Do(fmt::format("begin {}{}{}", level, possessions, options.seed % 2 == 0 ? " PlayerXP 299" : ""));
    // A new device offers the server its save until it has the first answer. If the game were killed before that, it
    // would offer an older save, with all that this player has just been made to lack.
    if (possessions == POOR) Do("sync");
}

void Monkey::Play(double seconds) {
    for (double end = m_now + seconds; m_now < end && !m_stopped;) {
        if (m_now - m_stateSince < LONGEST_RANDOM_SEARCH) {
            Act();
            Pause();
        } else {
            TryNextWayOut();
        }
        if (!m_stopped) Observe();
    }
}

std::vector<std::string> Monkey::Situations() {
    std::vector<std::string> files;
    auto folder = std::filesystem::canonical(Content::BuildFolder() + "/authored/../tools/driver/situations");
    for (auto& file : std::filesystem::directory_iterator(folder)) files.push_back(file.path());
    std::ranges::sort(files);
    return files;
}

void Monkey::Enter(const std::string& situation) {
    m_game.HasBegun() ? Finish() : SetUp();
    Do("events all  # " + std::filesystem::path(situation).filename().string());
    std::ifstream script(situation);
    for (std::string step; std::getline(script, step);) Do(step);
    // Random taps may leave a form before they reach its fields.
    Do("wait 0.5");
    for (auto& control : m_stopped ? std::vector<Ref<Entity>>() : View::ReachableControls())
        if (control && control->Find<InputField>() && !m_stopped) TapControl();
    if (m_random.Chance(0.25f)) Do("offline");
    m_stateSince = m_observedAt = m_now;
    m_withoutMove = 0;
}

// Until the player has accepted the terms, the game sends nothing.
static bool WaitsForTerms() { return ui::PopupHost::IsOpen<consent::AgeAndTosPopup>(); }

void Monkey::Finish() {
    if (WaitsForTerms()) Do("restart");  // The device is then a desktop again, which does not ask.
    // What was earned without a network counts, whatever the device's clock says when the server hears of it.
    if (m_game.Network().IsImpaired()) {
        SetClock();
        if (m_random.Chance(0.5f)) Do("restart");
    }
    Do("audit");
}

// --- Random actions

void Monkey::Act() {
    struct Choice {
        void (Monkey::*act)();
        int onBoard, elsewhere;  // Weights.
    };

    static constexpr Choice CHOICES[] = {
        {&Monkey::PlayMove, 70, 12},   {&Monkey::TapControl, 9, 58}, {&Monkey::TapAnywhere, 14, 14},
        {&Monkey::DragAnywhere, 2, 4}, {&Monkey::Interrupt, 5, 12},
    };
    bool isOnBoard = m_game.IsPlaying() && !View::TopPopup();
    int drawn = m_random.Range(0, 100);
    for (auto& choice : CHOICES)
        if ((drawn -= isOnBoard ? choice.onBoard : choice.elsewhere) < 0) return (this->*choice.act)();
}

void Monkey::Pause() {
    if (m_random.Chance(0.25f)) return;
    float longest = m_random.Chance(0.4f) ? 0.4f : 1.8f;
    Do(fmt::format("wait {:.2f}", m_random.Range(0.02f, longest)));
}

Vec2 Monkey::RandomPixel() {
    float x = m_random.Unit();
    return Vec2(x, m_random.Unit()) * (Screen::Size() - Vec2(1, 1));
}

void Monkey::TapAt(Vec2 pixel, const std::string& comment) {
    Do(fmt::format("tap-at {:.0f} {:.0f}{}{}", pixel.x, pixel.y, comment.empty() ? "" : "  # ", comment));
}

void Monkey::TapAnywhere() { TapAt(RandomPixel(), ""); }

void Monkey::DragAnywhere() {
    Vec2 from = RandomPixel(), to = RandomPixel();
    if (m_random.Chance(0.3f)) to = from;  // This is a long press.
    Do(fmt::format("drag-at {:.0f} {:.0f} {:.0f} {:.0f} {:.2f}", from.x, from.y, to.x, to.y,
                   m_random.Range(0.05f, 1.0f)));
}

// Of two random controls it takes the one that it has tapped less often, which leads it to rare screens sooner. A text
// field that it has never tapped comes before all others.
void Monkey::TapControl() {
    auto controls = View::ReachableControls();
    if (controls.empty()) return;
    auto draw = [&] {
        return controls[static_cast<std::size_t>(m_random.Range(0, static_cast<int>(controls.size())))];
    };
    auto isNewField = [&](const Ref<Entity>& each) { return each->Find<InputField>() && m_taps[each->Path()] == 0; };
    auto control = draw(), other = draw();
    if (m_taps[View::NameOf(*other)] < m_taps[View::NameOf(*control)]) control = other;
    if (auto field = std::ranges::find_if(controls, isNewField); field != controls.end()) control = *field;
    auto name = View::NameOf(*control);
    bool isField = static_cast<bool>(control->Find<InputField>());
    Vec2 place = *View::ReachOf(control).at;
    ++m_taps[name];
    if (isField) ++m_taps[control->Path()];  // Fields on different pages may have the same short name.
    TapAt(place, name);
    if (m_random.Chance(0.15f)) TapAt(place, "A double tap.");
    if (!isField) return;
    if (control && control->Find<InputField>()->IsSelected()) m_fieldsTypedInto.insert(control->Path());
    constexpr const char* TEXTS[] = {"Robin", "<b>{0}</b> %s \\ \"", "Größe 名前 😀", "똠양꿍 مرحبا שלום",
                                     "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"};
    Do(std::string("type ") + TEXTS[m_random.Next() % std::size(TEXTS)]);
    if (m_random.Chance(0.5f)) Do("key Return");
}

// The bot only looks at the board here, so the script needs nothing but the place of the tap.
void Monkey::PlayMove() {
    auto* bot = m_game.LevelBot();
    if (!bot) return;
    if (m_isUnlucky && m_game.MovesLeft() > 5) return Do("moves-left 5");
    auto place = bot->Choose(m_random.Chance(m_isUnlucky ? 0.3f : 0.9f) ? Bot::Aim::Win : Bot::Aim::Lose);
    if (auto taps = bot->TutorialTaps(); !place && !taps.empty()) place = taps[m_random.Next() % taps.size()];
    if (place) TapAt(*place, "A move.");
}

void Monkey::Interrupt() {
    int drawn = m_random.Range(0, 100);
    if (drawn < 3) return Do("restart");
    if (drawn < 6) return Do("kill");
    if (drawn < 11) return Do(fmt::format("hours {}", std::array{0.01, 1.0, 9.0, 30.0, 200.0}[m_random.Next() % 5]));
    if (drawn < 13) return Do("offline");
    if (drawn < 19) return Do("online");
    if (drawn < 20) return CorrectClock();
    if (drawn < 22) return SetClock();
    if (drawn < 28) return BreakNetwork();
    if (drawn < 35) return Do("fault None");
    if (drawn < 42) return Do("wait 6");  // Hints appear when the player hesitates.
    if (drawn < 47) return StartShortEvents();
    bool canShorten = m_game.IsPlaying() && m_game.Level()->CanMakeMove() && m_game.MovesLeft() > 2;
    Do(drawn < 60 && canShorten ? "moves-left 2" : "back");
}

void Monkey::SetClock() { Do(fmt::format("clock {}", std::array{-30.0, -1.0, 1.0, 30.0, 200.0}[m_random.Next() % 5])); }

// The clock was ahead, so events have ended. They go on, but the server has not heard of it yet.
void Monkey::CorrectClock() {
    Do("clock 30");
    if (!m_game.Network().IsImpaired() && !WaitsForTerms()) Do("sync");
    Do("offline");
    Do("clock -30");
    Do("restart");
}

// The running events end at once, and the new ones under the monkey's fingers.
void Monkey::StartShortEvents() {
    Do(fmt::format("server event all {}", std::array{0.005, 0.02, 0.04}[m_random.Next() % 3]));
    if (!m_game.Network().IsImpaired() && !WaitsForTerms()) Do("sync");
}

void Monkey::BreakNetwork() {
    auto fault = static_cast<Fault>(m_random.Range(1, static_cast<int>(Fault::Unanswered) + 1));
    Do("fault " + ToString(fault) + (m_random.Chance(0.5f) ? " Batches" : ""));
}

// --- Noticing that the player is stuck

void Monkey::TryNextWayOut() {
    std::vector<Vec2> places{Screen::Size() / 2};
    for (auto& control : View::ReachableControls()) places.push_back(*View::ReachOf(control).at);
    if (auto* bot = m_game.LevelBot()) {
        std::ranges::copy(bot->TutorialTaps(), std::back_inserter(places));
        if (auto move = bot->Choose(Bot::Aim::Win)) places.push_back(*move);
    }
    std::size_t way = m_waysTried++ % (places.size() + 1);
    if (way < places.size())
        TapAt(places[way], "Looking for a way out.");
    else
        Do("back");
    Do("wait 0.5");
    bool hasTriedAll = m_waysTried > 2 * places.size();
    if (m_stopped || !hasTriedAll || m_now - m_stateSince <= LONGEST_HELPLESSNESS) return;
    if (SummariseScreen() != m_screen || Progress() != m_progress) return;
    if (!m_game.Network().IsImpaired())
        return Stop(fmt::format("The player can do nothing in {}.\n{}", View::ScreenName(), View::Describe()));

    // A purchase waits for the server by design, so the game gets its network back and one more chance.
    Do("online");
    Do("fault None");
    m_stateSince = m_now;
}

int Monkey::Progress() const { return m_game.IsPlaying() ? m_game.MovesLeft() : -1; }

// The developers' log covers the board, and is no popup.
static bool IsLogOpen() {
    return std::ranges::any_of(View::Named("Log Console/List"), [](auto& list) { return list->IsActive(); });
}

void Monkey::Observe() {
    auto screen = SummariseScreen();
    if (screen != m_screen || Progress() != m_progress) {
        m_screen = screen;
        m_progress = Progress();
        m_stateSince = m_now;
        m_waysTried = 0;
    }

    // The pause button may still work on a board that is stuck, so the board has a clock of its own.
    // One long step, such as a sync while a power-up waits for its target, is no hang.
    constexpr double LONGEST_STEP = 5;
    double passed = std::min(m_now - std::exchange(m_observedAt, m_now), LONGEST_STEP);
    auto level = m_game.Level();
    auto* bot = m_game.LevelBot();
    int previousId = std::exchange(m_levelId, level ? level->Owner()->Id() : 0);
    if (!level || previousId != m_levelId || (bot && level->CanMakeMove() && bot->HasMove()))
        m_withoutMove = 0;
    else if (!View::TopPopup() && !IsLogOpen() && (m_withoutMove += passed) > LONGEST_HELPLESSNESS)
        Stop(fmt::format("The level {} offers no move and does not end.\n{}", level->CurrentLevelName(),
                         View::Describe()));
}

}  // namespace game::driver
