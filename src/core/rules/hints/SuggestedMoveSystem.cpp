#include "core/rules/hints/SuggestedMoveSystem.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {

using records::BirdType;

void SuggestedMoveSystem::Describe(Fields& f) { f("m_level", m_level); }

void SuggestedMoveSystem::OnAwake() {
    m_matchManager = m_level->Matcher();
    m_boosterManager = m_level->Boosters();
    m_tutorialHandler = Scenes::Find<contracts::ITutorialHandler>();
}

void SuggestedMoveSystem::OnDestroyed() {
    DisconnectSuggestedMoveSystem();
    SceneBehaviour::OnDestroyed();
}

void SuggestedMoveSystem::PrepareSuggestedMoveSystem(bool hasTutorial) {
    DisconnectSuggestedMoveSystem();
    m_subscriptions.Add(Signals::Connect<contracts::MoveCountEvent>(this, &SuggestedMoveSystem::OnMoveUsed));
    m_subscriptions.Add(Signals::Connect<RegisterGlassPaneEvent>(this, &SuggestedMoveSystem::RegisterGlassPane));
    m_subscriptions.Add(Signals::Connect<contracts::BeforeStartLevelEvent>(this, &SuggestedMoveSystem::OnLevelStart));
    m_subscriptions.Add(
        Signals::Connect<contracts::PreLevelScrollCompleted>(this, &SuggestedMoveSystem::OnLevelScrollCompleted));
    for (auto* started : {&MatchableTouchStarted, &BoosterTouchStarted})
        m_subscriptions.Add(Signals::Connect(*started, Action<>(this, &SuggestedMoveSystem::OnTouchStarted)));
    for (auto* ended : {&MatchableTouchEnded, &BoosterTouchEnded})
        m_subscriptions.Add(Signals::Connect(*ended, Action<>(this, &SuggestedMoveSystem::OnTouchEnded)));
    m_suggestionsAllowed = !hasTutorial;
}

void SuggestedMoveSystem::DisconnectSuggestedMoveSystem() { m_subscriptions.Clear(); }

// --- when

float SuggestedMoveSystem::SecondsBeforeSuggestion() const {
    return m_gameParameters ? m_gameParameters->Data()->SuggestionBeforeShowSeconds : 4;
}

float SuggestedMoveSystem::SecondsPauseSuggestion() const {
    return m_gameParameters ? m_gameParameters->Data()->SuggestionPauseSeconds : 10;
}

void SuggestedMoveSystem::UpdateSuggestedMoveSystem(bool wasLevelStable) {
    if (!SuggestionsAllowed() || !wasLevelStable || !m_level->CanMakeMove()) return;
    float delay = m_suggestionShowing ? SecondsPauseSuggestion() : SecondsBeforeSuggestion();
    if (m_level->LevelTime() - m_lastMoveTimestamp < delay || !ShowNextSuggestion()) return;
    m_suggestionShowing = true;
    m_lastMoveTimestamp = m_level->LevelTime();
}

void SuggestedMoveSystem::BeginAnew() {
    m_suggestionShowing = false;
    m_suggestionSequenceIndex = m_suggestionCounter = 0;
    m_lastMoveTimestamp = m_level->LevelTime();
}

void SuggestedMoveSystem::OnLevelStart() {
    m_suggestionSequenceIndex = m_suggestionCounter = 0;
    m_lastMoveTimestamp = 0;
}

void SuggestedMoveSystem::OnLevelScrollCompleted() {
    m_levelStartFlowCompleted = true;
    m_lastMoveTimestamp = 2;  // The player gets two more seconds to look around.
}

void SuggestedMoveSystem::OnMoveUsed(contracts::MoveCountEvent& e) {
    if (e.Type != records::MoveEventType::Remove) return;
    BeginAnew();
    m_isShuffled = false;
}

void SuggestedMoveSystem::OnTouchStarted() {
    m_suggestionsAllowed = false;
    BeginAnew();
}

void SuggestedMoveSystem::OnTouchEnded() {
    m_suggestionsAllowed = !m_tutorialHandler || !m_tutorialHandler->IsTutorialRunning();
    BeginAnew();
}

void SuggestedMoveSystem::RegisterGlassPane(RegisterGlassPaneEvent& e) { m_cachedGlassPanes.push_back(e.Mesh); }

const std::vector<Ref<Renderer>>& SuggestedMoveSystem::CachedGlassPanes() {
    std::erase_if(m_cachedGlassPanes, [](auto& pane) { return !pane; });
    return m_cachedGlassPanes;
}

// --- what: every booster, the strongest kind first, then a group of bubbles

bool SuggestedMoveSystem::ShowNextSuggestion() {
    static constexpr std::array SEQUENCE{BirdType::Gusk, BirdType::Quillo, BirdType::Rusk, BirdType::None};
    auto kind = SEQUENCE[static_cast<std::size_t>(m_suggestionSequenceIndex) % SEQUENCE.size()];
    if (kind == BirdType::None) {
        if (!m_matchManager->ShowMoveSuggestion()) {
            if (!m_suggestionShowing) MakeMovePossible();
            return false;
        }
        ++m_suggestionSequenceIndex;
        return true;
    }
    if (m_boosterManager && m_boosterManager->ShowSuggestion(kind, m_suggestionCounter)) {
        ++m_suggestionCounter;
        return true;
    }
    ++m_suggestionSequenceIndex;
    m_suggestionCounter = 0;
    return false;
}

// With neither a bird nor a group, the player could not go on. A few bubbles may not touch even after a shuffle. If so,
// more of one colour come the next time.
void SuggestedMoveSystem::MakeMovePossible() {
    BeginAnew();
    m_matchManager->Shuffle();
    if (!std::exchange(m_isShuffled, true) || !m_level->SpawnDefinitions()) return;
    m_level->SpawnDefinitions()->QueueSafeguardMatchable(SpawnDefinitions::GetRandomMatchableColor(m_level),
                                                         MatchManager::MatchLimit + 1);
    m_level->Spawner()->SpawnNewBatch();
}

COMPONENT(SuggestedMoveSystem);

}  // namespace game::rules
