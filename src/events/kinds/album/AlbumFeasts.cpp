#include "events/kinds/album/AlbumFeasts.h"

#include "engine/puppet/Puppet.h"
#include "engine/scene/Assets.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/AlbumTab.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "events/ui/RewardLayout.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/RewardsPlacement.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/skins/NimbraAlbumContent.h"
#include "shared/sound/NimbraAlbumAudioHandler.h"
#include "shared/ui/controls/ProgressBar.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::events::album {
namespace {

using contracts::HapticsSignals;
using popups::ChestReceivedPopup;
using progression::NimbraAlbumTierRules;
using records::HapticEffect;

constexpr float LONGEST_FLIGHT = 3, LONGEST_OPENING = 2, SECONDS_BETWEEN_FLIERS = 0.1f;
constexpr float RUMBLE = 0.8f, RUMBLE_SECONDS = 0.4f;
constexpr const char *REGULAR_CHEST_SKIN = "Special_01", *GRAND_CHEST_SKIN = "Special_02";

void Vibrate(HapticEffect effect) { Signals::Send(HapticsSignals::HapticEffect{effect}); }

}  // namespace

// --- AlbumRewardFlyer

Task<> AlbumRewardFlyer::FlyAsync(records::InventoryItemStacked item, Vec2 startPosition) {
    auto converted = m_rewardManager->GetConvertedItem(item);
    if (!converted) co_return;
    auto flier = Instantiate(Assets::Get<Entity>(ui::REWARD_FLIER_TEMPLATE),
                             ui::PopupHost::Instance()->RewardContainer(), m_container);
    records::RewardItem reward(*converted);
    flier->Find<ui::RewardObjectFloater>()->Setup(
        {m_sprites->GetItemSprite(*converted), reward.amount, reward.itemType, reward.itemID},
        /*showGoldenFrame=*/false, /*showAvatarText=*/false);
    flier->SetActive(true);
    flier->SetPosition(startPosition);
    auto targeting = flier->Find<ui::RewardObjectFloaterTargeting>();
    if (!targeting->Init(reward)) co_return Destroy(flier);
    CompletionSource<> arrival;
    targeting->Run([arrival] { arrival.TrySetResult(); });
    co_await arrival.Task();
}

// --- AlbumFeastPopup

void AlbumFeastPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_revealDuration);
}

void AlbumFeastPopup::BackButtonPress() {
    if (m_awaited) m_awaited->Click();
}

void AlbumFeastPopup::Hide(const Ref<Entity>& target) {
    m_scales[target.Ptr()] = target->LocalScale();
    target->SetLocalScale({0, 0});
    // A button that still grows would keep the size at which it was pressed.
    target->FindOrAdd<CanvasGroup>()->SetBlocksTouches(false);
}

Task<> AlbumFeastPopup::RevealAsync(Ref<Entity> target, float delay, CancelToken ct) {
    co_await Delay(delay, ct);
    if (!target->IsActive()) co_return;
    auto growing = ScaleTo(target, m_scales[target.Ptr()], m_revealDuration);
    growing->SetFrom({0, 0})->SetEase(Ease::OutBack);
    co_await growing->Done();
    if (target) target->Find<CanvasGroup>()->SetBlocksTouches(true);
}

Task<> AlbumFeastPopup::WaitForTapAsync(Ref<Button> button, CancelToken ct) {
    button->Owner()->SetActive(true);
    m_awaited = button;
    co_await runtime::AsyncTaskExtensions::WaitForClickOrDestroyAsync(button, DestroyToken(), ct);
    DestroyToken().ThrowIfCancelled();
    m_awaited = nullptr;
    button->Owner()->SetActive(false);
}

Task<> AlbumFeastPopup::WaitForClaimAsync(Ref<Button> button, CancelToken ct) {
    co_await WaitForTapAsync(button, ct);
    Vibrate(HapticEffect::Medium);
    m_frozenCoins.emplace();
}

// The rewards are the player's already, so nothing here may keep the screen open.
Task<> AlbumFeastPopup::FlyRewardsAndCloseAsync(CancelToken ct) {
    std::vector<Task<>> flights;
    for (auto& reward : ShownRewards()) {
        flights.emplace_back(m_flyer->FlyAsync(reward.Item, reward.Icon->Position())).Forget();
        reward.Icon->SetActive(false);
        co_await Delay(SECONDS_BETWEEN_FLIERS, ct);
    }
    co_await WhenAny({WhenAll(std::move(flights)), DelayReal(LONGEST_FLIGHT, ct)});
    m_frozenCoins.reset();
    co_await PlayExitAsync(ct);
    Close();
    co_await Settled(OnClosed());
}

// --- a full set

