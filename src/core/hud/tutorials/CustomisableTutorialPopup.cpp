/*
 * Shows a tutorial hint: it tints an overlay, fills and places a speech bubble, and can put a
 * finger or an arrow on a target. Setup with a step does this in a fixed order, because the height
 * depends on which parts are active and the placing depends on the height. The tint is not set
 * there; Setup changes a target colour, and OnUpdate moves towards it. The character is a
 * component of its own that follows the bubble each frame and takes just its gesture from the
 * popup.
 */
#include "core/hud/tutorials/CustomisableTutorialPopup.h"

#include "core/hud/tutorials/InputPassthrough.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/UIAnimSequencePlayer.h"

namespace game::hud {

using records::PointerType;
using records::TutorialStepType;

// --- The character.

static const char* GestureFor(const TutorialStep& step) {
    // Without a pointer the character keeps its default animation, except in a SelectPowerUp step,
    // which goes on to the checks below.
    if (step.StepType != TutorialStepType::SelectPowerUp && step.PointerType == PointerType::None)
        return CustomisableTutorialPopupCharacters::DefaultAnimation;
    bool pointsUp = step.PointerType == PointerType::Arrow && step.PointerRotation == records::PointerRotation::Up;
    if (pointsUp || step.StepType == TutorialStepType::TargetLevelObject)
        return CustomisableTutorialPopupCharacters::GoalsAnimation;
    // Relies on the order of the enum: types up to SelectPowerUp count as interaction, so the
    // place of a new value decides its gesture.
    return step.StepType <= TutorialStepType::SelectPowerUp
               ? CustomisableTutorialPopupCharacters::UserInteractionAnimation
               : CustomisableTutorialPopupCharacters::DefaultAnimation;
}

void CustomisableTutorialPopupCharacters::Describe(Fields& f) {
    f("m_popupContent", m_popupContent)("m_offset", m_offset)("m_currentCharacter", m_currentCharacter);
}

void CustomisableTutorialPopupCharacters::OnAwake() {
    m_skeletal = m_currentCharacter->Find<Puppet>();
    // Hidden at first; OnFrame switches the character on once the hint is active.
    m_currentCharacter->SetActive(false);
}

void CustomisableTutorialPopupCharacters::OnFrame() {
    Owner()->Rect().SetAnchoredPosition(m_popupContent->Rect().AnchoredPosition() + m_offset);
    if (m_activationCheck > 0) {
        m_activationCheck -= Time::Delta();
        return;
    }
    bool isHintShown = m_popupContent->IsActiveSelf();
    // The character disappears in this frame, and the state is not checked again for 0.3 seconds.
    // A hint that returns sooner shows its character only after that.
    if (!isHintShown && m_currentCharacter->IsActiveSelf()) m_activationCheck = 0.3f;
    m_currentCharacter->SetActive(isHintShown);
}

void CustomisableTutorialPopupCharacters::SetupAnimation(const TutorialStep& step) {
    TryPlayAnimation(GestureFor(step));
}

void CustomisableTutorialPopupCharacters::TryPlayAnimation(const std::string& animationName) {
    // A character without a puppet or without this animation goes on as before.
    if (m_skeletal && m_skeletal->HasAnimation(animationName)) m_skeletal->Set(animationName, /*loop=*/true);
}

COMPONENT(CustomisableTutorialPopupCharacters);

// --- The popup.

static Vec2 ScreenPoint(const Entity& target, const Ref<Camera>& boardCamera) {
    // A target on a canvas is projected with the canvas camera, and any other with the board's.
    // Screen pixels are the measure that both share.
    auto canvas = Canvas::Of(target);
    return (canvas ? canvas->GetCamera() : boardCamera)->ToScreen(target.Position());
}

void CustomisableTutorialPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_popupTransform", m_popupTransform)("m_fingerTemplate", m_fingerTemplate)("m_overlay", m_overlay);
    f("m_verticalLayoutGroup", m_verticalLayoutGroup)("m_imageContainer", m_imageContainer)("m_image", m_image);
    f("m_text", m_text)("m_tapText", m_tapText)("m_speechBubbleTail", m_speechBubbleTail)("m_images", m_images);
    f("m_skeletalBirdAnimations", m_skeletalBirdAnimations)("DelayedAppearAnimName", m_delayedAppearAnimName);
    f("InputPassthrough", m_inputPassthrough)("FadeColor", m_fadeColor)("FadeSpeed", m_fadeSpeed);
    f("ArrowAnimationName", m_arrowAnimationName)("FingerTapMatchAnimationName", m_fingerTapMatchAnimationName);
    f("FingerTapCometAnimationName", m_fingerTapCometAnimationName);
    f("FingerTapHorizontalAnimationName", m_fingerTapHorizontalAnimationName);
    f("FingerTapCrossAnimationName", m_fingerTapCrossAnimationName);
    f("FingerTapGuskAnimationName", m_fingerTapGuskAnimationName);
}

