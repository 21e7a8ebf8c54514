#include "framework/ui/popups/ContentTags.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"

namespace game::ui {

void LabelTag::SetText(const std::string& text) {
    if (auto label = Find<RichText>()) label->SetText(text);
}

void AlphaTag::Describe(Fields& f) {
    ContentTag::Describe(f);
    f("m_multiplyWithInitialValue", m_multiplyWithInitialValue);
}

void AlphaTag::OnAwake() { m_initialAlpha = Find<Renderer>()->Tint().a; }

void AlphaTag::SetAlpha(float alpha) {
    auto drawn = Find<Renderer>();
    drawn->SetTint(drawn->Tint().WithAlpha(m_multiplyWithInitialValue ? alpha * m_initialAlpha : alpha));
}

void AlphaToggleTag::Describe(Fields& f) {
    AlphaTag::Describe(f);
    f("m_trueAlpha", m_trueAlpha)("m_falseAlpha", m_falseAlpha);
}

void CanvasGroupAlphaTag::SetContent(const AnyValue& value) { Find<CanvasGroup>()->SetAlpha(value.Get<float>()); }

void ColorTag::SetColor(Color color) { Find<Renderer>()->SetTint(color); }

void ColorToggleTag::Describe(Fields& f) {
    ColorTag::Describe(f);
    f("m_trueColor", m_trueColor)("m_falseColor", m_falseColor);
}

void FillTag::SetContent(const AnyValue& value) { Find<Image>()->SetFillAmount(value.Get<float>()); }

void InteractableTag::SetContent(const AnyValue& value) {
    bool interactable = value.Get<bool>();
    if (auto button = Find<Button>()) button->SetInteractable(interactable);
    if (auto group = Find<CanvasGroup>()) group->SetInteractable(interactable);
}

void MaterialTag::SetContent(const AnyValue& value) {
    Find<Renderer>()->SetMaterial(value.Is<Ref<Material>>() ? value.Get<Ref<Material>>() : nullptr);
}

void ProgressBarTag::Describe(Fields& f) {
    ContentTag::Describe(f);
    f("m_direction", m_direction);
}

void ProgressBarTag::OnAwake() { m_fullSize = OwnerPtr()->Rect().Size(); }

void ProgressBarTag::SetContent(const AnyValue& value) {
    auto& rect = OwnerPtr()->Rect();
    float part = Clamp01(value.Get<float>());
    rect.SetSize(m_direction == Direction::Horizontal ? Vec2(m_fullSize.x * part, rect.Size().y)
                                                      : Vec2(rect.Size().x, m_fullSize.y * part));
}

void ScaleTag::SetContent(const AnyValue& value) { OwnerPtr()->SetLocalScale(value.Get<Vec2>()); }

void SpriteTag::Describe(Fields& f) {
    ContentTag::Describe(f);
    f("m_setNativeSize", m_setNativeSize);
}

void SpriteTag::SetContent(const AnyValue& value) {
    auto image = Find<Image>();
    image->SetSprite(value.Get<Ref<Sprite>>());
    if (m_setNativeSize) image->SetNativeSize();
}

void VisibilityTag::Describe(Fields& f) {
    ContentTag::Describe(f);
    f("m_isInverted", m_isInverted);
}

void VisibilityTag::SetContent(const AnyValue& value) { OwnerPtr()->SetActive(value.Get<bool>() != m_isInverted); }

COMPONENT(LabelTag);
COMPONENT(AlphaTag);
COMPONENT(AlphaToggleTag);
COMPONENT(CanvasGroupAlphaTag);
COMPONENT(ColorTag);
COMPONENT(ColorToggleTag);
COMPONENT(FillTag);
COMPONENT(InteractableTag);
COMPONENT(MaterialTag);
COMPONENT(ProgressBarTag);
COMPONENT(ScaleTag);
COMPONENT(SpriteTag);
COMPONENT(VisibilityTag);

}  // namespace game::ui
