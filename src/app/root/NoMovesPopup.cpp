// NoMovesPopup: says that no moves are left, and gives the level up. Nothing is for sale yet.
// Stands in for the real popup of the lost level, and goes when that arrives.
#include "engine/core/Game.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/ILossAversion.h"

namespace game::root {

using contracts::IPlayerStatistics;

// The popup is its own loss aversion handler, so a level that asks for one gets this object back.
// The course is short: OnStart() runs GiveUp(), which waits, tells the listeners of m_giveUp and
// closes.
class NoMovesPopup : public ui::Popup, public contracts::IOutOfMovesPopup, public contracts::ILossAversionFlowHandler {
public:
    void OnStart() override { StartRoutine(GiveUp()); }

    // The back key has no effect, so the wait in GiveUp() runs its full time.
    void BackButtonPress() override {}

    void SelectAdPlacement(bool, bool) override {}

    bool IsAdsButtonAvailable() override { return false; }

    // The task is already complete, so a caller that awaits it goes on at once.
    Task<> SetupExtraMovesAsync(int, int, Ref<IPlayerStatistics>) override { return CompletedTask(); }

    void SetDifficultySkin(records::DifficultyLabelType) override {}

    Actions<>& Callback1() override { return m_buy; }

    Actions<>& Callback2() override { return m_giveUp; }

    Actions<bool>& CallbackExtraMoves() override { return m_video; }

    Ref<ILossAversionFlowHandler> LossAversionFlowHandler() override { return this; }

    void CloseWithCelebration(Action<> callback, bool) override {
        Close();
        callback();
    }

    Action<>& ShopCloseCallback() override { return m_shopClosed; }

    Action<>& ShopOpenCallback() override { return m_shopOpened; }

    void SendAnalytics(records::LossAversionPlayerAction) override {}

    void InitLossAversionFlow(const Ref<IPlayerStatistics>&, Action<> onLossAversionEndCallback,
                              records::DifficultyLabelType, records::LossAversionState) override {
        // Only the callback for the end is kept. A second call replaces the first one's.
        m_end = std::move(onLossAversionEndCallback);
    }

    void AdvanceState() override {
        // The member is emptied before the call. A second AdvanceState() then does nothing, and a
        // callback that starts a new flow does not lose the one it has just set.
        if (auto end = std::exchange(m_end, {})) end();
    }

private:
    Routine GiveUp() {
        co_await Seconds(1.5f);  // to be read
        m_giveUp();
        Close();
    }

    Actions<> m_buy, m_giveUp;
    Actions<bool> m_video;
    Action<> m_shopClosed, m_shopOpened, m_end;
};

COMPONENT(NoMovesPopup);

}  // namespace game::root
