// The frame in which a popup opens over a running level, without drawing. It may take a quarter of a frame, 4 ms.
#include "Compare.h"
#include "app/root/Application.h"
#include "core/level/facade/CoreManager.h"
#include "engine/app/App.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/ShopIAPBoughtPopup.h"
#include "meta/shop/ShopObject.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/IInventory.h"

using namespace game;
using namespace contracts;

namespace {

constexpr float STEP = 1 / 60.0f;
constexpr int LEVEL = 9;

// A game with a level in play for as long as the object lives. Static state is reset before the
// App and then the Application are built. At the end the Application goes first and the statics
// are reset next, while the App and the folder still exist, since members are destroyed after the
// destructor's body.
class RunningLevel {
public:
    RunningLevel() {
        StaticReset::RunAll();
        m_app.emplace();
        m_root.emplace();
        Scenes::Services()->Resolve<ICoreProgress>()->SetCurrentLevelNumber(LEVEL);
        m_root->PlayLevel();
        auto core = Scenes::Services()->Resolve<level::CoreManager>();
        while (!core->IsLevelRunning()) Frame::Run(STEP);
        m_app->Run(3);
    }

    ~RunningLevel() {
        m_root.reset();
        StaticReset::RunAll();
    }

private:
    ScratchFolder m_folder;
    // Optional, so that the constructor's body can reset the static state before either of the two
    // is built.
    std::optional<App> m_app;
    std::optional<root::Application> m_root;
};

// Shows the popup and runs the one frame that counts. The test is made at compile time, so a type
// that does not derive from ui::Popup need not have ShowPopupPreview.
template <class Popup> void OpenAndRunFrame() {
    auto popup = ui::PopupHost::Show<Popup>();
    if constexpr (std::is_base_of_v<ui::Popup, Popup>) popup->ShowPopupPreview(0);
    Frame::Run(STEP);
}

// Each round has a new game, so the time includes whatever a first opening has to load.
template <class Popup> void OpenFirstTime(benchmark::State& s) {
    for (auto _ : s) {
        s.PauseTiming();
        // Held in an optional so that reset can end the game while the clock is paused. A plain
        // local would be destroyed at the end of the loop body, with the clock running again.
        std::optional<RunningLevel> game(std::in_place);
        s.ResumeTiming();
        OpenAndRunFrame<Popup>();
        s.PauseTiming();
        game.reset();
        s.ResumeTiming();
    }
}

template <class Popup> void OpenAgain(benchmark::State& s) {
    RunningLevel game;
    // An untimed opening, so that the loop does not pay for what is loaded the first time.
    OpenAndRunFrame<Popup>();
    for (auto _ : s) {
        s.PauseTiming();
        ui::PopupHost::CloseAll(/*closeImmediately=*/true);
        Frame::Run(STEP);
        s.ResumeTiming();
        OpenAndRunFrame<Popup>();
    }
}

// The processor time of this thread, not time on the wall, so waiting and the work of other
// threads are left out. 2 s and 5 ns give 2,000,000,005.
double ThreadNanoseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e9 + static_cast<double>(time.tv_nsec);
}

// The shop builds its tiles over several frames, so its figure is the slowest frame until it has come to rest.
double SlowestFrameOfShop(benchmark::State& s) {
    constexpr int FRAMES = 30;
    // The clock is read before Show, so the first frame's figure includes the opening itself.
    double slowest = 0, start = ThreadNanoseconds();
    ui::PopupHost::Show<bases::ShopPopupBase>();
    for (int i = 0; i < FRAMES; ++i) {
        Frame::Run(STEP);
        double end = ThreadNanoseconds();
        // The exchange returns the old start and stores end in its place, so each frame is
        // measured from the end of the one before. Readings of 100, 130 and 190 give 30 and 60,
        // and the slowest is 60.
        slowest = std::max(slowest, end - std::exchange(start, end));
    }
    if (Scenes::FindAll<shop::ShopObject>().empty()) s.SkipWithError("The shop has no tiles.");
    ui::PopupHost::CloseAll(/*closeImmediately=*/true);
    Frame::Run(STEP);
    return slowest;
}

// Sets the figure itself, as the mean over the rounds, because the loop's own time also contains
// the building of the level. For opening again, the shop is opened once beforehand and that result
// is dropped.
template <bool isFirstTime> void OpenShop(benchmark::State& s) {
    double sum = 0;
    for (auto _ : s) {
        RunningLevel game;
        if (!isFirstTime) SlowestFrameOfShop(s);
        sum += SlowestFrameOfShop(s);
    }
    s.counters[Compare::FIGURE] = sum / static_cast<double>(s.iterations());
}

template <class Popup> Compare Opening(const std::string& name) {
    return {"first opening of " + name, &OpenFirstTime<Popup>, "opening it again", &OpenAgain<Popup>, /*rounds=*/2};
}

const Compare s_play = Opening<IGenericPlayPopup>("the play popup");
const Compare s_shop("the slowest frame of first opening the shop", &OpenShop<true>, "opening it again",
                     &OpenShop<false>, /*rounds=*/2);
const Compare s_complete = Opening<ILevelCompletePopup>("the celebration");
const Compare s_outOfMoves = Opening<IOutOfMovesPopup>("the out-of-moves popup");
const Compare s_pause = Opening<IPausePopup>("the pause popup");
const Compare s_chest = Opening<popups::ChestReceivedPopup>("the level-up chest");
const Compare s_bought = Opening<popups::ShopIAPBoughtPopup>("the purchase popup");

}  // namespace
