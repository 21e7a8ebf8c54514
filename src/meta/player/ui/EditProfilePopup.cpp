#include "meta/player/ui/EditProfilePopup.h"

#include "audio/Core.h"
#include "engine/core/Text.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/choices/ChoicePopups.h"
#include "meta/player/PlayerProfile.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/PlayerWidgets.h"
#include "shared/ui/controls/ToggleSwitchAnimated.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::player {

using data::StringUtils;
using records::AvatarFrameType;
using ui::PopupHost;

namespace {

bool StartsCharacter(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }

// In UTF-8, the characters outside the basic plane are those whose first byte is 0xF0 or above.
std::string WithoutEmoji(const std::string& text) {
    std::string kept;
    bool isEmoji = false;
    for (char byte : text) {
        if (StartsCharacter(byte)) isEmoji = static_cast<unsigned char>(byte) >= 0xF0;
        if (!isEmoji) kept += byte;
    }
    for (std::string_view mark : {"\uFE0E", "\uFE0F", "\u200D"})
        for (std::size_t at; (at = kept.find(mark)) != std::string::npos;) kept.erase(at, mark.size());
    return kept;
}

}  // namespace

void EditProfilePopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_profileBadge, m_profileName, m_profileNameInput, m_profileNameInputEditImage, m_medalsContainer);
    STORED(m_playerLevelText, m_playerProgressFill, m_xpFillCurve, m_errorNameTooShortKey);
    STORED(m_leaguesAvatarToggleSwitch, m_framePreviewImage, m_leaguesFrameSelectionSwitcher);
    STORED(m_emblemSectionRoot, m_emblemImage, m_emblemSlotButton);
    f.Operation("EditPic", this, &EditProfilePopup::EditPic);
    f.Operation("RandomiseName", this, &EditProfilePopup::RandomiseName);
    f.Operation("Save", this, &EditProfilePopup::Save);
    f.Operation("OnXpBarPressed", this, &EditProfilePopup::OnXpBarPressed);
}

void EditProfilePopup::Init(const Ref<PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    m_leaguesAvatarFrameProvider = m_avatarFramesProviderFactory->Create(AvatarFrameType::Leagues);
    SetNameLabels(m_playerProfile->GetPlayerName());
    m_profileNameInput->OnChanged().Add([this](const std::string&) { ValidatePlayerName(); });

    auto badge = m_badgeSpriteMapping->GetPlayerBadge(m_playerProfile->GetPlayerAvatar());
    auto extras = m_playerProfile->GetBadgeDataExtra(badge);
    if (m_leaguesAvatarFrameProvider->GetFrame(*extras))
        m_currentSelectedFrameType = static_cast<AvatarFrameType>(extras->AvatarFrameType());
    m_leaguesAvatarToggleSwitch->SetSwitchState(m_currentSelectedFrameType == AvatarFrameType::Leagues);
    OnDestroyDisposables.Add(
        m_leaguesAvatarToggleSwitch->OnSwitch()->Subscribe({this, &EditProfilePopup::OnLeaguesAvatarToggleSwitch}));

    m_profileBadge->SetBadge(badge, extras);
    m_profileBadge->SetNimbraPeakCrown(m_playerProfile->GetNimbraPeakData());
    m_medalsContainer->UpdateWithContent(m_playerProfile->GetEventMedals());
    ShowLevel();
    SetupFramePreview();

    if (!sdk::FeatureEligibilityHelper::IsEligibleText()) {
        m_profileNameInput->SetInteractable(false);
        m_profileNameInputEditImage->SetActive(false);
    }

    RefreshEmblem();
    if (m_emblemSpriteMapping && !m_emblemSpriteMapping->IsReady()) RefreshEmblemWhenReadyAsync().Forget();
    m_emblemSlotButton->OnClick().Add(this, &EditProfilePopup::OnEmblemSlotPressed);
}

void EditProfilePopup::OnEnabled() {
    PopupControlBase::OnEnabled();
    if (m_albumEmblemService)
        OnDisableDisposables.Add(
            m_albumEmblemService->OnEmblemEquipped().Add([this](const std::string&) { RefreshEmblem(); }));
}

// --- The name

void EditProfilePopup::SetNameLabels(const std::string& name) { m_profileNameInput->SetText(name); }

void EditProfilePopup::RandomiseName() {
    SetNameLabels(PlayerProfile::GetRandomName());
    audio::Core::PostEvent("ui/ui_select");
}

void EditProfilePopup::ValidatePlayerName() {
    auto name = WithoutEmoji(StringUtils::FilterString(m_profileNameInput->Text(), m_profileName->Font()));
    if (name != m_profileNameInput->Text()) m_profileNameInput->SetSilently(name);
}

void EditProfilePopup::Save() {
    int frameType = static_cast<int>(m_currentSelectedFrameType);
    m_playerProfile->SetSelectedFrameType(frameType);
    audio::Core::PostEvent("ui/ui_select");

    auto name = StringUtils::ValidateString(m_profileNameInput->Text());
    if (std::ranges::count_if(name, StartsCharacter) < MinPlayerNameLength)
        return Signals::Send(ui::FloatingTextEvent{.messageKey = m_errorNameTooShortKey});

    auto onDone = [self = Ref(this)](bool saved) {
        if (!saved) return;
        Signals::Send<PlayerProfile::PlayerProfileUpdated>();
        if (self) self->Close();
    };
    m_playerProfile->UpdatePlayerProfile(name, m_profileBadge->CurrentBadge()->id, frameType, onDone);
}

