// tools/life plays day after day on a moved clock. It prints a line for each day, and checks what only time can show.
#include <fmt/format.h>

#include <filesystem>
#include <numeric>

#include "driver/Driver.h"
#include "engine/app/CommandLine.h"
#include "engine/core/Random.h"
#include "engine/text/RichText.h"
#include "events/badges/EventBadge.h"
#include "meta/landing/LandingScreenSequenceCoordinator.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/ISkins.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/GenericPlayPopup.h"

using namespace game;
using namespace game::driver;

namespace {

constexpr int MOST_COUNTED_POPUPS = 4;
constexpr int FIRST_REPEATED_LEVEL = 31;  // If no peak follows the last level, the game is played again from here.
constexpr float CARELESS_MOVES = 0.15f, CHOSEN_BOOSTERS = 0.8f;  // These are chances.
constexpr int FIRST_LEVEL_WITH_BOOSTERS = 11, FIRST_LEVEL_WITH_TEAM = 24;
constexpr int PRICE_OF_WISH = 500;  // Whatever costs more coins takes weeks of saving.
constexpr int LONGEST_GAP = 30, DAYS_BETWEEN_GAPS = 25;

// Popups that go by themselves.
const std::set<std::string> PASSING{"CloudTransitionPopup", "ClassicCloudTransitionPopup", "InputBlockerPopup",
                                    "SpinnerPopup",         "JourneyInsertCloudPopup",     "MetaRevealOverlayPopup",
                                    "BannerHighlightPopup", "WinStreakEventPreLevelPopup", "CloudsPopup",
                                    "BubblesPopup",         "JourneyInsertVortexPopup"};

// Counts the windows that the player has to get past on a way, such as that from a won level to the next one's window.
class Windows {
public:
    void Begin() {
        End();
        m_onWay.emplace();
    }

    // Attempt and the callback in Life may both end the same way; the second call finds none open
    // and counts nothing. A way without windows still adds a 0, which Print needs for its share of
    // "none".
    void End() {
        if (m_onWay) m_ways.push_back(static_cast<int>(m_onWay->size()));
        if (m_onWay && m_onWay->size() >= CROWD) m_crowds.push_back(fmt::format("{}", fmt::join(m_names, " ")));
        m_onWay.reset();
        m_names.clear();
    }

    // Counts a popup by its id, so one that comes to rest twice on the same way counts once, while
    // a new one of the same name counts again. Outside a way nothing is counted.
    void Note(const std::string& screen) {
        if (!m_onWay || !screen.ends_with("Popup") || PASSING.contains(screen) || screen == "LevelCompletePopup")
            return;
        if (auto popup = View::TopPopup(); popup && m_onWay->insert(popup->Owner()->Id()).second) {
            ++m_met[screen];
            m_names.push_back(screen);
        }
    }

    // Returns the ways since the last call, one number each: ways of 1, 0 and 2 windows give
    // "102". Each call moves the mark, so it must be called just once a day.
    std::string OfDay() {
        auto today = std::span(m_ways).subspan(std::exchange(m_reported, m_ways.size()));
        return fmt::format("{}", fmt::join(today, ""));
    }

    void Print(const std::string& ways) const {
        if (m_ways.empty()) return;
        // Whole percents, rounded down: 1 of 3 ways is 33 %. The return above keeps an empty list
        // from the division.
        auto share = [this](int windows) { return 100 * std::ranges::count(m_ways, windows) / std::ssize(m_ways); };
        double sum = std::accumulate(m_ways.begin(), m_ways.end(), 0.0);
        fmt::print("{}: {:.2f} windows on average, none {} %, one {} %, two {} %, at most {}.\n", ways,
                   sum / static_cast<double>(m_ways.size()), share(0), share(1), share(2), std::ranges::max(m_ways));
        std::vector<std::pair<std::string, int>> met(m_met.begin(), m_met.end());
        std::ranges::stable_sort(met, std::greater(), &std::pair<std::string, int>::second);
        for (auto& [name, times] : met) fmt::print("  {} {}\n", times, name);
        for (auto& crowd : m_crowds) fmt::print("  In a row: {}\n", crowd);
    }

private:
    static constexpr std::size_t CROWD = 3;

