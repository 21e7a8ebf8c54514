// Lifts one card of a page to the middle of the screen, over a dimmed page. A tap anywhere sends it back.
#pragma once
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::events::album {

class SnapDetailOverlayOpener : public Object {
public:
    bool IsOpen() const { return m_overlay && !m_isClosing; }

    // The description is a template, and may be null. It is shown below a card that the player does not own.
    void OpenSnapDetail(const Ref<Entity>& card, const Ref<Entity>& overlayParent, bool owned,
                        const Ref<Entity>& notOwnedDescription);
    void CloseSnapDetail();
    void DestroyOverlay();  // Closes it within the call.

private:
    void ShowDescription(const Ref<Entity>& original, float cardHeight);

    Ref<Entity> m_overlay, m_copy;
    Ref<Image> m_dim;
    Ref<CanvasGroup> m_description, m_source;
    Vec2 m_gridPosition;  // The card's place on the page, in the space of the overlay.
    bool m_isClosing = false;
    Inject<sound::NimbraAlbumAudioHandler> m_audio;
};

}  // namespace game::events::album
