/*
 * Runs the popup that reveals story pictures, from the arrival of its model to its closing
 * animation. The model's arrival fills the scroller with one screen per picture, jumps to the
 * start and then follows the reveal mode: a mask that opens, or a list that may turn by itself.
 * The state switcher decides which buttons show, and the close button appears at the latest when
 * the last picture is reached or the player skips. What the player does is reported through
 * m_onUserInteraction with the picture's number in its story.
 */
#include "events/ui/story/StoryBeatRevealPopup.h"

#include "engine/ui/Button.h"
#include "events/ui/story/RevealAnimators.h"
#include "events/ui/story/StoryBeatsScroller.h"
#include "framework/data/ListExt.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/effects/ZoomEffect.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::events {

using records::StoryBeatRevealMode;

// The looks of the popup, which differ in the buttons that they show.
static constexpr const char* NO_BUTTONS = "NoSkipNoClose";
// In this look the back button can close the popup too, since BackButtonPress goes by the close
// button.
static constexpr const char* CLOSE_BUTTON = "CloseNoSkip";
static constexpr const char* SKIP_BUTTON = "SkipNoClose";

// StartIndex is limited to the pictures that exist: with 4 pictures, 9 becomes 3 and -2 becomes 0,
// and without pictures it is 0. It reads the size of BeatImagesToReveal, so that member must stay
// declared before StartIndex; the parameter has been moved from by then.
StoryBeatRevealPopupModel::StoryBeatRevealPopupModel(std::vector<Ref<Sprite>> images, std::vector<int> indexes,
                                                     bool autoScroll, bool closing, StoryBeatRevealMode mode,
                                                     int startIndex)
    : BeatImagesToReveal(std::move(images)),
      BeatIndexes(std::move(indexes)),
      IsAutoScrollEnabled(autoScroll),
      IsClosingAllowed(closing),
      StartIndex(std::max(0, std::min(startIndex, static_cast<int>(BeatImagesToReveal.size()) - 1))),
      RevealMode(mode) {}

void StoryBeatRevealPopup::Describe(Fields& f) {
    PopupModelControlBase::Describe(f);
    STORED(m_maskRevealAnimator, m_storyBeatsScroller, m_beatImage, m_closeButton, m_compositeStateSwitcher,
           m_zoomEffect);
    f.Operation("OnSkipPressed", this, &StoryBeatRevealPopup::OnSkipPressed);
}

void StoryBeatRevealPopup::OnAwake() {
    PopupModelControlBase::OnAwake();
    // The buttons stay hidden until the reveal mode has chosen a look.
    m_compositeStateSwitcher->ChangeState(NO_BUTTONS);
    m_closeButton->OnClick().Add(this, &StoryBeatRevealPopup::AnimateClose);
    OverrideSorting("Popup", 100);
}

// --- Opening

void StoryBeatRevealPopup::OnModelUpdate(const Ref<StoryBeatRevealPopupModel>& model) {
    // If the setup throws, the popup skips to the end and closes. The skip also removes the input
    // blocker, which would otherwise keep the player from tapping anything.
    if (Guarded("StoryBeatRevealPopup", [&] { RevealSetup(*model); })) return;
    OnSkipPressed();
    AnimateClose();
}

void StoryBeatRevealPopup::RevealSetup(const StoryBeatRevealPopupModel& model) {
    m_beatImage->SetSprite(data::ListExt::At(model.BeatImagesToReveal, 0));
    m_beatImage->Owner()->SetActive(true);
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Light});
    SpawnAdditionalBeatImages(model);
    // This must follow the spawning, which adds the screens and ends with a scroll to 0.
    if (model.StartIndex > 0) m_storyBeatsScroller->ScrollImmediateTo(model.StartIndex);
    switch (model.RevealMode) {
        case StoryBeatRevealMode::MaskReveal: return RevealMask();
        case StoryBeatRevealMode::StoriesList: return RevealStories(model);
    }
    // The exception ends up in the guard of OnModelUpdate, which closes the popup.
    throw ArgumentError("a story cannot be revealed in the mode " + std::to_string(static_cast<int>(model.RevealMode)));
}

void StoryBeatRevealPopup::SpawnAdditionalBeatImages(const StoryBeatRevealPopupModel& model) {
    // A single picture needs no further screens, so the scroller gets no indicators and
    // ScrollToLastImmediate does nothing.
    if (model.BeatImagesToReveal.size() < 2) return;
    std::vector<Ref<Entity>> screens{m_beatImage->Owner()};
    for (std::size_t i = 1; i < model.BeatImagesToReveal.size(); ++i) {
        auto& screen = screens.emplace_back(Instantiate(m_beatImage->Owner()));
        // The copy still carries the first picture, so it gets its own here.
        screen->Find<Image>()->SetSprite(model.BeatImagesToReveal[i]);
    }
    m_storyBeatsScroller->AddScreens(screens);
    m_storyBeatsScroller->ScrollImmediateTo(0);
}

