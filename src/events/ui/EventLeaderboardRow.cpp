#include "events/ui/EventLeaderboardRow.h"

#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "events/hub/EventManager.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/player/PlayerProfile.h"
#include "meta/rankings/LeaderboardBlocks.h"
#include "meta/shell/widgets/EmblemOverlay.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/TeamMembers.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/effects/ImageShine.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events {

using runtime::Show;

using data::StringUtils;
using records::ChestType;
using ui::PopupHost;

namespace {

void MakeEmblemIfMissing(const Ref<ui::FrameBadgeBase>& avatar, Ref<Entity>& container, Ref<Image>& image) {
    if (!avatar || image) return;
    container = Entity::Make("EmblemContainer", avatar->Owner());
    container->SetActive(false);
    container->SetLayer(avatar->Owner()->Layer());
    container->Rect().SetAnchors({1, 1}, {1, 1});
    container->Rect().SetPivot({1, 1});
    container->Rect().SetAnchoredPosition({3, 3});
    container->Rect().SetSizeDelta({52, 52});
    image = container->Add<Image>();
    image->SetKeepAspect(true);
    image->SetTouchable(false);
}

}  // namespace

void EventLeaderboardRow::Describe(Fields& f) {
    STORED(PlayerName, Position, Score, TeamName, Placeholder, Avatar, Medal, LocalPlayerBackground,
           OtherPlayerBackground, RewardContainer, ShowTeamLocalizationKey, uiPlayerMedalsContainer);
    STORED(m_otherPlayerContainer, m_localPlayerContainer, m_eventTokenIcon, m_eventTokenIconLocalPlayer,
           m_playerNameTextLocalPlayer, m_scoreTextLocalPlayer, m_avatarLocalPlayer, m_noRewardBackground, m_button,
           m_goldenNameStateSwitcher, m_badgeButton);
    STORED(m_emblemContainer, m_emblemImage, m_emblemContainerLocalPlayer, m_emblemImageLocalPlayer);
    f.Operation("OnClickPlayer", this, &EventLeaderboardRow::OnClickPlayer);
}

void EventLeaderboardRow::OnAwake() {
    MakeEmblemIfMissing(Avatar, m_emblemContainer, m_emblemImage);
    MakeEmblemIfMissing(m_avatarLocalPlayer, m_emblemContainerLocalPlayer, m_emblemImageLocalPlayer);
}

// --- Setting up

void EventLeaderboardRow::Setup(const records::Player& player, int positionOneBased, bool localPlayer,
                                const Items& rewardItems, bool showPositionMedals, bool eventEnded,
                                bool showChestForReward) {
    m_playerPosition = positionOneBased;
    m_player = player;
    m_localPlayer = localPlayer;
    m_teamId = player.teamId;
    m_level = player.playerLevel;
    m_medals = {player.medals};
    PlayerProfileButtonSetup();
    // The profile on the device may be newer than the server's entry.
    ShowTexts(localPlayer ? m_playerProfile->GetPlayerName() : player.name, player.score, player.teamName);
    ShowGoldenName(player);
    ShowRewards(rewardItems, showChestForReward);
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(localPlayer ? m_playerProfile->GetPlayerAvatar() : player.avatar);
    Avatar->SetBadge(badge, New<records::BadgeDataExtra>(player.avatarFrameType, player.rankId, badge));
    SetObjectVisibility(player.name.empty() ? -1 : positionOneBased, showPositionMedals, eventEnded);
    FinishSetup(player.nimbraPeakData.value_or(records::NimbraPeakPlayerData()), player.badge);
}

void EventLeaderboardRow::SetupPlain(const PlainValues& values) {
    m_playerPosition = values.position;
    m_player.reset();
    m_localPlayer = values.localPlayer;
    m_teamId = values.teamId;
    m_medals = values.medalsContainer;
    ShowTexts(values.name, values.score, values.teamName);
    ShowRewards(values.rewardItems, /*asChest=*/false);
    Avatar->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(values.avatar));
    SetObjectVisibility(values.name.empty() ? -1 : values.position, values.showPositionMedals, values.eventEnded);
    FinishSetup(values.nimbraPeakData, values.badge);
}

