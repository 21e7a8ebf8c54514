/*
 * Fills one half of a tier with reward views and drives its claim and its lock. SetRewards has to
 * come before a claim, since FlyRewards launches what the section and the chest hold. The claim's
 * state is m_onPressed: ShowClaimButton fills it, and OnPressed or HideClaimButton empties it. A
 * press starts the flight and runs the claim, and the end of the flight calls SetItemsCollected
 * for the final look.
 */
#include "events/ui/PassTierSide.h"

#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "events/ui/PassSounds.h"
#include "events/ui/RewardButton.h"
#include "events/ui/SeasonPassItemReward.h"
#include "foundation/records/Display.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "meta/shell/rewards/RewardFliers.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/effects/ImageShine.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::events {

using runtime::Show;

constexpr float BUTTON_SECONDS = 0.4f;

void PassTierSide::Describe(Fields& f) {
    STORED(m_section, m_collected, m_lock, m_openLock, m_openParticles, m_mainBtn, m_greenBtn, m_rewardTemplate,
           m_template, m_chestTemplate, m_openChest);
}

void PassTierSide::SetRewards(const std::vector<Item>& items) {
    constexpr std::size_t MOST_VIEWS = 2;
    m_section->ClearChildren();
    // The old chest was a child of the section, so a kept reference would let OpenChest and
    // FlyRewards use a chest that no longer belongs to these rewards.
    m_chest = nullptr;
    std::vector<Item> inChest;
    auto converted = m_rewardManager->GetConvertedItems(items);
    // The count is taken after the conversion and includes avatars, though these keep their own
    // views. An avatar with two other items makes 3, so the avatar is shown and the two go into
    // the chest.
    bool needsChest = m_chestTemplate && converted.size() > MOST_VIEWS;
    for (auto& item : converted)
        needsChest && !assets::EventFrameworkExtensions::IsAvatar(item) ? inChest.push_back(item) : AddView(item);
    if (inChest.empty()) return;
    m_chest = Instantiate(m_chestTemplate, m_section, m_container);
    m_chest->RewardItems = std::move(inChest);
    m_chest->Owner()->SetFirstSibling();  // Farther from the screen's edge, its tooltip has room.
}

void PassTierSide::AddView(const Item& item) {
    Instantiate(m_rewardTemplate, m_section, m_container)
        ->SetupItemReward(item, *m_badgeSprites, *m_shopSprites, *m_rewardManager);
}

void PassTierSide::OpenChest() {
    if (m_chest && m_openChest) m_chest->Find<Image>()->SetSprite(m_openChest);
}

// --- The claim

void PassTierSide::ShowClaimButton(Action<> onPressed) {
    // Read before the callback is replaced. If the button is already shown, a new call only swaps
    // the callback, and the animation doesn't start again.
    bool wasShown = IsClaimable();
    m_onPressed = std::move(onPressed);
    if (wasShown) return;
    SetImageShine(true);
    auto button = m_greenBtn->Owner();
    // Ends a shrink that OnPressed may have left running, which would work against the growth
    // below.
    Tween::KillAll(button);
    button->SetActive(true);
    // A pressed button returns to the scale at which it was pressed, so the cell behind takes the touches meanwhile.
    auto face = button->Find<Graphic>();
    face->SetTouchable(false);
    ScaleTo(button, 1, BUTTON_SECONDS)->SetFrom({})->SetEase(Ease::OutBack)->OnComplete([face] {
        face->SetTouchable(true);
    });
    for (auto& target : {m_mainBtn, m_greenBtn}) {
        // Cleared first, or each showing would add one more handler to the same button.
        target->OnClick().Clear();
        target->OnClick().Add(this, &PassTierSide::OnPressed);
        target->SetInteractable(true);
    }
}

void PassTierSide::HideClaimButton() {
    m_onPressed = {};
    SetImageShine(false);
    m_mainBtn->SetInteractable(false);
    Tween::KillAll(m_greenBtn->Owner());
    m_greenBtn->Owner()->SetActive(false);
}

