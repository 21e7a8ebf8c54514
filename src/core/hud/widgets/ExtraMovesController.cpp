// After a win, the moves that were left fly from their counter to the token of an event that counts them. Without such
// an event, the counter runs down to 0. No score is changed here.
#include "core/hud/popups/LevelCompletePopup.h"
#include "core/hud/tutorials/TutorialHandler.h"
#include "core/hud/widgets/EventCollectableInfo.h"
#include "core/hud/widgets/ExtraMovesFloater.h"
#include "core/hud/widgets/MovesInfo.h"
#include "engine/core/Game.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/ILevelCompleteHold.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::hud {

class ExtraMovesController : public Component, public contracts::ILevelCompleteHold {
public:
    void Describe(Fields& f) override { STORED(m_moveInfo, m_container, m_template); }

    void OnEnabled() override {
        Signals::Connect<contracts::LevelCompleted>(this, &ExtraMovesController::OnLevelCompleted);
        Signals::Connect<contracts::LevelCompleteExitSignal>(this, &ExtraMovesController::OnCloudCall);
    }

    void OnDisabled() override {
        Signals::Disconnect<contracts::LevelCompleted>(this, &ExtraMovesController::OnLevelCompleted);
        Signals::Disconnect<contracts::LevelCompleteExitSignal>(this, &ExtraMovesController::OnCloudCall);
    }

    bool HoldsLevelComplete() const override { return bool(m_sequence); }

private:
    void OnLevelCompleted(contracts::LevelCompleted& levelCompleted) {
        if (levelCompleted.RemainingMoves == 0) return;
        auto tutorial = Scenes::Find<TutorialHandler>();
        int cap = 0;
        for (auto& ev : m_eventQuery->GetAllEventsWithMovesLeft()) cap = std::max(cap, ev->MovesLeftMax());
        if (cap == 0 || (tutorial && tutorial->HasTutorial())) return m_moveInfo->SetTargetMovesAmount(0);
        m_sequence = StartRoutine(ExtraMovesSequence(std::min(cap, levelCompleted.RemainingMoves)));
    }

    void OnCloudCall() {
        StopAllRoutines();
        if (!m_canvas) return;
        m_canvas->SetOverrideSorting(false);
        Destroy(std::exchange(m_canvas, nullptr));
    }

    Routine ExtraMovesSequence(int moves) {
        m_moveInfo->SetTargetMovesAmount(moves);
        while (!ui::PopupHost::IsOpen<LevelCompletePopup>()) co_await Frames();
        auto popup = ui::PopupHost::GetOpenedPopup<LevelCompletePopup>();
        auto row = popup->EventCollectableInfo();
        if (!row->ExtraMoveTokenIcon())
            co_return LogError("Handled error - current event doesn't support moves left as score feature.");
        popup->RaiseEndOfSequence().Add(this, &ExtraMovesController::Lift);
        if (popup->Skip()) Lift();
        while (!m_canvas || m_moveInfo->ShownMovesAmount() != moves) co_await Frames();

        co_await Seconds(0.2f);
        while (moves > 0 && row) {
            m_moveInfo->SetTargetMovesAmount(--moves);
            Launch(row, /*isLast=*/moves == 0);
            co_await Seconds(m_template->Timer() / 2);
        }
        co_await Seconds(0.5f);
        m_canvas->SetOverrideSorting(false);
        co_await Seconds(m_template->Timer());  // The token pulses for the last move.
    }

    // The counter and its floaters are drawn above the popup.
    void Lift() {
        if (m_canvas) return;
        m_canvas = m_container->Add<Canvas>();
        m_canvas->SetOverrideSorting(true);
        m_canvas->SetSortingLayer(Layers::FindSorting("Popup"));
        m_canvas->SetOrder(ABOVE_POPUPS);
    }

    void Launch(const Ref<EventCollectableInfo>& row, bool isLast) {
        auto floater = Instantiate(m_template, m_container);
        floater->Owner()->SetActive(true);
        floater->Owner()->SetPosition(m_template->Owner()->Position());
        auto onArrived = [row, isLast, timer = floater->Timer()] {
            if (row) row->StartRoutine(row->SetIcons(timer, isLast));
        };
        floater->Setup(row->ExtraMoveTokenIcon(), row->ExtraMoveTokenPosition(), onArrived, /*timerMultiplier=*/1);
    }

    static constexpr int ABOVE_POPUPS = 1;

    Ref<MovesInfo> m_moveInfo;
    Ref<Entity> m_container;
    Ref<ExtraMovesFloater> m_template;
    Ref<Canvas> m_canvas;
    RoutineHandle m_sequence;
    Inject<contracts::IEventQuery> m_eventQuery;
};

COMPONENT(ExtraMovesController);

}  // namespace game::hud
