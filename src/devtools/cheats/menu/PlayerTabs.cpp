// The tabs about the player, the session and the help that levels give.
#include <fmt/format.h>

#include "devtools/cheats/log/ConsoleLog.h"
#include "devtools/cheats/menu/BaseCheatTab.h"
#include "devtools/cheats/menu/CheatPopups.h"
#include "devtools/cheats/menu/CheatWidgets.h"
#include "devtools/cheats/menu/TimeScaleCheats.h"
#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "engine/scene/Content.h"
#include "engine/text/RichText.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/LifeManager.h"
#include "meta/rewards/daily/DailyRewardsController.h"
#include "platform/osprin/Session.h"
#include "platform/payments/OsprinPayments.h"
#include "platform/playercomm/PlayerCommController.h"
#include "platform/sdk/OsprinServices.h"
#include "platform/sdk/OsprinSessionManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IPlayerManager.h"
#include "shared/contracts/IPowerUps.h"
#include "shared/difficulty/CoreModifiersManager.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/prefs/UserPreferences.h"

namespace game::devtools {

using namespace contracts;
using bases::GameLoaderBase;
using parameters::BuildConfig;
using parameters::EnvironmentDefines;

// Popups are closed at once and cleared before the login starts, so none of them stays over the
// game while the player is loaded anew.
static void LogInAgain() {
    ui::PopupHost::CloseAll(/*closeImmediately=*/true, /*clearOnClose=*/true);
    GameLoaderBase::LoaderInstance()->ReLogin(0);
}

static std::string OrNull(const std::string& id) { return id.empty() ? "null" : id; }

// Buttons that close the cheat popup first hand their work to CloseAndRun and capture the services
// they need instead of this tab. The others act while the popup stays open.
class GeneralCheatsTab : public BaseCheatTab {
public:
    void CreateWidgets() override {
        // The label holds the text as it was when the widgets were made. Copy builds the text
        // again, so after a change of login the two can differ.
        auto label = AddScrollInfoLabel(GetClientInfoLabelContent(), 2, 5);
        AddButton("Copy", [this] { CopyToClipboard(GetClientInfoLabelContent()); });
        AddButton("Flush queue", [this] { m_clientOperations->Flush(); });
        AddButton("Log in again", [] { CheatPopup::CloseAndRun(&LogInAgain); });
        // The order matters: the current user is deleted and the Osprin session forgets its player
        // before the new login, which would otherwise start while the old identity is still there.
        // The session manager is captured by itself, because the work runs after the request to
        // close the popup that holds this tab.
        AddButton("New player", [sessions = Ref(m_sessions)] {
            CheatPopup::CloseAndRun([sessions] {
                sessions->DeleteCurrentUser();
                osprin::Session::ForgetPlayer();
                LogInAgain();
            });
        });
        // The button is made without a text or an action, since its handler must refer to the
        // button itself. Each click moves to the next locale and then shows that locale as the
        // label.
        auto language = AddButton("", {});
        SetLabel(language, ui::Localizer::Instance()->CurrentLocale());
        language->OnClick().Add([language = language.Ptr()] {
            ui::Localizer::Instance()->NextLocale();
            SetLabel(Ref(language), ui::Localizer::Instance()->CurrentLocale());
        });
        AddToggle("Videos fail", m_osprinServices->DebugFailVideoReward,
                  [this](bool isOn) { m_osprinServices->DebugFailVideoReward = isOn; });
        AddToggle("Videos ready", m_osprinServices->DebugAdsAvailable,
                  [this](bool isOn) { m_osprinServices->DebugAdsAvailable = isOn; });
        // The switch and both speeds go through TimeScaleCheats, which stores them on the device
        // and applies them at once.
        AddToggle("Time scale (T)", m_timeScale->IsTimeScaleCheatEnabled(),
                  [this](bool isOn) { m_timeScale->SetTimeScaleCheatEnabled(isOn); });
        // The slow range ends at 1 and the fast one begins there, so normal speed is the border
        // between them. The limits are given to the input fields alone; the setters store the
        // number they get.
        AddLabeledNumberInputField("Slow", m_timeScale->TimeScaleAlternative0(), 0.05f, 1.0f,
                                   [this](float scale) { m_timeScale->SetTimeScaleAlternative0(scale); });
        AddLabeledNumberInputField("Fast", m_timeScale->TimeScaleAlternative2(), 1.0f, 20.0f,
                                   [this](float scale) { m_timeScale->SetTimeScaleAlternative2(scale); });
        // The queue is flushed right after the change, so that the operation does not wait there
        // for a later flush. Missing a day works the same way.
        AddButton("Next daily reward", [this] {
            m_dailyRewards->NextDay();
            m_clientOperations->Flush();
        });
        AddButton("Miss a day", [this] {
            m_dailyRewards->MissDay();
            m_clientOperations->Flush();
        });
        AddButton("Address for logs", [] {  // The log console sends there.
            constexpr auto KEY = ConsoleLog::UPLOAD_URL_KEY;
            OpenSetTextPopup("Address for logs", DeviceSettings::GetText(KEY), [](const std::string& address) {
                // Spaces around the address are cut off, as they easily come along when a text is
                // pasted.
                DeviceSettings::SetText(KEY, std::string(Trim(address)));
            });
        });
        AddButton("Age and features",
                  [] { ui::PopupHost::Show<FeatureEligibilityCheatPopup>()->OverrideSorting("Debug", 1); });
    }

