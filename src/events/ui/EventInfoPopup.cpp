#include "events/ui/EventInfoPopup.h"

#include "engine/ui/Button.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ISocial.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events {

void EventInfoPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_avatarRewardBadge, m_descriptionText, m_eventTeaserObjects, m_challengeLockedLocalization,
           m_sagaLevelLockedLocalization, m_playerLevelLockedLocalization, m_noTeamLockedLocalization,
           m_eventTeaserLocalization, EventTimer);
}

void EventInfoPopup::Setup(const Ref<Event>& ev) {
    if (!ev) return;
    m_eventRef = ev;
    auto config = m_eventConfigurationProvider->Find(*ev);
    ApplySkin(config ? config->Skin() : nullptr);
    SetupAvatarReward();
    StartTimer(m_eventManager->GetTimeLeft(ev));
    SetCloseButton();
    if (ev->ChallengeLocked() || !ev->IsPlayerEligible())
        SetLockedState();
    else if (m_eventManager->IsWarmingUp(ev))
        SetTeaserState();
}

void EventInfoPopup::StartTimer(double seconds) {
    if (EventTimer && EventTimer->IsActiveAndEnabled()) EventTimer->StartSelfUpdate(seconds);
}

void EventInfoPopup::SetCloseButton() {
    auto button = Owner()->FindInChildren<Button>();
    if (!button) throw Error("Missing close button on info popup");
    button->OnClick().Clear();
    button->OnClick().Add(this, &EventInfoPopup::Close);
}

void EventInfoPopup::ApplySkin(const Ref<skins::EventSkin>& skin) {
    if (skin) skin->InfoPopup.Apply(Owner(), /*checkChildrenOfImages=*/false);
}

void EventInfoPopup::SetupAvatarReward() {
    if (!m_avatarRewardBadge || !m_eventRef) return;
    auto config = m_eventConfigurationProvider->Find(*m_eventRef);
    auto avatar = m_eventRef->GetAvatarReward(&assets::EventFrameworkExtensions::IsAvatar);
    bool isShown = avatar && (!config || config->ShowAvatarChallengeInfo());
    m_avatarRewardBadge->Owner()->SetActive(isShown);
    if (isShown) m_avatarRewardBadge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(avatar->itemID));
}

void EventInfoPopup::SetTeaserState() {
    for (auto& object : m_eventTeaserObjects) object->SetActive(true);
    if (m_descriptionText) m_descriptionText->SetKey(m_eventTeaserLocalization.Value);
    StartTimer(m_eventManager->GetTimeUntilStart(*m_eventRef));
}

void EventInfoPopup::SetLockedState() {
    if (!m_descriptionText) return;
    if (m_coreProgress->CurrentSagaLevel() < m_eventRef->requiredSagaLevel)
        ShowLevelLock(m_sagaLevelLockedLocalization, m_eventRef->requiredSagaLevel);
    else if (m_coreProgress->PlayerLevel() < m_eventRef->requiredPlayerLevel)
        ShowLevelLock(m_playerLevelLockedLocalization, m_eventRef->requiredPlayerLevel);
    else if (m_eventManager->RulesOf(*m_eventRef).NeedsTeam() && !m_teamManager->HasTeam())
        m_descriptionText->SetKey(m_noTeamLockedLocalization.Value);
    else if (m_eventRef->ChallengeLocked())
        ShowChallengeLock();
}

void EventInfoPopup::ShowLevelLock(const ui::LocalizationKey& text, int requiredLevel) {
    if (requiredLevel >= 1) m_descriptionText->SetArgument("Value", requiredLevel);
    m_descriptionText->SetKey(text.Value);
}

void EventInfoPopup::ShowChallengeLock() {
    auto config =
        m_eventConfigurationProvider->GetConfiguration(m_eventManager->GetEventById(m_eventRef->requiredEventId));
    auto nameKey = config ? config->GetEventNameLocalization().Value : "";
    if (nameKey.empty()) return;
    m_descriptionText->SetArgument("EventName", ui::Localizer::Localize(nameKey));
    m_descriptionText->SetKey(m_challengeLockedLocalization.Value);
}

bool SpecialEventInfoPopup::ShowPopupPreview(int state) {
    for (auto& config : m_eventConfigurationProvider->BuiltInConfigurations()) {
        if (!config->Skin() || state-- != 0) continue;
        ApplySkin(config->Skin());
        return true;
    }
    return false;
}

COMPONENT(EventInfoPopup);
COMPONENT(SpecialEventInfoPopup);

}  // namespace game::events
