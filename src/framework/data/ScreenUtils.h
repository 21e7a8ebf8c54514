// Corrections for layouts that were made for a screen of 1334 x 750.
#pragma once

namespace game::data {

class ScreenUtils {
public:
    static constexpr int ReferenceWidth = 1334, ReferenceHeight = 750;  // pixels
    static int CorrectedHeight();                 // of a layout 1334 wide on this screen; never below 750
    static float AspectRatioCorrectionX();        // how much wider than the reference this screen is
    static float ExpandAspectRatioCorrectionX();  // the same, never below 1

private:
    static constexpr float REFERENCE_ASPECT = 1.7786666f;
};

}  // namespace game::data
