#include "events/kinds/league/LeaguesTutorialWindow.h"

#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "events/kinds/league/LeaguesDataProvider.h"
#include "events/kinds/league/LeaguesTutorialController.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/skins/LeagueAssets.h"

namespace game::events::league {

using runtime::Show;

void TutorialObjectsHighlightWindow::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_skipButton, m_skipAllButton, m_container, m_tutorialArea, m_arrow, m_tutorialText);
}

void TutorialObjectsHighlightWindow::OnModelUpdate(const Ref<ITutorialHighlightModel>& model) {
    if (!m_skipAllButton) return;
    m_skipAllButton->OnClick().Clear();
    m_skipAllButton->OnClick().Add([onDone = model->OnDone] {
        if (onDone) onDone();
    });
}

Task<> TutorialObjectsHighlightWindow::HighlightAsync(CancelToken ct) {
    Ref<TutorialObjectsHighlightWindow> self = this;
    auto model = Model();
    if (!model) throw Error("A highlight needs a model.");
    Show(m_container, true);
    for (auto& object : model->HighlightObjects) Lift(object);
    if (m_tutorialText) m_tutorialText->SetText(model->TutorialText);
    if (m_tutorialArea) m_tutorialArea->SetLastSibling();

    auto button = m_skipButton;
    auto objects = model.As<TutorialObjectsHighlightModel>();
    auto target = model.As<TutorialButtonHighlightModel>();
    Show(m_skipButton, !target);
    if (target) {
        button = model->HighlightObjects.front()->FindInChildren<Button>();
        PointAt(*target);
    } else if (objects && objects->MoveSkipButton && m_skipButton) {
        m_skipButton->Owner()->SetLastSibling();
    }
    if (m_skipAllButton) m_skipAllButton->Owner()->SetLastSibling();
    if (button) m_tap = button->OnClick().Add([this] { m_isDone = true; });

    co_await WaitUntil([self, ct] { return !self || self->m_isDone || ct.IsCancelled(); });
    if (self) CloseImmediate();
}

void TutorialObjectsHighlightWindow::Lift(const Ref<Entity>& object) {
    if (!object) return;
    auto parent = object->Parent();
    if (!parent) return LogError("Highlight object has no parent");
    if (auto layout = m_lifted.empty() ? parent->Find<LayoutGroup>() : nullptr; layout && layout->IsEnabled()) {
        m_layoutGroup = layout;
        layout->SetEnabled(false);
    }
    m_lifted.push_back({object, parent, object->SiblingIndex()});
    Vec2 size = object->Rect().Size();
    object->SetParent(m_container, Keep::World);
    object->Rect().SetSize(size);
}

void TutorialObjectsHighlightWindow::PointAt(const TutorialButtonHighlightModel& model) {
    if (!m_arrow) return;
    Show(m_arrow, true);
    m_arrow->SetParent(model.HighlightObjects.front(), Keep::Local);
    m_arrow->Rect().SetAnchoredPosition(model.ArrowOffset);
    m_arrow->SetAngle(model.ArrowRotation);
}

// What is lifted goes back however the window closes, or it would be destroyed with it.
void TutorialObjectsHighlightWindow::OnDisappearing() {
    m_isDone = true;
    m_tap.Dispose();
    PutBack();
    Popup::OnDisappearing();
}

void TutorialObjectsHighlightWindow::PutBack() {
    if (m_arrow) {
        m_arrow->SetParent(Owner(), Keep::Local);
        Show(m_arrow, false);
    }
    for (auto& [object, parent, siblingIndex] : std::exchange(m_lifted, {})) {
        if (!object || !parent) continue;
        Vec2 size = object->Rect().Size();
        object->SetParent(parent, Keep::World);
        object->Rect().SetSize(size);
        object->SetSiblingIndex(siblingIndex);
    }
    if (auto layout = std::exchange(m_layoutGroup, nullptr)) layout->SetEnabled(true);
    Show(m_container, false);
}

// --- the window of the league's tutorial

Ref<LeaguesTutorialWindow> LeaguesTutorialWindow::Open(LeaguesDataProvider& provider, TutorialState state) {
    auto templates = provider.GetTemplates();
    auto original = templates ? templates->m_leagueTutorialPopupTemplate : nullptr;
    auto window = original ? ui::PopupHost::Show<LeaguesTutorialWindow>(original->Find<ui::Popup>()) : nullptr;
    if (window && window->m_stateSwitcher) window->m_stateSwitcher->ChangeState(ToString(state));
    return window;
}

void LeaguesTutorialWindow::Describe(Fields& f) {
    TutorialObjectsHighlightWindow::Describe(f);
    STORED(m_stateSwitcher);
    f.Operation("ClickSkipButton", this, &LeaguesTutorialWindow::ClickSkipButton);
    f.Operation("ClickPlayButton", this, &LeaguesTutorialWindow::ClickPlayButton);
}

bool LeaguesTutorialWindow::ShowPopupPreview(int state) {
    static const char* const TEXTS[] = {"LeaguesTutorialTab", "LeaguesTutorial0", "LeaguesTutorial1",
                                        "LeaguesTutorial2",   "LeaguesTutorial3", "LeaguesTutorial4"};
    if (state >= std::ssize(TEXTS)) return false;
    m_stateSwitcher->ChangeState(ToString(static_cast<TutorialState>(state)));
    SetModel(New<TutorialObjectsHighlightModel>(std::vector<Ref<Entity>>(),
                                                LeaguesTutorialController::TextOf(TEXTS[state]), Action<>()));
    HighlightAsync(DestroyToken()).Forget();
    return true;
}

void LeaguesTutorialWindow::ClickSkipButton() { m_leaguesTutorialController->SkipTutorial(); }

void LeaguesTutorialWindow::ClickPlayButton() {
    m_leaguesTutorialController->SkipTutorial();
    m_landingScreenManagement->AutoOpenPlayPopup(/*fromLandingScreen=*/false, Owner()->Name());
}

COMPONENT(TutorialObjectsHighlightWindow);
COMPONENT(LeaguesTutorialWindow);

}  // namespace game::events::league
