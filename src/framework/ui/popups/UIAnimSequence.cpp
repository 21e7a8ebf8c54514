/*
 * Lists the fields by which animation steps and their actions are read from data, and derives the
 * name by which a sequence is looked up.
 */
#include "framework/ui/popups/UIAnimSequence.h"

#include "engine/core/Game.h"

namespace game::ui {

void UIAnimSequence::SequenceAction::Describe(Fields& f) {
    f("Type", Type)("Easing", Easing)("Curve", Curve)("Vector", Vector)("Float", Float);
    f("Direction", Direction)("TravelDirection", TravelDirection)("Event", Event);
}

void UIAnimSequence::SequenceStep::Describe(Fields& f) {
    f("LinkToPrevious", LinkToPrevious)("TargetPath", TargetPath)("Delay", Delay)("Duration", Duration);
    f("Actions", Actions);
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path is the name.
std::string UIAnimSequence::Name() const { return Path().substr(Path().rfind('/') + 1); }

CONFIG_ASSET(UIAnimSequence);

}  // namespace game::ui
