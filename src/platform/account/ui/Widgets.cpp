#include "platform/account/ui/Widgets.h"

#include "engine/app/Machine.h"
#include "engine/input/Input.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "framework/data/StoredFields.h"
#include "platform/account/WebRequests.h"

namespace game::account {

// --- ButtonStateManager

void ButtonStateManager::Describe(Fields& f) {
    STORED(targetButton, overlay, disabledShadowColor, originalShadowColor, loaderIcon, shadowComponent);
}

void ButtonStateManager::OnStart() {
    if (!targetButton || !overlay || !shadowComponent)
        Logger::Log("ButtonStateManager", "ButtonStateManager is not properly initialized.");
}

void ButtonStateManager::OnFrame() {
    constexpr float ROTATION_SPEED = 500;  // In degrees per second.
    if (m_isLoading && loaderIcon) loaderIcon->SetLocalAngle(loaderIcon->LocalAngle() - ROTATION_SPEED * Time::Delta());
}

void ButtonStateManager::SetButtonState(bool isEnabled) {
    if (targetButton) targetButton->SetInteractable(isEnabled);
    if (overlay) overlay->SetActive(!isEnabled);
    if (shadowComponent) shadowComponent->SetTint(isEnabled ? originalShadowColor : disabledShadowColor);
}

void ButtonStateManager::SetLoadingState(bool isEnabled) {
    SetButtonState(!isEnabled);
    m_isLoading = isEnabled;
    if (loaderIcon) loaderIcon->SetActive(isEnabled);
}

void ButtonStateManager::ResetState() {
    SetLoadingState(/*isEnabled=*/false);
    SetButtonState(/*isEnabled=*/false);
}

// --- Links

void HyperTextHandler::Describe(Fields& f) { STORED(hyperLinkId, textField, linkColor, onClickAction); }

void HyperTextHandler::SetUpHyperLink(std::string startingText, std::string hyperLinkText) {
    m_hyperLinkText = std::move(hyperLinkText);
    SetStartingText(std::move(startingText));
}

void HyperTextHandler::SetStartingText(std::string startingText) {
    m_startingText = std::move(startingText);
    Draw(/*isUnderlined=*/false);
}

void HyperTextHandler::Draw(bool isUnderlined) {
    m_isUnderlined = isUnderlined;
    auto link = "<color=" + linkColor + "><b><nobr>" + m_hyperLinkText + "</nobr></b></color>";
    if (isUnderlined) link = "<u>" + link + "</u>";
    textField->SetText(m_startingText + " <link=\"" + hyperLinkId + "\">" + link + "</link>");
}

bool HyperTextHandler::IsCurrentLink(Vec2 screenPosition) const {
    auto canvas = Canvas::Of(*OwnerPtr());
    auto camera = canvas ? canvas->GetCamera() : nullptr;
    return camera && textField->LinkAt(camera->ToWorld(screenPosition)) == hyperLinkId;
}

void HyperTextHandler::OnPointerClick(Pointer& pointer) {
    if (IsCurrentLink(pointer.position)) onClickAction();
}

void HyperTextHandler::OnFrame() {
    if (bool isOver = IsCurrentLink(Input::PointerPosition()); isOver != m_isUnderlined) Draw(isOver);
}

Ref<HyperTextHandler> HyperTextManager::GetHyperLinkHandler(const std::string& id) const {
    auto found = std::ranges::find_if(hyperLinks, [&](auto& link) { return link->CurrentLinkId() == id; });
    return found == hyperLinks.end() ? nullptr : *found;
}

void HyperTextManager::SetUpHyperLink(const std::string& id, std::string startingText, std::string hyperLinkText) {
    if (auto handler = GetHyperLinkHandler(id))
        handler->SetUpHyperLink(std::move(startingText), std::move(hyperLinkText));
}

void TextUnderlineHandler::Underline(bool isOn) {
    constexpr std::string_view TAG = "<u>";
    auto label = Find<RichText>();
    auto text = label->Text();
    if (text.starts_with(TAG) != isOn) label->SetText(isOn ? std::string(TAG) + text : text.substr(TAG.size()));
}

// --- The pass code

void PasswordBox::Describe(Fields& f) { STORED(textField, caret, backgroundImage, normalColor, selectedColor); }

void PasswordBox::SelectBox(bool hideCaret) {
    backgroundImage->SetTint(selectedColor);
    if (hideCaret) return;
    m_caretBlinkRoutine.Stop();
    m_caretBlinkRoutine = StartRoutine(Blink());
}

Routine PasswordBox::Blink() {
    for (bool isShown = true;; isShown = !isShown) {
        caret->SetActive(isShown);
        co_await Seconds(0.5f);
    }
}

void PasswordBox::DeselectBox() {
    backgroundImage->SetTint(normalColor);
    caret->SetActive(false);
    m_caretBlinkRoutine.Stop();
}

void PasswordBox::SetText(const std::string& text) { textField->SetText(text); }

void PasswordBox::ResetBox() {
    SetText("");
    DeselectBox();
}

void PasswordInputManager::Describe(Fields& f) { STORED(passwordInputField, passwordBoxes); }

void PasswordInputManager::OnAwake() {
    passwordInputField->OnChanged().Add(this, &PasswordInputManager::OnPasswordValueChanged);
    passwordInputField->OnSelect().Add(this, &PasswordInputManager::OnSelect);
    passwordInputField->OnDeselect().Add(this, &PasswordInputManager::OnDeselect);
}

void PasswordInputManager::OnApplicationFocus(bool focused) {
    if (!focused || !IsActiveAndEnabled()) return;
    std::string copied(Trim(Machine::Clipboard()));
    if (!copied.empty() && copied.size() <= MaxLength && copied.find_first_not_of("0123456789") == copied.npos)
        passwordInputField->SetText(copied);
}

std::string PasswordInputManager::GetPasswordString() const { return passwordInputField->Text(); }

void PasswordInputManager::ResetPasswordBoxes() {
    passwordInputField->SetText("");
    for (auto& box : passwordBoxes) box->ResetBox();
}

void PasswordInputManager::OnPasswordValueChanged(std::string newValue) {
    for (std::size_t i = 0; i < passwordBoxes.size(); ++i) {
        passwordBoxes[i]->SetText(i < newValue.size() ? newValue.substr(i, 1) : "");
        passwordBoxes[i]->DeselectBox();
    }
    OnSelect();
    OnPasswordBoxesValueChanged(!newValue.empty());
}

void PasswordInputManager::OnSelect() {
    auto length = passwordInputField->Text().size();
    passwordBoxes.at(std::min(length, MaxLength - 1))->SelectBox(/*hideCaret=*/length >= MaxLength);
}

void PasswordInputManager::OnDeselect(std::string) {
    for (auto& box : passwordBoxes)
        if (box) box->DeselectBox();
}

// --- Fitting the window

void PopupScaler::Describe(Fields& f) { STORED(backgroundRectTransform, aspectRatio, maxSize); }

// The canvas itself already matches the width or the height of the screen, whichever shows more.
void PopupScaler::SetTemplateScale() {
    float shape = Screen::Size().x / Screen::Size().y;
    Vec2 size = shape >= aspectRatio.x / aspectRatio.y ? Vec2(shape * maxSize.y, maxSize.y)
                                                       : Vec2(maxSize.x, maxSize.x / shape);
    backgroundRectTransform->SetLocalScale(std::min(maxSize.x / size.x, maxSize.y / size.y));
}

void ScrollViewToggleManager::Describe(Fields& f) { STORED(contentRectTransform, viewRectTransform, scrollRect); }

void ScrollViewToggleManager::CheckAndToggleScroll() {
    bool isTooHigh = contentRectTransform->Rect().Size().y > viewRectTransform->Rect().Size().y;
    if (isTooHigh != scrollRect->IsVertical()) scrollRect->SetDirections(/*horizontal=*/false, isTooHigh);
}

void VirtualKeyboardShiftUI::OnStart() { m_originalPosition = OwnerPtr()->Rect().AnchoredPosition(); }

void VirtualKeyboardShiftUI::OnFrame() {
    bool isOpen = Machine::IsScreenKeyboardShown();
    if (std::exchange(m_keyboardPreviouslyOpened, isOpen) != isOpen)
        isOpen ? MoveToTopOfScreen() : ResetToOriginalPosition();
    if (!m_transitionStartTime) return;
    auto& rect = OwnerPtr()->Rect();
    float share = Clamp01(static_cast<float>(Time::Now() - *m_transitionStartTime) / TransitionDuration);
    rect.SetAnchoredPosition(rect.AnchoredPosition() + (m_targetPosition - rect.AnchoredPosition()) * share);
    if (share >= 1) m_transitionStartTime.reset();
}

void VirtualKeyboardShiftUI::MoveToTopOfScreen() {
    auto& rect = OwnerPtr()->Rect();
    float freeHeight = parentRectTransform->Rect().Size().y - OwnerPtr()->LocalScale().y * rect.Size().y;
    m_targetPosition = {rect.AnchoredPosition().x, freeHeight / 2};
    m_transitionStartTime = Time::Now();
}

void VirtualKeyboardShiftUI::ResetToOriginalPosition() {
    m_targetPosition = m_originalPosition;
    m_transitionStartTime = Time::Now();
}

COMPONENT(ButtonStateManager);
COMPONENT(HyperTextHandler);
COMPONENT(HyperTextManager);
COMPONENT(TextUnderlineHandler);
COMPONENT(PasswordBox);
COMPONENT(PasswordInputManager);
COMPONENT(PopupScaler);
COMPONENT(ScrollViewToggleManager);
COMPONENT(VirtualKeyboardShiftUI);

}  // namespace game::account
