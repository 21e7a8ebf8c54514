#include "events/kinds/tower/TowerDoors.h"

#include "engine/core/Game.h"
#include "engine/core/Random.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "events/kinds/tower/TowerOfFortuneEventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::events::tower {

using runtime::Show;
using DoorState = DoorOfFortune::DoorState;

static constexpr int LEAVING_TRACK = 1;  // A door that leaves stays as open as it is.

// --- one door

void DoorOfFortune::Describe(Fields& f) {
    STORED(m_button, m_skeletonGraphic, m_pig, m_rewardObject, m_animationOffsetTransform, m_layoutElement);
    STORED(m_rewardAppearParticle, m_rewardIdleParticle, m_pigAppearParticle, m_pigIdleParticle);
    STORED(m_appearDuration, m_scaleUpDuration, m_remainingCardAdjustDuration, m_moveUpDuration, m_scaleUpSize);
    STORED(m_scaleDownSize, m_doorOutcomeAppearDelay, m_rewardScaleUpDuration, m_pigScaleUpTime);
}

void DoorOfFortune::OnAwake() {
    m_originalRewardObjectScale = m_rewardObject->Owner()->LocalScale();
    m_originalPigObjectScale = m_pig->Owner()->LocalScale();
    m_button->OnClick().Add(this, &DoorOfFortune::OnClicked);
}

void DoorOfFortune::OnClicked() {
    if (IsAlreadyOpened() || m_isAppearing) return;
    SetState(DoorState::ClosedTargeted);
    if (m_buttonAction) m_buttonAction();
}

void DoorOfFortune::SetButtonInteractable(bool interactable) { m_button->SetInteractable(interactable); }

std::string DoorOfFortune::Coloured(const std::string& animation) const {
    return m_isSafeStage ? animation + "_RAINBOW" : animation;
}

void DoorOfFortune::Play(const std::string& animation, bool loop) {
    m_skeletonGraphic->ClearTracks();
    m_skeletonGraphic->Set(animation, loop);
}

Tween* DoorOfFortune::ScaleDoor(float scale) {
    return ScaleTo(m_animationOffsetTransform, scale, m_scaleUpDuration)->SetEase(Ease::OutBack);
}

void DoorOfFortune::SetState(DoorState state) {
    m_currentState = state;
    SetButtonInteractable(IsClosed());
    if (state == DoorState::OpenLose) ShowPig(/*showEffect=*/true);
    Show(m_rewardObject, state == DoorState::OpenBasic || state == DoorState::OpenWin);

    auto rest = [&](float scale) {
        Tween::KillAll(m_animationOffsetTransform);
        m_animationOffsetTransform->SetLocalScale(1);
        ScaleDoor(scale);
    };
    switch (state) {
        case DoorState::ClosedDeselected: Play("Closed_Deselected"); break;
        case DoorState::Closed: Play("Closed"); break;
        case DoorState::ClosedTargeted: Play("Closed_Targeted"); break;
        case DoorState::ClosedAfterContinue:
            m_skeletonGraphic->Rest();
            Play(Coloured("2-Closed_Anim_Lights_(SETTLE)"));
            StartLights(0);
            return;
        case DoorState::SelectedWaitingConclusion: Play("Closed_Targeted"); return rest(m_scaleUpSize);
        case DoorState::OtherSelectedWaitingConclusion: m_skeletonGraphic->Rest(); return Play("Closed_OFF");
        case DoorState::OpenBasic: Play("Open_Anim_Deselected"); return rest(m_scaleDownSize);
        case DoorState::OpenWin: Play(Coloured("Open_Anim")); break;
        case DoorState::OpenLose: Play("Open_Anim_Red"); break;
    }
    m_animationOffsetTransform->SetLocalScale(1);
}

