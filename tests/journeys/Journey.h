// A journey is a test that reads like a player's story. It has all the steps of driver/Driver.h.
//   TEST_F(Journey, ThePlayerLeavesALevel) {
//       Begin({.level = 5});   EnterLevel();   Tap("Pause");   Tap("PausePopup/Exit");   WaitForScene("DezeroRava");
//   }
// It fails at a step that cannot be done, and on every finding that it did not expect.
#pragma once
#include <gtest/gtest.h>

#include "driver/Driver.h"

namespace game {

// A tier of an event's schedule that pays coins.
inline std::string CoinTier(int price, int coins) {
    return R"({"price":)" + std::to_string(price) + R"(,"items":[{"type":"Currency","id":"HardCoin","amount":)" +
           std::to_string(coins) + "}]}";
}

class Journey : public testing::Test, public driver::Driver {
protected:
    using Outcome = driver::Outcome;
    using View = driver::View;

    void TearDown() override {
        End();
        CollectFindings();
        for (auto& finding : m_unexpected) ADD_FAILURE() << "Finding: " << finding;
    }

    void ExpectFinding(const std::string& part) {
        CollectFindings();
        if (!std::erase_if(m_unexpected, [&](auto& finding) { return finding.find(part) != std::string::npos; }))
            ADD_FAILURE() << "No finding contains \"" << part << "\".";
    }

    void Win(int levels = 1) {
        for (; levels > 0; --levels) {
            EnterLevel();
            WinLevel();
        }
    }

    void WinAndGoHome(int levels = 1) {
        for (; levels > 0; --levels) {
            Win();
            GoHome();
        }
    }

    void TakeGifts() {
        WaitForPopup("DirectRewardsPopup");
        Tap("DirectRewardsPopup/Claim");
        WaitUntil("the gifts to leave", [&] { return !IsOpen("DirectRewardsPopup"); });
    }

    // The home screen also shows what the server's answer brings.
    void Settle() {
        GoHome();
        Sync();
        GoHome();
    }

    // The event is the first one of that list in the player's state.
    int ScoreOnServer(const std::string& list) { return static_cast<int>(StateOnServer()[list][0]["score"].AsInt()); }

    void CollectTokens(const std::string& list, int count) {
        for (int levels = 0; levels < 12 && ScoreOnServer(list) < count; ++levels) WinAndGoHome();
        ASSERT_GE(ScoreOnServer(list), count) << "Levels hold tokens.";
    }

    void Retype(const std::string& field, const std::string& text) {
        Tap(field);
        for (int i = 0; i < 24; ++i) PressKey("Backspace");
        Type(text);
    }

    template <class T> T Finish(Task<T> task) {
        WaitUntil("the end of a task", [&] { return task.IsDone(); });
        return task.Result();
    }

private:
    void CollectFindings() { std::ranges::copy(TakeFindings(), std::back_inserter(m_unexpected)); }

    std::vector<std::string> m_unexpected;
};

}  // namespace game
