// The pages of the album: one set at a time, with all its cards. They are turned by a swipe or by buttons, and the last
// page is followed by the first one.
#pragma once
#include "engine/ui/Pointer.h"
#include "events/kinds/album/AlbumBook.h"
#include "framework/ui/controls/PopupControlBase.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/widgets/SwipeGesture.h"
#include "shared/Forward.h"

namespace game::events::album {

class AlbumAnalytics;
class NimbraAlbumSetPopup;
class NimbraAlbumSnapControl;
class SnapDetailOverlayOpener;

class NimbraAlbumSetPopupController : public Object {
public:
    void ShowSetPopup(int startSetIndex);

    Actions<int>& SetShown() { return m_setShown; }  // Passes the index of each page that is shown.

private:
    void ShowSet(int setIndex);

    Ref<NimbraAlbumSetPopup> m_popup;
    Actions<int> m_setShown;
    Inject<NimbraAlbumBookModels> m_models;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
    Inject<AlbumAnalytics> m_analytics;
};

class NimbraAlbumSetContentView : public ui::ModelControlBase<NimbraAlbumSetPopupModel> {  // One page.
public:
    void Describe(Fields& f) override;
    void OnDisabled() override;

    const Ref<Button>& RewardButton() const { return m_rewardButton; }

    const Ref<Button>& ProgressBarButton() const { return m_progressBarButton; }

    Action<const Ref<NimbraAlbumSnapControl>&> OnSnapTapped;

protected:
    void OnModelUpdate(const Ref<NimbraAlbumSetPopupModel>& model) override;

private:
    void ReleaseCards();

    Ref<RichText> m_titleText;
    Ref<ui::LocalizedRichText> m_setNumberText;
    Ref<Entity> m_snapContent;  // The parent of the cards.
    Ref<Image> m_backgroundColorImage, m_titleBannerImage;
    Ref<ui::ProgressBar> m_progressBar;
    Ref<Button> m_progressBarButton, m_rewardButton;
    Ref<Entity> m_rewardCompletedObject;
    std::vector<Ref<INimbraAlbumSnapCard>> m_cards;
    Inject<INimbraAlbumSnapCards> m_snapCards;
};

class NimbraAlbumSetPopup : public ui::PopupModelControlBase<NimbraAlbumSetPopupModel>,
                            public IDragBegin,
                            public IDrag,
                            public IDragEnd {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void BackButtonPress() override;
    void OnDragBegin(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

    void ShowPrevious();
    void ShowNext();

protected:
    void OnModelUpdate(const Ref<NimbraAlbumSetPopupModel>& model) override;
    void OnAppeared() override;
    void OnDisappearing() override;
    void OnDisappeared() override;

private:
    using Page = Ref<NimbraAlbumSetContentView>;

    void Turn(const Action<>& showPage, bool forward);
    Task<> SlideToContentAsync(Ref<NimbraAlbumSetPopupModel> model);
    void OnSnapTapped(const Ref<NimbraAlbumSnapControl>& card);
    void ShowReward();
    void ShowProgressHelp();
    void CloseLater(const Ref<ui::ToolTip>& tooltip);

    Page m_contentViewA, m_contentViewB;
    ui::LocalizationKey m_tooltipKey;
    Ref<Entity> m_snapNotOwnedDescriptionTemplate;

    Page m_activeView, m_inactiveView;
    ui::SwipeGesture m_swipe;
    bool m_isSliding = false, m_slidesForward = true;
    Inject<SnapDetailOverlayOpener> m_snapDetail;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<AlbumAnalytics> m_analytics;
};

}  // namespace game::events::album
