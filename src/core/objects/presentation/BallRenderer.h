// BallRenderer: a sprite of a ball that rolls under light that stays where it is. Only the part "#sign" of its drawing
// turns with the object; "#base" lies below it and "#shine" above. A sprite without these parts turns as a whole.
#pragma once
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

class BallRenderer : public SpriteRenderer {
public:
    void Draw(Painter& painter) override;

    bool HasLayers() const override { return true; }

private:
    Ref<Sprite> m_partsOf, m_base, m_sign, m_shine;
};

}  // namespace game::objects