void NimbraAlbumSetCompletedControl::Describe(Fields& f) {
    AlbumFeastPopup::Describe(f);
    STORED(m_titleText, m_rewardDescription, m_rewardContent, m_buttonContent, m_setPanel, m_setTabItem, m_progressBar,
           m_checkMark, m_rewardLayout, m_claimButton, m_setPanelRevealY, m_setPanelMoveUpSec, m_revealDelay,
           m_progressFillSpeedMultiplier);
}

void NimbraAlbumSetCompletedControl::OnAwake() {
    AlbumFeastPopup::OnAwake();
    for (auto& target : {m_titleText, m_setTabItem->Owner(), m_rewardDescription, m_rewardContent, m_buttonContent})
        Hide(target);
    m_checkMark->SetActive(false);
}

void NimbraAlbumSetCompletedControl::Setup(const Ref<NimbraAlbumNavigationSetModel>& set, const Rewards& rewards) {
    m_setTabItem->SetModel(set);
    m_setTabItem->SetNotification(false);
    m_progressBar->SetFillAmount(0);
    m_rewardLayout->ShowItems(rewards, m_badges.Get(), m_sprites.Get());
}

Task<> NimbraAlbumSetCompletedControl::PlayAsync(CancelToken outer) {
    auto source = CancelSource::Linked({outer, DestroyToken()});
    auto ct = source.Token();
    co_await RevealAsync(m_titleText, 0, ct);
    co_await Delay(m_revealDelay, ct);
    auto rising = AnchoredYTo(m_setPanel, m_setPanelRevealY, m_setPanelMoveUpSec);
    co_await RevealAsync(m_setTabItem->Owner(), 0, ct);
    co_await rising->Done();
    co_await Delay(m_revealDelay, ct);
    m_audio->OnProgressBarIncrement();
    co_await Settled(m_progressBar->AnimateFillAsync(0, 1, ct, m_progressFillSpeedMultiplier));
    if (!ui::PopupHost::HasInstance()) throw CancelledError();  // The game has ended.
    m_audio->OnChapterComplete();                               // Also ends the sound of the filling bar.
    ct.ThrowIfCancelled();
    m_checkMark->SetActive(true);
    for (auto& target : {m_rewardDescription, m_rewardContent, m_buttonContent})
        co_await RevealAsync(target, m_revealDelay, ct);
    co_await WaitForClaimAsync(m_claimButton, ct);
}

std::vector<AlbumFeastPopup::ShownReward> NimbraAlbumSetCompletedControl::ShownRewards() {
    std::vector<ShownReward> shown;
    for (auto& view : m_rewardLayout->Items())
        if (view && view->Item) shown.push_back({view->Owner(), *view->Item});
    return shown;
}

// --- a full album

void NimbraAlbumAlbumCompletedControl::Describe(Fields& f) {
    AlbumFeastPopup::Describe(f);
    STORED(m_titleText, m_chest, m_chestVfx, m_emblem, m_chestSkeleton, m_emblemImage, m_chestButton, m_continueButton,
           m_rewardsPlacement, m_revealDelay, m_chestOpenHoldSec);
}

void NimbraAlbumAlbumCompletedControl::OnAwake() {
    AlbumFeastPopup::OnAwake();
    for (auto& target : {m_titleText->Owner(), m_chest, m_emblem, m_continueButton->Owner()}) Hide(target);
    m_chestButton->Owner()->SetActive(false);
    m_chestVfx->SetActive(false);
}

void NimbraAlbumAlbumCompletedControl::Setup(const Look& look, const Rewards& rewards) {
    m_rewards = m_rewardManager->GetConvertedItems(rewards);
    m_titleText->SetArgument("albumTitle", look.AlbumTitle);
    m_emblem->SetActive(bool(look.EmblemSprite));
    m_emblemImage->SetSprite(look.EmblemSprite);
    if (look.Chest) m_chestSkeleton->SetData(look.Chest);
    m_chestSkeleton->SetSkin(look.ChestSkin);
}

Task<> NimbraAlbumAlbumCompletedControl::PlayAsync(CancelToken outer) {
    auto source = CancelSource::Linked({outer, DestroyToken()});
    auto ct = source.Token();
    co_await RevealAsync(m_titleText->Owner(), 0, ct);
    m_audio->OnAlbumComplete();
    co_await Delay(m_revealDelay, ct);
    auto landing = m_chestSkeleton->Set("Start");
    m_chestSkeleton->Queue("Idle_closed", /*loop=*/true);
    co_await RevealAsync(m_chest, 0, ct);
    co_await WaitUntil([landing] { return !landing->IsPlaying(); }, ct);
    co_await WaitForTapAsync(m_chestButton, ct);
    co_await OpenChestAsync(ct);
    std::vector<records::RewardForm> forms;
    for (auto& item : m_rewards) {
        records::RewardItem reward(item);
        forms.push_back({m_sprites->GetItemSprite(item), reward.amount, reward.itemType, reward.itemID});
    }
    auto rising = m_rewardsPlacement->SpawnRewardsAsync(std::move(forms));
    rising.Forget();
    co_await RevealAsync(m_emblem, m_revealDelay, ct);
    co_await Settled(rising);
    co_await RevealAsync(m_continueButton->Owner(), m_revealDelay, ct);
    co_await WaitForClaimAsync(m_continueButton, ct);
}

