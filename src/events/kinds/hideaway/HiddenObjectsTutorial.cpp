#include "events/kinds/hideaway/HiddenObjectsTutorial.h"

#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/parameters/StoredFields.h"

namespace game::events::hideaway {

using Tutorial = InteractiveEventTutorialHandler;

void Tutorial::Describe(Fields& f) {
    STORED(m_gridView, m_bubble, m_finger, m_continue, m_text);
    f.Operation("OnContinueClicked", this, &Tutorial::OnContinueClicked);
}

// The two stones hide the smallest gem of the tutorial's wall.
void Tutorial::StartTutorial() {
    m_isActive = true;
    m_gridView->HammersChanged.Add(this, &Tutorial::HideHints);
    PointAt("EVENTS/HATCHLING_HIDEAWAY/Tutorial1", {0, 1}, {this, &Tutorial::SecondStep});
}

void Tutorial::SecondStep() { PointAt("EVENTS/HATCHLING_HIDEAWAY/Tutorial2", {0, 2}, {this, &Tutorial::ThirdStep}); }

void Tutorial::PointAt(const char* text, Tile tile, Action<> onBroken) {
    m_text->SetKey(text);
    m_bubble->SetActive(true);
    m_finger->SetActive(true);
    m_finger->SetPosition(m_gridView->PlaceOf(tile));
    m_gridView->AllowOnly(tile, [self = Ref(this), onBroken] {
        if (self) self->ContinueAsync(onBroken).Forget();
    });
}

void Tutorial::HideHints() {
    m_finger->SetActive(false);
    if (!m_continue->IsActiveSelf()) m_bubble->SetActive(false);
}

Task<> Tutorial::ContinueAsync(Action<> step) {
    co_await Delay(0.4f, DestroyToken());
    step();
}

void Tutorial::ThirdStep() {
    m_text->SetKey("EVENTS/HATCHLING_HIDEAWAY/Tutorial3");
    m_bubble->SetActive(true);
    m_continue->SetActive(true);
}

void Tutorial::OnContinueClicked() {
    if (!std::exchange(m_isLastStep, true)) return m_text->SetKey("EVENTS/HATCHLING_HIDEAWAY/Tutorial4");
    m_continue->SetActive(false);
    m_bubble->SetActive(false);
    m_gridView->AllowAll();
    m_isActive = false;
    Ended();
}

COMPONENT(InteractiveEventTutorialHandler);

}  // namespace game::events::hideaway
