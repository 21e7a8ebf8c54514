/*
 * Drives the audio debugger window as a user would, inside a running level, and checks the report
 * it is built from. Events and node messages are raised in code, and the tests wait until the
 * window shows them. The report test needs no window.
 */
#include "devtools/audio/RuntimeDebugger.h"

#include "audio/Core.h"
#include "audio/nodes/AudioNode.h"
#include "devtools/audio/SummaryViewer.h"
#include "engine/app/Machine.h"
#include "journeys/Journey.h"

namespace game::audio {
namespace {

class RuntimeDebuggerTest : public Journey {
protected:
    void SetUp() override {
        Settings().checkScreens = false;  // This window is denser than the screens for players may be.
        Begin({.level = 2});
        EnterLevel();
        RuntimeDebugger::ShowWindow();
        Wait(0.1);
    }
};

TEST_F(RuntimeDebuggerTest, ThereIsOneWindowUntilItIsClosed) {
    // The window is already open from SetUp, so this call must not make a second one.
    RuntimeDebugger::ShowWindow();
    EXPECT_EQ(Scenes::FindAll<RuntimeDebugger>().size(), 1u);
    Tap("Runtime Audio Debugger/Close");
    Wait(0.1);
    EXPECT_FALSE(Scenes::Find<RuntimeDebugger>());
    RuntimeDebugger::ShowWindow();
    WaitForText("Real voices: 64");
}

TEST_F(RuntimeDebuggerTest, AMissingEventIsCountedAndCanBeCopiedFromAClosedGroup) {
    Core::PostEvent("nothing");
    WaitForText("Missing: 1");
    ExpectFinding("nothing");
    // Copying takes the lines of a closed group too and leaves it closed, so its name is not on
    // screen until the arrow is tapped.
    Tap("Log/copy[2]");
    EXPECT_EQ(Machine::Clipboard(),
              "Warnings 1\n\nFailedToFindAudioEvent, count 1, audio events: 1\n\tEvent: nothing\n\n");
    EXPECT_FALSE(Shows("FailedToFindAudioEvent"));
    Tap("Log/▶[2]");
    WaitForText("FailedToFindAudioEvent, count 1");

    Tap("Log/Debug[2]");
    // The two log levels are set apart from each other, so the console must stay at Warning.
    EXPECT_EQ(Core::LogLevelAudioLog, LogLevel::Debug);
    EXPECT_EQ(Core::LogLevelDeviceConsole, LogLevel::Warning);
}

TEST_F(RuntimeDebuggerTest, ANodeMessageIsCountedOnceUntilItIsRemoved) {
    auto node = New<AudioNode>();
    for (int i = 0; i < 2; ++i) SummaryViewer::StoreDebugInformationForNode(node, NodeMessageType::UndefinedCategory);
    SummaryViewer::StoreDebugInformationForNode(node, NodeMessageType::CategoryOverride);
    WaitForText("(1 node with a warning or error)");
    // The override stays stored but is not counted as a warning or error, so the count disappears
    // with the undefined category.
    SummaryViewer::RemoveDebugInformationFor(node, NodeMessageType::UndefinedCategory);
    Wait(0.1);
    EXPECT_FALSE(Shows("with a warning or error"));
    EXPECT_TRUE(SummaryViewer::IsThereDebugInformationFor(node, NodeMessageType::CategoryOverride));
}

TEST(ReportTest, AHiddenSectionIsCollectedButNotShown) {
    Report report;
    // Inner is open but lies inside a closed section, so it must stay hidden. The two rows are
    // Outer and After, while the text holds the whole report except the button.
    bool outer = false, inner = true;
    report.AddReportFoldout(outer, "Outer");
    report.AddReportFoldout(inner, "Inner");
    report.EndReportFoldout();
    report.ShowLine(Report::Line{{.Text = "button", .ButtonAction = [] {}}, {.Text = "text"}});
    report.EndReportFoldout();
    report.ShowLine("After");
    EXPECT_EQ(report.Text(), "\nOuter\n\nInner\n\ttext\nAfter\n");
    EXPECT_EQ(report.Rows().size(), 2u);
}

}  // namespace
}  // namespace game::audio