void DoorOfFortune::AppearForNewStage(bool safeStage, float moveStartDelay, float colorSequenceDelay) {
    constexpr float START = -1600;
    RefreshOriginalPosition();
    for (auto& effect : {m_rewardAppearParticle, m_rewardIdleParticle, m_pigAppearParticle, m_pigIdleParticle})
        Show(effect, false);
    m_isSafeStage = safeStage;
    m_isAppearing = true;
    Tween::KillAll(m_animationOffsetTransform);
    m_animationOffsetTransform->SetLocalScale(1);
    m_animationOffsetTransform->SetLocalPosition({START, 0});
    LocalMoveTo(m_animationOffsetTransform, {}, m_appearDuration)
        ->SetEase(Ease::OutBack)
        ->SetDelay(moveStartDelay)
        ->OnComplete([self = Ref(this)] {
            self->m_isAppearing = false;
            if (self->IsClosed()) self->Play(self->Coloured("2-Closed_Anim_Lights_(SETTLE)"));
        });
    StartLights(colorSequenceDelay);
}

void DoorOfFortune::StartLights(float delay) {
    m_lights.Stop();  // Those of the floor before may still run.
    if (Owner()->IsActive()) m_lights = StartRoutine(LightSequence(delay));
}

Routine DoorOfFortune::LightSequence(float colorSequenceDelay) {
    constexpr float LIGHT_SECONDS = 0.9f;
    co_await Seconds(colorSequenceDelay);
    if (!IsClosed()) co_return;
    Play(Coloured("3a-IdleLights(IDLE)2"));
    co_await Seconds(LIGHT_SECONDS);
    if (IsClosed()) Play(Coloured("4a-Closed_ON(Idle)"), /*loop=*/true);
}

void DoorOfFortune::GrowContent(const Ref<Entity>& content, Vec2 scale, float duration, const Ref<Entity>& burst,
                                const Ref<Entity>& glow) {
    CallAfter(
        m_doorOutcomeAppearDelay,
        [burst, glow] {
            Show(burst, true);
            Show(glow, true);
        },
        Owner())
        ->SetUnscaled();
    Tween::KillAll(content);
    content->SetLocalScale(0);
    ScaleTo(content, scale, duration)->SetEase(Ease::OutBack)->SetDelay(m_doorOutcomeAppearDelay);
}

void DoorOfFortune::ShowPig(bool showEffect) {
    Show(m_rewardObject, false);
    Show(m_pig, true);
    m_pig->ClearTracks();
    m_pig->Rest();
    if (showEffect) m_pig->Set("Appear");
    m_pig->Queue("Still", /*loop=*/true);
    GrowContent(m_pig->Owner(), m_originalPigObjectScale, m_pigScaleUpTime, showEffect ? m_pigAppearParticle : nullptr,
                m_pigIdleParticle);
}

void DoorOfFortune::ShowReward(const records::RewardForm& cardReward, bool showEffect) {
    Show(m_pig, false);
    Show(m_rewardObject, true);
    m_rewardObject->Setup(cardReward, /*showGoldenFrame=*/false, /*showAvatarText=*/true);
    GrowContent(m_rewardObject->Owner(), m_originalRewardObjectScale, m_rewardScaleUpDuration,
                showEffect ? m_rewardAppearParticle : nullptr, m_rewardIdleParticle);
}

void DoorOfFortune::AnimateTowardsTarget(const Ref<Entity>& target) {
    m_layoutElement->SetIgnored(true);
    m_isAppearing = false;
    Owner()->SetLastSibling();  // It passes in front of the others.
    ScaleDoor(m_scaleUpSize);
    MoveTo(m_animationOffsetTransform, target->Position(), m_moveUpDuration)->SetEase(Ease::OutBack);
}

void DoorOfFortune::AnimateFromOriginalPosition() {
    if (m_layoutElement->IsIgnored()) return;
    m_isAppearing = false;
    m_animationOffsetTransform->SetPosition(m_originalPosition);
    LocalMoveTo(m_animationOffsetTransform, {}, m_remainingCardAdjustDuration)
        ->SetEase(Ease::OutBack)
        ->OnComplete(this, &DoorOfFortune::RefreshOriginalPosition);
}

