// Gives the particles on its object the colour of the sprite "TutorialHighlight" below an image.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace game::ui {

class ParticleColorFromSprite : public Component {
public:
    void Describe(Fields& f) override;

    void OnStart() override { ApplyColorFromSprite(); }

    void ApplyColorFromSprite();

private:
    Ref<Image> m_polyImage;
    Color m_fallbackColor;
};

}  // namespace game::ui
