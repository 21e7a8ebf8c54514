// RuntimeDebugger: a window over the whole game that shows the state of the audio engine.
//   audio::Core::ShowRuntimeDebugger();      or:  tools/picture devtools/audio/RuntimeDebugger
#pragma once
#include "engine/scene/Entity.h"

namespace game::audio {

class ReportView;

class RuntimeDebugger : public Component {
public:
    static void ShowWindow();  // There is at most one window.

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisabled() override;
    void Close();

private:
    void Refresh();
    void PlaceColumns();

    Ref<ReportView> m_stateColumn, m_logColumn;
    double m_nextRefresh = 0;
    int m_shownRepaintCycle = 0;
};

}  // namespace game::audio
