// Monkey uses the game at random, also too fast and in the middle of animations. Everything it does is a script step,
// so tools/drive repeats its run exactly.
#pragma once
#include <set>

#include "driver/Driver.h"

namespace game::driver {

class Monkey {
public:
    static constexpr double LONGEST_HELPLESSNESS = 20;  // Seconds in which the player may be unable to do anything.

    explicit Monkey(Driver& game);  // Takes the seed, the screen size and the language from the driver.

    void Begin(int level = 0);  // With 0 it chooses the player's progress at random.
    // A situation is a script in tools/driver/situations that begins a new game and leads to a rare screen.
    static std::vector<std::string> Situations();
    void Enter(const std::string& situation);
    void Play(double seconds);  // Ends early when the player is stuck or a step fails.
    void Finish();              // Checks the game and the server against what was earned and spent.

    const std::set<std::string>& FieldsTypedInto() const { return m_fieldsTypedInto; }

    Actions<const std::string&> onStep;  // Called before the step runs.
    Actions<const std::string&> onFinding;

private:
    void SetUp();
    void Do(const std::string& step);
    void TapAt(Vec2 pixel, const std::string& comment);
    void Act();
    void Pause();
    void TapControl();
    void TapAnywhere();
    void DragAnywhere();
    void PlayMove();
    void Interrupt();
    void SetClock();
    void CorrectClock();
    void StartShortEvents();
    void BreakNetwork();
    void TryNextWayOut();
    int Progress() const;
    void Observe();
    void Stop(const std::string& finding);
    Vec2 RandomPixel();

    Driver& m_game;
    Random m_random;
    double m_now = 0;  // The driver's SecondsPlayed.
    bool m_isUnlucky;  // It loses most levels, and so meets the help that follows several failures.
    bool m_stopped = false;
    std::map<std::string, int> m_taps;  // By the name of the control.
    std::set<std::string> m_fieldsTypedInto;

    // One of these two changes whenever the player achieves anything.
    std::string m_screen;
    int m_progress = 0;

    double m_stateSince = 0, m_observedAt = 0;
    std::size_t m_waysTried = 0;  // Since the state changed.
    int m_levelId = 0;
    double m_withoutMove = 0;  // Seconds for which the open board has offered no move.
};

}  // namespace game::driver
