/*
 * Plays the timed effects of the hideaway screen as coroutines over templates and tweens. A hit
 * ends in chips or a stone burst, a freed gem flies to a socket of the current door, and passing a
 * gate swaps that door for the next while a chest jumps into the row. m_door links these parts:
 * ShowDoor and PassGateAsync set it, and FlyGemAsync asks it for a socket. The waits are tied to
 * DestroyToken, so a sequence does not go on after the component is destroyed.
 */
#include "events/kinds/hideaway/HiddenObjectsAnimations.h"

#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "events/kinds/hideaway/HiddenObjectsAudio.h"
#include "framework/data/StoredFields.h"

namespace game::events::hideaway {

void InteractiveEventAnimations::Describe(Fields& f) {
    // m_door is not stored, because it is made at run time from one of m_doors.
    STORED(m_hammer, m_stoneBurst, m_chips, m_effects, m_doors, m_doorParent, m_bigChest, m_chestMark, m_bigChestImage);
}

// --- The wall

Task<> InteractiveEventAnimations::HitAsync(Vec2 place, float size, bool breaksStone) {
    // The caller goes on at the strike, after 0.18 s, while the hammer stays until 0.5 s. Its
    // removal is scheduled before the wait, so it does not depend on the wait being completed.
    constexpr float STRIKE = 0.18f, LENGTH = 0.5f;
    auto hammer = Instantiate(m_hammer, m_effects);
    hammer->SetPosition(place);
    Destroy(hammer, LENGTH);
    co_await Delay(STRIKE, DestroyToken());
    m_audio->OnTileHit(breaksStone);
    if (breaksStone) {
        PlayStoneBurst(place, size);
        co_return;
    }
    auto chips = Instantiate(m_chips, m_effects);
    chips->SetPosition(place);
    Destroy(chips, /*delay=*/2);
}

void InteractiveEventAnimations::PlayStoneBurst(Vec2 place, float size) {
    auto burst = Instantiate(m_stoneBurst, m_effects);
    burst->SetPosition(place);
    burst->SetLocalScale(burst->LocalScale() * size);
    Destroy(burst, /*delay=*/2);
}

Task<> InteractiveEventAnimations::FlyGemAsync(Ref<HiddenObjectsGem> gem) {
    constexpr float POP = 1.3f, REST = 1.15f, POP_SECONDS = 0.08f, REST_SECONDS = 0.2f, HOLD = 0.3f, FLIGHT = 0.4f;
    // The socket is reserved before the first wait. Two gems of the same shape that fly at once
    // therefore get different sockets. Without a door or a free socket the gem is just hidden.
    auto socket = m_door ? m_door->ReserveSocket(gem->Shape()) : nullptr;
    auto object = gem->Owner();
    if (!socket) {
        object->SetActive(false);
        co_return;
    }
    object->SetParent(m_effects);
    auto size = object->LocalScale();
    auto appearing = TweenSequence::Make(object);
    appearing->Append(ScaleTo(object, size * POP, POP_SECONDS));
    appearing->Append(ScaleTo(object, size * REST, REST_SECONDS));
    appearing->AppendWait(HOLD);
    // This wait repeats the length of the sequence above, 0.08 + 0.2 + 0.3 = 0.58 s. Change both
    // together, or the flight starts while the gem still pops.
    co_await Delay(POP_SECONDS + REST_SECONDS + HOLD, DestroyToken());

    m_audio->OnGemMove(gem->Shape());
    // The gem is now a child of m_effects, so the socket's world scale is divided by that of
    // m_effects to get the local scale at which both look equally large.
    ScaleTo(object, socket->Owner()->WorldScale().x / m_effects->WorldScale().x, FLIGHT)->SetEase(Ease::InQuad);
    MoveTo(object, socket->Owner()->Position(), FLIGHT)->SetEase(Ease::InQuad);
    co_await Delay(FLIGHT, DestroyToken());
    m_audio->OnGemStop(gem->Shape());
    Destroy(object);
    socket->Fill(/*isAnimated=*/true);
}

// --- The gates

Ref<HiddenObjectsDoor> InteractiveEventAnimations::MakeDoor(int gate, const std::vector<Gem>& gems) {
    auto door = Instantiate(m_doors.at(gate), m_doorParent);
    std::vector<GemShape> shapes;
    for (auto& gem : gems) shapes.push_back(gem.shape);
    door->MakeSockets(std::move(shapes));
    return door;
}

void InteractiveEventAnimations::ShowDoor(int gate, const std::vector<Gem>& gems,
                                          const HiddenObjectsEventState& state) {
    m_door = MakeDoor(gate, gems);
    m_door->Clips()->Play("Idle");
    for (auto& gem : gems)
        if (HiddenObjectsGrid::IsFound(gem, state))
            if (auto socket = m_door->ReserveSocket(gem.shape)) socket->Fill(/*isAnimated=*/false);
}

Task<> InteractiveEventAnimations::PassGateAsync(int newGate, std::vector<Gem> gems,
                                                 std::vector<Ref<HiddenObjectsChest>> chests, Action<> onChestLanded) {
    constexpr float SECONDS = 7.4f, LAST_SECONDS = 12;
    // The old door is kept aside and m_door is replaced at once, so that sockets are from now on
    // reserved in the new door.
    auto former = m_door;
    m_door = MakeDoor(newGate, gems);
    m_door->Owner()->SetFirstSibling();  // It is seen through the open door.
    former->Clips()->Play("Opening");
    m_door->Clips()->Play("Transition");
    m_audio->OnGateTransition(newGate);
    // The chest runs beside this wait and should land before it ends: 4.88 + 0.4 + 0.95 = 6.23 s
    // against 7.4 s, and at the last gate 10.5 + 1.35 = 11.85 s against 12 s.
    LandChestAsync(newGate, std::move(chests), std::move(onChestLanded)).Forget();
    co_await Delay(newGate < GATES ? SECONDS : LAST_SECONDS, DestroyToken());
    Destroy(former->Owner());
}

Task<> InteractiveEventAnimations::LandChestAsync(int newGate, std::vector<Ref<HiddenObjectsChest>> chests,
                                                  Action<> onChestLanded) {
    constexpr float WAIT = 4.88f, LAST_WAIT = 10.5f;
    bool isLast = newGate >= GATES;
    // The chest belongs to the gate just passed, so newGate must be at least 1. The mark then
    // moves to the chest of newGate itself, which does not exist after the last gate.
    auto chest = chests.at(newGate - 1);
    co_await Delay(isLast ? LAST_WAIT : WAIT, DestroyToken());
    co_await JumpAsync(chest);
    chest->PlayReceivedEffect();
    m_audio->OnChestGain();
    if (!isLast) MarkChest(chests.at(newGate), /*isAnimated=*/true);
    onChestLanded();
    if (!isLast) m_audio->ResumeGateTransition(newGate);
}

// The chest appears in the open gate, looks around, and jumps to its place in the row.
Task<> InteractiveEventAnimations::JumpAsync(Ref<HiddenObjectsChest> target) {
    constexpr float APPEAR = 0.4f, JUMP = 0.95f, HEIGHT = 260;
    m_bigChestImage->SetSprite(target->Picture());
    // The last jump left the big chest small and over its target, so its place is reset here and
    // its scale by SetFrom.
    m_bigChest->Rect().SetAnchoredPosition({});
    m_bigChest->SetActive(true);
    m_audio->OnChestMove();
    auto appearing = ScaleTo(m_bigChest, 1, APPEAR);
    appearing->SetFrom({0.2f, 0.2f});
    appearing->SetEase(Ease::OutBack);
    co_await appearing->Done();
    // Done() takes no token, so cancellation is checked by hand before members are used again.
    DestroyToken().ThrowIfCancelled();

    auto from = m_bigChest->Position(), to = target->Owner()->Position();
    // HEIGHT is in the units of m_effects, but the path is in world positions, so it is scaled.
    float height = HEIGHT * m_effects->WorldScale().y;
    ScaleTo(m_bigChest, 0.4f, JUMP)->SetEase(Ease::InQuad);
    auto jump = TweenFloat(
        0, 1, JUMP,
        [chest = m_bigChest, from, to, height](float t) {
            // A straight line plus a parabola that is 0 at both ends and 1 in the middle: t = 0.25
            // gives 4 * 0.25 * 0.75 = 0.75 of the height.
            chest->SetPosition(Lerp(from, to, t) + Vec2(0, 4 * t * (1 - t) * height));
        },
        m_bigChest);
    jump->SetEase(Ease::InOutSine);
    co_await jump->Done();
    DestroyToken().ThrowIfCancelled();
    m_bigChest->SetActive(false);
}

void InteractiveEventAnimations::MarkChest(const Ref<HiddenObjectsChest>& chest, bool isAnimated) {
    // The mark slides only sideways and keeps its own height.
    Vec2 place{chest->Owner()->Rect().AnchoredPosition().x, m_chestMark->Rect().AnchoredPosition().y};
    if (!isAnimated) return m_chestMark->Rect().SetAnchoredPosition(place);
    m_audio->OnChestSlide();
    AnchoredMoveTo(m_chestMark, place, /*duration=*/1)->SetEase(Ease::InOutSine);
}

COMPONENT(InteractiveEventAnimations);

}  // namespace game::events::hideaway
