/*
 * Compares the screen's aspect ratio with the reference to adapt layouts.
 */
#include "framework/data/ScreenUtils.h"

#include "engine/core/Game.h"
#include "engine/render/Camera.h"

namespace game::data {

int ScreenUtils::CorrectedHeight() {
    float aspect = Screen::Aspect();
    // A 4:3 screen gives 1334 / 1.3333 = 1000.5, rounded up to 1001.
    return aspect < REFERENCE_ASPECT ? ToInt(std::ceil(ReferenceWidth / aspect)) : ReferenceHeight;
}

float ScreenUtils::AspectRatioCorrectionX() { return Screen::Aspect() / REFERENCE_ASPECT; }

float ScreenUtils::ExpandAspectRatioCorrectionX() { return std::max(1.0f, AspectRatioCorrectionX()); }

}  // namespace game::data
