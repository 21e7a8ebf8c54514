#include "events/kinds/musicboxes/MusicalTier.h"

#include <numbers>

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "events/kinds/musicboxes/MusicBoxesAudioHandler.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::events::musicboxes {

void MusicalTier::Describe(Fields& f) {
    ImageReveal::Describe(f);
    STORED(m_look, m_floatingTooltip);
}

void MusicalTier::OnAwake() {
    m_button = Owner()->Find<Button>();
    m_isEven = Owner()->SiblingIndex() % 2 == 0;
    ImageReveal::OnAwake();
}

void MusicalTier::SetTier(int neededTokens) {
    ResetInitial();
    SetSwinging(false);
    if (neededTokens < 1) return SetPress({});
    SetPress([this, key = m_floatingTooltip.Value, neededTokens] {
        m_audioHandler->BoxClickedAudio(/*isOpen=*/false);
        ui::PopupHost::ShowFloatingText(key, {{"TokenCount", neededTokens}});
    });
}

void MusicalTier::Offer(OnMusicalBoxPress onBoxPress) {
    ResetInitial();
    SetSwinging(true);
    SetPress(std::move(onBoxPress));
}

void MusicalTier::Reveal(OnMusicalBoxPress callback) {
    Reveal();
    SetSwinging(false);
    SetPress(std::move(callback));
}

void MusicalTier::SetPress(OnMusicalBoxPress callback) {
    m_button->OnClick().Clear();
    SetButtonInteractable(bool(callback));
    if (callback) m_button->OnClick().Add(std::move(callback));
}

void MusicalTier::SetButtonInteractable(bool value) { m_button->SetInteractable(value); }

void MusicalTier::SetSwinging(bool isSwinging) {
    m_isSwinging = isSwinging;
    Owner()->SetLocalAngle(0);
}

// Neighbours swing in opposite directions.
void MusicalTier::OnFrame() {
    constexpr double RATE = 15, AMPLITUDE = 3;  // Radians per second, and degrees.
    if (!m_isSwinging) return;
    double phase = m_isEven ? 1.5 * std::numbers::pi : 0.5 * std::numbers::pi;
    Owner()->SetLocalAngle(static_cast<float>(AMPLITUDE * std::cos(RATE * Time::SinceSceneLoad() + phase)));
}

COMPONENT(MusicalTier);

}  // namespace game::events::musicboxes
