// MechanicTutorialLayout: the content of the tutorial popup. It shows the element, and then a strip of pictures that
// says what to do with it. A slider shows the time of each stage.
#pragma once
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::contracts {
class IMechanicTutorialBundleHandler;
}

namespace game::hud {

struct MechanicTutorial;

class MechanicTutorialLayout : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnLateFrame() override;

    void Setup(const MechanicTutorial* tutorial, const Ref<contracts::IMechanicTutorialBundleHandler>& bundleHandler);
    void SyncUiParticlesToFirstImage();

    const std::vector<std::string>& Guids() const { return m_guids; }

private:
    float ShowElement(const MechanicTutorial& tutorial);  // Returns the scale that the picture grows to.
    void ShowObject(const Ref<Entity>& original, float scale);
    Ref<Entity> FillStrip(const MechanicTutorial& tutorial);
    void ShowSprite(const Ref<Image>& image, const std::string& name, const MechanicTutorial& tutorial);
    Routine WaitAndSwapImage(float scale, Ref<Entity> strip, bool handVisible);
    Routine WaitAndShowPointer(Ref<Entity> strip);
    Routine WaitAndAnimateSlider(Ref<Slider> slider, float duration);

    Ref<Image> m_firstImage;
    Ref<Entity> m_uiParticles;
    bool m_followFirstImage = true;
    std::vector<Ref<ui::LocalizedRichText>> m_titleText;
    Ref<ui::LocalizedRichText> m_descriptionText;
    Ref<Slider> m_slider1, m_slider2;
    Ref<Entity> m_secondStepTransform, m_secondStep2Transform;  // The strips of two and of three pictures.
    Ref<Image> m_secondStepImageOne, m_secondStepImageTwo;
    Ref<Image> m_secondStep2ImageOne, m_secondStep2ImageTwo, m_secondStep2ImageThree;
    Ref<Entity> m_pointerObject;

    Ref<Entity> m_animatedPointer;
    Ref<contracts::IMechanicTutorialBundleHandler> m_tutorialBundleHandler;
    std::vector<std::string> m_guids;
};

}  // namespace game::hud
