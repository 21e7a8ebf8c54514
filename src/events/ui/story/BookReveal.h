// The storybook of a pass: it opens and shows a picture of the story on its right-hand page. BookRevealControl is the
// book itself, which a pass's skin brings; BookRevealPopup shows one on its own.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/controls/PopupControlBase.h"
#include "shared/ui/effects/ZoomEffect.h"

namespace game::events {

class BookRevealControl : public Component {
public:
    void Describe(Fields& f) override;
    // The first picture goes to the right-hand page. The previous one, if it is given, was visible before that.
    void SetSprites(const std::vector<Ref<Sprite>>& sprites, const Ref<Sprite>& previousSprite = nullptr);
    // With waitForInput it ends with a tap, or 1.5 seconds after the book has opened.
    Task<> PlayAnimationAsync(CancelToken ct, bool reverse, bool waitForInput);
    void DisableAnimator();

private:
    Ref<ClipPlayer> m_book;  // Its clip "BookOpen" opens the book.
    Ref<Image> m_leftPage, m_rightPage;
};

class BookRevealPopupModel {
public:
    std::vector<Ref<Sprite>> StoryBeatSprites;
    Ref<Sprite> PreviousSprite;
    bool ZoomIn = false, PlayZoomEffect = false;
    std::optional<ui::ZoomEffectParameters> ZoomEffectParameters;
};

class BookRevealPopup : public ui::PopupModelControlBase<BookRevealPopupModel> {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

protected:
    void OnModelUpdate(const Ref<BookRevealPopupModel>& model) override;

private:
    Task<> RunBookRevealAsync(Ref<BookRevealPopupModel> model, CancelToken ct);

    Ref<BookRevealControl> m_bookRevealControl;
    Ref<ui::ZoomEffect> m_zoomEffect;
};

}  // namespace game::events
