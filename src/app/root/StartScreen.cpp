// StartScreen: the screen between levels, until there is a home screen. Its button opens the play popup.
#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::root {

using namespace contracts;
using ui::PopupHost;

// Shows the current level and the coins, and opens the play popup. Refresh() reads them afresh
// from the services, so it has to run after each change that should be seen. Coins report theirs
// by a signal, but Play() calls it itself after it has set the level back.
class StartScreen : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override {
        f("m_level", m_level)("m_coins", m_coins)("m_playLabel", m_playLabel);
        f.Operation("Play", this, &StartScreen::Play);
    }

    void OnStart() override {
        Signals::Connect<InventoryCoinsChangedEvent>(this, &StartScreen::Refresh);
        Refresh();
        m_levelSummary->SendCachedLevelSummaryAnalyticsIfAny();
        // The transition from the level may still cover the screen. It is closed last, when the
        // texts behind it are right.
        if (auto transition = PopupHost::GetOpenedPopup<ILevelTransitionPopup>()) transition->Close();
    }

    void OnDestroyed() override {
        Signals::Disconnect<InventoryCoinsChangedEvent>(this, &StartScreen::Refresh);
        SceneBehaviour::OnDestroyed();
    }

    void OnFrame() override {
        // With a popup open, the back key is left to that popup.
        if (Input::WasBackReleased() && !PopupHost::AnyPopupVisible()) PopupHost::Show<ui::ExitGamePopup>();
    }

    void Play() {
        if (PopupHost::AnyPopupVisible()) return;
        // Whoever has won all levels starts again at 1. This comes before Refresh() and the popup,
        // so that both find the new number.
        if (HasWonAll()) m_progress->SetCurrentLevelNumber(1);
        Refresh();
        PopupHost::Show<IGenericPlayPopup>();
    }

private:
    // The current level is the next one to play. With 40 levels, 40 is still open, and 41 means
    // that all are won.
    bool HasWonAll() { return m_progress->CurrentLevelNumber() > m_coreManager->TotalLevelCount(); }

    void Refresh() {
        m_level->SetText(ui::Localizer::Localize(HasWonAll() ? "LEVEL/allWon" : "LEVEL/number",
                                                 {{"level", m_progress->CurrentLevelNumber()}}));
        m_playLabel->SetText(HasWonAll() ? "LEVEL/onceMore" : "GENERIC/play");
        m_coins->SetText(std::to_string(m_inventory->GetCoins()));
    }

    Ref<RichText> m_level, m_coins;
    Ref<ui::LocalizedRichText> m_playLabel;
    Inject<ICoreProgress> m_progress;
    Inject<ICoreManager> m_coreManager;
    Inject<ILevelSummaryAnalyticsHandler> m_levelSummary;
    Inject<inventory::InventoryBase> m_inventory;
};

COMPONENT(StartScreen);

}  // namespace game::root
