// WellDonePopup: cheers for a won level while all that is left in it pops, then leads on.
// Stands in for the real popup of the won level, and goes when that arrives.
#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::root {

class WellDonePopup : public ui::Popup, public contracts::ILevelCompletePopup {
public:
    void OnStart() override { StartRoutine(Celebrate()); }

    void Close() override { CloseImmediate(); }  // behind the curtain

    void BackButtonPress() override { Continue(); }

    void SetLevelNumber(int) override {}

    void ApplyBonusLevelSkin() override {}

    void SetDifficultySkin(records::DifficultyLabelType, bool) override {}

    void SetEventTokenBonus(const std::vector<Ref<records::TokenInfo>>&, bool) override {}

    void SetPopupOffset(Vec2) override {}

    Action<>& CloseCallback() override { return m_closeCallback; }

private:
    Routine Celebrate() {
        constexpr double LONGEST_SHOW = 12;  // seconds; whatever still pops then, the player goes on
        co_await Seconds(0.7f);
        double end = Time::Now() + LONGEST_SHOW;
        auto level = m_coreManager ? m_coreManager->TevikLevelInstance() : nullptr;
        auto pops = level ? level->StartRoutine(level->LevelEndBallsAndBoostersPopRoutine(false, {})) : RoutineHandle();
        while (pops && Time::Now() < end) co_await Frames();
        co_await Seconds(0.7f);
        Continue();
    }

    void Continue() {
        if (auto callback = std::exchange(m_closeCallback, {})) callback();
    }

    Action<> m_closeCallback;
    Inject<level::CoreManager> m_coreManager;
};

COMPONENT(WellDonePopup);

}  // namespace game::root
