// The show of a ChestReceivedPopup, on the same object: the level-up badge, the chest, its items and the claim timer.
#pragma once
#include "foundation/records/RewardDisplay.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "shared/Forward.h"

namespace game::popups {

class RewardsPlacement;

class ChestReceivedPopupContent : public Component {
public:
    ENUM_MEMBER(Phase, Beginning, WaitToOpenChest, ChestPreparation, ChestOpen, WaitingToClaim, End)

    void Describe(Fields& f) override;
    void OnFrame() override;

    void Setup(records::ChestType chestType, int level, const Ref<records::Reward>& reward,
               const std::string& rewardSourceText, const Ref<Entity>& sourcePosition);
    // With a callback, the popup also offers a video.
    void SetupDailyReward(records::ChestType chestType, const Ref<records::Reward>& reward, Action<> adCallback);
    void SetOverlayColor(Color color);

    void ClaimPress() { m_phase = Phase::End; }

    void Touch();

    Phase CurrentPhase() const { return m_phase; }

    // --- for the popup
    void Appear();
    void EndShow();  // Stops the show wherever it is, and leaves the items ready to fly.
    void HidePostOpen();
    void HideTexts();

    float CoinFloaterSpawnDuration() const { return m_coinFloaterSpawnDuration; }

    float PowerUpSpawnDuration() const { return m_powerUpSpawnDuration; }

    Ref<ChestReceivedPopup> HostPopup;
    Action<> OnRewardsAppear;
    Ref<Entity> ChestTemplate, CustomParticles, CustomOpenParticles;
    bool UseCustomParticles = false;
    Ref<PuppetData> CustomSkeletonData;
    std::string CustomSkeletonSkinName, CustomTitleLocKey;

private:
    using Animator = Ref<ui::SkeletalGraphicAnimator>;

    struct Chest {
        Animator animator;
        Ref<Entity> particles, openParticles;
    };

    Routine Sequence();
    Chest SelectChestAndEffects();
    void PrepareChest();
    void StartLevelUp();
    Vec2 ChestStartPoint() const;
    void ShowSourceText();
    Routine ChestArriveSequence(Vec2 target);
    Routine ChestOpeningSequence();
    Routine WaitForClaim();
    Routine ChestExitSequence();
    Routine ChestAnimationEnd();
    void PlayChestAudio(ChestReceivedPopup::ChestInteractionType moment);
    Ref<Entity> HiddenCopy(const Ref<Entity>& original, const Ref<Entity>& parent);

    Ref<Image> m_transparentOverlay, m_autoClaimFiller;
    Ref<Entity> m_touchArea, m_postOpen, m_tapToOpenText, m_watchAdButton, m_claimButton;
    Ref<Entity> m_levelUp, m_levelUpParticles, m_gradientParticles, m_backgroundParticles;
    Animator m_levelUpAnimator, m_giftBoxChest, m_smallChest, m_mediumChest, m_bigChest;
    Ref<RichText> m_levelText;
    Ref<ui::LocalizedRichText> m_levelUpMessage, m_sourceText;
    Ref<Entity> m_chestsParent, m_chestStartPosition, m_chestParticles, m_giftParticles;
    Ref<Entity> m_openParticlesSmall, m_openParticlesMedium, m_openParticlesBig;
    Ref<RewardsPlacement> m_rewardsPlacement;
    float m_autoClaimTime = 5, m_coinFloaterSpawnDuration = 1, m_powerUpSpawnDuration = 1;  // Seconds.
    float m_chestAppearScale = 0.45f, m_chestMoveInAnimationDuration = 0.4f;
    Vec2 m_chestStartOffset;

    records::ChestType m_selectedChestType = records::ChestType::Saga;
    int m_newLevel = -1;
    std::string m_rewardSourceText;
    std::vector<records::RewardForm> m_items;
    Chest m_chest;
    Phase m_phase = Phase::Beginning;
    float m_claimTimer = 0, m_chestFinalScale = 1;
    bool m_showAdsButton = false, m_hasOpened = false;

    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<RewardChestAudioHandler> m_audioHandler;
    Inject<Container> m_diContainer;
};

}  // namespace game::popups
