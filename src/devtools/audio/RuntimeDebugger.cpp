/*
 * Runs the debugger window: it rebuilds two reports, state and log, and hands them to two
 * ReportViews. OnFrame triggers this after a quarter of a second, or sooner when the repaint cycle
 * of SummaryViewer has moved on, as after a button press.
 */
#include "devtools/audio/RuntimeDebugger.h"

#include "audio/Core.h"
#include "devtools/audio/ReportView.h"
#include "devtools/audio/SummaryViewer.h"
#include "engine/scene/Scene.h"

namespace game::audio {

static constexpr double REFRESH_SECONDS = 0.25;
static constexpr float MARGIN = 10;

void RuntimeDebugger::ShowWindow() { Core::ShowRuntimeDebugger(); }

void RuntimeDebugger::Describe(Fields& f) {
    f("m_stateColumn", m_stateColumn)("m_logColumn", m_logColumn);
    f.Operation("Close", this, &RuntimeDebugger::Close);
}

void RuntimeDebugger::OnStart() {
    // Applies just to a window without a parent; one placed under another object is left to that
    // object's lifetime.
    if (!Owner()->Parent()) Scenes::Keep(Owner());
    m_stateColumn->OnButtonUsed = m_logColumn->OnButtonUsed = &SummaryViewer::RequestRepaint;
    Refresh();
}

void RuntimeDebugger::OnFrame() {
    // Unscaled time keeps the window refreshing when the game's time is slowed or paused.
    if (Time::Unscaled() >= m_nextRefresh || m_shownRepaintCycle != SummaryViewer::RepaintCycle()) Refresh();
}

// Disabling the window destroys it, so it cannot be hidden and enabled again later.
void RuntimeDebugger::OnDisabled() { Close(); }

void RuntimeDebugger::Close() { Destroy(Owner()); }

void RuntimeDebugger::Refresh() {
    // Comes before Show, which takes its width from the parents placed here.
    PlaceColumns();
    SummaryViewer::Update();
    Report state, log;
    SummaryViewer::ShowView(state, log);
    m_stateColumn->Show(state);
    m_logColumn->Show(log);
    m_nextRefresh = Time::Unscaled() + REFRESH_SECONDS;
    // Read last, so a repaint requested while the reports were being written does not trigger
    // another refresh on the next frame.
    m_shownRepaintCycle = SummaryViewer::RepaintCycle();
}

// An upright screen is too narrow for two columns, so they are stacked there.
void RuntimeDebugger::PlaceColumns() {
    auto state = m_stateColumn->Owner()->Parent(), log = m_logColumn->Owner()->Parent();
    Vec2 size = state->Parent()->Rect().Size();
    // A square area counts as upright. There the state takes the upper 55 percent and the log the
    // lower 45.
    bool isWide = size.x > size.y;
    state->Rect().SetAnchors(isWide ? Vec2{0, 0} : Vec2{0, 0.45f}, isWide ? Vec2{0.5f, 1} : Vec2{1, 1});
    log->Rect().SetAnchors(isWide ? Vec2{0.5f, 0} : Vec2{0, 0}, isWide ? Vec2{1, 1} : Vec2{1, 0.45f});
    for (auto& column : {state, log}) column->Rect().SetOffsets({MARGIN, MARGIN}, {-MARGIN, -MARGIN});
}

COMPONENT(RuntimeDebugger);

}  // namespace game::audio
