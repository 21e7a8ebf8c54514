// Decides whether the payment-services act applies, and shows how many of the player's coins were bought.
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/controls/PopupControlBase.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/osprin/Consents.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::shop {

using records::InventoryStrings;
using ui::PopupHost;

// Splits the player's coins into free, paid and total. The numbers are filled in by Setup, so it
// has to follow Show.
class CoinBalancePopup : public ui::PopupControlBase {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        f("m_freeCoinText", m_free.text)("m_freeCoinsTooltip", m_free.tooltip)("m_freeCoinsButton", m_free.button);
        f("m_paidCoinText", m_paid.text)("m_paidCoinsTooltip", m_paid.tooltip)("m_paidCoinsButton", m_paid.button);
        f("m_totalCoinText", m_total.text)("m_totalCoinsTooltip", m_total.tooltip)("m_totalCoinsButton",
                                                                                   m_total.button);
    }

    void Setup(const std::string& triggerPlace) {
        PopupHost::Instance()->SendPopupAnalytics(
            "CoinBalancePopup",
            analytics::AnalyticsUtils::GeneratePopupAnalytics("", "", "", /*autoTriggered=*/false, triggerPlace));
        auto count = [this](const std::string& id) {
            // A negative count is treated as 0, so no row can show less than nothing.
            return std::max(0, m_inventoryBase->GetItemCount(records::ItemType::Currency, id));
        };
        int total = count(InventoryStrings::CurrencyHardCoin);
        // The cap keeps the free row from going below 0. With 300 coins in all and 120 counted as
        // paid, 180 are free; with 500 counted as paid, paid shows 300 and free 0.
        int paid = std::min(count(InventoryStrings::CurrencyHardCoinPaid), total);  // Bought coins may be spent.
        m_free.Show(total - paid, "SERVICE_PAYMENT_ACT/FreeCoinsTooltip");
        m_paid.Show(paid, "SERVICE_PAYMENT_ACT/PaidCoinsTooltip");
        m_total.Show(total, "SERVICE_PAYMENT_ACT/TotalCoinsTooltip");
    }

private:
    // Keeps the three widgets of one line together, so that all three lines are filled by the same
    // code.
    struct Row {
        Ref<RichText> text;
        Ref<ui::TooltipControl> tooltip;
        Ref<Button> button;

        void Show(int coins, const char* explanationKey) const {
            text->SetText(std::to_string(coins));
            tooltip->SetData({{explanationKey}});
            // Setup may run again on the same popup, and without this each run would add one more
            // tooltip handler.
            button->OnClick().Clear();
            button->OnClick().Add(tooltip.Ptr(), &ui::TooltipControl::ShowTooltip);
        }
    };

    Row m_free, m_paid, m_total;
    Inject<inventory::InventoryBase> m_inventoryBase;
};

COMPONENT(CoinBalancePopup);

class ServicePaymentActProvider : public Object, public contracts::IServicePaymentActProvider {
public:
    bool IsServicePaymentActEnabled() override {
        auto parameters = m_gameParameters->Data();
        // The order of the checks sets the priority. Forced off beats forced on, so with both
        // flags set the answer is false. The platform is asked only when neither flag is set.
        if (parameters->ServicesPaymentActForcedDisabled) return false;
        return parameters->ServicesPaymentActForced || osprin::Consents::IsPaymentServicesActApplicable();
    }

    void ShowCoinBalancePopup(const std::string& triggerPlace) override {
        // Where the act does not apply the call does nothing, so callers need not check first.
        if (IsServicePaymentActEnabled()) PopupHost::Show<CoinBalancePopup>()->Setup(triggerPlace);
    }

private:
    Inject<parameters::GameParametersBase> m_gameParameters;
};

static void InstallServicePaymentAct(Container& c) {
    c.Single<ServicePaymentActProvider, contracts::IServicePaymentActProvider>();
}

INSTALLER("App", InstallServicePaymentAct);

}  // namespace game::shop