    // No value means that no way is open; an empty set is an open way without windows so far.
    std::optional<std::set<int>> m_onWay;  // The ids of the popups so far.
    std::vector<int> m_ways;
    std::size_t m_reported = 0;
    std::map<std::string, int> m_met;
    std::vector<std::string> m_names, m_crowds;  // The popups of this way, and those of each crowded one.
};

struct Request {
    int days = 30, levels = 10, level = 1, stops = 0;
    uint64_t seed = 1;
    bool gaps = false, thrifty = false, pays = false;
    std::string pictures{};
};

// Plays the game through m_game, while m_random, seeded by the request, decides on careless moves,
// boosters and absences. Run repeats PlayDay, each day followed by a jump of the clock and a
// restart; PlayDay makes the attempts and then turns to the team, the badges and the purchases.
// Callbacks on m_game fill m_claims and the two Windows meanwhile. Problems go through Report, and
// one is enough for Run to return false. The callbacks hold this object's address, so it must not
// be moved.
class Life {
public:
    explicit Life(const Request& request)
        : m_request(request),
          m_game({.seed = request.seed, .mixesSound = false, .checkScreens = false, .events = "all"}),
          m_random(request.seed) {
        // Two ids under one bundle mean two claims. The same operation arriving again has the same
        // id and does not add to the set.
        m_game.Network().onArrival.Add([this](const Json& operation) {
            if (operation["type"].AsText() == "ClaimBundle")
                m_claims[std::string(operation["bundleId"].AsText())].insert(operation["id"].AsInt());
        });
        m_game.onScreenAtRest.Add([this](const std::string& screen) {
            // The way ends before the popup is noted, so the next level's window is not itself
            // counted.
            if (View::TopPopup().As<ui::GenericPlayPopup>()) m_afterWin.End();
            m_afterWin.Note(screen);
            m_atStart.Note(screen);
        });
    }

    bool Run() {
        m_game.Begin({.level = m_request.level, .atHome = true});
        fmt::print(
            "day\tlevel\tcoins\tlives\twon\tlost\tplayed on\tbought\twaits\tstart\twindows\tsave\tstate\tevents\n");
        for (int day = 1; day <= m_request.days; ++day) {
            double started = Time::Utc();
            PlayDay(day);
            int gap =
                m_request.gaps && m_random.Range(0, DAYS_BETWEEN_GAPS) == 0 ? m_random.Range(1, LONGEST_GAP + 1) : 0;
            // Days away use up the requested ones: with a gap of 5 after day 10, the next day
            // played is 16.
            day += gap;
            // Takes off the hours that the day has used, so that days do not drift: after 3 hours
            // and with a gap of 2 days, 72 - 3 = 69 hours pass. At least one hour passes even
            // after a day that ran over.
            m_game.LetHoursPass(std::max(24 * (1 + gap) - (Time::Utc() - started) / 3600, 1.0));
            // The way must open before the restart to catch the popups that come with it. Its
            // count appears in the line of the next day played.
            m_atStart.Begin();
            m_game.Restart();
            m_game.GoHome();
            m_atStart.End();
        }
        return Summarise();
    }

    // A stop is a screen that the player has to get past between a win and the first move of the next level.
    void ShowStops() {
        std::vector<std::string> screens;
        std::set<std::string> seen;
        m_game.onScreenAtRest.Add([&, this](const std::string& screen) {
            screens.push_back(screen);
            // A popup gets a picture only the first time; any other screen gets one each time.
            if (m_request.pictures.empty() || (screen.ends_with("Popup") && !seen.insert(screen).second)) return;
            m_game.TakePicture(fmt::format("{}/{:03}-{}.png", m_request.pictures, ++m_pictures, screen));
        });
        m_game.Begin({.level = m_request.level});
        fmt::print("level\tstops\tscreens\n");
        for (int level = m_request.level; level < m_request.level + m_request.stops; ++level) {
            if (HasHome() && level > m_request.level) m_game.GoHome();
            m_game.EnterLevel();
            m_game.WaitForTurn();
            // A lesson that asks for a move is that move.
            screens.erase(std::ranges::find(screens, "CustomisableTutorialPopup"), screens.end());
            // Passing screens must go before the next line, since unique merges only neighbours.
            std::erase_if(screens, [](auto& screen) { return !screen.ends_with("Popup") || PASSING.contains(screen); });
            screens.erase(std::ranges::unique(screens).begin(), screens.end());  // GoHome closes the play popup first.
            fmt::print("{}\t{}\t{}\n", level, screens.size(), fmt::join(screens, " "));
            std::fflush(stdout);
            // Cleared before the win, so that the screens after it count for the next level.
            screens.clear();
            m_game.WinLevel();
        }
    }

private:
    // The counts for one line of the output. Of these, bought covers refills and boosters, and
    // waits the pauses of two hours for a life.
    struct Day {
        int won = 0, lost = 0, playOns = 0, bought = 0, waits = 0;
    };

