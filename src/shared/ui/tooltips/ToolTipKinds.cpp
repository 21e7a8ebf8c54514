/*
 * Implements the kinds of tooltip: one with buttons, one that closes by itself, and two that show
 * a localised text. TooltipControl opens the event name tooltip through PopupHost, fills in its
 * text and then moves it to its anchor.
 */
#include "shared/ui/tooltips/ToolTipKinds.h"

#include "engine/core/Game.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::ui {

// Inactive children are searched too, so a label is found in a template that is still hidden.
// Callers use the result unchecked, so the object needs a label.
static Ref<LocalizedRichText> LabelOf(const Ref<Entity>& object) {
    return object->FindInChildren<LocalizedRichText>(Include::Inactive);
}

void ButtonToolTip::Describe(Fields& f) {
    ToolTip::Describe(f);
    f("m_buttonContainer", m_buttonContainer);
    f("m_greenButtonTemplate", m_greenButtonTemplate)("m_redButtonTemplate", m_redButtonTemplate);
}

void ButtonToolTip::OnStart() {
    m_greenButtonTemplate->SetActive(false);
    m_redButtonTemplate->SetActive(false);
}

void ButtonToolTip::AddButton(ButtonType buttonType, const std::string& localizationKey, Action<> callback) {
    auto made =
        Instantiate(buttonType == ButtonType::Red ? m_redButtonTemplate : m_greenButtonTemplate, m_buttonContainer);
    LabelOf(made)->SetKey(localizationKey);
    auto& onClick = made->Find<Button>()->OnClick();
    // The copy starts with no listeners of its own. Close is added before the callback, and a
    // button without a callback just closes the tooltip.
    onClick.Clear();
    onClick.Add(Action<>(this, &ToolTip::Close));
    if (callback) onClick.Add(callback);
    // The templates are hidden in OnStart, so a copy has to be switched on.
    made->SetActive(true);
}

COMPONENT(ButtonToolTip);

void FloatingTooltip::Describe(Fields& f) {
    ToolTip::Describe(f);
    f("m_animation", m_animation)("m_text", m_text);
}

float FloatingTooltip::XAlignmentWidth() const { return OwnerPtr()->Rect().Size().x; }

void FloatingTooltip::ShowTooltip(const std::string& localizationKey) {
    m_text->SetKey(localizationKey);
    // The task is not awaited; the destroy token ends its waits when the tooltip is destroyed
    // early.
    ShowAndHideAsync(DestroyToken()).Forget();
}

Task<> FloatingTooltip::ShowAndHideAsync(CancelToken ct) {
    constexpr float SECONDS_SHOWN = 2;
    m_animation->Play("TooltipShow");
    co_await Delay(SECONDS_SHOWN, ct);
    m_animation->Play("TooltipHide");
    // The animation is checked again each time, because it may disappear while the clip is
    // playing.
    co_await WaitUntil([this] { return !m_animation || !m_animation->IsPlaying(); }, ct);
    if (!OwnerPtr()->IsDestroying()) Close();
}

COMPONENT(FloatingTooltip);

float EventNameTooltip::XAlignmentWidth() const { return OwnerPtr()->Rect().Size().x; }

void EventNameTooltip::SetLocalizationKey(const std::string& key) { LabelOf(Owner())->SetKey(key); }

COMPONENT(EventNameTooltip);

float EventInfoTooltip::XAlignmentWidth() const { return OwnerPtr()->Rect().Size().x; }

void EventInfoTooltip::SetLocalizationKey(const std::string& key) { LabelOf(Owner())->SetKey(key); }

void EventInfoTooltip::SetLocalizationArguments(const data::Values& arguments) {
    LabelOf(Owner())->SetArguments(arguments);
}

COMPONENT(EventInfoTooltip);

void TooltipControl::Describe(Fields& f) {
    f("m_infoTooltipTransform", m_infoTooltipTransform)("m_offset", m_offset)("m_forceOnScreen", m_forceOnScreen);
    f.Operation("ShowTooltip", this, &TooltipControl::ShowTooltip);
}

void TooltipControl::ShowTooltip() {
    // Without a text no tooltip is opened at all.
    if (m_tooltipData.Text.Value.empty()) return;
    auto tooltip = PopupHost::ShowToolTip<EventNameTooltip>("eventInfo");
    if (!tooltip) return;
    tooltip->SetLocalizationKey(m_tooltipData.Text.Value);
    // Without an anchor the tooltip stays where it opened.
    if (!m_infoTooltipTransform) return;

    auto body = tooltip->Owner(), layer = body->Parent();
    // The offset is given in the units of the layer, so it is scaled before it is added to a world
    // position.
    Vec2 place = m_infoTooltipTransform->Position() + m_offset * layer->WorldScale();
    float rightEdge = body->Rect().Size().x + body->Rect().AnchoredPosition().x + EdgeSafetyValue;
    // The right edge is measured where the tooltip opened. If it passes the width of the layer,
    // the tooltip keeps its x and takes only the height of the anchor.
    if (m_forceOnScreen && rightEdge > layer->Rect().Size().x) place.x = body->Position().x;
    body->SetPosition(place);
}

COMPONENT(TooltipControl);

}  // namespace game::ui
