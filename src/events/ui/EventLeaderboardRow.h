// One player's row in the leaderboard of an event, and the copy of the own row that stays in view.
// The shared template is ui/events/LeaderboardRow.
#pragma once
#include "foundation/records/Players.h"
#include "foundation/records/RewardItem.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/ui/controls/PlayerWidgets.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::player {
class PlayerProfile;
}

namespace game::teams {
class TeamManager;
}

namespace game::events {

class EventManager;

class EventLeaderboardRow : public Component,
                            public contracts::IPlayerMedals,
                            public ui::IPlayerLevel,
                            public ui::IDynamicUpdate {
public:
    using Items = std::vector<records::InventoryItemStacked>;

    struct PlainValues {  // A row for which there is no record of a player.
        std::string name, teamName, teamId;
        int position = 0, score = 0;
        bool localPlayer = false;
        int avatar = 0;
        Items rewardItems;
        records::PlayerMedalContainer medalsContainer;
        records::NimbraPeakPlayerData nimbraPeakData;
        bool showPositionMedals = false, eventEnded = false;
        std::string badge;
    };

    void Describe(Fields& f) override;
    void OnAwake() override;

    // A row is set up again each time it is reused, so an override must replace all that it has shown before.
    virtual void Setup(const records::Player& player, int positionOneBased, bool localPlayer, const Items& rewardItems,
                       bool showPositionMedals, bool eventEnded, bool showChestForReward);
    void SetupPlain(const PlainValues& values);
    virtual void SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded);
    void UpdateMedals(int position, bool showPositionMedals, bool eventEnded);
    void SetTokenIcon(const Ref<Sprite>& sprite);  // Null hides the icon.
    void SetNimbraPeakCrownVisible(bool visible);
    void RefreshEmblem(const std::string& badgeId);
    void SetLocalPlayerValues();
    void SetButtonInteractable();
    void PlayerProfileButtonSetup();
    void OnClickPlayer();

    // --- Rewards. The place of a chest counts from 0.
    virtual Ref<Entity> RewardObject() { return m_rewardObject; }

    Ref<Entity> CreateItem(const records::InventoryItemStacked& item);  // It returns null if the item cannot be shown.
    virtual Ref<Entity> CreateChestItem(records::ChestType chestType, int position);
    static records::ChestType GetChestTypeForPosition(records::ChestType fallback, int position);
    virtual void FloatRewards(const Ref<Entity>& parentTo);  // Only the own row's rewards fly.
    void ClearRewards();

    int PlayerPosition() const { return m_playerPosition; }

    int Level() override { return m_level; }

    const records::PlayerMedalContainer& PlayerMedalContainer() override { return m_medals; }

    Actions<>& OnContentUpdate() override { return m_onContentUpdate; }

    Ref<RichText> PlayerName, Position, Score, TeamName;
    Ref<Entity> RewardContainer;  // Its first child is the template of a reward.
    Ref<ui::FrameBadgeBase> Avatar;

protected:
    Ref<Entity> Placeholder, LocalPlayerBackground, OtherPlayerBackground, uiPlayerMedalsContainer;
    std::vector<Ref<Entity>> Medal;
    ui::LocalizationKey ShowTeamLocalizationKey{"EVENTS/POPUPS/showTeam"};
    Ref<Entity> m_otherPlayerContainer, m_localPlayerContainer, m_emblemContainer, m_emblemContainerLocalPlayer;
    Ref<Image> m_eventTokenIcon, m_eventTokenIconLocalPlayer, m_noRewardBackground, m_emblemImage,
        m_emblemImageLocalPlayer;
    Ref<RichText> m_playerNameTextLocalPlayer, m_scoreTextLocalPlayer;
    Ref<ui::FrameBadgeBase> m_avatarLocalPlayer;
    Ref<Button> m_button, m_badgeButton;
    Ref<ui::CompositeStateSwitcher> m_goldenNameStateSwitcher;

    Ref<Entity> m_rewardObject;
    std::vector<Ref<Entity>> m_rewards;
    Items m_rewardItems;
    std::optional<records::Player> m_player;
    bool m_localPlayer = false, m_usingChestRewards = false;

    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<EventManager> m_eventManager;

private:
    void ShowTexts(const std::string& name, int score, const std::string& teamName);
    void ShowGoldenName(const records::Player& player);
    void ShowRewards(const Items& items, bool asChest);
    void FinishSetup(const records::NimbraPeakPlayerData& peakData, const std::string& badgeId);
    void ShowProfile();
    void ShowTeamTooltip();

    int m_playerPosition = 0, m_level = 0;
    std::string m_teamId;
    records::PlayerMedalContainer m_medals;
    Actions<> m_onContentUpdate;

    Inject<Container> m_diContainer;
    Inject<teams::TeamManager> m_teamManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IAlbumEmblemService> m_albumEmblemService{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_albumDataProvider{Optional};
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblemSpriteMapping{Optional};
};

// Shows a copy of the own row at the lower edge of a list while the real one is below it.
class LeaderboardStickyBlock : public Object {
public:
    explicit LeaderboardStickyBlock(Ref<EventLeaderboardRow> localPlayerRow);
    // This form pins any rectangle, and follows the scroll view by itself.
    static Ref<LeaderboardStickyBlock> Make(const Ref<Entity>& localPlayerRow, const Ref<Entity>& row,
                                            const Ref<ScrollView>& scrollRect);

    void UpdateContent(const records::Player& player, int position, bool localPlayer,
                       const EventLeaderboardRow::Items& reward, bool medals, bool eventEnded, const Ref<Entity>& row,
                       bool forceShowCrown);
    void Clear();                          // Hides the copy, for a list in which the player has no row.
    void OnLeaderboardScrolled();          // Compares the lower edges.
    void OnLeaderboardScrolledPosCheck();  // Compares the positions.
    void OnAppeared();
    void OnEnable(Component& host);  // The first check runs at the end of the frame.

private:
    static Routine CheckAtEndOfFrame(Ref<LeaderboardStickyBlock> block);

    Ref<EventLeaderboardRow> m_stickyPlayerRow;
    Ref<Entity> m_stickyRT, m_generatedLocalPlayerRowTransform;
};

}  // namespace game::events
