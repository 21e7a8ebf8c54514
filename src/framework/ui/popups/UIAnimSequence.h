// UIAnimSequence: a short animation of a piece of UI, described as data: steps one after another or together, each
// moving, turning, scaling, fading or switching one object below the player.
//   { "asset": "UIAnimSequence", "Elements": [
//       { "TargetPath": "Panel", "Duration": 0.3, "Actions": [ { "Type": "Scale", "Direction": "From", "Vector": [ 0.7,
//       0.7 ], "Easing": "OutBack" } ] } ] }
#pragma once
#include "engine/core/Curve.h"
#include "engine/scene/Assets.h"
#include "engine/tween/Ease.h"

namespace game::ui {

class UIAnimSequence : public ConfigAsset {
public:
    ENUM_MEMBER(ActionType, Move, RotateZ, Scale, Fly, Fade, Show, Hide, Event, Shake)
    ENUM_MEMBER(Direction, From, To)  // It leads from the given value to the present one, or back.
    ENUM_MEMBER(TravelDirection, Left, Right, Up, Down)

    struct SequenceAction {
        ActionType Type = ActionType::Move;
        Ease Easing = Ease::Linear;
        Vec2 Vector;      // Move: how far away it begins; Scale: the scale; Shake: how far it goes
        float Float = 0;  // RotateZ: degrees; Fly: the distance; Fade: alpha; Shake: how fast
        UIAnimSequence::Direction Direction = UIAnimSequence::Direction::From;
        // The Fly action uses it.
        UIAnimSequence::TravelDirection TravelDirection = UIAnimSequence::TravelDirection::Left;
        std::vector<std::string> Event;  // "Popup.Close": operations of the target or the nearest object above it
        game::Curve Curve;               // It serves if the easing is Curve.
        void Describe(Fields& f);
    };

    struct SequenceStep {
        bool LinkToPrevious = false;  // It then starts with the last step that is not linked, not after it.
        std::string TargetPath;       // It is below the player. The player's own name means itself.
        float Delay = 0, Duration = 0;
        std::vector<SequenceAction> Actions;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override { f("Elements", Elements); }

    std::string Name() const;  // Returns the last part of its path.

    std::vector<SequenceStep> Elements;
};

}  // namespace game::ui