Task<> NimbraAlbumAlbumCompletedControl::OpenChestAsync(CancelToken ct) {
    m_chestVfx->SetActive(true);
    Vibrate(HapticEffect::Heavy);
    Signals::Send(HapticsSignals::ContinuousEffect{RUMBLE, RUMBLE_SECONDS});
    m_chestAudio->HandleChestAudio(records::ChestType::BigChest, ChestReceivedPopup::ChestInteractionType::Enter,
                                   nullptr);
    CompletionSource<> opened;
    m_chestSkeleton->Set("Open")->OnEvent("open", [opened] { opened.TrySetResult(); });
    m_chestSkeleton->Queue("Idle", /*loop=*/true);
    co_await WhenAny({opened.Task(), DelayReal(LONGEST_OPENING, ct)});
    co_await Delay(m_chestOpenHoldSec, ct);
}

std::vector<AlbumFeastPopup::ShownReward> NimbraAlbumAlbumCompletedControl::ShownRewards() {
    std::vector<ShownReward> shown;
    m_rewardsPlacement->StopAllFloatingAnimaitons();
    for (std::size_t i = 0; i < m_rewards.size(); ++i)
        if (auto icon = m_rewardsPlacement->GetSpawnedItem(i)) shown.push_back({icon, m_rewards[i]});
    return shown;
}

Task<> NimbraAlbumAlbumCompletedControl::PlayExitAsync(CancelToken ct) {
    m_chestVfx->SetActive(false);
    m_chestAudio->HandleChestAudio(records::ChestType::BigChest, ChestReceivedPopup::ChestInteractionType::Exit,
                                   nullptr);
    auto leaving = m_chestSkeleton->Set("End");
    co_await WaitUntil([leaving] { return !leaving->IsPlaying(); }, ct);
}

// --- who opens them

namespace {

class AlbumFeasts : public Object, public INimbraAlbumFeasts {
public:
    Ref<INimbraAlbumFeast> OpenSetCompleted(const Ref<NimbraAlbumEvent>& evt, int setIndex) override {
        auto set = m_models->BuildSet(evt, setIndex);
        if (!set) return nullptr;
        auto popup = Show<NimbraAlbumSetCompletedControl>(
            m_contentProvider->GetSetCompletedPopup(m_contentProvider->GetContent(evt)));
        int tierIndex = m_albums->GetAlbumTierIndex(*evt);
        if (popup) popup->Setup(set, NimbraAlbumTierRules::ChapterReward(evt->tiers, tierIndex, setIndex));
        return popup;
    }

    Ref<INimbraAlbumFeast> OpenAlbumCompleted(const Ref<NimbraAlbumEvent>& evt) override {
        auto content = m_contentProvider->GetContent(evt);
        int tierIndex = m_albums->GetAlbumTierIndex(*evt);
        auto* tier = NimbraAlbumTierRules::RewardTier(evt->tiers, tierIndex);
        auto popup = Show<NimbraAlbumAlbumCompletedControl>(m_contentProvider->GetAlbumCompletedPopup(content));
        if (!popup || !tier) return popup;
        NimbraAlbumAlbumCompletedControl::Look look;
        look.ChestSkin = tierIndex == 0 ? REGULAR_CHEST_SKIN : GRAND_CHEST_SKIN;
        look.Chest = m_contentProvider->GetSpecialChestSkeletonData(content);
        look.EmblemSprite = m_emblems->GetEmblemSprite(NimbraAlbumTierRules::EmblemIdFor(evt->tiers, tierIndex));
        if (content) look.AlbumTitle = ui::Localizer::Localize(content->GetTitle(tierIndex).Value);
        popup->Setup(look, tier->completionReward);
        return popup;
    }

private:
    template <class T> Ref<T> Show(const Ref<Entity>& original) {
        auto popup = original ? m_popupService->ShowFromBundle<T>(original) : nullptr;
        if (!popup) LogError("The album has no popup for one of its feasts.");
        return popup;
    }

    Inject<NimbraAlbumBookModels> m_models;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblems;
};

void InstallAlbumFeasts(Container& c) {
    c.Single<AlbumRewardFlyer>();
    c.Single<AlbumFeasts, INimbraAlbumFeasts>();
}

INSTALLER("App", InstallAlbumFeasts);
COMPONENT(NimbraAlbumSetCompletedControl);
COMPONENT(NimbraAlbumAlbumCompletedControl);

}  // namespace
}  // namespace game::events::album
