// CustomisableTutorialPopup: one step of a tutorial. Its overlay darkens the board and catches all presses; above that
// it shows a hint, a character and a pointer.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/Tutorial.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::hud {

class InputPassthrough;

using TutorialStep = records::TutorialData::TutorialStep;

// The character that sits on the hint box, and shows and hides with it.
class CustomisableTutorialPopupCharacters : public Component {
public:
    static constexpr const char* DefaultAnimation = "Loop_Tutorial_Basic";
    static constexpr const char* GoalsAnimation = "Loop_Tutorial_PointingUp";
    static constexpr const char* UserInteractionAnimation = "Loop_Tutorial_PointingDown";

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;

    void SetupAnimation(const TutorialStep& step);
    void TryPlayAnimation(const std::string& animationName);

private:
    Ref<Entity> m_popupContent, m_currentCharacter;
    Vec2 m_offset;
    Ref<Puppet> m_skeletal;
    float m_activationCheck = 0;  // Seconds until the character may show again.
};

class CustomisableTutorialPopup : public ui::Popup, public contracts::ICustomisableTutorialPopup {
public:
    ENUM_MEMBER(Image, None, Rusk, Quillo, Gusk)

    struct StepView {
        bool showTapToContinue = false;
        Ref<Entity> pointerTarget;
        Ref<Camera> pointerTargetReferenceCamera;  // This camera sees the board, and the pointer.
        int additionalIndex = -1;                  // The index of the selected power-up.
        bool clearBackground = false;              // The overlay neither darkens the board nor catches presses.
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void BackButtonPress() override {}  // A step ends only by the action that it asks for.

    void OnPointerDown(Pointer& pointer) override;

    void Setup(Image image, const TutorialStep& step, const StepView& view);
    void Setup(const Ref<Sprite>& image, const TutorialStep& step, const StepView& view);
    void Setup();  // Shows only the dark background.

    void SetFadeColorTarget(Color color) { m_fadeTargetColor = color; }

    void ClearFadeColor() { m_fadeTargetColor = {0, 0, 0, 0}; }

    void HideInfoPopup() { m_popupTransform->SetActive(false); }

    void DestroyFinger();
    void AdaptPopupHeight();

    const Ref<hud::InputPassthrough>& InputPassthrough() const { return m_inputPassthrough; }

protected:
    void OnDisappearing() override;

private:
    struct ImageSpritePair {
        Image ImageKey = Image::None;
        Ref<game::Sprite> Sprite;

        void Describe(Fields& f) { f("ImageKey", ImageKey)("Sprite", Sprite); }
    };

    void FollowTarget(const TutorialStep& step, Vec2 targetOnScreen);
    void ShowPointer(const TutorialStep& step, const StepView& view);
    const std::string& PointerAnimation(const TutorialStep& step, int additionalIndex) const;

    Ref<Entity> m_popupTransform, m_fingerTemplate, m_imageContainer, m_speechBubbleTail;
    Ref<LayoutGroup> m_verticalLayoutGroup;
    Ref<game::Image> m_overlay, m_image;
    Ref<ui::LocalizedRichText> m_text, m_tapText;
    std::vector<ImageSpritePair> m_images;
    Ref<CustomisableTutorialPopupCharacters> m_skeletalBirdAnimations;
    Ref<hud::InputPassthrough> m_inputPassthrough;
    std::string m_delayedAppearAnimName;
    Color m_fadeColor{0, 0, 0, 0.5f};
    float m_fadeSpeed = 5;
    std::string m_arrowAnimationName = "Arrow", m_fingerTapMatchAnimationName = "Tap";
    std::string m_fingerTapCometAnimationName = "Tap_Big", m_fingerTapHorizontalAnimationName = "Rusk";
    std::string m_fingerTapCrossAnimationName = "Yellow", m_fingerTapGuskAnimationName = "Gusk";

    Color m_fadeTargetColor{0, 0, 0, 0};
    Ref<Entity> m_finger;  // It is an object of the level scene, drawn by the highlight camera.
};

}  // namespace game::hud
