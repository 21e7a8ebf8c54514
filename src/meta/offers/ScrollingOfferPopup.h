// The strip of offer banners below the out-of-moves popup. It shows one at a time, and scrolls by itself or by a swipe.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "framework/ui/scrolling/BaseScroller.h"
#include "shared/Forward.h"

namespace game::records {
struct ShopProductInFailScreenConfigData;
}

namespace game::parameters {
struct ScrollingOffersParameters;
}  // namespace game::parameters

namespace game::offers {

class FailShopProductBanner;
class IOfferStore;
class OfferBanner;
class OfferManager;
class ProductPopup;

// The dot that marks one screen of the strip, and jumps there when it is pressed.
class ScrollingBubble : public Component {
public:
    void Describe(Fields& f) override;

    bool IsActive() const { return m_isActive; }

    void SetActiveBubble(bool active);
    void OnPressed();

private:
    Ref<Image> m_bubbleImage;
    Ref<Sprite> m_imageActive, m_imageInactive;
    bool m_isActive = false;
};

class ScrollingOffersScroller : public ui::BaseScroller {
public:
    void Describe(Fields& f) override;

    void OnDestroyed() override { m_timer.Cancel(); }

    void OnDragBegin(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

    using BaseScroller::ScreenCount;
    bool CanAddBanner() const;
    void AddScreen(const Ref<Entity>& screen, bool keepWorldPosition = false) override;  // It adds a dot, too.
    void RemoveChild(int index) override;
    void ScrollImmediateTo(int index) override;

    bool IsAutoScrolling() const { return m_autoScrollingOn; }

    void StartAutoScrolling(bool addInitialDelay);  // It does nothing with fewer than two screens.
    void StopAutoScrolling();

    Actions<int> OnScreenShown;

protected:
    Routine ScrollToIndex(int index) override;

    void SetScreensActive(int, int, bool) override {}  // A banner must stay active to finish its purchase.

private:
    parameters::ScrollingOffersParameters Parameters() const;
    void UpdateActiveBubbles(int index);
    void RestartAutoScrolling();
    Task<> AutoScroll(int delayInMs, CancelToken ct);

    Ref<Entity> m_bubblesContainer, m_bubbleTemplate;
    Inject<parameters::GameParametersBase> m_gameParameters;

    CancelSource m_timer;
    bool m_autoScrollingOn = false;
};

class ScrollingOfferPopup : public ui::Popup {
public:
    static constexpr const char* LANDING_SCREEN = "level_failed_scrolling_offer";

    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnDestroyed() override;
    void BackButtonPress() override;

    // Without force, these two refuse when the strip is full.
    Ref<OfferBanner> AddBanner(const Ref<OfferBanner>& original, bool forceAdd);
    bool AddShopProduct(const records::ShopProductInFailScreenConfigData& data, bool forceAdd);
    void MarkOfferAsSeen(const Ref<Entity>& offerObject);

    void StartAutoScrolling();
    void PauseScrolling();

    void DisableScrollLooping() { m_scrollingOffers->EnableScrollLooping(false); }

    void RefreshScrollingOffers();  // Removes one banner whose product was bought, and scrolls on.

private:
    struct Screen {
        Ref<ProductPopup> banner;
        bool reported = false;
    };

    template <class T> Ref<T> MakeBanner(const Ref<T>& original, bool forceAdd);
    void Append(const Ref<ProductPopup>& banner);
    void OnScreenShown(int index);
    void OnPopupClosed(const Ref<ui::Popup>& popup);
    bool TryRemoveSold(int index);
    void RemoveScreen(int index);
    void SendScrollingOfferPurchasedAnalytics(const std::string& iapId, int offerPos, int extraMoves);

    Ref<FailShopProductBanner> m_failShopProductBanner;
    Ref<ScrollingOffersScroller> m_scrollingOffers;
    bool m_canAutoScroll = true;
    Inject<OfferManager> m_offerManager;
    Inject<IOfferStore> m_store;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;

    Ref<ui::Popup> m_outOfMovesPopup;
    std::vector<Screen> m_screens;
    int m_totalBannersSeen = 1;
    bool m_wasAutoScrolling = false;
    Token m_popupClosedSubscription;
};

}  // namespace game::offers