    static void CopyToClipboard(const std::string& text) { Machine::SetClipboard(text); }

    // Builds the text from the current state at each call: first the profile, then the Osprin
    // identity or a line saying that there is no login, then the build and the payments handler.
    std::string GetClientInfoLabelContent() {
        auto user = m_playerManager->GetCurrentUser();
        std::string text = "PlayerProfile: " + (user.empty() ? "<default>" : user) + "\n";
        if (m_osprinServices->IsLoggedIn()) {
            // Being logged in does not guarantee a session or a player here. Without them the text
            // still appears, with "null" for both ids and "Not connected" for the networks.
            auto player = m_osprinServices->Session() ? m_osprinServices->Session()->GetCurrentPlayer() : nullptr;
            std::string networks;
            // Both branches yield a temporary map, which the loop keeps alive until it ends.
            // Without a player it is empty and the loop does nothing. Two networks are joined as
            // "A, B", because the comma is added only once there is text before it.
            for (auto& [network, id] : player ? player->Networks : std::map<NetworkProvider, std::string>())
                networks += (networks.empty() ? "" : ", ") + ToString(network);
            text += fmt::format("Osprin.PlayerID: {}\nOsprin.CustomerID: {}\nOsprin.Networks: {}\n",
                                OrNull(player ? player->PlayerId : ""), OrNull(player ? player->CustomerId : ""),
                                networks.empty() ? "Not connected" : networks);
        } else {
            text += "Not logged in to Osprin\n";
        }
        return text + fmt::format(
                          "Build.BundleID: {}\nBuild.Version: {}\nBuild.Number: {}\nBuild.Branch: {}\n"
                          "Build.Commit: {}\nBuild.Environment: {}\nBuild.PaymentProvider: {}\n"
                          "Payments handler: {}",
                          BuildConfig::PaymentBundleIdentifier(), BuildConfig::BuildVersion(),
                          EnvironmentDefines::BuildNumber(), EnvironmentDefines::GitBranch(),
                          EnvironmentDefines::GitCommit(), BuildConfig::Environment,
                          parameters::PaymentProviderDefines::GetPaymentProvider(), m_payments->GetInfo());
    }

private:
    Inject<IPlayerManager> m_playerManager;
    Inject<sdk::OsprinServices> m_osprinServices;
    Inject<sdk::OsprinSessionManager> m_sessions;
    Inject<payments::OsprinPayments> m_payments;
    Inject<server::ClientOperationManager> m_clientOperations;
    Inject<rewards::DailyRewardsController> m_dailyRewards;
    Inject<TimeScaleCheats> m_timeScale;
};

COMPONENT(GeneralCheatsTab);

class InventoryCheatTab : public BaseCheatTab {
public:
    void CreateWidgets() override {
        AddButton("+1 life", [this] { m_lifeManager->AddLives(1, records::AddLifeUpdateMode::Immediate, true); });
        AddButton("Unlock avatar", [this] {
            // The popup starts at 0, and 0 or less unlocks nothing. A positive number becomes the
            // item id as text, so 7 adds one avatar with the id "7".
            OpenSetValuePopup(0, [this](int avatar) {
                if (avatar > 0)
                    m_inventory->ApplyInventoryOperation(records::ItemType::Avatar, 1, std::to_string(avatar), {});
            });
        });
        AddButton("Unlock power-ups", [this] { m_powerUps->UnlockAllPowerUps(); });
        AddButton("Introduce them again", [this] { m_powerUps->CheatLockAllPowerUps(); });
        // The item rows come from the shop's sprite mapping. If that file can't be read, the tab
        // has just the fixed buttons above.
        if (auto file = Content::ReadShared("config/ShopSpriteMapping"))
            for (auto& row : (*file)["m_itemSprites"].Items())
                AddItemRow(std::string(row["type"].AsText()), std::string(row["id"].AsText()));
    }

private:
    // Makes a button that shows an item's count and opens a popup to set it. The inventory accepts
    // differences, so the wanted total is compared with the count present.
    void AddItemRow(const std::string& typeName, const std::string& id) {
        records::ItemType type;
        // Rows without an id or with an unknown type name can't be turned into an operation.
        // Avatars are left out because they have their own button above. The type is set only when
        // the parse succeeds, so this test must come before its first use.
        if (id.empty() || !TryParseEnum(typeName, type) || type == records::ItemType::Avatar) return;
        int count = std::max(m_inventory->GetItemCount(type, id), 0);
        bool isTimed = type == records::ItemType::Timed;  // Its count is the end of its time.
        // For a timed item the count is a moment and not an amount, so the button shows the id
        // alone.
        auto button = AddButton(isTimed ? id : fmt::format("{}: {}", id, count), {});
        // The handler is added after the button exists, because it needs the button to renew the
        // label.
        button->OnClick().Add([=, this, label = button.Ptr()] {
            // The count is read again at each click, since it may have changed after the row was
            // made. A timed item starts from 0, so the number typed is passed on whole as the
            // amount to add.
            int present = isTimed ? 0 : std::max(m_inventory->GetItemCount(type, id), 0);
            OpenSetValuePopup(present, [=, this, label = Ref(label)](int wanted) {
                // With 5 present, a wanted 8 gives +3 and a wanted 2 gives -3. A negative entry
                // counts as 0, so -2 gives -5 and empties the item.
                m_inventory->ApplyInventoryOperation(type, std::max(wanted, 0) - present, id, {});
                // The label is tested because the button may be gone by the time the popup is
                // answered. It shows the wanted count, limited to 0 as in the operation, and is
                // not read back from the inventory.
                if (label && !isTimed) SetLabel(label, fmt::format("{}: {}", id, std::max(wanted, 0)));
            });
        });
    }