void EventLeaderboardRow::ShowTexts(const std::string& name, int score, const std::string& teamName) {
    PlayerName->SetText(StringUtils::ValidateString(name));
    Position->SetText(m_playerPosition < 1 ? "-" : std::to_string(m_playerPosition));
    Score->SetText(score < 0 ? "-" : std::to_string(score));
    Show(TeamName, !teamName.empty());
    if (TeamName) TeamName->SetText(StringUtils::ValidateString(teamName));
    Show(LocalPlayerBackground, m_localPlayer);
    Show(OtherPlayerBackground, !m_localPlayer);
    Show(m_localPlayer ? m_otherPlayerContainer : m_localPlayerContainer, false);
}

void EventLeaderboardRow::ShowGoldenName(const records::Player& player) {
    if (!m_goldenNameStateSwitcher || !teams::ShowsGoldenNames(*m_eventManager)) return;
    bool isGolden =
        m_localPlayer ? m_playerProfile->HasGoldenNameLocal() : m_timeProvider->GetTimeMs() < player.spExpiry;
    m_goldenNameStateSwitcher->ChangeState(isGolden ? "Golden" : "Default");
}

void EventLeaderboardRow::FinishSetup(const records::NimbraPeakPlayerData& peakData, const std::string& badgeId) {
    Avatar->SetNimbraPeakCrown(peakData);
    Show(uiPlayerMedalsContainer, m_medals.GetTotalMedalCount() != 0);
    Show(m_noRewardBackground, m_rewardItems.empty());
    if (m_localPlayer) SetLocalPlayerValues();
    if (m_localPlayer && m_avatarLocalPlayer) {
        auto badge = m_badgeSpriteMapping->GetPlayerBadge(m_playerProfile->GetPlayerAvatar());
        m_avatarLocalPlayer->SetBadge(badge, m_playerProfile->GetBadgeDataExtra(badge));
        m_avatarLocalPlayer->SetNimbraPeakCrown(peakData);
    }
    RefreshEmblem(!m_localPlayer ? badgeId : m_albumEmblemService ? m_albumEmblemService->GetEquippedBadgeId() : "");
    m_onContentUpdate();
    SetButtonInteractable();
}

void EventLeaderboardRow::SetLocalPlayerValues() {
    if (m_playerNameTextLocalPlayer) m_playerNameTextLocalPlayer->SetText(PlayerName->Text());
    if (m_scoreTextLocalPlayer) m_scoreTextLocalPlayer->SetText(Score->Text());
    if (m_eventTokenIconLocalPlayer && m_eventTokenIcon)
        m_eventTokenIconLocalPlayer->SetSprite(m_eventTokenIcon->GetSprite());
}

void EventLeaderboardRow::SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded) {
    bool isRanked = position > 0;
    Show(Position, isRanked);
    Show(Score, isRanked);
    Show(Avatar, isRanked);
    Show(m_localPlayer ? m_localPlayerContainer : m_otherPlayerContainer, isRanked);
    Show(Placeholder, !isRanked);
    UpdateMedals(position, showPositionMedals, eventEnded);
}

void EventLeaderboardRow::UpdateMedals(int position, bool showPositionMedals, bool eventEnded) {
    int place = 0;
    for (auto& medal : Medal) {
        bool isWon = ++place == position && showPositionMedals;
        medal->SetActive(isWon);
        if (auto shine = isWon && eventEnded ? medal->FindInChildren<ui::ImageShine>() : nullptr)
            shine->StartAnimation();
    }
}

void EventLeaderboardRow::SetTokenIcon(const Ref<Sprite>& sprite) {
    for (auto& icon : {m_eventTokenIcon, m_eventTokenIconLocalPlayer}) {
        Show(icon, static_cast<bool>(sprite));
        if (icon && sprite) icon->SetSprite(sprite);
    }
}

void EventLeaderboardRow::SetNimbraPeakCrownVisible(bool visible) {
    for (auto& avatar : {Avatar, m_avatarLocalPlayer})
        if (avatar) avatar->SetNimbraPeakCrown(visible, /*ignoreEventFlag=*/false);
}

void EventLeaderboardRow::RefreshEmblem(const std::string& badgeId) {
    for (auto& [container, image] : {std::pair(m_emblemContainer, m_emblemImage),
                                     std::pair(m_emblemContainerLocalPlayer, m_emblemImageLocalPlayer)})
        shell::EmblemOverlay::Refresh(container, image, badgeId, m_emblemSpriteMapping, m_albumDataProvider);
}