// The hint is hidden here and not at the start, because a step without a delay is set up before the first frame.
void CustomisableTutorialPopup::OnAwake() {
    Popup::OnAwake();
    // The tint starts at its target, so OnUpdate has nothing to blend until the target changes.
    m_overlay->SetTint(m_fadeTargetColor);
    HideInfoPopup();
    RegisterUpdate();
}

void CustomisableTutorialPopup::OnUpdate() {
    // Covers a share of the remaining distance: a speed of 5 and a frame of 0.02 seconds give a
    // tenth. The clamp keeps a long frame from overshooting the target.
    m_overlay->SetTint(Lerp(m_overlay->Tint(), m_fadeTargetColor, std::clamp(Time::Delta() * m_fadeSpeed, 0.0f, 1.0f)));
}

void CustomisableTutorialPopup::OnDisappearing() {
    m_skeletalBirdAnimations->Owner()->SetActive(false);
    DestroyFinger();
    ClearFadeColor();
    Popup::OnDisappearing();
}

void CustomisableTutorialPopup::OnDestroyed() {
    // The finger is created without this popup as its parent, so it is destroyed explicitly. After
    // OnDisappearing there is none left and the call does nothing.
    DestroyFinger();
    Popup::OnDestroyed();
}

void CustomisableTutorialPopup::OnPointerDown(Pointer& pointer) {
    if (m_inputPassthrough) m_inputPassthrough->OnPointerDown(pointer);
}

void CustomisableTutorialPopup::Setup() {
    // Without a step there is just the tint and no hint.
    HideInfoPopup();
    m_fadeTargetColor = m_fadeColor;
}

void CustomisableTutorialPopup::Setup(Image image, const TutorialStep& step, const StepView& view) {
    m_skeletalBirdAnimations->SetupAnimation(step);
    // A key without a pair gives a null sprite, and the step is then shown without its image
    // container.
    auto pair = std::ranges::find(m_images, image, &ImageSpritePair::ImageKey);
    Setup(pair == m_images.end() ? nullptr : pair->Sprite, step, view);
}

void CustomisableTutorialPopup::Setup(const Ref<Sprite>& image, const TutorialStep& step, const StepView& view) {
    m_fadeTargetColor = m_fadeColor;
    if (view.clearBackground) m_overlay->SetEnabled(false);
    if (image) m_image->SetSprite(image);
    m_imageContainer->SetActive(static_cast<bool>(image));
    m_text->SetText(step.InfoTextLocalizationKey.Value);
    m_tapText->Owner()->SetActive(view.showTapToContinue);
    m_speechBubbleTail->SetActive(true);
    // Has to follow the switching of the parts, since just the active ones count, and come before
    // the placing, since FollowTarget uses the size.
    AdaptPopupHeight();

    Canvas::RootOf(*Owner())->Fit();
    // A value of 0.5 means an offset of 0. With an owner 1000 high, a value of 1 gives 500 * 0.5 =
    // 250. FollowTarget replaces this position.
    m_popupTransform->Rect().SetAnchoredPosition({0, Owner()->Rect().Size().y * 0.5f * (step.InfoPopupHeight - 0.5f)});
    if (step.InfoPopupFollowTarget && view.pointerTarget)
        FollowTarget(step, ScreenPoint(*view.pointerTarget, view.pointerTargetReferenceCamera));
    // A step without text hides the bubble, but its pointer can still be shown.
    m_popupTransform->SetActive(!step.InfoTextLocalizationKey.Empty());
    if (view.pointerTarget && step.PointerType != PointerType::None) ShowPointer(step, view);
    AnimSequencePlayer()->Play(m_delayedAppearAnimName, /*resetAfterPlay=*/true);
}

