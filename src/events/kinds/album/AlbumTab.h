// The album's page of the home screen: the book with its sets, or a preview while there is no album.
#pragma once
#include "engine/ui/Layout.h"
#include "events/kinds/album/AlbumBook.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/controls/ControlBase.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::popups {
class RewardPreviewToolTip;
}

namespace game::ui {
class NotificationBadgeControl;
}  // namespace game::ui

namespace game::events::album {

class AlbumAnalytics;
class NimbraAlbumBigRewardChest;
class NimbraAlbumEndGracePeriod;
class NimbraAlbumEndPopupSeenTracker;
class NimbraAlbumGrandPrizeView;
class NimbraAlbumNavigationTabView;
class NimbraAlbumSetPopupController;
class NimbraAlbumTimerAsync;

class NimbraAlbumNavigationTabController : public Object, public IInitialize, public INimbraAlbumTab {
public:
    void Initialize() override;
    void SetView(const Ref<NimbraAlbumNavigationTabView>& view);
    void UpdateTab() override;

private:
    bool ShouldShowPreview(const Ref<NimbraAlbumEvent>& evt);
    void OnMetaScreenChanged(int screenIndex);
    void SendOpenAlbumAnalytics();

    Ref<NimbraAlbumNavigationTabView> m_view;  // Null while the page is hidden.
    Inject<EventManager> m_eventManager;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEndGracePeriod> m_gracePeriod;
    Inject<NimbraAlbumEndPopupSeenTracker> m_endPopupSeen;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
    Inject<AlbumAnalytics> m_analytics;
};

class NimbraAlbumNavigationTabView : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool IsPreviewShown() const { return bool(m_preview); }

    bool IsMainShown() const { return bool(m_main); }

    void ShowPreview();
    void ShowMain(const Ref<Entity>& original);

private:
    Ref<Entity> Create(const Ref<Entity>& original);

    Ref<Entity> m_previewTemplate;  // Stands in until the album's shared bundle has been loaded.
    Ref<Entity> m_preview, m_main;  // At most one of them exists.
    Inject<NimbraAlbumNavigationTabController> m_controller;
    Inject<contracts::INimbraAlbumCommonAssetProvider> m_assets;
    Inject<Container> m_container;
};

class NimbraAlbumSetTabItem : public ui::ModelControlBase<NimbraAlbumNavigationSetModel> {
public:
    void Describe(Fields& f) override;

    const Ref<Button>& GetButton() const { return m_button; }

    void EnableCompletedState() { m_completedStateEnabled = true; }  // A full set then has a tick instead of its bar.

    void SetNotification(bool hasUnseenContent);

protected:
    void OnModelUpdate(const Ref<NimbraAlbumNavigationSetModel>& model) override;

private:
    Ref<ui::LocalizedRichText> m_setNameText;
    Ref<Image> m_coverImage, m_titleNameplateImage, m_coverBackgroundColorImage;
    Ref<ui::ProgressBar> m_progressBar;
    Ref<Entity> m_completedCheckmark;
    Ref<Button> m_button;
    Ref<ui::NotificationBadgeControl> m_notificationBadge;
    bool m_completedStateEnabled = false;
};

struct NimbraAlbumTotalProgressBarModel {
    int Collected = 0, Total = 0;
    Rewards CompletionReward;
    Ref<Sprite> ChestSprite, EmblemSprite;
};

class NimbraAlbumTotalProgressBar : public ui::ModelControlBase<NimbraAlbumTotalProgressBarModel> {
public:
    void Describe(Fields& f) override;

    // Returns null if a full album brings nothing.
    Ref<popups::RewardPreviewToolTip> ShowCompletionRewardTooltip();

protected:
    void OnModelUpdate(const Ref<NimbraAlbumTotalProgressBarModel>& model) override;

private:
    void ShowInfoTooltip();

    Ref<ui::ProgressBar> m_progressBar;
    Ref<Button> m_infoButton, m_chestButton;
    ui::LocalizationKey m_infoTooltipKey;
    Ref<Image> m_chestImage;
};

class NimbraAlbumNavigationTabMain : public ui::ModelControlBase<NimbraAlbumNavigationTabModel>, public IResized {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void OnResized() override { SpreadSets(); }

    void Refresh();
    Ref<NimbraAlbumSetTabItem> GetFirstUnseenSetItem() const;  // Null if the player has seen everything.

protected:
    void OnModelUpdate(const Ref<NimbraAlbumNavigationTabModel>& model) override;

private:
    void ShowSets(const NimbraAlbumNavigationTabModel& model);
    void SpreadSets();
    void OnSetShown(int setIndex);

    Ref<ui::LocalizedRichText> m_titleText;
    Ref<NimbraAlbumTotalProgressBar> m_totalProgressBar;
    Ref<NimbraAlbumTimerAsync> m_timer;
    Ref<Entity> m_setsContainer;
    Ref<NimbraAlbumSetTabItem> m_setItemTemplate;
    Ref<Image> m_setsContentBackground, m_heroArtImage;
    Ref<NimbraAlbumBigRewardChest> m_bigRewardChest;
    Ref<NimbraAlbumGrandPrizeView> m_grandPrize;
    float m_gapAdded = 0;                                // Between the rows of sets.
    std::vector<Ref<NimbraAlbumSetTabItem>> m_setItems;  // By set. Those beyond the last set are hidden.
    Inject<NimbraAlbumBookModels> m_models;
    Inject<NimbraAlbumSetPopupController> m_setPopups;
    Inject<INimbraAlbumTab> m_tab;
};

}  // namespace game::events::album
