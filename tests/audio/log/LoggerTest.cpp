/*
 * Checks the path of a message from the logger to the console, the audio log and the summary kept
 * by Information. Messages may come from several threads and reach the readable log when a frame
 * runs, so the tests run a frame before they read it. The last test covers the ring buffer on its
 * own.
 */
#include "audio/AudioTreeTest.h"
#include "audio/log/AudioLogger.h"
#include "audio/log/Information.h"
#include "engine/app/Machine.h"

namespace game::audio {
namespace {

using LoggerTest = AudioTreeTest;

TEST_F(LoggerTest, EachSinkAppliesItsOwnThreshold) {
    RunFrames(25);
    auto& log = Logger::logger();
    log.Debug("unseen");
    log.Info({.Type = InfoType::AudioClipUsed, .AudioClipKey = "pop", .Number = 33});
    log.Warning("Something is odd.");
    ExpectWarning("[Audio] (LoggerTest) Something is odd.");
    Core::LogLevelAudioLog = LogLevel::Error;
    // The threshold applies at the time of logging: this message is missing from the text and from
    // the sum of 33, while the two logged before the change still appear after the next frame.
    log.Info({.Type = InfoType::AudioClipUsed, .Number = 1});
    EXPECT_EQ(Core::GetAudioLogAsText(), "");

    RunFrames(1);
    Core::CopyAudioLogToClipboard();
    // The time is 25 frames of 0.02 s. The debug message took no sequence number, so the count
    // starts at 0 with the info.
    EXPECT_EQ(Machine::Clipboard(),
              "#0, t:0.50s, l:Info, AudioClipUsed, Audio Clip Key: pop 33\n"
              "#1, t:0.50s, l:Warning, GenericWarning, Something is odd.\n");
    EXPECT_EQ(Information::GetRecord(InfoType::AudioClipUsed).Sum, 33);
    EXPECT_EQ(Information::GetRecord(InfoType::GenericWarning).Count, 0);
}

TEST_F(LoggerTest, TheSummaryCountsEventsAndListsContentNodesOnce) {
    auto leaf = Tone("pop", A, 0.02);
    Event(leaf);
    Load();
    Core::LogLevelAudioLog = LogLevel::Debug;
    Play("pop");
    // The message names the instance node of a playback, yet the summary lists leaf, the content
    // node behind it.
    Logger::logger().Info({.Type = InfoType::GenericInfo, .Node = Play("pop")->InstanceNode()});
    Listen(0.1);
    auto& executed = Information::GetRecord(InfoType::AudioEventExecuted);
    EXPECT_EQ(executed.AffectedAudioEvents.At("pop"), 2);
    EXPECT_EQ(executed.AffectedNodeActions.at(0).second, 2);
    for (auto type : {InfoType::AudioEventExecuted, InfoType::AudioEmitterStopped, InfoType::GenericInfo})
        EXPECT_TRUE(Information::GetRecord(type).AffectedAudioNodes == std::vector{leaf}) << ToString(type);
}

TEST_F(LoggerTest, TheLogKeepsTheNewestEntriesFromAnyThread) {
    auto report = [] {
        for (std::size_t i = 0; i < AudioLogger::CAPACITY; ++i) Logger::logger().Info("from a thread");
    };
    Logger::logger().Info("first");
    std::thread other(report);
    report();
    other.join();
    Logger::logger().Info("last");
    RunFrames(1);
    auto& entries = Logger::AudioLogger().LogEntries();
    ASSERT_EQ(entries.Count(), AudioLogger::CAPACITY);
    EXPECT_EQ(entries[0].Description, "from a thread");
    // With a capacity of 10000, 1 + 2 * 10000 + 1 messages carry the numbers 0 to 20001, and only
    // the newest 10000 are kept.
    EXPECT_EQ(entries[entries.Count() - 1].SequenceNumber, 20001);
}

TEST_F(LoggerTest, ARingBufferKeepsItsOrderThroughEveryChange) {
    RingBuffer<char> ring(3);
    auto text = [&] {
        std::string all;
        for (char c : ring) all += c;
        return all;
    };
    for (char c : std::string("ABCDE")) ring.Add(c);
    EXPECT_EQ(text(), "CDE");
    // A full ring first drops its oldest entry: C goes, then X lands at index 1 of DE. Later,
    // removing E from XEF frees one place, so G fits and only H pushes out X.
    ring.Insert(1, 'X');
    EXPECT_EQ(text(), "DXE");
    ring.Add('F');
    EXPECT_TRUE(ring.Remove('E'));
    for (char c : std::string("GH")) ring.Add(c);
    EXPECT_EQ(text(), "FGH");
    ring.ChangeCapacity(2);
    EXPECT_EQ(text(), "GH");
    EXPECT_THROW(ring[2], std::out_of_range);
}

}  // namespace
}  // namespace game::audio