void DoorOfFortune::AnimatePigDoorDisappear(float delayTime) {
    if (Owner()->IsActive()) StartRoutine(LeaveWithPig(delayTime));
}

Routine DoorOfFortune::LeaveWithPig(float delayTime) {
    constexpr float LEAVING_SECONDS = 0.8f;
    co_await Seconds(delayTime);
    Show(m_pigIdleParticle, false);
    m_skeletonGraphic->Set("OUT_Lose", /*loop=*/false, LEAVING_TRACK);
    m_pig->Set("OUT_Pig");
    co_await Seconds(LEAVING_SECONDS);
    Owner()->SetActive(false);
}

void DoorOfFortune::Disappear() {
    Show(m_pigIdleParticle, false);
    Show(m_rewardIdleParticle, false);
    m_skeletonGraphic->Set("OUT", /*loop=*/false, LEAVING_TRACK);
    ScaleTo(m_rewardObject->Owner(), 0, m_rewardScaleUpDuration)->SetEase(Ease::InBack);
    m_pig->Set("OUT_Pig");
}

void DoorOfFortune::RefreshOriginalPosition() { m_originalPosition = Owner()->Position(); }

void DoorOfFortune::Reset() {
    m_skeletonGraphic->Rest();
    Show(m_pig, false);
    Show(m_rewardObject, false);
    m_layoutElement->SetIgnored(false);
}

COMPONENT(DoorOfFortune);

// --- the row of doors

void TowerOfFortuneCardSelector::Describe(Fields& f) {
    STORED(m_doorButtons, m_selectedDoorTargetPosition, m_waitBeforeRevealingOtherCards);
}

void TowerOfFortuneCardSelector::OnStart() {
    for (int i = 0; i < std::ssize(m_doorButtons); ++i) m_doorButtons[i]->SetListener([this, i] { OnDoorClicked(i); });
}

Ref<DoorOfFortune> TowerOfFortuneCardSelector::DoorAt(int index) const {
    return index >= 0 && index < std::ssize(m_doorButtons) ? m_doorButtons[index] : nullptr;
}

void TowerOfFortuneCardSelector::AcceptChoices(bool accept) {
    m_waitingForCardChoice = accept;
    for (auto& door : m_doorButtons) door->SetButtonInteractable(accept && door->IsClosed());
}

void TowerOfFortuneCardSelector::Setup(const Ref<TowerOfFortuneEventPopup>& hostPopup, const std::string& eventId,
                                       CardSelected onCardSelected) {
    constexpr float BETWEEN_DOORS = 0.1f, BETWEEN_LIGHTS = 0.9f;
    m_hostPopup = hostPopup;
    m_eventId = eventId;
    m_onCardSelected = std::move(onCardSelected);
    auto evt = m_manager->FindEvent(eventId);
    auto floor = evt ? evt->CurrentStage() : nullptr;
    int count = floor ? static_cast<int>(floor->revealCandidates.size()) : 0;
    for (int i = 0; i < std::ssize(m_doorButtons); ++i) {
        auto& door = m_doorButtons[i];
        door->Owner()->SetSiblingIndex(i);
        door->Owner()->SetActive(i < count);
        door->Reset();
        door->SetState(DoorState::Closed);
    }
    AcceptChoices(!evt || !evt->encounteredPigInThisStage);  // A pig comes back first.
    Layout::Rebuild(Owner());
    if (count == 0) return LogError("No doors to show for Tower of Fortune event! Event ID: " + eventId);

    using Type = TowerOfFortuneEvent::StageType;
    bool isSafe = evt->GetCurrentStageType() == Type::Safe || evt->GetCurrentStageType() == Type::Special;
    float moveDelay = 0, lightDelay = m_doorButtons.front()->AppearDuration();
    for (int i = 0; i < std::min(count, static_cast<int>(m_doorButtons.size())); ++i) {
        m_audio->OnCardMove(moveDelay);
        m_doorButtons[i]->AppearForNewStage(isSafe, moveDelay, lightDelay);
        moveDelay += BETWEEN_DOORS;
        lightDelay += BETWEEN_LIGHTS;
    }
}

