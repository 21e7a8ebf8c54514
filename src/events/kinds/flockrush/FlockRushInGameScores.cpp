// The display in the level: while the birds of a chain fly, its multiplier grows, and then its points are summed up.
#include <fmt/format.h>

#include "audio/Core.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flockrush/FlockRushEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::flockrush {
namespace {

using records::BirdType;

class FlockRushInGameScores : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override {
        STORED(m_multiplierText, m_scoreText, m_finalScore, m_finalScoreText, m_icon, m_root, m_multiplierAnimation);
        STORED(m_finalScoreAnimation, m_scoreAnimator, m_maximumMultiplierText, m_explosionDelay);
        STORED(m_lastBoosterDuration, m_finalScoreDuration, m_finalScoreFadeOutDuration);
    }

    void OnAwake() override {
        m_root->SetActive(false);
        m_connections = {Signals::Connect<contracts::BoosterActivatedEvent>(this, &FlockRushInGameScores::OnBird),
                         Signals::Connect<contracts::BoosterExplosionSequenceEnded>([this] { OnChainEnded(); })};
    }

    void OnDestroyed() override {
        for (auto& connection : m_connections) connection.Dispose();
        SceneBehaviour::OnDestroyed();
    }

private:
    void OnBird(const contracts::BoosterActivatedEvent& booster) {
        if (booster.BirdType == BirdType::None) return;
        bool isFirst = !m_isChainRunning || booster.ActivationType == records::BoosterActivationType::UserActivated;
        if (isFirst) BeginChain();
        if (m_event) m_birdRoutines.push_back(StartRoutine(AddBird(booster.BirdType, isFirst)));
    }

    void BeginChain() {
        m_event = m_eventManager->GetActiveEvent<FlockRushEvent>();
        m_isChainRunning = true;
        m_superBombActive = m_coreManager->IsSuperBombActive();
        m_previousWasSuperBomb = false;
        m_chain.clear();
        m_points = 0;
        m_ending.Stop();
        for (auto& routine : std::exchange(m_birdRoutines, {})) routine.Stop();
    }

    Routine AddBird(BirdType bird, bool isFirst) {
        co_await Seconds(m_explosionDelay);
        if (isFirst) ShowRunning();
        // Two birds together make a super bomb, which counts once.
        if (m_superBombActive && bird == BirdType::Gusk) {
            m_previousWasSuperBomb = !m_previousWasSuperBomb;
            if (!m_previousWasSuperBomb) co_return;
        }
        bool wasHighest = m_event->chainMultiplier.IsHighestAfter(BirdCount());
        m_chain.push_back(bird);
        m_points += m_event->PointsOf(bird, m_superBombActive);
        m_multiplierAnimation->Play(wasHighest ? "ShakeMultiplier" : "IncreaseMultiplier");
        m_scoreAnimator->Play("AddScore");
        ShowMultiplier();
    }

    int BirdCount() const { return static_cast<int>(m_chain.size()); }

    void ShowRunning() {
        m_root->SetActive(true);
        m_finalScore->SetActive(false);
        m_multiplierText->Owner()->SetActive(true);
        m_scoreText->Owner()->SetActive(true);
        m_icon->SetActive(true);
    }

    void ShowMultiplier() {
        constexpr float GROWTH = 0.12f, LARGEST = 1.6f;  // Each bird makes the number larger.
        double multiplier = m_event->chainMultiplier.After(BirdCount());
        m_multiplierText->SetText(fmt::format("{}X", multiplier));
        m_multiplierAnimation->Owner()->Parent()->SetLocalScale(
            std::min(1 + GROWTH * static_cast<float>(BirdCount() - 1), LARGEST));
        m_maximumMultiplierText->SetActive(m_event->chainMultiplier.IsHighestAfter(BirdCount()));
        m_scoreText->SetText(fmt::format("{}", multiplier * m_points));
        int pitch = static_cast<int>(std::clamp(multiplier / 2 + 1, 1.0, 10.0));
        audio::Core::PostEvent("event/2024/flockfrenzy/sfx_multiplier/" + fmt::format("{:02}", pitch));
    }

    void OnChainEnded() {
        if (std::exchange(m_isChainRunning, false) && m_event) m_ending = StartRoutine(SumUp());
    }

    // A chain that begins meanwhile stops it.
    Routine SumUp() {
        co_await Seconds(m_explosionDelay + m_lastBoosterDuration);
        if (!m_chain.empty()) ShowFinalScore();
        co_await Seconds(m_finalScoreDuration);
        m_finalScoreAnimation->Play("FadeOutScore");
        co_await Seconds(m_finalScoreFadeOutDuration);
        m_root->SetActive(false);
    }

    void ShowFinalScore() {
        for (auto& object : {m_multiplierText->Owner(), m_scoreText->Owner(), m_icon, m_maximumMultiplierText})
            object->SetActive(false);
        m_finalScore->SetActive(true);
        // The level's difficulty is counted only at its end.
        int score = m_event->ScoreOf({m_chain}, records::DifficultyLabelType::Normal, m_superBombActive);
        m_finalScoreText->SetText("+" + std::to_string(score));
        m_finalScoreAnimation->Play("Enter");
    }

    Ref<RichText> m_multiplierText, m_scoreText, m_finalScoreText;
    Ref<Entity> m_finalScore, m_icon, m_root, m_maximumMultiplierText;
    Ref<ClipPlayer> m_multiplierAnimation, m_finalScoreAnimation, m_scoreAnimator;
    float m_explosionDelay = 0.2f, m_lastBoosterDuration = 0.5f, m_finalScoreDuration = 1.2f,
          m_finalScoreFadeOutDuration = 0.3f;  // Seconds.

    Ref<FlockRushEvent> m_event;
    FlockRushEvent::Chain m_chain;  // The birds that were counted so far.
    int m_points = 0;               // They are not multiplied yet.
    bool m_isChainRunning = false, m_superBombActive = false, m_previousWasSuperBomb = false;
    std::vector<RoutineHandle> m_birdRoutines;
    RoutineHandle m_ending;
    std::vector<Token> m_connections;
    Inject<EventManager> m_eventManager;
    Inject<contracts::ICoreManager> m_coreManager;
};

class FlockRushAffirmation : public Component {  // Adds the display to a level of a player who has joined.
public:
    void OnAwake() override {
        auto rush = m_manager ? m_manager->GetEvent() : nullptr;
        if (!rush || !m_manager->HasJoined(rush) || m_eventManager->HasEventEnded(rush)) return;
        auto skin = m_eventManager->GetEventSkin(rush);
        auto templates = skin ? skin->FlockRushTemplates : nullptr;
        if (templates && templates->FlockRushIngameScoreAnimations)
            Instantiate(templates->FlockRushIngameScoreAnimations, Owner());
    }

private:
    Inject<FlockRushEventManager> m_manager;
    Inject<EventManager> m_eventManager;
};

COMPONENT(FlockRushInGameScores);
COMPONENT(FlockRushAffirmation);

}  // namespace
}  // namespace game::events::flockrush
