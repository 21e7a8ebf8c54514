// Corrections for layouts that were made for a screen of 1334 x 750.
#pragma once

namespace game::data {

class ScreenUtils {
public:
    static constexpr int ReferenceWidth = 1334, ReferenceHeight = 750;  // In pixels.
    static int CorrectedHeight();                 // The height of a layout that is 1334 wide, but at least 750.
    static float AspectRatioCorrectionX();        // Compares this screen's width with the reference.
    static float ExpandAspectRatioCorrectionX();  // The same, but at least 1.

private:
    static constexpr float REFERENCE_ASPECT = 1.7786666f;
};

}  // namespace game::data
