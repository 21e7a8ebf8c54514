// The feasts of the album: one for a full set, and one for a full album, whose special chest waits for a tap. They only
// show rewards. The flow claims them between the two parts of a feast.
#pragma once
#include <map>

#include "events/kinds/album/AlbumBook.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/FrozenCoinCount.h"

namespace game::popups {
class RewardChestAudioHandler;
class RewardsPlacement;
}  // namespace game::popups

namespace game::events {
class SeasonPassRewardLayout;
}

namespace game::events::album {

class NimbraAlbumSetTabItem;

class AlbumRewardFlyer : public Object {
public:
    // Ends when the item has arrived where it is kept.
    Task<> FlyAsync(records::InventoryItemStacked item, Vec2 startPosition);

private:
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IShopSpriteMapping> m_sprites;
    Inject<Container> m_container;
};

class AlbumFeastPopup : public ui::Popup, public INimbraAlbumFeast {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;  // Acts as a tap on the button that waits for one.
    Task<> FlyRewardsAndCloseAsync(CancelToken ct) override;

protected:
    struct ShownReward {
        Ref<Entity> Icon;
        records::InventoryItemStacked Item;
    };

    void Hide(const Ref<Entity>& target);  // Until it is revealed, at the scale that it has now.
    Task<> RevealAsync(Ref<Entity> target, float delay, CancelToken ct);
    Task<> WaitForTapAsync(Ref<Button> button, CancelToken ct);
    Task<> WaitForClaimAsync(Ref<Button> button, CancelToken ct);

    virtual std::vector<ShownReward> ShownRewards() = 0;

    virtual Task<> PlayExitAsync(CancelToken) { co_return; }

    Inject<sound::NimbraAlbumAudioHandler> m_audio;

private:
    float m_revealDuration = 0.3f;  // In seconds.
    std::map<const Entity*, Vec2> m_scales;
    Ref<Button> m_awaited;
    std::optional<contracts::FrozenCoinCount> m_frozenCoins;  // The counter waits for the coins that fly.
    Inject<AlbumRewardFlyer> m_flyer;
};

class NimbraAlbumSetCompletedControl : public AlbumFeastPopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(const Ref<NimbraAlbumNavigationSetModel>& set, const Rewards& rewards);
    Task<> PlayAsync(CancelToken ct) override;

protected:
    std::vector<ShownReward> ShownRewards() override;

private:
    Ref<Entity> m_titleText, m_rewardDescription, m_rewardContent, m_buttonContent, m_setPanel;
    Ref<NimbraAlbumSetTabItem> m_setTabItem;
    Ref<ui::ProgressBar> m_progressBar;
    Ref<Entity> m_checkMark;
    Ref<SeasonPassRewardLayout> m_rewardLayout;
    Ref<Button> m_claimButton;
    float m_setPanelRevealY = 200, m_setPanelMoveUpSec = 0.5f, m_revealDelay = 0.15f, m_progressFillSpeedMultiplier = 2;
    Inject<contracts::IShopSpriteMapping> m_sprites;
    Inject<records::IBadgeSpriteMapping> m_badges;
};

class NimbraAlbumAlbumCompletedControl : public AlbumFeastPopup {
public:
    struct Look {
        std::string AlbumTitle;
        Ref<Sprite> EmblemSprite;  // Null if this round has no emblem.
        Ref<PuppetData> Chest;
        std::string ChestSkin;
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(const Look& look, const Rewards& rewards);
    Task<> PlayAsync(CancelToken ct) override;

protected:
    std::vector<ShownReward> ShownRewards() override;
    Task<> PlayExitAsync(CancelToken ct) override;

private:
    Task<> OpenChestAsync(CancelToken ct);

    Ref<ui::LocalizedRichText> m_titleText;
    Ref<Entity> m_chest, m_chestVfx, m_emblem;
    Ref<Puppet> m_chestSkeleton;
    Ref<Image> m_emblemImage;
    Ref<Button> m_chestButton, m_continueButton;
    Ref<popups::RewardsPlacement> m_rewardsPlacement;
    float m_revealDelay = 0.15f, m_chestOpenHoldSec = 0.15f;
    Rewards m_rewards;  // After conversion.
    Inject<popups::RewardChestAudioHandler> m_chestAudio;
    Inject<contracts::IShopSpriteMapping> m_sprites;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::events::album