void TowerOfFortuneCardSelector::OnDoorClicked(int cardIndex) {
    if (!m_helper->IsOnline()) {
        m_helper->ShowNoConnectionPopup()->OnCloseActions().push_back({m_hostPopup, &TowerOfFortuneEventPopup::Close});
        return;
    }
    m_audio->OnSelectDoor();
    SelectDoorByLocalIndex(cardIndex);
}

void TowerOfFortuneCardSelector::SelectDoorByLocalIndex(int localCardIndex, std::optional<int> forcedItemIndex) {
    if (!m_waitingForCardChoice) return LogWarning("Not waiting for card choice! " + std::to_string(localCardIndex));
    AcceptChoices(false);
    SelectCardAsync(localCardIndex, forcedItemIndex).Forget();
}

Task<> TowerOfFortuneCardSelector::SelectCardAsync(int localCardIndex, std::optional<int> forcedItemIndex) {
    auto evt = m_manager->FindEvent(m_eventId);
    auto floor = evt ? evt->CurrentStage() : nullptr;
    int itemIndex =
        forcedItemIndex.value_or(TowerOfFortuneEvent::SelectItemByWeight(floor, evt && evt->encounteredPigInThisStage));
    if (!floor || itemIndex < 0 || itemIndex >= std::ssize(floor->revealCandidates)) {
        LogError("Couldn't get event progress for tower of fortune. Can't select card.");
        AcceptChoices(true);
        co_return;
    }
    auto found = floor->revealCandidates[itemIndex];
    m_audio->OnRevealDrumRoll();
    m_hostPopup->ShowSelectionOverLay(true);
    for (int i = 0; i < std::ssize(m_doorButtons); ++i)
        if (m_doorButtons[i]->Owner()->IsActive() && m_doorButtons[i]->IsClosed())
            m_doorButtons[i]->SetState(i == localCardIndex ? DoorState::SelectedWaitingConclusion
                                                           : DoorState::OtherSelectedWaitingConclusion);
    // The drum needs its time, also when the server is quick.
    constexpr float DRUM_ROLL_SECONDS = 1.1f;
    auto drumRoll = Delay(DRUM_ROLL_SECONDS, DestroyToken());
    auto answer = co_await m_manager->SelectCardAsync(m_eventId, itemIndex, DestroyToken());
    co_await drumRoll;
    m_audio->OnRevealDrumRollStop();
    evt = m_manager->FindEvent(m_eventId);
    if (answer != EventRequestResponse::NoError || !evt) {
        if (answer == EventRequestResponse::InvalidEventStatus || !evt) co_return m_hostPopup->ShowRunAsItIs();
        m_helper->ShowErrorPopup()->OnCloseActions().push_back(
            {m_hostPopup, &TowerOfFortuneEventPopup::GoOnAfterError});
        co_return;
    }
    bool wasPig = evt->expectingPigResolution;
    m_manager
        ->ChangeState(m_eventId,
                      [=](TowerOfFortuneEventState& state) {
                          state.lastSelectedItemIndex = itemIndex;
                          state.lastClickedDoorIndex = localCardIndex;
                          if (wasPig) state.localPigDoorIndex = localCardIndex;
                      })
        .Forget();
    m_onCardSelected(localCardIndex, wasPig, found);
}

records::RewardForm TowerOfFortuneCardSelector::GetRewardForm(const PrizeItem& item) {
    auto shown = m_rewardManager->GetConvertedItem(item).value_or(item);
    records::RewardForm form{
        .sprite = m_shopSpriteMapping->GetItemSprite(shown), .amount = shown.count, .itemId = shown.itemID};
    TryParseEnum(shown.ItemType(), form.itemType);
    return form;
}

