// The small pieces from which the audio debugger's views are made.
#pragma once
#include "audio/parameters/ParameterKind.h"
#include "devtools/audio/Report.h"

namespace game::audio {

class AudioNode;
class AudioParameter;
class ControlModes;

struct RuntimeGUI {
    // Returns a button that flips the flag, the label, and the further items of the same line.
    static Report::Line Foldout(bool& isOpen, std::string label, std::optional<Color> textColor = {},
                                std::optional<float> width = {}, Report::Line beforeEndLine = {});
    static void SelectNode(const Ref<AudioNode>& audioNode);
    static Area GetMinimumBoundingRect(const Area& rectA, const Area& rectB);

    static inline Action<const Ref<AudioNode>&> OnNodeSelection;
};

struct AudioNodeGUI {
    static void ShowParameterDescriptionBox(Report& report, std::string descriptionText);
    static void ShowWarningTextOrButton(Report& report, std::string text, Action<> optionalButtonAction = {});
    static void ShowSeparatorLine(Report& report);
    static bool ShowSectionGap(Report& report, bool& isOpen, std::string titleText, Report::Line headerControls = {});
    static void ShowDescriptionFor(Report& report, ParameterKind kind, const AudioNode& audioNode,
                                   const ControlModes& controlModes);
    static void ShowDescriptionFor(Report& report, const AudioParameter& audioParameter, const AudioNode& audioNode);
};

}  // namespace game::audio
