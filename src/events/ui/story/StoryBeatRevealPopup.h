// StoryBeatRevealPopup shows the pictures of a pass's story: one that is uncovered, or a list that turns by itself.
// Open it through IStoryBeatRevealPopupFactory, which loads the pictures.
#pragma once
#include "foundation/records/enums/LiveEventEnums.h"
#include "framework/ui/controls/PopupControlBase.h"
#include "shared/Forward.h"

namespace game::events {

class MaskRevealAnimator;
class StoryBeatsScroller;

class StoryBeatRevealPopupModel {
public:
    StoryBeatRevealPopupModel(std::vector<Ref<Sprite>> images, std::vector<int> indexes, bool autoScroll, bool closing,
                              records::StoryBeatRevealMode mode, int startIndex);

    std::vector<Ref<Sprite>> BeatImagesToReveal;
    std::vector<int> BeatIndexes;  // The number of each picture in its story, for reports.
    bool IsAutoScrollEnabled, IsClosingAllowed;
    int StartIndex;
    records::StoryBeatRevealMode RevealMode;
};

class StoryBeatRevealPopup : public ui::PopupModelControlBase<StoryBeatRevealPopupModel> {
public:
    void Describe(Fields& f) override;  // It includes the operation OnSkipPressed.
    void OnAwake() override;
    void BackButtonPress() override;

    void OnSkipPressed();
    void AnimateClose();

    Actions<>& OnCloseAnimationStarted() { return m_onCloseAnimationStarted; }

    // Reports the action, the picture's number in its story, and how many pictures there are.
    Actions<const std::string&, int, int>& OnUserInteraction() { return m_onUserInteraction; }

protected:
    void OnModelUpdate(const Ref<StoryBeatRevealPopupModel>& model) override;

private:
    void RevealSetup(const StoryBeatRevealPopupModel& model);
    void SpawnAdditionalBeatImages(const StoryBeatRevealPopupModel& model);
    void RevealMask();
    void RevealStories(const StoryBeatRevealPopupModel& model);
    void OnLastScreenReached();
    void OnManualScrollOccurred();
    void StopListening();
    void AllowInput();
    void Report(const std::string& action, int screen);

    Ref<MaskRevealAnimator> m_maskRevealAnimator;
    Ref<StoryBeatsScroller> m_storyBeatsScroller;
    Ref<Image> m_beatImage;  // Shows the first picture, and is copied for the others.
    Ref<Button> m_closeButton;
    Ref<ui::CompositeStateSwitcher> m_compositeStateSwitcher;
    Ref<ui::ZoomEffect> m_zoomEffect;
    Actions<> m_onCloseAnimationStarted;
    Actions<const std::string&, int, int> m_onUserInteraction;
};

}  // namespace game::events
