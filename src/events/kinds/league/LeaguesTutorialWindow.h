// A window that dims the screen and lifts some of its live objects above that, so that a tutorial can explain them.
//   auto window = LeaguesTutorialWindow::Open(provider, TutorialState::Rewards);
//   window->SetModel(New<TutorialObjectsHighlightModel>(objects, text, skipAll));
//   co_await window->HighlightAsync(ct);            // The objects are back in their places.
#pragma once
#include "framework/ui/controls/PopupControlBase.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::landing {
class LandingScreenManager;
}

namespace game::events::league {

class LeaguesDataProvider;
class LeaguesTutorialController;

struct ITutorialHighlightModel : Object {
    std::vector<Ref<Entity>> HighlightObjects;
    std::string TutorialText;
    Action<> OnDone;  // The button that ends the whole tutorial calls this.
};

// The player goes on by a tap anywhere.
struct TutorialObjectsHighlightModel : ITutorialHighlightModel {
    TutorialObjectsHighlightModel(std::vector<Ref<Entity>> objects, std::string text, Action<> onDone) {
        HighlightObjects = std::move(objects);
        TutorialText = std::move(text);
        OnDone = std::move(onDone);
    }

    bool MoveSkipButton = true;  // If it is false, the lifted objects can still be touched.
};

// The player must tap the lifted button, which does its usual work, too.
struct TutorialButtonHighlightModel : ITutorialHighlightModel {
    TutorialButtonHighlightModel(const Ref<Entity>& button, std::string text, Action<> onDone) {
        HighlightObjects = {button};
        TutorialText = std::move(text);
        OnDone = std::move(onDone);
    }

    Vec2 ArrowOffset;
    float ArrowRotation = 0;  // In degrees. At 0 the arrow points upwards.
};

class TutorialObjectsHighlightWindow : public ui::PopupModelControlBase<ITutorialHighlightModel>,
                                       public contracts::ITutorialPopup {
public:
    void Describe(Fields& f) override;

    void BackButtonPress() override {}

    // It ends with the player's tap, with the window, or when it is cancelled, and never fails.
    Task<> HighlightAsync(CancelToken ct);

protected:
    void OnModelUpdate(const Ref<ITutorialHighlightModel>& model) override;
    void OnDisappearing() override;

private:
    struct Lifted {
        Ref<Entity> object, parent;
        std::size_t siblingIndex = 0;
    };

    void Lift(const Ref<Entity>& object);
    void PointAt(const TutorialButtonHighlightModel& model);
    void PutBack();

    Ref<Button> m_skipButton, m_skipAllButton;
    Ref<Entity> m_container, m_tutorialArea, m_arrow;
    Ref<RichText> m_tutorialText;
    std::vector<Lifted> m_lifted;
    Ref<LayoutGroup> m_layoutGroup;  // It arranges nothing while its children are lifted.
    Token m_tap;
    bool m_isDone = false;
};

ENUM(TutorialState, LeaguesTab, LeaderboardIntro, LeagueUp, Rewards, RankIcon, RanksIntro, HighlightOnly)

class LeaguesTutorialWindow : public TutorialObjectsHighlightWindow {
public:
    static Ref<LeaguesTutorialWindow> Open(LeaguesDataProvider& provider,
                                           TutorialState state);  // Null without a league.

    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;
    void ClickSkipButton();
    void ClickPlayButton();  // Also opens the popup of the next level.

private:
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Inject<LeaguesTutorialController> m_leaguesTutorialController;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
};

}  // namespace game::events::league
