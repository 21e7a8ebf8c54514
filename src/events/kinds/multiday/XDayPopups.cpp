// What the player sees when a plant was bought, when it was watered, and when its days are over.
#include "events/kinds/multiday/XDayPopups.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "events/kinds/multiday/XDayOffersPurchasePopup.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "meta/popups/rewards/ShopIAPBoughtPopup.h"
#include "meta/shell/navigation/MainNavigationButtons.h"
#include "platform/payments/OsprinPayments.h"
#include "shared/assets/ContainerExtensions.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/controls/TemplateHolders.h"

namespace game::events::multiday {

using payments::PopupBundleSourceType;
using ui::Localizer;

// --- The tutorial

void RewardClaimTutorialPopup::Describe(Fields& f) {
    TutorialButtonHighlightPopup::Describe(f);
    STORED(m_tutorialTip, m_tutorialWarning);
}

void RewardClaimTutorialPopup::ShowTexts(int payoutDays) {
    m_tutorialTip->SetText(Localizer::Localize("SHOP/X_DAY_OFFER/TutorialTip", {{"days", payoutDays}}));
    m_tutorialWarning->SetText(Localizer::Localize("SHOP/X_DAY_OFFER/WarningText", {{"days", payoutDays}}));
}

COMPONENT(RewardClaimTutorialPopup);

namespace {

// --- Bought, and over. Both popups show the plant and name it.

template <class Base> class PlantPopup : public Base {
public:
    explicit PlantPopup(const char* headerKey) : m_headerKey(headerKey) {}

    void Describe(Fields& f) override {
        Base::Describe(f);
        STORED(m_text, m_plant);
    }

    void OnAwake() override {
        Base::OnAwake();
        auto option = m_dataProvider->GetCurrentPurchasedOption();
        m_text->SetText(Localizer::Localize(m_headerKey, {{"offer", m_dataProvider->GetOfferNameLocalized(option)}}));
        if (option) m_plant->Show(XDayOfferEventDataProvider::GetPlantStyle(option->optionId), PlantStates::Complete);
    }

private:
    const char* m_headerKey;
    Ref<RichText> m_text;
    Ref<PlantView> m_plant;
    Inject<XDayOfferEventDataProvider> m_dataProvider;
};

struct XDayPurchasePopup : PlantPopup<popups::ShopIAPBoughtPopup> {
    XDayPurchasePopup() : PlantPopup("SHOP/X_DAY_OFFER/PurchasePopupHeader") {}
};

struct XDayCompletePopup : PlantPopup<ui::PopupControlBase> {
    XDayCompletePopup() : PlantPopup("SHOP/X_DAY_OFFER/EventCompletePopupHeader") {}
};

// --- Watered

// Besides the coins, it shows the power-ups that are free until tomorrow, and sends them to the play button's page.
class XDayOfferClaimPopup : public popups::ShopIAPBoughtPopup {
public:
    void Describe(Fields& f) override {
        ShopIAPBoughtPopup::Describe(f);
        STORED(m_itemsPlaceholder, m_powerUpsRow);
    }

    void Close() override {
        if (!std::exchange(m_isClosing, true)) StartRoutine(FlyAndClose());
    }

protected:
    void OnSetup() override {
        for (auto powerUp : m_dataProvider->GetAvailableFreePowerUps()) {
            auto icon = Instantiate(m_itemsPlaceholder, m_itemsPlaceholder->Parent());
            m_sprites.push_back(m_spriteMapping->GetPowerUpShopSprite(ToString(powerUp)));
            icon->FindInChildren<Image>(Include::Inactive)->SetSprite(m_sprites.back());
            icon->SetActive(true);
        }
        m_powerUpsRow->SetActive(!m_sprites.empty());
    }

private:
    Routine FlyAndClose() {
        constexpr float SECONDS_BETWEEN_FLIERS = 0.3f;
        auto target = Scenes::Find<shell::MainNavigationButtonsPanel>();
        auto from = m_powerUpsRow->Position();
        m_powerUpsRow->SetActive(false);
        for (auto& sprite : target ? m_sprites : std::vector<Ref<Sprite>>()) {
            auto flight = New<records::TrophiesSpawnerData>();
            flight->FloaterImage = sprite;
            flight->Count = 1;
            flight->Parent = Owner()->Parent();
            flight->TargetPos = target->Owner()->Position();
            flight->StartPos = from;
            m_flyingTrophiesSpawner->SpawnFliersAsync(flight, {}, /*clearPrevious=*/false).Forget();
            co_await Seconds(SECONDS_BETWEEN_FLIERS);
        }
        ShopIAPBoughtPopup::Close();
    }