    // The first levels follow each other without a way home.
    bool HasHome() { return m_game.Service<contracts::IJourneyManagerForCore>()->IsOnboardingDone(); }

    Ref<bases::LifeManagerBase> Lives() { return m_game.Service<bases::LifeManagerBase>(); }

    bool CanPay(int coins) const { return m_game.ItemCount("HardCoin") >= coins; }

    // The player keeps enough coins for one "Play on".
    bool CanBuy(const std::string& product) const {
        // If a refill cost 300 coins and the first "Play on" 900, the player would need 1200. A
        // thrifty player buys neither refills nor boosters.
        auto parameters = m_game.Service<parameters::GameParametersBase>();
        return !m_request.thrifty && CanPay(parameters->GetIngameProduct(product).value().costAmount +
                                            parameters->ExtraMovesPurchasePrice(0));
    }

    // Gets past an empty stock of lives by a refill, if the coins allow it, or else by two hours
    // of waiting on the moved clock.
    void GetLife(Day& today) {
        if (Lives()->HasAnyKindOfLives()) return;
        m_game.GoHome();
        if (CanBuy("LifeRefill")) {
            m_game.Tap("Lives");
            m_game.Tap("OutOfLivesPopup/Refill");
            ++today.bought;
        } else {
            m_game.LetHoursPass(2);
            ++today.waits;
        }
        m_game.GoHome();
    }

    void ChooseBoosters(Day& today) {
        m_game.GoHome();
        m_game.Tap("LevelButton/Play");
        m_game.Wait(2);
        for (std::string booster : {"Booster1", "Booster2", "Booster3"}) {
            bool isOwned = m_game.ItemCount(booster) > 0;
            // The chance is drawn first, so each booster takes one draw whatever the stock and the
            // coins. An owned booster needs no coins; another one must be affordable.
            if (!m_random.Chance(CHOSEN_BOOSTERS) || !m_game.CanTap(booster) ||
                !(isOwned || CanBuy("PreLevel" + booster)))
                continue;
            m_game.Tap(booster);
            if (isOwned) continue;
            m_game.Tap("OutOfPreLevelBoostersPopup/Confirm");
            m_game.Wait(2);
            ++today.bought;
        }
    }

    // Each move draws anew whether it aims to lose. PlayLevel follows once MakeMove returns false,
    // and gives the outcome.
    Outcome Play() {
        while (m_game.MakeMove(m_random.Chance(CARELESS_MOVES) ? Bot::Aim::Lose : Bot::Aim::Win)) {}
        return m_game.PlayLevel();
    }

    // The parameter playOns counts those of this attempt and sets the price, while today.playOns
    // counts those of the whole day and holds a thrifty player to one.
    bool PlaysOn(const Day& today, int playOns) const {
        int price = m_game.Service<parameters::GameParametersBase>()->ExtraMovesPurchasePrice(playOns);
        return m_game.IsOpen("OutOfMovesPopup") && CanPay(price) && !(m_request.thrifty && today.playOns > 0);
    }

    void Attempt(Day& today) {
        // With 100 levels, a next level of 101 means that all are won.
        bool hasWonAll = m_game.NextLevel() > m_game.Service<contracts::ILevelLibrary>()->TotalLevelCount();
        if (hasWonAll && !m_game.Service<contracts::INimbraPeakManager>()->IsParticipatingInEvent()) {
            m_game.GoHome();
            m_game.SetNextLevel(FIRST_REPEATED_LEVEL);
            m_game.Restart();
        }
        if (m_game.NextLevel() >= FIRST_LEVEL_WITH_BOOSTERS) ChooseBoosters(today);
        m_game.EnterLevel();
        m_afterWin.End();
        auto outcome = Play();
        for (int playOns = 0; outcome == Outcome::Lost && PlaysOn(today, playOns); ++playOns) {
            m_game.Tap("OutOfMovesPopup/PlayOn");
            m_game.WaitForNoPopup();
            ++today.playOns;
            outcome = Play();
        }
        ++(outcome == Outcome::Won ? today.won : today.lost);
        // Attempt does not go home after a win, so the way starts at the won level and takes in
        // what follows.
        if (outcome == Outcome::Won) m_afterWin.Begin();
        if (outcome == Outcome::Lost && HasHome()) m_game.GoHome();
    }

    void JoinTeam() {
        // The exchange runs only once the level is reached, so the flag is set on the first visit
        // and later calls return here.
        if (m_game.NextLevel() < FIRST_LEVEL_WITH_TEAM || std::exchange(m_hasTeam, true)) return;
        for (auto* control : {"Navigation/TeamTab", "FindTeam", "SearchTab", "Keyword"}) m_game.Tap(control);
        m_game.Type("Hatchlings");
        for (auto* control : {"Bar/Find", "TeamBlock/Join"}) m_game.Tap(control);
        m_game.GoHome();
    }

