/*
 * Lets a monkey play the game with random steps and checks that it finds planted faults, has no
 * findings in short normal runs, and writes a script that repeats a run exactly. MonkeyTest
 * collects the steps and findings as text while the monkey plays. The last test is about the
 * worker processes that run jobs side by side.
 */
#include "driver/Monkey.h"

#include <gtest/gtest.h>

#include <csignal>

#include "driver/Script.h"
#include "driver/Workers.h"
#include "engine/files/Files.h"
#include "engine/scene/Content.h"
#include "tools/driver/TestPopup.h"

namespace game::driver {
namespace {

class MonkeyTest : public testing::Test {
protected:
    // The seed is set before the monkey is made, and both listeners are added before it begins, so
    // that the script also has the steps made while beginning.
    void Begin(uint64_t seed, int level) {
        game.Settings().seed = seed;
        monkey.emplace(game);
        monkey->onStep.Add([this](const std::string& step) { script += step + "\n"; });
        monkey->onFinding.Add([this](const std::string& finding) { findings += finding + "\n"; });
        monkey->Begin(level);
    }

    bool Found(const std::string& part) const { return findings.find(part) != std::string::npos; }

    // Members are destroyed in reverse order, so the game outlives the monkey that was made with
    // it.
    Driver game;
    std::optional<Monkey> monkey;
    std::string script, findings;
};

class MonkeySeedTest : public MonkeyTest, public testing::WithParamInterface<int> {};

TEST_P(MonkeySeedTest, AShortRunHasNoFinding) {
    Begin(GetParam(), /*level=*/0);
    monkey->Play(90);
    monkey->Finish();
    // A failure prints the findings with the steps that led to them, so that the run can be
    // repeated by hand.
    EXPECT_TRUE(findings.empty()) << findings << "\nThese steps repeat the run with tools/drive:\n" << script;
}

INSTANTIATE_TEST_SUITE_P(Seeds, MonkeySeedTest, testing::Values(1, 2, 3));

TEST_F(MonkeyTest, ItsScriptRepeatsTheRun) {
    Begin(4, 5);
    monkey->Play(40);
    // The next random number stands for the state of the generator. One draw more or less during
    // the repetition would change it even if the screen looked the same.
    auto end = std::pair(View::Describe(), Random::Shared().Next());
    // The monkey may have left the game offline or with a network fault, so both are put back
    // before the steps are repeated.
    game.SetOnline(true);
    game.Network().SetFault(Fault::None);
    for (auto line : Split(script, '\n')) RunStep(game, std::string(line));
    EXPECT_EQ(std::pair(View::Describe(), Random::Shared().Next()), end);
}

TEST_F(MonkeyTest, ItFindsACoveredCloseButton) {
    Begin(1, 5);
    // The steps are random and may leave the popup or the level, so the monkey gets three chances
    // with a fresh popup.
    for (int visit = 0; visit < 3; ++visit) {
        game.EnterLevel();
        auto popup = ShowTestPopup(COVER_OVER_CLOSE);
        monkey->Play(4);
        if (popup) popup->CloseImmediate();
    }
    EXPECT_TRUE(Found("TestPopup/Panel/Close is covered")) << findings;
}

TEST_F(MonkeyTest, ItFindsARemovedTextKey) {
    ScratchFolder changed;
    auto texts = Content::Read("texts/en-EN.json").value();
    // Renames the group HUD in a copy of the texts, so that its keys are missing. The 5 is the
    // length of "HUD" with its quotes.
    texts.replace(texts.find("\"HUD\""), 5, "\"GONE\"");
    ASSERT_TRUE(Files::Write(changed.Path() + "/texts/en-EN.json", texts));
    auto folders = Content::Folders(), withChange = folders;
    // The changed folder goes first so that its file is found before the normal one.
    withChange.insert(withChange.begin(), changed.Path());
    Content::SetFolders(withChange);

    Begin(1, 5);
    game.EnterLevel();
    monkey->Play(10);
    game.End();
    // The folders are shared by the whole process. They are put back before the expectation, so
    // that later tests read the normal texts.
    Content::SetFolders(folders);
    EXPECT_TRUE(Found("There is no text with the key HUD/")) << findings;
}

TEST_F(MonkeyTest, ItFindsAPopupThatCannotBeLeft) {
    Begin(1, 5);
    game.EnterLevel();
    game.PassTutorials();
    ShowTestPopup(R"({ "name": "Close", "PopupCloseButton": { "enabled": false } })");
    // With the close button disabled as well, the popup has no way out.
    ui::PopupHost::Instance()->SetDisableBackButton(true);
    monkey->Play(45);
    EXPECT_TRUE(Found("The player can do nothing in TestPopup")) << findings << script;
}

TEST(WorkersTest, ACrashEndsOnlyItsOwnJobAndKeepsWhatItSent) {
    std::vector<JobResult> results;
    // SIGKILL can't be caught, so job 1 ends with no chance to tidy up, and what it sent before
    // must still arrive. The others leave with _exit, which skips the exit handlers that the
    // process took over from the test. The line break inside the line must survive the transfer.
    auto work = [](int job) {
        SendLine("Job\n" + std::to_string(job));
        if (job == 1) std::raise(SIGKILL);
        _exit(0);
    };
    RunJobs(3, 2, work, [&](int, const JobResult& result) { results.push_back(result); });
    ASSERT_EQ(results.size(), 3u);
    // The index is the job number, so the results must come in the order of the jobs.
    for (int job = 0; job < 3; ++job) {
        EXPECT_EQ(results[job].lines, std::vector{"Job\n" + std::to_string(job)});
        EXPECT_EQ(results[job].failure.starts_with("The game crashed"), job == 1);
    }
}

}  // namespace
}  // namespace game::driver
