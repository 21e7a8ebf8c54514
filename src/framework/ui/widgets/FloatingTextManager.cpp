/*
 * Turns floating text events and direct calls into short-lived copies of an example text. Both
 * ways meet in Float, which fills a copy and starts one CoFloat routine for it. That routine
 * moves, scales and fades the copy and destroys it at the end. The routines share only the counter
 * that staggers their starting heights, so several texts can be under way at once.
 */
#include "framework/ui/widgets/FloatingTextManager.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::ui {

void FloatingTextManager::Describe(Fields& f) {
    f("m_textExample", m_textExample)("m_offset", m_offset)("m_floatDuration", m_floatDuration);
    f("m_scaleInDuration", m_scaleInDuration)("m_fadeOutDuration", m_fadeOutDuration);
}

void FloatingTextManager::OnAwake() { Signals::Connect<FloatingTextEvent>(this, &FloatingTextManager::OnFloatingText); }

void FloatingTextManager::OnDestroyed() {
    Signals::Disconnect<FloatingTextEvent>(this, &FloatingTextManager::OnFloatingText);
    SceneBehaviour::OnDestroyed();
}

void FloatingTextManager::OnFloatingText(FloatingTextEvent& e) { Float(e.messageKey, {}, e.parent); }

void FloatingTextManager::ShowFloatingText(const std::string& floatingText, const data::Values& arguments) {
    Float(floatingText, arguments, nullptr);
}

void FloatingTextManager::Float(const std::string& key, const data::Values& arguments, const Ref<Entity>& parent) {
    auto text = Instantiate(m_textExample, parent ? parent : Owner());
    text->SetText(Localizer::Localize(key, arguments));
    // The scale is 0 before the copy is activated, so it cannot flash up at full size before it
    // grows in.
    text->OwnerPtr()->SetLocalScale(0);
    text->OwnerPtr()->SetActive(true);
    StartRoutine(CoFloat(text));
}

Routine FloatingTextManager::CoFloat(Ref<RichText> text) {
    auto object = text->Owner();
    auto rise = [object](float by) { object->SetLocalPosition(object->LocalPosition() + Vec2(0, by)); };
    // With an offset of 60, texts in a row begin 60, 120 and 0 higher, then 60 again.
    rise(m_offset * static_cast<float>(++m_textCounter % 3));  // Texts in a row must not cover each other.
    for (float time = 0; object && time < m_scaleInDuration; co_await Frames()) {
        time += Time::Delta();
        object->SetLocalScale(std::min(time / m_scaleInDuration, 1.0f));
    }
    // With a scale-in time of 0 the loop above never runs, and this line alone gives the full
    // size.
    if (object) object->SetLocalScale(1);
    float fadeStart = m_floatDuration - m_fadeOutDuration;
    // The clock starts again here, so the scale-in time comes on top: 0.15 + 1.2 seconds by
    // default.
    for (float time = 0; object && time < m_floatDuration; co_await Frames()) {
        time += Time::Delta();
        rise(Time::Delta() / m_floatDuration * m_offset);
        // By default the fade starts at 0.8 seconds, and at 1.0 the alpha is 1 - 0.2 / 0.4 = 0.5.
        if (time > fadeStart && m_fadeOutDuration > 0)
            text->SetTint(text->Tint().WithAlpha(1 - (time - fadeStart) / m_fadeOutDuration));
    }
    Destroy(object);
}

COMPONENT(FloatingTextManager);

}  // namespace game::ui
