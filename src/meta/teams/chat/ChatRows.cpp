#include "meta/teams/chat/ChatRows.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/shell/widgets/EmblemOverlay.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/ui/TeamMembers.h"
#include "meta/teams/ui/TeamPopups.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::teams {

void ChatMessageRow::Describe(Fields& f) {
    STORED(m_goldenNameStateSwitcher, m_emblemContainer, m_emblemImage, m_bubble, m_medalsContainer, m_nickLabel,
           m_textLabel, m_mostTextWidth, m_mostTextHeight);
}

Ref<records::BadgeData> ChatMessageRow::Avatar() {
    return m_badgeSpriteMapping->GetPlayerBadge(m_message ? m_message->Avatar : 0);
}

std::optional<records::NimbraPeakPlayerData> ChatMessageRow::NimbraPeakPlayerData() {
    return m_member ? m_member->nimbraPeakData : std::nullopt;
}

void ChatMessageRow::Setup(const Ref<records::Member>& member, const Ref<records::ChatMessage>& message,
                           Action<> reportAction, Action<> blockAction) {
    m_member = member;
    m_message = message;
    m_medals = {};
    if (member) {
        m_medals.PlayerMedals = member->medals;
        ShowGoldenName(*member);
    }
    RefreshEmblem(member && !member->badge.empty() ? member->badge : message->Emblem);
    m_medalsContainer->SetActive(m_medals.GoldMedals() + m_medals.SilverMedals() + m_medals.BronzeMedals() > 0);
    SetMessageContent(message->Message);

    m_reportAction = std::move(reportAction);
    m_blockAction = std::move(blockAction);
    auto button = m_bubble->Find<Button>();
    button->OnClick().Clear();
    if (m_reportAction && m_blockAction) button->OnClick().Add(this, &ChatMessageRow::OpenMenu);

    auto badge = Owner()->FindInChildren<shell::FrameBadge>();
    if (!member || !badge || !m_gameParameters->Data()->PlayerSafetyEnabled) return;
    badge->SetPlayerSafetyProfileEnabled(/*enabled=*/true);
    badge->SetPlayerSafetyMemberInfo(member->playerTag, member->name);
}

void ChatMessageRow::ShowGoldenName(const records::Member& member) {
    if (!m_goldenNameStateSwitcher) return;
    bool isGolden = ShowsGoldenNames(*m_eventQuery) &&
                    member.HasGoldenName(bases::ClientOperationManagerBase::ServerUtcTimeSeconds());
    m_goldenNameStateSwitcher->ChangeState(isGolden ? "Golden" : "Default");
}

void ChatMessageRow::RefreshEmblem(const std::string& badgeId) {
    shell::EmblemOverlay::Refresh(m_emblemContainer, m_emblemImage, badgeId, m_emblemSpriteMapping,
                                  m_nimbraAlbumDataProvider);
}

void ChatMessageRow::SetEmblemVisible(bool visible) {
    if (m_emblemContainer) m_emblemContainer->SetActive(visible);
}

void ChatMessageRow::SetMessageContent(const std::string& text) {
    m_text = text;
    m_onContentUpdate();
    FitBubble();
}

// The bubble is as large as its name and its text need. The margins of those labels in the template are kept.
void ChatMessageRow::FitBubble() {
    constexpr float SLACK = 2;  // Without it, rounding could wrap the last word.
    constexpr float GAP_BETWEEN_ROWS = 12, GAP_AFTER_NAME = 12;
    auto &text = m_textLabel->Owner()->Rect(), &nick = m_nickLabel->Owner()->Rect(), &bubble = m_bubble->Rect();
    Vec2 wanted = m_textLabel->PreferredSize(m_mostTextWidth) + Vec2(SLACK, SLACK);
    wanted.y = std::clamp(wanted.y, m_textLabel->Size() * 1.2f + SLACK, m_mostTextHeight);

    float medals = 0;
    if (m_medalsContainer->IsActiveSelf()) {
        Layout::Rebuild(m_medalsContainer);
        medals = m_medalsContainer->Rect().Size().x + GAP_AFTER_NAME;
    }
    // The name may use the room up to the time, which ends at the right margin of the text.
    float beside = medals + m_bubble->FindChild("Time")->Rect().Size().x + GAP_AFTER_NAME;
    float nickWidth = std::min(m_nickLabel->PreferredSize().x + SLACK, m_mostTextWidth - beside);
    nick.SetSize({nickWidth, nick.Size().y});
    m_medalsContainer->Rect().SetAnchoredPosition(nick.AnchoredPosition() + Vec2(nickWidth + GAP_AFTER_NAME, 0));

    bubble.SetSize(Vec2(std::max(wanted.x, nickWidth + beside), wanted.y) - text.SizeDelta());
    Owner()->Rect().SetSizeDelta({Owner()->Rect().SizeDelta().x, bubble.Size().y + GAP_BETWEEN_ROWS});
}

void ChatMessageRow::OpenMenu() {
    ui::PopupHost::ShowToolTip<TeamMiniPopup>(std::to_string(Id()), /*keepExisting=*/false, [this](auto menu) {
        menu->Setup(m_member, TeamMiniPopup::TeamContext::Chat, m_reportAction, {}, {}, m_blockAction);
    });
}

void ChatMemberStatus::Describe(Fields& f) {
    STORED(m_message);
    f.Operation("ShowPlayerSafety", this, &ChatMemberStatus::ShowPlayerSafety);
}

void ChatMemberStatus::Setup(const Ref<records::ChatStatusMessage>& status) {
    m_status = status;
    m_message->SetArgument("name", status->Nick);
    m_onContentUpdate();
}

void ChatMemberStatus::ShowPlayerSafety() {
    if (!m_status || !m_gameParameters->Data()->PlayerSafetyEnabled) return;
    if (auto popup = ui::PopupHost::Show<contracts::IPlayerProfilePopup>())
        popup->Setup({.name = m_status->Nick, .avatar = m_status->Avatar, .tag = m_status->Tag, .ownTeam = true});
}

void ChatMaintenanceMessage::Setup(int64_t endTime) {
    auto [hours, minutes] = ClockTime::Local(endTime);
    Owner()->FindInChildren<ui::LocalizedRichText>()->SetArgument(
        "to", ui::Localizer::Localize("CHAT/clockTime", {{"hours", hours}, {"minutes", minutes}}));
}

COMPONENT(ChatMessageRow);
COMPONENT(ChatMemberStatus);
COMPONENT(ChatMaintenanceMessage);

}  // namespace game::teams
