// Leads a new player through the album's tab, one tap at a time.
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "events/kinds/album/AlbumContracts.h"
#include "events/kinds/album/AlbumTab.h"
#include "events/kinds/album/SetPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "meta/shell/navigation/MainNavigationButtons.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IPopupService.h"

namespace game::events::album {
namespace {

constexpr float TAB_SECONDS = 0.5f, REWARD_SECONDS = 2;

// Darkens the screen, and lifts one button above it. Only a tap on that button closes it.
class NimbraAlbumNavigationTutorialPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_overlay, m_finger);
    }

    void Close() override {}

    void BackButtonPress() override {}

    void CloseImmediate() override {  // The button must not be destroyed with the popup.
        PutBack();
        Popup::CloseImmediate();
    }

    // Is cancelled if the popup goes away without a tap. The album may end meanwhile, and take the button with it.
    Task<> GuideTapAsync(Ref<Button> target) {
        m_target = target->Owner();
        co_await WaitUntil([this] { return !IsAppearing(); }, DestroyToken());
        if (m_target) Lift();
        auto isTapped = New<bool>(false);
        auto tap = m_target ? target->OnClick().Add([isTapped] { *isTapped = true; }) : Token();
        auto waiting = WaitUntil([=, this] { return *isTapped || !m_target || !m_parent; }, DestroyToken());
        co_await Settled(waiting);
        tap.Dispose();
        waiting.Result();
        CloseImmediate();
    }

private:
    void Lift() {
        m_parent = m_target->Parent();
        m_siblingIndex = m_target->SiblingIndex();
        // Without it, the other buttons would close the gap.
        if (auto layout = m_parent->Find<LayoutGroup>()) layout->SetEnabled(false);
        m_target->SetParent(m_overlay);
        m_finger->SetPosition(m_target->Position());
        // At the lower edge, it points down from above.
        auto screen = m_overlay->Rect().World();
        bool isLow = m_target->Position().y < Lerp(screen.min.y, screen.max.y, 0.3f);
        m_finger->SetLocalScale(isLow ? Vec2(1, -1) : Vec2(1, 1));
        m_finger->SetActive(true);
    }

    void PutBack() {
        auto parent = std::exchange(m_parent, nullptr);
        if (!parent || !m_target) return;
        m_target->SetParent(parent);
        m_target->SetSiblingIndex(m_siblingIndex);
        if (auto layout = parent->Find<LayoutGroup>()) layout->SetEnabled(true);
    }

    Ref<Entity> m_overlay, m_finger;
    Ref<Entity> m_target, m_parent;
    std::size_t m_siblingIndex = 0;
};

class AlbumGuidedRun : public Object, public INimbraAlbumGuidedRun {
public:
    // What is missing on the screen shortens the run. The album's flow blocks all other taps meanwhile.
    Task<> RunGuidedFtueAsync(CancelToken ct) override {
        if (auto tab = Scenes::Find<shell::NimbraAlbumNavigationButton>()) co_await GuideTapAsync(tab->Find<Button>());
        co_await Delay(TAB_SECONDS, ct);
        if (auto infogram = m_infograms->ShowInfogram()) co_await infogram->OnClosed();
        auto book = Scenes::Find<NimbraAlbumNavigationTabMain>();
        auto set = book ? book->GetFirstUnseenSetItem() : nullptr;
        if (!set) co_return;
        co_await GuideTapAsync(set->GetButton());
        co_await WaitUntil([] { return !ui::PopupHost::IsOpen<NimbraAlbumSetPopup>(); }, ct);
        auto total = Scenes::Find<NimbraAlbumTotalProgressBar>();
        auto reward = total ? total->ShowCompletionRewardTooltip() : nullptr;
        if (!reward) co_return;
        co_await Delay(REWARD_SECONDS, ct);
        if (reward) reward->Close();
    }

private:
    Task<> GuideTapAsync(Ref<Button> target) {
        auto original = m_contentProvider->GetNavigationTutorial();
        auto popup =
            original && target ? m_popupService->ShowFromBundle<NimbraAlbumNavigationTutorialPopup>(original) : nullptr;
        return popup ? popup->GuideTapAsync(target) : CompletedTask();
    }

    Inject<INimbraAlbumInfogramOpener> m_infograms;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
};

void InstallAlbumGuidedRun(Container& c) { c.Single<AlbumGuidedRun, INimbraAlbumGuidedRun>(); }

INSTALLER("App", InstallAlbumGuidedRun);
COMPONENT(NimbraAlbumNavigationTutorialPopup);

}  // namespace
}  // namespace game::events::album
