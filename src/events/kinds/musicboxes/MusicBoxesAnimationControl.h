// The full view over the shelf of music boxes: a large box that opens, a dancer who comes out of it, and the theatre in
// which Gusk dances at the end.
#pragma once
#include "engine/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events::musicboxes {

class GusksBalletChestPopup;
class MusicBoxesAudioHandler;

class MusicBoxesAnimationControl : public ui::BaseAnimator {
public:
    static constexpr float StickerFlight = 0.8f;  // Seconds.

    void Describe(Fields& f) override;

    void Setup();  // Hides everything.

    // Plays an animation of the large box, which then loops. With onClose, a tap closes the view and calls it.
    void RunBoxOpeningAnimation(const std::string& animation, const std::string& look, Action<> onClose = {});
    // A sticker without an animation of its own calls back at once.
    void ShowStickerUnlockedAnimation(int stickerID, Action<> onAnimationComplete);
    // The view closes with the popup that shows the prizes over the open box. The sticker flies to its place.
    Routine AnimateRewards(Ref<GusksBalletChestPopup> chest, Ref<Entity> stickerPlace);
    Routine DanceForMeGusk();  // It ends behind closed curtains.

private:
    void ShowView(const Ref<Entity>& view, bool isShown);
    void CloseBox();
    void AnimateStickerFlying(const Ref<Entity>& icon, const Ref<Entity>& place);
    Routine MoveCurtains(float distance);

    Ref<Entity> m_boxView, m_tapToContinue, m_theatre, m_confetti;
    Ref<CanvasGroup> m_shelf;  // Its buttons are off while it is covered.
    Ref<Button> m_tapArea;
    Ref<Puppet> m_skeletonGraphic, m_dancer;
    std::vector<Ref<Entity>> m_curtains;  // The left one, and the right one.
    Action<> m_onClose;
    Inject<MusicBoxesAudioHandler> m_audioHandler;
};

}  // namespace game::events::musicboxes