// --- The avatar and its frame

void EditProfilePopup::ShowAvatar(int id) {
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(id);
    m_profileBadge->SetBadge(badge, m_playerProfile->GetBadgeDataExtra(badge));
}

void EditProfilePopup::EditPic() {
    using analytics::AnalyticsUtils;
    auto reopen = [name = m_profileNameInput->Text()](int chosen) {
        auto popup = PopupHost::Show<EditProfilePopup>();
        if (chosen >= 0) popup->ShowAvatar(chosen);
        popup->SetNameLabels(name);
    };
    auto analytics =
        AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Meta", AnalyticsUtils::LOCATION_TOP_PLAYER_BADGE);
    PopupHost::Show<choices::ChooseImagePopup>(ui::PopupContent(), analytics)
        ->Setup(m_badgeSpriteMapping->PlayerBadges, reopen, /*showNextUnlock=*/true);
    Close();
}

void EditProfilePopup::SetupFramePreview() {
    auto badge = m_profileBadge->CurrentBadge();
    int rank = m_playerProfile->GetBadgeDataExtra(badge)->Id();
    Ref<records::BadgeFrame> frame;
    if (rank > 1 && m_leaguesDataProvider->AvatarFrameEnabled()) {
        frame = m_leaguesAvatarFrameProvider->GetFrame(
            *New<records::BadgeDataExtra>(static_cast<int>(AvatarFrameType::Leagues), rank, badge));
        if (!frame) LogWarning("Frame image is null, disabling leagues frame selection");
    }
    m_leaguesFrameSelectionSwitcher->ChangeState(frame ? "LeaguesActive" : "LeaguesDisabled");
    if (frame) m_framePreviewImage->SetSprite(frame->sprite);
}

void EditProfilePopup::OnLeaguesAvatarToggleSwitch(bool isOn) {
    m_currentSelectedFrameType = isOn ? AvatarFrameType::Leagues : AvatarFrameType::Default;
    auto badge = m_profileBadge->CurrentBadge();
    int rank = m_playerProfile->GetBadgeDataExtra(badge)->Id();
    m_profileBadge->SetBadge(badge,
                             New<records::BadgeDataExtra>(static_cast<int>(m_currentSelectedFrameType), rank, badge));
}

// --- The level

int EditProfilePopup::XpForNextLevel() const {
    return m_gameParameters->GetPlayerXpRequiredForNextLevelUp(m_coreProgress->PlayerLevel());
}

void EditProfilePopup::ShowLevel() {
    m_playerLevelText->SetText(std::to_string(m_coreProgress->PlayerLevel()));
    int needed = XpForNextLevel();
    if (needed < 1) return m_playerProgressFill->SetFillAmount(1);  // The last level has no next one.
    float share = static_cast<float>(m_coreProgress->PlayerXp() % needed) / static_cast<float>(needed);
    m_playerProgressFill->SetFillAmount(std::min(1.0f, m_xpFillCurve.Evaluate(share)));
}

void EditProfilePopup::OnXpBarPressed() {
    auto tip = PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>("profile-xp-bar");
    if (!tip) return;
    auto xp = std::to_string(m_coreProgress->PlayerXp());
    tip->SetText(XpForNextLevel() < 1 ? xp : xp + " / " + std::to_string(XpForNextLevel()));
    tip->Owner()->SetLocalScale(0.75f);
    tip->Owner()->SetPosition(m_playerProgressFill->Owner()->Position());
    tip->Owner()->SetLocalPosition(tip->Owner()->LocalPosition() + Vec2(0, 72));  // It must not hide the bar.
}

// --- The album's emblem

void EditProfilePopup::RefreshEmblem() {
    bool shown = m_albumEmblemService && m_nimbraAlbumDataProvider && m_nimbraAlbumDataProvider->IsAlbumEnabled();
    m_emblemSectionRoot->SetActive(shown);
    if (!shown) return;
    bool isReady = m_emblemSpriteMapping && m_emblemSpriteMapping->IsReady();
    auto sprite =
        isReady ? m_emblemSpriteMapping->GetEmblemSprite(m_albumEmblemService->GetEquippedBadgeId()) : nullptr;
    m_emblemImage->SetSprite(sprite);
    m_emblemImage->SetEnabled(static_cast<bool>(sprite));
    m_emblemSlotButton->SetInteractable(isReady && !m_albumEmblemService->GetOwnedBadgeIds().empty());
}

Task<> EditProfilePopup::RefreshEmblemWhenReadyAsync() {
    co_await WaitUntil([this] { return m_emblemSpriteMapping->IsReady(); }, DestroyToken());
    RefreshEmblem();
}

void EditProfilePopup::OnEmblemSlotPressed() {
    if (m_emblemSpriteMapping && m_emblemSpriteMapping->IsReady()) PopupHost::Show<contracts::IEmblemSelectionPopup>();
}

COMPONENT(EditProfilePopup);

}  // namespace game::player
