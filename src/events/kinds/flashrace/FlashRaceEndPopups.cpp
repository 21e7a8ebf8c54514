/*
 * Shows the two ways in which a round can end. The podium presents the chest and the medal of a
 * rank and can be left by two paths: the button hands over to onClaim at once, while the back key
 * first lets the items fly out and then runs onClose. Both paths set m_isLeaving, so the first one
 * wins and later presses do nothing. The other popup shows the score of a race that was not won,
 * and claims and ends the event as it disappears.
 */
#include "events/kinds/flashrace/FlashRaceEndPopups.h"

#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flashrace/FlashRaceEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IRewardScreens.h"

namespace game::events::flashrace {

using runtime::Show;

// --- The podium

void FlashRacePodiumPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_messageTxt, m_okButton, m_chestImage, m_chestSprites, m_medals, m_particles);
}

void FlashRacePodiumPopup::Setup(int rank, std::vector<records::InventoryItemStacked> reward, Action<> onClaim,
                                 Action<> onClose) {
    m_reward = std::move(reward);
    m_onClose = std::move(onClose);
    m_messageTxt->SetKey("EVENTS/FLASHRACE/EventMessageFinal" + std::to_string(rank + 1));
    // With four sprites, rank 1 takes sprite 1, and rank 7 takes sprite 3. A negative rank, which
    // means no known place, also takes the last one.
    auto last = static_cast<int>(m_chestSprites.size()) - 1;
    if (last < 0)
        m_chestImage->SetEnabled(false);
    else
        m_chestImage->SetSprite(m_chestSprites[rank < 0 ? last : std::min(rank, last)]);
    // The comparison goes by value across signed and unsigned, so a rank of -1 matches no medal.
    for (std::size_t place = 0; place < m_medals.size(); ++place) Show(m_medals[place], std::cmp_equal(place, rank));
    Show(m_particles, rank < 3);
    m_okButton->OnClick().Clear();
    m_okButton->OnClick().Add([self = Weak<FlashRacePodiumPopup>(Ref(this)), onClaim] {
        if (auto popup = self.Lock(); popup && !std::exchange(popup->m_isLeaving, true)) popup->Leave(onClaim);
    });
}

void FlashRacePodiumPopup::BackButtonPress() {
    if (!std::exchange(m_isLeaving, true)) StartRoutine(ProcessReward());
}

void FlashRacePodiumPopup::Leave(Action<> then) {
    // The action must be in the list before Close, which is what sets the closing off.
    OnCloseActions().push_back(std::move(then));
    Close();
}

Routine FlashRacePodiumPopup::ProcessReward() {
    constexpr float PAUSE = 0.1f, FLIGHT = 0.8f;
    // The items set off 0.1 seconds apart, and the last pause leaves time for the flight. Three
    // items take about 1.1 seconds before the popup leaves.
    for (auto& item : m_rewardManager->GetConvertedItems(m_reward)) {
        m_itemAnimator->AnimateItemReceive(item, m_chestImage->Owner(), Owner());
        co_await Seconds(PAUSE);
    }
    co_await Seconds(FLIGHT);
    Leave(m_onClose);
}

// --- A race that was not won

void FlashRaceEndRacePopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_skeleton, m_rankTxt, m_endMessageText, m_endAfterCompletedRoundContent);
}

void FlashRaceEndRacePopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    auto race = ev.As<FlashRaceEvent>();
    if (!race) return Close();
    // The record keeps the score of a claimed round until the next one brings its first win.
    int score = m_manager->IsNextRoundEventStartedByPlayer(*race) ? 0 : race->score;
    m_rankTxt->SetText(std::to_string(score) + "/" + std::to_string(race->targetScore));
    int round = m_manager->RoundNumber(*race);
    m_skeleton->Set(round > 1 ? "idle up" : "idle too bad", /*loop=*/true);
    // In the first round the message keeps the text it already has.
    if (round == 1) return;
    m_endMessageText->SetArgument("RoundNumber", round);
    m_endMessageText->SetKey(m_endAfterCompletedRoundContent.Value);
}

void FlashRaceEndRacePopup::OnDisappearing() {
    m_eventManager->ClaimAndEndEvent(m_eventReference, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    EventPopup::OnDisappearing();
}

COMPONENT(FlashRacePodiumPopup);
COMPONENT(FlashRaceEndRacePopup);

}  // namespace game::events::flashrace