void CustomisableTutorialPopup::FollowTarget(const TutorialStep& step, Vec2 targetOnScreen) {
    auto& box = m_popupTransform->Rect();
    m_popupTransform->SetPosition(Canvas::Of(*Owner())->GetCamera()->ToWorld(targetOnScreen));
    Area hint = box.World(), screen = Owner()->Rect().World();
    // Finds the sideways push that brings the bubble back on screen. With a screen from -5 to 5, a
    // bubble from -6 to -2 gets +1, one from 3 to 7 gets -2, and one that fits gets 0.
    Vec2 inwards{hint.min.x < screen.min.x ? screen.min.x - hint.min.x : std::min(0.0f, screen.max.x - hint.max.x), 0};
    m_popupTransform->SetPosition(m_popupTransform->Position() + inwards);
    // The tail moves along with the bubble, so the push is taken back here and the tail stays at
    // the target.
    if (step.ShowSpeechBubbleTail) m_speechBubbleTail->SetPosition(m_speechBubbleTail->Position() - inwards);
    // The offset is measured in bubble heights: 0.5 with a height of 200 raises the bubble by 100.
    box.SetAnchoredPosition(box.AnchoredPosition() + Vec2(0, step.InfoPopupFollowVerticalOffset * box.Size().y));
}

void CustomisableTutorialPopup::AdaptPopupHeight() {
    // The box has 75 units besides its parts. A text of 100 and a tap line of 40 make it 215 high.
    float height = 75;
    for (auto& part : {m_imageContainer, m_text->Owner(), m_tapText->Owner()})
        if (part->IsActiveSelf()) height += part->Rect().Size().y;
    m_popupTransform->Rect().SetSize({m_popupTransform->Rect().Size().x, height});
    Layout::Mark(m_verticalLayoutGroup->Owner());
}

void CustomisableTutorialPopup::ShowPointer(const TutorialStep& step, const StepView& view) {
    // Removes the finger of an earlier step, which would stay on screen once m_finger points to
    // the new one.
    DestroyFinger();
    auto& camera = view.pointerTargetReferenceCamera;
    m_finger = Instantiate(m_fingerTemplate);
    // The target may lie on a canvas, so its place goes through screen pixels into the world of
    // the reference camera. The rotation value counts quarter turns: 2 means 180 degrees.
    m_finger->SetPositionAndAngle(camera->ToWorld(ScreenPoint(*view.pointerTarget, camera)),
                                  90 * static_cast<float>(step.PointerRotation));
    m_finger->SetActive(true);
    auto& animation = PointerAnimation(step, view.additionalIndex);
    auto puppet = m_finger->FindInChildren<Puppet>();
    if (puppet && !animation.empty()) puppet->Set(animation, /*loop=*/true);
}

const std::string& CustomisableTutorialPopup::PointerAnimation(const TutorialStep& step, int additionalIndex) const {
    // An arrow has one animation whatever the step is; the choices below are for the other
    // pointer.
    if (step.PointerType == PointerType::Arrow) return m_arrowAnimationName;
    if (step.StepType == TutorialStepType::ExplodeBooster) {
        // In this step type the index selects the animation: 0 and 1 have their own, and any other
        // value gets the last one.
        if (step.TargetIndex == 0) return m_fingerTapHorizontalAnimationName;
        return step.TargetIndex == 1 ? m_fingerTapCrossAnimationName : m_fingerTapGuskAnimationName;
    }
    // Only index 0 of a step aimed at a level object gets the comet animation. Whatever is left
    // falls back to the match animation.
    bool aimsFirstPowerUp = step.StepType == TutorialStepType::TargetLevelObject && additionalIndex == 0;
    return aimsFirstPowerUp ? m_fingerTapCometAnimationName : m_fingerTapMatchAnimationName;
}

void CustomisableTutorialPopup::DestroyFinger() {
    // The member is emptied first, so repeated calls destroy a finger only once.
    if (auto finger = std::exchange(m_finger, nullptr)) Destroy(finger);
}

COMPONENT(CustomisableTutorialPopup);

}  // namespace game::hud
