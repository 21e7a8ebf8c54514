/*
 * Answers which expert challenge counts at the moment, and reads and writes what the player has
 * seen of it. CurrentEvent is worked out anew from the event manager on each call, so two calls
 * can give different challenges, and a method that needs several values should keep the result.
 * The shown state belongs to the current challenge and is changed by its id, while the infogram's
 * flag lies in the user data and needs no challenge. PinPlayedEvent must name the event of a level
 * for the choice to hold during that level.
 */
#include "events/kinds/expert/ExpertModeDataProvider.h"

#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::expert {

using Challenge = ExpertModeDataProvider::Challenge;

// The key in the user data. Under another name, the value that players have already stored would
// not be found.
constexpr const char* INFOGRAM_SHOWN = "ExpertModeInfogramShown";

// --- which challenge

template <class F> static Challenge FirstThat(const std::vector<Challenge>& events, F matches) {
    auto found = std::ranges::find_if(events, matches);
    return found == events.end() ? nullptr : *found;
}

std::vector<Challenge> ExpertModeDataProvider::All() {
    std::vector<Challenge> events;
    for (auto& ev : m_eventManager->GetAllEvents())
        if (auto challenge = ev.As<ExpertModeEvent>()) events.push_back(challenge);
    return events;
}

bool ExpertModeDataProvider::IsInExpertModeLevel() {
    // The mode alone is not enough: the pin counts only while the core scene is open too.
    return m_gameModeService->ActiveMode() == records::LevelType::ExpertMode && m_coreSceneLifecycle->IsOnCoreScene();
}

Challenge ExpertModeDataProvider::CurrentEvent() {
    auto events = All();
    // The pin loses its effect as soon as the rewards are claimed. If the time of a played
    // challenge runs out and another one starts, the played one is still returned until the player
    // leaves the level.
    auto isPlayed = [&](auto& ev) { return ev->Id() == m_playedEventId && !ev->RewardsClaimed(); };
    if (auto played = IsInExpertModeLevel() ? FirstThat(events, isPlayed) : nullptr) return played;
    auto isEnded = [&](auto& ev) { return m_eventManager->HasEventEnded(ev) && !ev->RewardsClaimed(); };
    // This builds on isEnded, so a challenge that is completed but still running is not matched
    // here. It is found as the live one below.
    auto isWon = [&](auto& ev) { return isEnded(ev) && m_expertModeEventManager->IsChallengeCompleted(*ev); };
    if (auto won = FirstThat(events, isWon)) return won;
    if (auto live = m_eventManager->GetCurrentEvent<ExpertModeEvent>()) return live;
    // What remains is a challenge that ended without being completed, and whose rewards were not
    // claimed.
    return FirstThat(events, isEnded);
}

Challenge ExpertModeDataProvider::CurrentEvent(const std::string& eventId) {
    auto ev = CurrentEvent();
    return ev && ev->Id() == eventId ? ev : nullptr;
}

Challenge ExpertModeDataProvider::NextEvent() {
    auto events = All();
    // With the started ones gone, the earliest start wins. An empty list gives null.
    std::erase_if(events, [&](auto& ev) { return m_eventManager->HasEventStarted(ev); });
    auto next = std::ranges::min_element(events, {}, [](auto& ev) { return ev->start; });
    return next == events.end() ? nullptr : *next;
}

Ref<skins::EventSkin> ExpertModeDataProvider::CurrentEventSkin() {
    return m_eventManager->GetEventSkin(CurrentEvent());
}

Ref<skins::ExpertModeContent> ExpertModeDataProvider::ContentOf(const Challenge& ev) {
    auto skin = m_eventManager->GetEventSkin(ev);
    return skin ? skin->ExpertModeContent : nullptr;
}

ExpertModeDataProvider::ExpertModeRun ExpertModeDataProvider::GetExpertModeRun() {
    auto ev = CurrentEvent();
    if (!ev) return {};
    return {.LevelsToPlay = ev->levelsToPlay, .LevelsCompleted = m_expertModeEventManager->GetLevelsCompleted(*ev)};
}

// --- what was shown

Ref<ExpertModeEventState> ExpertModeDataProvider::StateOfCurrent() {
    auto ev = CurrentEvent();
    // The fresh state lets the readers below go without a null check. It is not stored, so a
    // change to it would be lost.
    return ev ? m_expertModeEventManager->GetEventState(*ev) : New<ExpertModeEventState>();
}

int ExpertModeDataProvider::LastShownScore() { return StateOfCurrent()->LastScoreShown; }

bool ExpertModeDataProvider::IsFailureShown() { return StateOfCurrent()->FailureShown; }

bool ExpertModeDataProvider::IsIntroShown() { return StateOfCurrent()->IntroShown; }

// Both values go into one change, so the score and the failure are updated together. They are
// copied into the lambda, because the change is not awaited here.
void ExpertModeDataProvider::SetProgressShown(int score, bool isFailureShown) {
    auto ev = CurrentEvent();
    if (!ev) return;
    m_expertModeEventManager
        ->ChangeState(ev->Id(),
                      [=](ExpertModeEventState& state) {
                          state.LastScoreShown = score;
                          state.FailureShown = isFailureShown;
                      })
        .Forget();
}

void ExpertModeDataProvider::SetIntroShown() {
    auto ev = CurrentEvent();
    if (!ev) return;
    m_expertModeEventManager->ChangeState(ev->Id(), [](ExpertModeEventState& state) { state.IntroShown = true; })
        .Forget();
}

bool ExpertModeDataProvider::IsInfogramShown() { return m_userData->GetInt(INFOGRAM_SHOWN) != 0; }

void ExpertModeDataProvider::SetInfogramShown() { m_userData->Set(INFOGRAM_SHOWN, int64_t(1)); }

// The pinned id lives in the object, so the code that sets it and the code that asks for the
// current event must share one instance.
static void InstallExpertModeData(Container& c) { c.Single<ExpertModeDataProvider, contracts::IExpertModeAnalytics>(); }

INSTALLER("App", InstallExpertModeData, 1042);

}  // namespace game::events::expert