Routine TowerOfFortuneCardSelector::ShowWinSequence(int selectedDoor, std::vector<PrizeItem> cardRewards) {
    constexpr float BETWEEN_DOORS = 0.2f;
    auto state = m_manager->TryGetEventState(m_eventId).As<TowerOfFortuneEventState>();
    auto chosen = DoorAt(selectedDoor);
    if (!state || !chosen) co_return;
    int found = state->lastSelectedItemIndex, pigDoor = state->localPigDoorIndex;
    chosen->SetState(DoorState::OpenWin);
    m_audio->OnDoorOpen();
    if (found >= 0 && found < std::ssize(cardRewards)) {
        chosen->ShowReward(GetRewardForm(cardRewards[found]), /*showEffect=*/true);
        m_audio->OnRevealPositive();
        chosen->AnimateTowardsTarget(m_selectedDoorTargetPosition);
    }
    AnimateRemainingOnesToNewPositions(selectedDoor);
    m_audio->OnCardMove();

    std::vector<PrizeItem> others;
    for (int i = 0; i < std::ssize(cardRewards); ++i)
        if (i != found && (pigDoor < 0 || cardRewards[i].itemID != TowerOfFortuneEvent::PIG))
            others.push_back(cardRewards[i]);
    co_await Seconds(m_waitBeforeRevealingOtherCards);
    Random::Shared().Shuffle(others);
    for (int i = 0; i < std::ssize(m_doorButtons) && !others.empty(); ++i) {
        if (i == selectedDoor || i == pigDoor) continue;
        auto& door = m_doorButtons[i];
        auto item = others.back();
        others.pop_back();
        door->SetState(DoorState::OpenBasic);
        m_audio->OnDoorOpen();
        if (item.itemID == TowerOfFortuneEvent::PIG)
            door->ShowPig(/*showEffect=*/false);
        else
            door->ShowReward(GetRewardForm(item), /*showEffect=*/false);
        co_await Seconds(BETWEEN_DOORS);
    }
}

void TowerOfFortuneCardSelector::ShowPigDoor(int localPigDoorIndex) {
    auto door = DoorAt(localPigDoorIndex);
    if (!door) return;
    door->SetState(DoorState::OpenLose);
    m_audio->OnDoorOpen();
    door->AnimateTowardsTarget(m_selectedDoorTargetPosition);
    AnimateRemainingOnesToNewPositions(localPigDoorIndex);
    m_audio->OnCardMove();
}

void TowerOfFortuneCardSelector::FlyPigCardAway(float delayTime) {
    auto state = m_manager->TryGetEventState(m_eventId).As<TowerOfFortuneEventState>();
    auto pigDoor = DoorAt(state ? std::max(state->localPigDoorIndex, 0) : -1);
    if (!pigDoor) return;
    pigDoor->AnimatePigDoorDisappear(delayTime);
    for (auto& door : m_doorButtons)
        if (door != pigDoor && door->Owner()->IsActive()) door->SetState(DoorState::ClosedAfterContinue);
}

void TowerOfFortuneCardSelector::HideDoors() {
    for (auto& door : m_doorButtons)
        if (door->Owner()->IsActive()) door->Disappear();
}

void TowerOfFortuneCardSelector::SetReadyForNewChoiceAfterPig() { AcceptChoices(true); }

void TowerOfFortuneCardSelector::RefreshOriginalPositions() {
    for (auto& door : m_doorButtons) door->RefreshOriginalPosition();
}

void TowerOfFortuneCardSelector::AnimateRemainingOnesToNewPositions(int ignoreIndex) {
    RefreshOriginalPositions();
    Layout::Rebuild(Owner());
    for (int i = 0; i < std::ssize(m_doorButtons); ++i)
        if (i != ignoreIndex && m_doorButtons[i]->Owner()->IsActive()) m_doorButtons[i]->AnimateFromOriginalPosition();
}

COMPONENT(TowerOfFortuneCardSelector);

}  // namespace game::events::tower