    Ref<Entity> m_itemsPlaceholder, m_powerUpsRow;
    std::vector<Ref<Sprite>> m_sprites;
    bool m_isClosing = false;
    Inject<XDayOfferEventDataProvider> m_dataProvider;
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;
    Inject<contracts::IFlyingTrophiesSpawner> m_flyingTrophiesSpawner;
};

// --- Over

// When the days are over, it thanks a player at home who missed no day since the last claim.
class XDayEndPopupHandler : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override {
        m_onState =
            m_dataProvider->CreateStateUpdateObservable()->Subscribe({this, &XDayEndPopupHandler::OnStateChanged});
    }

    void Dispose() override {
        m_tokenSource.Cancel();
        m_onState->Dispose();
    }

private:
    bool IsComplete() {
        auto state = m_dataProvider->GetCurrentEventState();
        return state == XDayEventStates::CompletedNoStreak || state == XDayEventStates::CompletedWithStreak;
    }

    void OnStateChanged(XDayEventStates) {
        if (IsComplete() && !std::exchange(m_isWaiting, true)) ShowEndPopupAsync(m_tokenSource.Token()).Forget();
    }

    Task<> ShowEndPopupAsync(CancelToken ct) {
        m_dataProvider->ConsumeAllPowerUps();
        co_await WaitUntil([] { return Scenes::Active()->Name() == "DezeroRava"; }, ct);
        m_isWaiting = false;
        auto& flags = m_dataProvider->PrefsStateDataContainer();
        auto bought = m_dataProvider->Purchase();
        if (!bought || !IsComplete() || flags.EndPopupHasBeenShown()) co_return;
        flags.SetEndPopupShown();
        if (bought->timesSkippedFromLastClaim == 0)
            m_popupService->ShowFromFactory<XDayCompletePopup>(
                [factory = Ref(m_popupFactory)] { return factory->Create(); });
    }

    bool m_isWaiting = false;
    CancelSource m_tokenSource;
    Ref<IDisposable> m_onState;
    Inject<XDayOfferEventDataProvider> m_dataProvider;
    Inject<Factory<XDayCompletePopup>> m_popupFactory;
    Inject<contracts::IPopupService> m_popupService;
};

// --- The templates of the offer's bundle

using Path = records::AssetBundleTemplatePath;

template <class T> Ref<T> Make(Container& c, Path ui::TemplatesConfig::* path) {
    return assets::ContainerExtensions::GetXDayOfferSceneObject<T>(c, *c.Resolve<ui::TemplatesConfig>().*path);
}

template <class T> void BindTemplate(Container& c, Path ui::TemplatesConfig::* path, const char* name = "") {
    c.SingleFrom<Factory<T>>(
        [path](Container& container) {
            return Factory<T>::Make([path, &container] { return Make<T>(container, path); });
        },
        name);
}

void InstallTemplates(Container& c) {
    using Config = ui::TemplatesConfig;
    BindTemplate<XDayRewardItemsHolder>(c, &Config::XDayRewardItemsHolderPath, "XDayHolderOld");
    BindTemplate<XDayRewardItemsHolder>(c, &Config::XDayNewRewardsItemsHolderPath, "XDayHolderNew");
    BindTemplate<XDayPurchaseOptionControl>(c, &Config::XDayPurchaseControlPath, "XDayPurchase");
    BindTemplate<XDayPurchaseOptionControl>(c, &Config::XDayRewardItemsShopHolderPath, "XDayShop");
    BindTemplate<XDayOffersPurchasePopup>(c, &Config::XDayOffersPurchasePopup);
    BindTemplate<RewardClaimTutorialPopup>(c, &Config::XDayRewardClaimTutorialPopupPath);
    BindTemplate<XDayCompletePopup>(c, &Config::XDayCompletePopupPath);

    using BoughtPopupFactory = Factory<contracts::IShopIAPBoughtPopup, PopupBundleSourceType>;
    c.SingleFrom<BoughtPopupFactory>([](Container& container) {
        return BoughtPopupFactory::Make(
            [&container](PopupBundleSourceType source) -> Ref<contracts::IShopIAPBoughtPopup> {
                if (source == PopupBundleSourceType::subscription_offer_purchase)
                    return Make<XDayPurchasePopup>(container, &Config::XDayPurchaseSucceedPopupPath);
                return Make<XDayOfferClaimPopup>(container, &Config::XDayOfferClaimedPopupPath);
            });
    });
    c.Single<XDayEndPopupHandler>();
}

COMPONENT(XDayPurchasePopup);
COMPONENT(XDayOfferClaimPopup);
COMPONENT(XDayCompletePopup);
INSTALLER("App", InstallTemplates);

}  // namespace
}  // namespace game::events::multiday
