// One music box on the shelf, closed or open. It swings while the player may choose it.
#pragma once
#include "engine/Forward.h"
#include "events/ui/ImageReveal.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::events::musicboxes {

class MusicBoxesAudioHandler;

class MusicalTier : public ImageReveal {
public:
    using OnMusicalBoxPress = Action<>;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;

    // Shows it closed. A tap shows how many tokens are missing, if that is more than 0.
    void SetTier(int neededTokens);
    void Offer(OnMusicalBoxPress onBoxPress);  // Shows it closed and swinging.
    void Reveal(OnMusicalBoxPress callback);
    void SetButtonInteractable(bool value);

    const std::string& Look() const { return m_look; }  // The colour, as the name of a skin of the large box.

private:
    using ImageReveal::Reveal;
    void SetPress(OnMusicalBoxPress callback);
    void SetSwinging(bool isSwinging);

    std::string m_look;
    ui::LocalizationKey m_floatingTooltip;
    Ref<Button> m_button;
    bool m_isSwinging = false, m_isEven = false;
    Inject<MusicBoxesAudioHandler> m_audioHandler;
};

}  // namespace game::events::musicboxes