    // Returns whether the player has paid for something that a badge offers, such as a full pig.
    bool LookAtBadges(bool isPaying) {
        bool hasPaid = false;
        for (std::size_t index = 0;; ++index) {
            // Read anew in each round, since a visit to one badge may change the others. With
            // three badges, rounds 0 to 2 open them and round 3 returns.
            auto badges = View::ReachableControls();
            std::erase_if(badges, [](auto& control) { return !control->template FindInParents<events::EventBadge>(); });
            if (index >= badges.size()) return hasPaid;
            // ReachableControls has just kept only controls with a place, so this optional has a
            // value.
            m_game.TapAt(*View::ReachOf(badges[index]).at);
            if (m_request.thrifty) BuyWish();
            // After a payment the remaining badges are still opened, because NoteEvents relies on
            // it.
            if (isPaying && !hasPaid) {
                m_game.Wait(2);
                hasPaid = m_game.CanTap("Buy");
                if (hasPaid) Pay("Buy");
            }
            m_game.GoHome();
        }
    }

    // Expects the screen of a badge to be open. Unlike CanBuy, it keeps no coins back: with 500
    // coins, a wish for 500 is bought.
    void BuyWish() {
        m_game.Wait(2);
        if (!m_game.IsOpen("CoinShopEventPopup")) return;
        for (auto& button : View::ReachableControls()) {
            if (!View::IsNamed(*button, "Product/Buy")) continue;
            int price = std::stoi(View::TextOf(*button->FindChild("Price/Amount")->Find<RichText>()));
            if (price < PRICE_OF_WISH || !CanPay(price)) continue;
            m_game.TapAt(*View::ReachOf(button).at);
            m_game.Tap("ConfirmationPopup/Yes");
            m_game.Wait(2);
            ++m_wishes;
            return;
        }
    }

    void Pay(const std::string& control) {
        m_game.Tap(control);
        m_game.Wait(3);
        ++m_payments;
    }

    // Buys a plant if one is for sale, and picks the coins of the one that was bought. Returns whether it was paid for.
    bool LookAtPlant(bool isPaying) {
        constexpr float WATERING_SECONDS = 4;
        const std::string BUTTON = "event-xday-offer/Button";
        m_game.Tap("ShopTab");
        m_game.Wait(WATERING_SECONDS);
        // If a plant is for sale but nothing is to be paid, the button is left alone. If none is
        // for sale, the same button gives the coins of the one bought before.
        bool isForSale = m_game.Shows("Choose"), buys = isForSale && isPaying && m_game.CanTap(BUTTON);
        if (buys || (!isForSale && m_game.CanTap(BUTTON))) {
            m_game.Tap(BUTTON);
            m_game.Wait(2);
        }
        if (buys) Pay("PurchasePopup/Buy");
        m_game.GoHome();
        return buys;
    }

    // Takes what the shop shows first, since its coins may be further down.
    void BuyInShop() {
        m_game.Tap("ShopTab");
        Pay("Buy");
        m_game.GoHome();
    }

    void PlayDay(int number) {
        Day today;
        // Goes on past the requested attempts until the way home opens, since the rest of the day
        // starts with GoHome.
        for (int attempt = 0; attempt < m_request.levels || !HasHome(); ++attempt) {
            GetLife(today);
            Attempt(today);
        }
        m_game.GoHome();
        m_afterWin.End();
        JoinTeam();
        bool isPaying = m_request.pays && number % 7 == 0;
        bool hasPaid = m_request.pays && LookAtPlant(isPaying);
        // The badges are opened on every day played, but at most one of plant, badges and shop is
        // paid for.
        hasPaid |= LookAtBadges(isPaying && !hasPaid);
        if (isPaying && !hasPaid) BuyInShop();
        m_game.Audit();
        auto state = m_game.StateOnServer();
        // Both OfDay calls move their marks, and NoteEvents may print a problem, which then stands
        // above this line.
        fmt::print("{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\n", number, m_game.NextLevel(),
                   m_game.ItemCount("HardCoin"), Lives()->GetLives(/*updateLives=*/true), today.won, today.lost,
                   today.playOns, today.bought, today.waits, m_atStart.OfDay(), m_afterWin.OfDay(), SaveBytes(),
                   state.Write().size(), fmt::join(NoteEvents(state), " "));
        int popups = m_game.Service<landing::LandingScreenSequenceCoordinator>()->MostCountedPopups();
        m_mostPopups = std::max(m_mostPopups, popups);
        if (popups > MOST_COUNTED_POPUPS) Report(fmt::format("{} counted popups came in a row.", popups));
        for (auto& finding : m_game.TakeFindings()) Report(finding);
        std::fflush(stdout);
    }

