// BallRenderer draws a rolling ball under a light that does not turn. Only the part "#sign" of its drawing turns with
// the object; "#base" is drawn below it and "#shine" above. A sprite without these parts turns as a whole.
// In the colour-blind mode the part "#bold" replaces the sign and the shine, and it stays upright.
#pragma once
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

class BoardContrast;

class BallRenderer : public SpriteRenderer {
public:
    void Draw(Painter& painter) override;

    bool HasLayers() const override { return true; }

private:
    Ref<Sprite> m_partsOf, m_base, m_sign, m_shine, m_bold;
    Inject<BoardContrast> m_contrast{Optional};  // Only a level has one.
};

}  // namespace game::objects
