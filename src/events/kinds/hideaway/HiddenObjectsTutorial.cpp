#include "events/kinds/hideaway/HiddenObjectsTutorial.h"

#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::events::hideaway {

void InteractiveEventTutorialHandler::Describe(Fields& f) {
    STORED(m_gridView, m_bubble, m_finger, m_hammerFinger, m_continue, m_text);
    f.Operation("OnContinueClicked", this, &InteractiveEventTutorialHandler::OnContinueClicked);
}

// They hide the smallest gem of the tutorial's wall.
constexpr Tile FIRST_STONE{0, 1}, SECOND_STONE{0, 2};

bool InteractiveEventTutorialHandler::CanStart(const HiddenObjectsEventState& state) {
    return state.DamagedPieces.empty() && std::ranges::all_of(state.RevealedPieces, [](Tile tile) {
               return tile == FIRST_STONE || tile == SECOND_STONE;
           });
}

void InteractiveEventTutorialHandler::StartTutorial(const HiddenObjectsEventState& state) {
    m_isActive = true;
    m_gridView->HammersChanged.Add(this, &InteractiveEventTutorialHandler::HideHints);
    if (!state.IsRevealed(FIRST_STONE)) return FirstStep();
    if (!state.IsRevealed(SECOND_STONE)) return SecondStep();
    m_gridView->AllowOnly(SECOND_STONE, {});  // It is broken, so the wall waits for the last texts.
    ThirdStep();
}

void InteractiveEventTutorialHandler::FirstStep() {
    PointAt("EVENTS/HATCHLING_HIDEAWAY/Tutorial1", FIRST_STONE, {this, &InteractiveEventTutorialHandler::SecondStep});
}

void InteractiveEventTutorialHandler::SecondStep() {
    PointAt("EVENTS/HATCHLING_HIDEAWAY/Tutorial2", SECOND_STONE, {this, &InteractiveEventTutorialHandler::ThirdStep});
}

void InteractiveEventTutorialHandler::PointAt(const char* text, Tile tile, Action<> onBroken) {
    m_text->SetKey(text);
    m_bubble->SetActive(true);
    m_finger->SetActive(true);
    m_finger->SetPosition(m_gridView->PlaceOf(tile));
    m_gridView->AllowOnly(tile, [self = Ref(this), onBroken] {
        if (self) self->ContinueAsync(onBroken).Forget();
    });
}

void InteractiveEventTutorialHandler::HideHints() {
    m_finger->SetActive(false);
    if (!m_continue->IsActiveSelf()) m_bubble->SetActive(false);
}

Task<> InteractiveEventTutorialHandler::ContinueAsync(Action<> step) {
    co_await Delay(0.4f, DestroyToken());
    step();
}

void InteractiveEventTutorialHandler::ThirdStep() {
    m_text->SetKey("EVENTS/HATCHLING_HIDEAWAY/Tutorial3");
    m_bubble->SetActive(true);
    m_hammerFinger->SetActive(true);
    m_continue->SetActive(true);
}

void InteractiveEventTutorialHandler::LastStep() {
    m_isLastStep = true;
    m_text->SetKey("EVENTS/HATCHLING_HIDEAWAY/Tutorial4");
    m_hammerFinger->SetActive(false);
    m_bubble->SetPosition(m_gridView->Owner()->Position());  // The gate is seen above it.
}

void InteractiveEventTutorialHandler::OnContinueClicked() {
    if (!m_isLastStep) return LastStep();
    m_continue->SetActive(false);
    m_bubble->SetActive(false);
    m_gridView->AllowAll();
    m_isActive = false;
    Ended();
}

COMPONENT(InteractiveEventTutorialHandler);

}  // namespace game::events::hideaway