    // The player has opened every badge today, so an event that ended before today must be gone. Only the last rewards
    // of a plant wait for one more day.
    std::vector<std::string> NoteEvents(const Json& state) {
        std::vector<std::string> ids;
        for (auto& [name, list] : state.Members())
            for (auto& event : list.Items()) {
                if (!event["eventType"]) continue;
                m_events.insert(ids.emplace_back(event["id"].AsText()));
                bool hasEnded = event["end"].AsInt() < state["serverTime"].AsInt() - DAY;
                // An event with retained rewards is let through on the first day it is seen ended,
                // and remembered; on the next it is a problem.
                bool mayWait = event["rewardsRetainedTimeMinutes"] && !m_endedPlants.contains(ids.back());
                if (hasEnded && mayWait)
                    m_endedPlants.insert(ids.back());
                else if (hasEnded)
                    Report("The event " + ids.back() + " has ended but does not go.");
            }
        return ids;
    }

    std::uintmax_t SaveBytes() const {
        std::uintmax_t bytes = 0;
        for (auto& file : std::filesystem::recursive_directory_iterator(m_game.DataFolder() + "/user/users"))
            if (file.is_regular_file()) bytes += file.file_size();
        return bytes;
    }

    // A problem that turns up day after day is printed once. Whatever enters m_problems makes Run
    // return false.
    void Report(const std::string& problem) {
        if (m_problems.insert(problem).second) fmt::print("Problem: {}\n", problem);
    }

    // A bundle is a prize if its id starts with that of an event noted on some day; other claims
    // are left out. Claims are checked before the totals are printed, so that their problems are
    // counted.
    bool Summarise() {
        int prizes = 0;
        for (auto& [bundle, operations] : m_claims) {
            if (std::ranges::none_of(m_events, [&](auto& id) { return bundle.starts_with(id); })) continue;
            ++prizes;
            if (operations.size() > 1) Report(fmt::format("{} was claimed {} times.", bundle, operations.size()));
        }
        m_afterWin.Print("After a win");
        m_atStart.Print("At the start of a day");
        fmt::print("{} events, {} of their prizes, {} payments, {} avatars bought for coins.\n", m_events.size(),
                   prizes, m_payments, m_wishes);
        fmt::print("At most {} counted popups in a row, {} problems.\n", m_mostPopups, m_problems.size());
        return m_problems.empty();
    }

    Request m_request;
    Driver m_game;
    Random m_random;
    Windows m_afterWin, m_atStart;
    std::map<std::string, std::set<int64_t>> m_claims;  // The ids of the operations that claimed each bundle.
    std::set<std::string> m_events, m_problems, m_endedPlants;
    int m_mostPopups = 0, m_payments = 0, m_pictures = 0, m_wishes = 0;
    bool m_hasTeam = false;
};

}  // namespace

int main(int argc, char** argv) {
    game::CommandLine line("tools/life", "Plays day after day on a moved clock, with all live events.");
    Request request;
    const game::CommandLine::Details POSITIVE{.check = game::CommandLine::AtLeastOne()};
    line.Add("--days", &request.days, "The number of days.", POSITIVE);
    line.Add("--levels", &request.levels,
             "The attempts on each day. A new player's first day lasts until the way home opens.", POSITIVE);
    line.Add("--level", &request.level, "The first level.", POSITIVE);
    line.Add("--seed", &request.seed, "The seed.");
    line.Add("--gaps", &request.gaps, "Lets the player stay away now and then, for up to a month.");
    line.Add("--thrifty", &request.thrifty,
             "Lets the player save for an avatar in the coin shop, and buy nothing else but one \"Play on\" a day.");
    line.Add("--pays", &request.pays, "Lets the player buy something once a week: what an event or the shop sells.");
    line.Add("--stops", &request.stops,
             "Instead shows the screens between a win and the next move, for so many levels.");
    line.Add("--pictures", &request.pictures, "With --stops, the folder for a picture of each new screen.");
    if (auto end = line.Read(argc, argv)) return *end;
    try {
        if (request.stops > 0) return Life(request).ShowStops(), 0;
        return Life(request).Run() ? 0 : 1;
    } catch (const std::exception& failure) {
        // A step that cannot be done throws and ends the run here, without the summary.
        fmt::print("The player is stuck: {}\n", failure.what());
        return 1;
    }
}
