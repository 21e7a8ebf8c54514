/*
 * Drives the views that cover the shelf: the large box, the flight of a sticker and the closing
 * dance. Showing a view turns the shelf's input off, and closing the box turns it on again. Setup
 * has to run first, as it hides the views and connects the tap that closes the box. The callback
 * given when a box opens is kept until that close, while the longer scenes are routines that the
 * popup waits for.
 */
#include "events/kinds/musicboxes/MusicBoxesAnimationControl.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "events/kinds/musicboxes/GusksBalletChestPopup.h"
#include "events/kinds/musicboxes/MusicBoxesAudioHandler.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::events::musicboxes {

using runtime::Show;

constexpr float CURTAIN_SECONDS = 0.5f;

void MusicBoxesAnimationControl::Describe(Fields& f) {
    STORED(m_boxView, m_skeletonGraphic, m_tapArea, m_tapToContinue);
    STORED(m_shelf, m_theatre, m_dancer, m_curtains, m_confetti);
}

void MusicBoxesAnimationControl::Setup() {
    Show(m_boxView, false);
    Show(m_theatre, false);
    m_tapArea->OnClick().Add(this, &MusicBoxesAnimationControl::CloseBox);
}

void MusicBoxesAnimationControl::ShowView(const Ref<Entity>& view, bool isShown) {
    view->SetActive(isShown);
    m_shelf->SetInteractable(!isShown);
}

// --- The large box

void MusicBoxesAnimationControl::RunBoxOpeningAnimation(const std::string& animation, const std::string& look,
                                                        Action<> onClose) {
    ShowView(m_boxView, true);
    // The callback is tested before it is moved into the member, since it can't be relied on
    // afterwards. Without one the box ignores taps, and the caller has to end the view, as
    // AnimateRewards does. A callback left from an earlier box is replaced without being called.
    Show(m_tapToContinue, bool(onClose));
    m_tapArea->SetInteractable(bool(onClose));
    m_onClose = std::move(onClose);
    m_skeletonGraphic->SetSkin(look);
    m_skeletonGraphic->Set(animation);
    m_skeletonGraphic->Queue("box loop", /*loop=*/true);
}

void MusicBoxesAnimationControl::CloseBox() {
    ShowView(m_boxView, false);
    // The member is emptied before the call, so the callback may open another box with a callback
    // of its own, and a second close calls nothing.
    if (auto onClose = std::exchange(m_onClose, {})) onClose();
}

void MusicBoxesAnimationControl::ShowStickerUnlockedAnimation(int stickerID, Action<> onAnimationComplete) {
    static const std::vector<std::string> BY_STICKER{"MusicBox_1", "MusicBox_5"};
    // Stickers are counted from 0, so 0 and 1 have an animation and 2 is the first that calls back
    // at once.
    if (stickerID >= std::ssize(BY_STICKER)) return onAnimationComplete();
    RunBoxOpeningAnimation(BY_STICKER[stickerID], m_skeletonGraphic->Skin(), std::move(onAnimationComplete));
    // Starts the same animation again as a loop, so that it goes on until the tap instead of
    // giving way to the box loop queued by the call above.
    m_skeletonGraphic->Set(BY_STICKER[stickerID], /*loop=*/true);
}

Routine MusicBoxesAnimationControl::AnimateRewards(Ref<GusksBalletChestPopup> chest, Ref<Entity> stickerPlace) {
    chest->OnRewardsClaim.push_back([self = Ref(this), icon = chest->StickerIcon()->Owner(), stickerPlace] {
        if (self) self->AnimateStickerFlying(icon, stickerPlace);
    });
    co_await chest->OnClosed();
    CloseBox();
}

void MusicBoxesAnimationControl::AnimateStickerFlying(const Ref<Entity>& icon, const Ref<Entity>& place) {
    constexpr float PAUSE = 0.3f, PULSE = 0.3f;
    // Under the popup host's container the icon no longer goes away with the chest popup, and
    // keeping its world position avoids a jump.
    icon->SetParent(ui::PopupHost::Instance()->RewardContainer(), Keep::World);
    Destroy(icon, StickerFlight);  // The popup may close during the flight.
    auto flight = GetSequence();
    flight->AppendWait(PAUSE);
    flight->Append(MoveTo(icon, place->Position(), StickerFlight - PAUSE));
    // Moving and shrinking run together for 0.5 seconds after the pause of 0.3, so the icon
    // arrives at 0.8, just when it is destroyed. The place then swells and settles in another 0.6.
    flight->Join(ScaleTo(icon, 0.7f, StickerFlight - PAUSE));
    flight->Append(ScaleTo(place, 1.3f, PULSE));
    flight->Append(ScaleTo(place, 1, PULSE));
}

// --- The theatre

Routine MusicBoxesAnimationControl::DanceForMeGusk() {
    constexpr float FIRST_BAR = 1.3f, OPENING = 650;
    ShowView(m_theatre, true);
    Show(m_confetti, false);
    m_audioHandler->FinalRewardStartsAudio();
    auto dance = m_dancer->Set("Final_Dance");
    dance->OnEvent("Bow", [confetti = m_confetti] { Show(confetti, true); });
    co_await Seconds(FIRST_BAR);
    co_await MoveCurtains(OPENING);
    while (dance->IsPlaying()) co_await Frames();
    m_audioHandler->FinalRewardEndsAudio();
    co_await Seconds(1);
    co_await MoveCurtains(0);
    co_await Seconds(1);
}

Routine MusicBoxesAnimationControl::MoveCurtains(float distance) {
    // Both curtains start at once, and the wait below lasts as long as their move, so the routine
    // ends when they arrive. A distance of 650 puts them at -650 and 650, and 0 closes them.
    AnchoredXTo(m_curtains.at(0), -distance, CURTAIN_SECONDS);
    AnchoredXTo(m_curtains.at(1), distance, CURTAIN_SECONDS);
    co_await Seconds(CURTAIN_SECONDS);
}

COMPONENT(MusicBoxesAnimationControl);

}  // namespace game::events::musicboxes
