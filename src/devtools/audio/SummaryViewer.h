// SummaryViewer: the body of the audio debugger. One column shows the engine's state, and the other its log.
#pragma once
#include "devtools/audio/NodeMessages.h"

namespace game::audio {

class SummaryViewer : public NodeMessages {
public:
    static void ShowView(Report& stateColumn, Report& logColumn);
    static void UpdateData();  // Rebuilds the lists of clip handles.
    static void Update();      // Requests a repaint when the summary of the log has changed.
    static void RequestRepaint();
    static int RepaintCycle();

    static inline Action<Report&> ShowSectionAssets;  // When it is set, it replaces the built-in assets section.
};

}  // namespace game::audio