// --- Rewards

void EventLeaderboardRow::ShowRewards(const Items& items, bool asChest) {
    ClearRewards();
    m_rewardItems = items;
    m_usingChestRewards = asChest;
    if (!RewardContainer) return;
    m_rewardObject = RewardContainer->ChildCount() > 0 ? RewardContainer->Child(0) : nullptr;
    Show(m_rewardObject, false);
    if (asChest && !items.empty())
        m_rewards.push_back(CreateChestItem(ChestType::Saga, m_playerPosition - 1));
    else
        for (auto& item : items) m_rewards.push_back(CreateItem(item));
}

void EventLeaderboardRow::ClearRewards() {
    for (auto& reward : std::exchange(m_rewards, {})) {
        Show(reward, false);  // The layout must not count it until it is gone.
        if (reward) Destroy(reward);
    }
}

Ref<Entity> EventLeaderboardRow::CreateItem(const records::InventoryItemStacked& item) {
    auto original = RewardObject();
    if (!original || !original->Find<ui::RewardObjectFloater>()) return nullptr;
    auto object = Instantiate(original, RewardContainer, m_diContainer);
    try {
        object->SetPosition(RewardContainer->Position());
        records::RewardItem reward(item);
        object->Find<ui::RewardObjectFloater>()->Setup(
            {m_shopSpriteMapping->GetItemSprite(item), reward.amount, reward.itemType, reward.itemID},
            /*showGoldenFrame=*/false, /*showAvatarText=*/false);
    } catch (const std::exception&) {  // The server may name an item that this version does not know.
        Destroy(object);
        return nullptr;
    }
    object->SetActive(true);
    return object;
}

Ref<Entity> EventLeaderboardRow::CreateChestItem(ChestType chestType, int position) {
    auto object = Instantiate(RewardObject(), RewardContainer, m_diContainer);
    object->SetPosition(RewardContainer->Position());
    object->SetActive(true);
    auto chest = m_shopSpriteMapping->GetChestSprite(GetChestTypeForPosition(chestType, position));
    object->FindInChildren<Image>()->SetSprite(chest);
    Show(object->FindInChildren<RichText>(), false);
    return object;
}

ChestType EventLeaderboardRow::GetChestTypeForPosition(ChestType fallback, int position) {
    constexpr ChestType BY_PLACE[] = {ChestType::BigChest, ChestType::MediumChest, ChestType::SmallChest};
    return position >= 0 && position < std::ssize(BY_PLACE) ? BY_PLACE[position] : fallback;
}

// The objects leave the row's care, so that their flights outlast it.
void EventLeaderboardRow::FloatRewards(const Ref<Entity>& parentTo) {
    if (!m_localPlayer) return;
    auto rewards = std::exchange(m_rewards, {});
    for (std::size_t i = 0; i < rewards.size(); ++i)
        if (rewards[i])
            ui::RewardObjectFloaterTargeting::InitAndRun(rewards[i], records::RewardItem(m_rewardItems[i]),
                                                         parentTo ? parentTo : Owner()->Parent());
}

// --- Taps

void EventLeaderboardRow::SetButtonInteractable() {
    if (!m_button) m_button = Find<Button>();
    if (m_button) m_button->SetInteractable(true);
}

void EventLeaderboardRow::PlayerProfileButtonSetup() {
    if (!m_badgeButton) return;
    m_badgeButton->SetInteractable(true);
    m_badgeButton->OnClick().Clear();
    m_badgeButton->OnClick().Add(this, &EventLeaderboardRow::ShowProfile);
}

void EventLeaderboardRow::OnClickPlayer() {
    if (!m_teamId.empty() && m_teamId != "0") return ShowTeamTooltip();
    auto parameters = m_gameParameters->Data();
    if (m_localPlayer || !m_player || m_player->name.empty() || !parameters || !parameters->PlayerSafetyEnabled) return;
    if (!m_player->playerTag.empty() || !m_player->tag.empty()) ShowProfile();
}

void EventLeaderboardRow::ShowProfile() {
    if (!m_player || PopupHost::IsPopupOpen<contracts::IPlayerProfilePopup>()) return;
    if (auto popup = PopupHost::Show<contracts::IPlayerProfilePopup>())
        popup->Setup({.name = m_player->name,
                      .avatar = m_player->avatar,
                      .tag = m_player->playerTag.empty() ? m_player->tag : m_player->playerTag,
                      .teamId = m_player->teamId,
                      .avatarFrameType = m_player->avatarFrameType,
                      .rankId = m_player->rankId,
                      .badge = m_player->badge});
}