// In this mode the popup can be closed at once, whatever IsClosingAllowed says.
void StoryBeatRevealPopup::RevealMask() {
    m_compositeStateSwitcher->ChangeState(CLOSE_BUTTON);
    AllowInput();
    // The uncovering is not awaited, so the close button works while it runs. The model's token
    // can end it early.
    m_maskRevealAnimator->RevealAsync(OnModelTokenSource.Token()).Forget();
    Report("reveal_narrative", m_storyBeatsScroller->CurrentScreenIndex());
}

void StoryBeatRevealPopup::RevealStories(const StoryBeatRevealPopupModel& model) {
    m_compositeStateSwitcher->ChangeState(model.IsClosingAllowed ? CLOSE_BUTTON : SKIP_BUTTON);
    if (m_zoomEffect) m_zoomEffect->StartZoomEffect(/*isZoomIn=*/true, {});
    m_storyBeatsScroller->OnManualScroll().Add(this, &StoryBeatRevealPopup::OnManualScrollOccurred);
    m_storyBeatsScroller->OnLastScreenReached().Add(this, &StoryBeatRevealPopup::OnLastScreenReached);
    // The scroll to the start happened before the handlers were added, so a start on the last
    // picture is handled here. With 3 pictures and start 2, 2 >= 2 holds; a single picture gives 0
    // >= 0. Nothing is left to turn to then, so no automatic scrolling starts.
    if (model.StartIndex >= static_cast<int>(model.BeatImagesToReveal.size()) - 1)
        OnLastScreenReached();
    else if (model.IsAutoScrollEnabled)
        m_storyBeatsScroller->StartAutoScrollingAsync().Forget();
}

// --- While it is open

void StoryBeatRevealPopup::OnLastScreenReached() {
    // The handler removes itself, so scrolling back and forth does not report the end again.
    m_storyBeatsScroller->OnLastScreenReached().Remove(this, &StoryBeatRevealPopup::OnLastScreenReached);
    m_compositeStateSwitcher->ChangeState(CLOSE_BUTTON);
    AllowInput();
    // The scroller raises its event before it moves, so the last index comes from the number of
    // pictures and not from the current screen.
    Report("reveal_narrative", std::max(0, static_cast<int>(Model()->BeatImagesToReveal.size()) - 1));
}

void StoryBeatRevealPopup::OnManualScrollOccurred() {
    // Only the first scroll by hand is reported.
    m_storyBeatsScroller->OnManualScroll().Remove(this, &StoryBeatRevealPopup::OnManualScrollOccurred);
    Report("reveal_narrative_manual_scroll", m_storyBeatsScroller->CurrentScreenIndex());
}

void StoryBeatRevealPopup::OnSkipPressed() {
    // The handlers go before the jump, so that a skip is not reported as reaching the end as well.
    StopListening();
    m_storyBeatsScroller->ScrollToLastImmediate();
    m_compositeStateSwitcher->ChangeState(CLOSE_BUTTON);
    AllowInput();
    Report("reveal_narrative_skip", m_storyBeatsScroller->CurrentScreenIndex());
}

void StoryBeatRevealPopup::StopListening() {
    m_storyBeatsScroller->OnManualScroll().Remove(this, &StoryBeatRevealPopup::OnManualScrollOccurred);
    m_storyBeatsScroller->OnLastScreenReached().Remove(this, &StoryBeatRevealPopup::OnLastScreenReached);
}

// The opener may have blocked the input until there is something to tap.
void StoryBeatRevealPopup::AllowInput() { ui::PopupHost::CloseIfVisible<ui::InputBlockerPopup>(/*immediate=*/true); }

// With BeatIndexes {4, 5, 6}, screen 1 is reported as 5. A screen without an entry is reported by
// its own index; a negative one also lands there, because it becomes a huge unsigned number.
void StoryBeatRevealPopup::Report(const std::string& action, int screen) {
    auto& indexes = Model()->BeatIndexes;
    auto index = static_cast<std::size_t>(screen);
    m_onUserInteraction(action, index < indexes.size() ? indexes[index] : screen,
                        static_cast<int>(Model()->BeatImagesToReveal.size()));
}

// --- Closing

void StoryBeatRevealPopup::AnimateClose() {
    // The buttons go first, so that the player cannot tap them during the closing animation.
    m_compositeStateSwitcher->ChangeState(NO_BUTTONS);
    m_storyBeatsScroller->StopAutoScrolling();
    m_onCloseAnimationStarted();
    // With the effect, the popup closes when the zoom calls back. Without it, nothing would call
    // back, so it closes directly.
    if (m_zoomEffect)
        m_zoomEffect->StartZoomEffect(/*isZoomIn=*/false, {static_cast<Popup*>(this), &Popup::Close});
    else
        Close();
}

void StoryBeatRevealPopup::BackButtonPress() {
    // While only the skip button shows, the back button must not get around it.
    if (m_closeButton && m_closeButton->Owner()->IsActive()) AnimateClose();
}

COMPONENT(StoryBeatRevealPopup);

}  // namespace game::events
