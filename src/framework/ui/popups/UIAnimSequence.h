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
    ENUM_MEMBER(Direction, From, To)  // from the given value to the present one, or the other way
    ENUM_MEMBER(TravelDirection, Left, Right, Up, Down)

    struct SequenceAction {
        ActionType Type = ActionType::Move;
        Ease Easing = Ease::Linear;
        Vec2 Vector;      // Move: how far away it begins; Scale: the scale; Shake: how far it goes
        float Float = 0;  // RotateZ: degrees; Fly: the distance; Fade: alpha; Shake: how fast
        UIAnimSequence::Direction Direction = UIAnimSequence::Direction::From;
        UIAnimSequence::TravelDirection TravelDirection = UIAnimSequence::TravelDirection::Left;  // of Fly
        std::vector<std::string> Event;  // "Popup.Close": operations of the target or the nearest object above it
        game::Curve Curve;               // the easing, when that is Curve
        void Describe(Fields& f);
    };

    struct SequenceStep {
        bool LinkToPrevious = false;  // counts from the start of the last step that is not linked, not from its end
        std::string TargetPath;       // below the player; its own name stands for itself
        float Delay = 0, Duration = 0;
        std::vector<SequenceAction> Actions;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override { f("Elements", Elements); }

    std::string Name() const;  // the last part of its path

    std::vector<SequenceStep> Elements;
};

}  // namespace game::ui