void EventLeaderboardRow::ShowTeamTooltip() {
    constexpr float LEFTMOST = -2.25f, RIGHTMOST = 1;  // World units.
    auto menu = PopupHost::ShowToolTip<ui::ButtonToolTip>("LeaderboardPlayer_" + Position->Text());
    if (!menu) return;
    Vec2 at = menu->Owner()->Position();
    menu->Owner()->SetPosition({std::clamp(at.x, LEFTMOST, RIGHTMOST), at.y});
    menu->AddGreenButton(ShowTeamLocalizationKey.Value, [manager = Ref(m_teamManager), id = m_teamId] {
        rankings::LeaderboardCommonBlock::ShowTeam(manager, id);
    });
}

// --- The pinned copy

LeaderboardStickyBlock::LeaderboardStickyBlock(Ref<EventLeaderboardRow> localPlayerRow)
    : m_stickyPlayerRow(std::move(localPlayerRow)),
      m_stickyRT(m_stickyPlayerRow ? m_stickyPlayerRow->Owner() : nullptr) {
    Show(m_stickyRT, false);
}

Ref<LeaderboardStickyBlock> LeaderboardStickyBlock::Make(const Ref<Entity>& localPlayerRow, const Ref<Entity>& row,
                                                         const Ref<ScrollView>& scrollRect) {
    auto block = New<LeaderboardStickyBlock>(nullptr);
    if (const char* missing = !localPlayerRow ? "LocalPlayer" : !row ? "Row" : !scrollRect ? "ScrollRect" : nullptr) {
        LogError(std::string("Missing ") + missing + " ref");
        return block;
    }
    localPlayerRow->SetActive(false);
    block->m_stickyRT = localPlayerRow;
    block->m_generatedLocalPlayerRowTransform = row;
    scrollRect->OnScrolled().Add([weak = Weak<LeaderboardStickyBlock>(block)](Vec2) {
        if (auto self = weak.Lock()) self->OnLeaderboardScrolledPosCheck();
    });
    return block;
}

void LeaderboardStickyBlock::UpdateContent(const records::Player& player, int position, bool localPlayer,
                                           const EventLeaderboardRow::Items& reward, bool medals, bool eventEnded,
                                           const Ref<Entity>& row, bool forceShowCrown) {
    if (!m_stickyPlayerRow) return;
    m_stickyRT->SetActive(true);
    m_stickyPlayerRow->Setup(player, position, localPlayer, reward, medals, eventEnded, /*showChestForReward=*/false);
    if (forceShowCrown) m_stickyPlayerRow->SetNimbraPeakCrownVisible(true);
    m_stickyRT->SetActive(false);
    m_generatedLocalPlayerRowTransform = row;
}

void LeaderboardStickyBlock::Clear() {
    m_generatedLocalPlayerRowTransform = nullptr;
    Show(m_stickyRT, false);
}

// Both edges are measured afresh, so the answer also holds while the popup grows.
void LeaderboardStickyBlock::OnLeaderboardScrolled() {
    if (m_generatedLocalPlayerRowTransform && m_stickyRT)
        m_stickyRT->SetActive(m_generatedLocalPlayerRowTransform->Rect().World().min.y <
                              m_stickyRT->Rect().World().min.y);
}

void LeaderboardStickyBlock::OnLeaderboardScrolledPosCheck() {
    if (m_generatedLocalPlayerRowTransform && m_stickyRT)
        m_stickyRT->SetActive(m_generatedLocalPlayerRowTransform->Position().y < m_stickyRT->Position().y);
}

void LeaderboardStickyBlock::OnAppeared() { OnLeaderboardScrolled(); }

void LeaderboardStickyBlock::OnEnable(Component& host) { host.StartRoutine(CheckAtEndOfFrame(this)); }

Routine LeaderboardStickyBlock::CheckAtEndOfFrame(Ref<LeaderboardStickyBlock> block) {
    co_await EndOfFrame();
    block->OnLeaderboardScrolledPosCheck();
}

COMPONENT(EventLeaderboardRow);

}  // namespace game::events
