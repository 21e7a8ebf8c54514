// The popup in which a new emblem is shown in the middle of the screen. A tap sends it to the player's avatar.
#pragma once
#include "framework/ui/controls/PopupControlBase.h"
#include "shared/Forward.h"

namespace game::events::album {

class NimbraAlbumEmblemPopup : public ui::PopupControlBase {
public:
    void Describe(Fields& f) override;

    void BackButtonPress() override { m_tapped.TrySetResult(); }

    void Setup(const Ref<Sprite>& emblem);

    Task<> WaitForTapAsync() const { return m_tapped.Task(); }  // Is cancelled if the popup goes away before.

    Task<> FlyToAvatarAndCloseAsync();

private:
    void OnTapped();

    Ref<Image> m_emblemImage;
    Ref<Button> m_tapAnywhereButton;
    CompletionSource<> m_tapped;
    Inject<sound::NimbraAlbumAudioHandler> m_audio;
};

}  // namespace game::events::album