void PassTierSide::OnPressed() {
    // Both buttons lead here. Taking the callback out first makes a second press return at the
    // next line.
    auto claim = std::exchange(m_onPressed, {});
    if (!claim) return;
    PassSounds::Claim();
    for (auto& button : {m_mainBtn, m_greenBtn}) button->SetInteractable(false);
    Tween::KillAll(m_greenBtn->Owner());
    ScaleTo(m_greenBtn->Owner(), 0, BUTTON_SECONDS)->SetEase(Ease::InBack);
    // The flight can outlast this component, so the callback checks its reference before using it.
    FlyRewards([self = Ref(this)] {
        if (self) self->SetItemsCollected();
    });
    // The flight has read the views and the chest by now, so a claim that calls SetRewards can't
    // take them away too early. If nothing flies, SetItemsCollected has already run and emptied
    // m_onPressed, but the local copy still holds the claim.
    claim();
}

void PassTierSide::SetItemsCollected() {
    HideClaimButton();
    SetLock(false);
    OpenChest();
    m_collected->SetActive(true);
}

void PassTierSide::FlyRewards(Action<> onArrived) {
    auto left = New<int>(1);  // The launch itself counts as one, so that the callback cannot come before its end.
    Action<> arrive = [left, onArrived] {
        if (--*left > 0) return;
        PassSounds::ItemReachTarget();
        if (onArrived) onArrived();
    };
    auto fly = [&](const Item& item, Vec2 from) {
        bool opensItself = item.ItemType() == "Envelope" && m_album && m_album->CanRevealEnvelopeIntoAlbum();
        if (assets::EventFrameworkExtensions::IsAvatar(item) || opensItself) return;
        ++*left;
        shell::UIEventUtils::ProcessFloatingRewards(m_template, m_shopSprites->GetItemSprite(item), from, item,
                                                    m_container, arrive);
    };
    for (auto& view : m_section->FindAllInChildren<SeasonPassItemReward>())
        if (view->Item) fly(*view->Item, view->Owner()->Position());
    OpenChest();
    // SetRewards gave these items no views of their own, so they all start from the chest's place.
    if (m_chest)
        for (auto& item : *m_chest->RewardItems) fly(item, m_chest->Owner()->Position());
    // With two fliers still in the air the count is 3. This call makes it 2, and the landings
    // bring it to 0, where the sound and the callback follow.
    if (*left > 1) return arrive();
    if (onArrived) onArrived();  // Nothing flies, so nothing is heard to land.
}

void PassTierSide::SetImageShine(bool value) {
    auto shine = m_mainBtn->Find<ui::ImageShine>();
    if (!shine) return;
    shine->ResetValues();
    shine->SetEnabled(value);
}

// --- The lock

void PassTierSide::SetLock(bool value) {
    Find<CanvasGroup>()->SetBlocksTouches(!value);
    Show(m_lock, value);
    Show(m_openLock, false);
    Show(m_openParticles, false);
}

Routine PassTierSide::OpenLock() {
    constexpr float SHAKE_SECONDS = 0.9f, OPEN_SECONDS = 0.5f, VANISH_SECONDS = 0.3f;
    // A lock that is absent or already hidden ends the routine at once, without a sound.
    if (!m_lock || !m_lock->IsActiveSelf()) co_return;
    PunchAngle(m_lock, 15, SHAKE_SECONDS, 20);
    co_await Seconds(SHAKE_SECONDS);
    // SetLock also hides the open lock and the particles, so it has to come before they are shown.
    SetLock(false);
    PassSounds::OpenLock();
    Show(m_openParticles, true);
    Show(m_openLock, true);
    if (!m_openLock) co_return;
    // An earlier opening has left the scale at 0, and the lock would stay invisible without this.
    m_openLock->SetLocalScale(1);
    co_await Seconds(OPEN_SECONDS);
    ScaleTo(m_openLock, 0, VANISH_SECONDS)->SetEase(Ease::InBack);
    co_await Seconds(VANISH_SECONDS);
    SetLock(false);
}

COMPONENT(PassTierSide);

}  // namespace game::events
