#include "framework/ui/widgets/FloatingTextManager.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::ui {
namespace {

void Rise(const Ref<RichText>& text, float by) {
    if (auto object = text ? text->Owner() : nullptr) object->SetLocalPosition(object->LocalPosition() + Vec2(0, by));
}

float Height(const RichText& text) { return text.PreferredSize(text.OwnerPtr()->Rect().Size().x).y; }

}  // namespace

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
    text->OwnerPtr()->SetLocalScale(0);
    text->OwnerPtr()->SetActive(true);

    auto parentOf = [](const Ref<RichText>& each) { return each->OwnerPtr()->Parent(); };
    std::erase_if(m_texts, [&](auto& other) {
        bool isSaidAgain = other && other->Text() == text->Text() && parentOf(other) == parentOf(text);
        if (isSaidAgain) Destroy(other->Owner());
        return !other || isSaidAgain;
    });
    auto older = m_texts;
    std::erase_if(older, [&](auto& other) { return parentOf(other) != parentOf(text); });
    m_texts.push_back(text);
    StartRoutine(CoFloat(text, older));
}

Routine FloatingTextManager::CoFloat(Ref<RichText> text, std::vector<Ref<RichText>> older) {
    auto object = text->Owner();
    float room = 0;  // The older texts make room while this one grows.
    for (auto& other : older) {
        float above = other->OwnerPtr()->LocalPosition().y - object->LocalPosition().y;
        room = std::max(room, (Height(*text) + Height(*other)) / 2 - above);
    }
    for (float scale = 0; object && scale < 1; co_await Frames()) {
        float before = scale;
        scale = m_scaleInDuration > 0 ? std::min(scale + Time::Delta() / m_scaleInDuration, 1.0f) : 1;
        object->SetLocalScale(scale);
        for (auto& other : older) Rise(other, (scale - before) * room);
    }
    float fadeStart = m_floatDuration - m_fadeOutDuration;
    for (float time = 0; object && time < m_floatDuration; co_await Frames()) {
        time += Time::Delta();
        Rise(text, Time::Delta() / m_floatDuration * m_offset);
        if (time > fadeStart && m_fadeOutDuration > 0)
            text->SetTint(text->Tint().WithAlpha(1 - (time - fadeStart) / m_fadeOutDuration));
    }
    Destroy(object);
}

COMPONENT(FloatingTextManager);

}  // namespace game::ui