    Inject<inventory::InventoryBase> m_inventory;
    Inject<economy::LifeManager> m_lifeManager;
    Inject<IPowerUpsTutorialDataContainer> m_powerUps;
};

COMPONENT(InventoryCheatTab);

class OsprinCheatTab : public BaseCheatTab {  // What the platform's services answer.
public:
    void CreateWidgets() override {
        // The first three buttons share this label, and each replaces what the one before it
        // showed.
        m_label = AddScrollInfoLabel("", 2, 8);
        AddButton("Adverts", [this] { m_label->SetText(m_osprinServices->OsprinAds()->GetAdsStatesPrint()); });
        AddButton("Payments", [this] { m_label->SetText(m_osprinServices->OsprinPayments()->GetInfo()); });
        AddButton("Profile fields",
                  [this] { m_label->SetText(m_osprinServices->GetProfileFields().Write(/*indented=*/true)); });
        AddButton("Consents", [this] {
            // The check starts once the popup has been told to close, and nothing here waits for
            // its result. The lambda holds the services, so it does not depend on this tab.
            CheatPopup::CloseAndRun([services = Ref(m_osprinServices)] { services->RunConsentCheckAsync().Forget(); });
        });
        using playercomm::PlayerCommControllerLogic;
        // The flag is static, so it keeps its value when this tab is closed and opened again.
        AddToggle("Messages stay unread", PlayerCommControllerLogic::CheatDoNotClaim,
                  [](bool isOn) { PlayerCommControllerLogic::CheatDoNotClaim = isOn; });
    }

private:
    Ref<RichText> m_label;
    Inject<sdk::OsprinServices> m_osprinServices;
};

COMPONENT(OsprinCheatTab);

class CoreModifiersCheatTab : public BaseCheatTab {  // Shows the help that a struggling player gets, and replaces it.
public:
    void CreateWidgets() override {
        m_summary = AddScrollInfoLabel("", 2, 6);
        ShowSummary();
        AddButton("Refresh", [this] { ShowSummary(); });
        AddButton("Clear all", [this] {
            m_manager->ClearAllActiveModifiers();
            ShowSummary();
        });
        // The override values are an optional dependency. Without them the tab ends here, with the
        // summary, Refresh and Clear all.
        if (!m_cheats) return;
        AddToggle("Override", m_cheats->OverridesEnabled, [this](bool isOn) {
            m_cheats->OverridesEnabled = isOn;
            ShowSummary();
        });
        // The number fields write straight to the shared override object and do not redraw the
        // summary. After a new window size, Refresh shows the count of lost attempts for it.
        AddLabeledNumberInputField("Fail window", m_cheats->WindowSizeForLevelFailsStatsChecker, 0, 100,
                                   [this](int levels) { m_cheats->WindowSizeForLevelFailsStatsChecker = levels; });
        AddLabeledNumberInputField("Booster size", m_cheats->BoosterSizeModifier, 0.0f, 5.0f,
                                   [this](float size) { m_cheats->BoosterSizeModifier = size; });
        AddLabeledNumberInputField("Round blast", m_cheats->GuskSizeModifier, 0.0f, 5.0f,
                                   [this](float size) { m_cheats->GuskSizeModifier = size; });
    }

private:
    // Writes one line for each modifier in the manager's list, green if it is active and grey if
    // not, and then the notes and the lost attempts.
    void ShowSummary() {
        std::string text;
        for (auto& modifier : m_manager->ActiveModifiers()) {
            text += modifier->IsActive() ? "<color=green>" : "<color=grey>";
            m_manager->AppendInfoString(*modifier, text);
            text += "</color>\n";
        }
        // This tests for an empty list, so it must come before the line on overrides is added. A
        // list with only inactive modifiers shows its grey lines instead.
        if (text.empty()) text = "<color=red>No modifier is active.</color>\n";
        if (m_cheats && m_cheats->OverridesEnabled) text += "<color=#DD00DD>The sizes below replace them.</color>\n";
        // Without the override object the window is 0, and the manager is asked for the fails in 0
        // levels.
        int window = m_cheats ? m_cheats->WindowSizeForLevelFailsStatsChecker : 0;
        m_summary->SetText(
            text + fmt::format("Lost attempts in the last {} levels: {}", window, m_manager->GetFailsAmount(window)));
    }

    Ref<RichText> m_summary;
    Inject<difficulty::CoreModifiersManager> m_manager;
    Inject<records::CoreModifierCheats> m_cheats{Optional};
};

COMPONENT(CoreModifiersCheatTab);

}  // namespace game::devtools
