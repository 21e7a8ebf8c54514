// SuggestedMoveSystem: shows a player who has not moved for a while what could be tapped. It also
// changes a board that offers no move.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::boosters {
class BoosterManager;
}

namespace game::contracts {
class ITutorialHandler;
}

namespace game::level {
class TevikLevel;
}

namespace game::rules {

class MatchManager;

struct RegisterGlassPaneEvent {  // Every glass pane sends this signal when it starts.
    Ref<Renderer> Mesh;
};

class SuggestedMoveSystem : public runtime::SceneBehaviour {
public:
    // Signals by name, sent by bubbles and booster birds.
    static inline const std::string BoosterTouchStarted = "BoosterTouchStarted",
                                    BoosterTouchEnded = "BoosterTouchEnded",
                                    MatchableTouchStarted = "MatchableTouchStarted",
                                    MatchableTouchEnded = "MatchableTouchEnded";

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void PrepareSuggestedMoveSystem(bool hasTutorial);
    void UpdateSuggestedMoveSystem(bool wasLevelStable);  // It is called in every frame while the level runs.
    void DisconnectSuggestedMoveSystem();

    bool SuggestionsAllowed() const { return m_levelStartFlowCompleted && m_suggestionsAllowed; }

    const std::vector<Ref<Renderer>>& CachedGlassPanes();  // Returns those that still exist.

private:
    void OnMoveUsed(contracts::MoveCountEvent& e);
    void RegisterGlassPane(RegisterGlassPaneEvent& e);
    void OnLevelStart();
    void OnLevelScrollCompleted();
    void OnTouchStarted();
    void OnTouchEnded();
    void BeginAnew();  // The first kind of hint is next, after the full delay.
    bool ShowNextSuggestion();
    void MakeMovePossible();
    float SecondsBeforeSuggestion() const;
    float SecondsPauseSuggestion() const;

    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<level::TevikLevel> m_level;
    Ref<MatchManager> m_matchManager;
    Ref<boosters::BoosterManager> m_boosterManager;
    signals::CompositeDisposable m_subscriptions;
    float m_lastMoveTimestamp = 0;  // In level time.
    bool m_suggestionsAllowed = false, m_suggestionShowing = false, m_levelStartFlowCompleted = false;
    bool m_isShuffled = false;
    std::vector<Ref<Renderer>> m_cachedGlassPanes;
    int m_suggestionSequenceIndex = 0, m_suggestionCounter = 0;
    Ref<contracts::ITutorialHandler> m_tutorialHandler;
};

}  // namespace game::rules
