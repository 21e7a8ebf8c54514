/*
 * Shows the tower's floors as a scrolling bar, the tooltips with their prizes, and the lights of
 * the current floor. Setup builds one cell per floor and then scrolls from the floor below to the
 * current one; when that ends, the tooltip of the next treasure may appear. A scroll by the player
 * closes the tooltip and starts a timer, after which OnFrame brings the bar back. Floor cells
 * report the tooltips they open to the bar, which keeps one at a time.
 */
#include "events/kinds/tower/TowerStages.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "events/ui/EventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"

namespace game::events::tower {

using popups::RewardPreviewToolTip;
using runtime::Show;

static Ref<RewardPreviewToolTip> ShowPrizes(const std::string& context, const std::vector<PrizeItem>& rewards,
                                            Vec2 position) {
    auto tooltip = ui::PopupHost::ShowToolTip<RewardPreviewToolTip>(context);
    if (!tooltip) return nullptr;
    tooltip->Setup(rewards, /*showAvatars=*/true, /*maxItemsPerRow=*/3, /*preserveAspect=*/true, /*animated=*/false,
                   /*belowTarget=*/true);
    tooltip->SetText(ui::Localizer::Localize("EVENTS/TOWER_OF_FORTUNE/YouCanWin"));
    // The text lets the bubble grow upwards, towards what it explains.
    constexpr float TEXT_HEIGHT = 56;
    // The height is in the bubble's own units and the position in world units, hence the scale: at
    // a scale of 0.5 the bubble drops by 28.
    tooltip->Owner()->SetPosition(position - Vec2{0, TEXT_HEIGHT * tooltip->Owner()->WorldScale().y});
    return tooltip;
}

// Works on a copy, so the event keeps its pig; the tooltip lists just what can be won. A stage
// index without a floor gives an empty list.
static std::vector<PrizeItem> PrizesOf(const TowerOfFortuneEvent& evt, int stageIndex) {
    auto floor = evt.StageAt(stageIndex);
    auto prizes = floor ? floor->revealCandidates : std::vector<PrizeItem>();
    std::erase_if(prizes, [](auto& item) { return item.itemID == TowerOfFortuneEvent::PIG; });
    return prizes;
}

// --- one floor

void StageOfFortune::StageElement::Describe(Fields& f) { STORED(ParentObject, StageText); }

void StageOfFortune::Describe(Fields& f) {
    STORED(m_regularStageElement, m_safeStageElement, m_specialStageElement, m_pastStageDimming, m_toolTipPosition);
    f.Operation("OnClick", this, &StageOfFortune::OnClick);
}

void StageOfFortune::SetType(StageType stageType, int stageNumber, std::vector<PrizeItem> rewards, bool alreadyPassed) {
    m_stageNumber = stageNumber;
    m_stageRewards = std::move(rewards);
    bool isSafe = stageType == StageType::Safe, isSpecial = stageType == StageType::Special;
    Show(m_regularStageElement.ParentObject, stageType == StageType::FirstStage || stageType == StageType::Regular);
    Show(m_safeStageElement.ParentObject, isSafe);
    Show(m_specialStageElement.ParentObject, isSpecial);
    Show(m_pastStageDimming, alreadyPassed);
    auto& shown = isSafe ? m_safeStageElement : isSpecial ? m_specialStageElement : m_regularStageElement;
    shown.StageText->SetText(std::to_string(stageNumber));
}

void StageOfFortune::OnClick() {
    // The dimming doubles as the mark of a passed floor. A cell cut off at the edge does not
    // answer either.
    if (m_pastStageDimming->IsActiveSelf() || m_stageRewards.empty() || !IsFullyOnScreen()) return;
    if (auto tooltip = ShowPrizes(std::to_string(m_stageNumber), m_stageRewards, m_toolTipPosition->Position()))
        m_tooltipCreatedCallback(tooltip);
}

bool StageOfFortune::IsFullyOnScreen() const {
    auto canvas = Owner()->FindInParents<Canvas>();
    if (!canvas) return true;
    auto screen = canvas->Owner()->Rect().World(), own = Owner()->Rect().World();
    return own.min.x >= screen.min.x && own.min.y >= screen.min.y && own.max.x <= screen.max.x &&
           own.max.y <= screen.max.y;
}

COMPONENT(StageOfFortune);

// --- the bar

void TowerOfFortuneStageProgressView::Describe(Fields& f) {
    STORED(m_stageElementTemplate, m_stageProgressText, m_milestoneStageText, m_stageContainer, m_scrollRect);
    STORED(m_scrollAnimationDuration, m_highlightElement, m_currentStageLeftOffset, m_autoScrollBackDelay);
    STORED(m_milestoneTextButton);
}

void TowerOfFortuneStageProgressView::OnAwake() {
    m_scrollRect->OnScrolled().Add(this, &TowerOfFortuneStageProgressView::OnScrollValueChanged);
    m_milestoneTextButton->OnClick().Add(this, &TowerOfFortuneStageProgressView::OnMilestoneTextTapped);
}

void TowerOfFortuneStageProgressView::Setup(const std::string& eventId) {
    m_currentEventId = eventId;
    auto evt = m_manager->FindEvent(eventId);
    if (!evt) return;
    int milestone = evt->GetNextMilestone();
    auto text = milestone > 0 ? std::to_string(milestone) : "-";
    m_stageProgressText->SetArgument("milestone", text);
    if (m_milestoneStageText) m_milestoneStageText->SetText(text);
    CreateStageElements(evt->stage, *evt);
    // The scroll below measures the bar at once, so the layout cannot wait for the end of the
    // frame.
    Layout::Rebuild(m_stageContainer);
    HideTooltipIfOpen();
    ScrollToCurrentStageAnimated();
}

void TowerOfFortuneStageProgressView::CreateStageElements(int currentIndex, const TowerOfFortuneEvent& evt) {
    m_stageContainer->ClearChildren();
    m_currentStageIndex = currentIndex;
    // The old cell has just been removed. If no index matches, as when the stage lies past the
    // last floor, this stays null, the highlight hides and ScrollPositionOf gives nothing.
    m_currentStage = nullptr;
    float width = 0;
    for (int i = 0; i < evt.StageCount(); ++i) {
        auto cell = Instantiate(m_stageElementTemplate, m_stageContainer);
        auto floor = cell->Find<StageOfFortune>();
        floor->SetType(evt.GetStageType(i), i + 1, PrizesOf(evt, i), i < currentIndex);
        floor->SetTooltipCreatedCallback({this, &TowerOfFortuneStageProgressView::OnTooltipCreated});
        if (i == currentIndex) m_currentStage = cell;
        // Counts a gap after each cell, the last included: ten cells of 100 with gaps of 10 make
        // 1100. ScrollPositionOf uses the same step of cell plus gap.
        width += cell->Rect().Size().x + m_stageContainer->Find<HorizontalLayout>()->Spacing();
    }
    m_stageContainer->Rect().SetSize({width, m_stageContainer->Rect().Size().y});
    Show(m_highlightElement, static_cast<bool>(m_currentStage));
}

void TowerOfFortuneStageProgressView::OnFrame() {
    if (m_currentStage) m_highlightElement->SetPosition(m_currentStage->Position());
    if (!m_isManuallyScrolling) return;
    // An open tooltip holds the time at 0, so the bar does not slide away while the player reads.
    m_timeSinceLastManualScroll = m_tooltip ? 0 : m_timeSinceLastManualScroll + Time::Delta();
    if (m_timeSinceLastManualScroll < m_autoScrollBackDelay) return;
    m_isManuallyScrolling = false;
    ScrollBackToCurrentStage();
}

std::optional<float> TowerOfFortuneStageProgressView::ScrollPositionOf(int stageIndex) const {
    float hidden = m_stageContainer->Rect().Size().x - m_scrollRect->Viewport()->Rect().Size().x;
    if (hidden <= 0 || !m_currentStage || stageIndex < 0) return {};
    float cell = m_currentStage->Rect().Size().x + m_stageContainer->Find<HorizontalLayout>()->Spacing();
    // With a bar of 1100, a view of 400 and a step of 110, 700 is hidden. Index 4 gives 110 * (4 -
    // 1.5) / 700, about 0.39, which leaves one and a half cells to the left. Index 0 would be
    // negative and index 9 above 1, so both are clamped to the ends.
    return Clamp01(cell * (static_cast<float>(stageIndex) - m_currentStageLeftOffset) / hidden);
}

void TowerOfFortuneStageProgressView::ScrollTo(float position, float duration, Ease ease, Action<> onComplete) {
    // The flag lets OnScrollValueChanged tell this motion from the player's. The old tween is
    // stopped before the new one starts, or two would pull the bar at once.
    m_isScrollingByItself = true;
    Tween::KillAll(m_scrollRect->Owner());
    TweenFloat(
        m_scrollRect->NormalizedPosition().x, position, duration,
        [scroll = m_scrollRect](float x) { scroll->SetNormalizedPosition({x, 0}); }, m_scrollRect->Owner())
        ->SetEase(ease)
        ->OnComplete([self = Ref(this), position, onComplete] {
            // A scroll report that arrives after the flag is cleared then finds no difference, and
            // is not taken for the player's.
            self->m_lastScrollPosition = position;
            self->m_isScrollingByItself = false;
            if (onComplete) onComplete();
        });
}

// It comes from the floor below, as the player does.
void TowerOfFortuneStageProgressView::ScrollToCurrentStageAnimated() {
    // On the first floor there is no floor below and the start is 0. A bar that does not scroll
    // still runs the tween from 0 to 0, because its end starts the tooltip routine.
    auto target = ScrollPositionOf(m_currentStageIndex);
    m_isManuallyScrolling = false;
    m_scrollRect->SetNormalizedPosition({ScrollPositionOf(m_currentStageIndex - 1).value_or(0), 0});
    ScrollTo(target.value_or(0), m_scrollAnimationDuration, Ease::InOutBack,
             [self = Ref(this)] { self->StartRoutine(self->ShowNextTreasure()); });
}

Routine TowerOfFortuneStageProgressView::ShowNextTreasure() {
    auto popup = Owner()->FindInParents<EventPopup>();
    while (popup && popup->IsExplaining()) co_await Frames();
    ShowMilestoneTooltipIfApplicable(/*manualTrigger=*/false);
}

void TowerOfFortuneStageProgressView::ScrollBackToCurrentStage() {
    if (auto target = ScrollPositionOf(m_currentStageIndex))
        ScrollTo(*target, m_scrollAnimationDuration, Ease::InOutQuad);
}

void TowerOfFortuneStageProgressView::OnScrollValueChanged(Vec2 position) {
    constexpr float LEAST_MOVE = 0.001f;
    // Motion from ScrollTo is ignored, but a drag during it belongs to the player.
    if (m_isScrollingByItself && !m_scrollRect->IsDragged()) return;
    if (std::abs(position.x - m_lastScrollPosition) <= LEAST_MOVE) return;
    m_lastScrollPosition = position.x;
    m_timeSinceLastManualScroll = 0;
    m_isManuallyScrolling = true;
    HideTooltipIfOpen();
}

// --- its tooltips

void TowerOfFortuneStageProgressView::OnTooltipCreated(StageOfFortune::ToolTip tooltip) {
    if (m_tooltip && m_tooltip != tooltip) m_tooltip->Close();
    m_tooltip = tooltip;
    m_timeSinceLastManualScroll = 0;
}

void TowerOfFortuneStageProgressView::HideTooltipIfOpen() {
    // The pending routine goes first, or it could later close some newer tooltip. The member is
    // emptied before Close, so code that runs during the closing finds none open.
    m_autoClose.Stop();
    if (auto open = std::exchange(m_tooltip, nullptr)) open->Close();
}

Routine TowerOfFortuneStageProgressView::CloseTooltipLater() {
    constexpr float SHOWN_SECONDS = 2;
    co_await Seconds(SHOWN_SECONDS);
    // HideTooltipIfOpen would stop m_autoClose, which is this very routine, so the closing is
    // written out.
    if (auto open = std::exchange(m_tooltip, nullptr)) open->Close();
}

void TowerOfFortuneStageProgressView::OnMilestoneTextTapped() {
    HideTooltipIfOpen();
    ShowMilestoneTooltipIfApplicable(/*manualTrigger=*/true);
    m_timeSinceLastManualScroll = 0;
}

// By itself it shows once, and again after each floor with a treasure.
void TowerOfFortuneStageProgressView::ShowMilestoneTooltipIfApplicable(bool manualTrigger) {
    auto evt = m_manager->FindEvent(m_currentEventId);
    int milestone = evt && evt->runActive ? evt->GetNextMilestone() : 0;
    if (milestone < 1) return;
    if (!manualTrigger) {
        // The stage is the index of the current floor, so stage - 1 is the floor just passed. With
        // a treasure on floor 5, stage 5 shows the next one, and stage 6 stays quiet if a tooltip
        // has been shown before.
        bool isNews = evt->stage == 0 || evt->GetStageType(evt->stage - 1) == StageType::Special;
        if (m_hasShownMilestoneTooltipOnce && !isNews) return;
    }
    auto prizes = PrizesOf(*evt, milestone - 1);
    if (prizes.empty()) return;
    auto tooltip = ShowPrizes("milestonehighlight" + std::to_string(milestone), prizes, HighlightedSection());
    if (!tooltip) return;
    OnTooltipCreated(tooltip);
    // Set after the tooltip is really there, so an attempt that failed can be repeated on a later
    // floor.
    m_hasShownMilestoneTooltipOnce = true;
    m_autoClose.Stop();
    // One the player asked for has no time limit and stays until something else closes it.
    if (!manualTrigger) m_autoClose = StartRoutine(CloseTooltipLater());
}

static int VisibleCharactersBefore(std::string_view text, std::size_t end) {
    int count = 0;
    bool isTag = false;
    for (std::size_t i = 0; i < std::min(end, text.size()); ++i) {
        // In UTF-8 the later bytes of a character have the form 10xxxxxx and are not counted. The
        // bracket tests stand before and after the count, so neither bracket of a tag counts. For
        // a two-byte letter, a three-byte tag and a digit, the six bytes give 2.
        bool continuesCharacter = (static_cast<unsigned char>(text[i]) & 0xC0) == 0x80;
        if (text[i] == '<') isTag = true;
        if (!isTag && !continuesCharacter) ++count;
        if (text[i] == '>') isTag = false;
    }
    return count;
}

// The number of the floor has a colour of its own, and the tooltip points at it.
Vec2 TowerOfFortuneStageProgressView::HighlightedSection() const {
    auto& label = *m_stageProgressText;
    label.Update();
    std::string_view text = label.Text();
    auto from = text.find("<color="), to = text.find("</color>");
    auto letters = label.Characters();
    if (from != text.npos && to != text.npos && from < to) {
        // In "Reach " plus a coloured 12, first is 6 and last is 8 - 1 = 7, so the middle is 6,
        // the digit 1. An empty section makes last smaller than first, and then the bounds of the
        // whole text serve.
        int first = VisibleCharactersBefore(text, from), last = VisibleCharactersBefore(text, to) - 1;
        int middle = (first + last) / 2;
        if (first <= last && last < std::ssize(letters) && letters[middle].visible) {
            auto& box = letters[middle].ink;
            return label.Owner()->ToWorld({(box.min.x + box.max.x) / 2, box.min.y});
        }
    }
    auto bounds = label.TextBounds();
    return label.Owner()->ToWorld({(bounds.min.x + bounds.max.x) / 2, bounds.min.y});
}

COMPONENT(TowerOfFortuneStageProgressView);

// --- the lights

void TowerOfFortuneStageLightController::Describe(Fields& f) {
    STORED(m_regularStageIdleParticles, m_safeStageIdleParticles, m_milestoneStageIdleParticles);
    STORED(m_regularStageWinParticles, m_safeStageWinParticles, m_milestoneStageWinParticles);
    STORED(m_stageLoseParticles, m_safeStageOverlayExtra);
}

void TowerOfFortuneStageLightController::SetNewStage(StageType type) {
    ShowIdle(type);
    // HideAll leaves this overlay alone, so it lasts through a win or loss until the next
    // SetNewStage.
    Show(m_safeStageOverlayExtra, type == StageType::Safe || type == StageType::Special);
}

void TowerOfFortuneStageLightController::ShowIdle(StageType type) {
    HideAll();
    Show(type == StageType::Special ? m_milestoneStageIdleParticles
         : type == StageType::Safe  ? m_safeStageIdleParticles
                                    : m_regularStageIdleParticles,
         true);
}

// FirstStage takes the regular set as well, here as in ShowIdle.
void TowerOfFortuneStageLightController::ShowWin(StageType type) {
    HideAll();
    Show(type == StageType::Special ? m_milestoneStageWinParticles
         : type == StageType::Safe  ? m_safeStageWinParticles
                                    : m_regularStageWinParticles,
         true);
}

void TowerOfFortuneStageLightController::ShowLose() {
    HideAll();
    Show(m_stageLoseParticles, true);
}

void TowerOfFortuneStageLightController::HideAll() {
    for (auto& lights :
         {m_regularStageIdleParticles, m_safeStageIdleParticles, m_milestoneStageIdleParticles,
          m_regularStageWinParticles, m_safeStageWinParticles, m_milestoneStageWinParticles, m_stageLoseParticles})
        Show(lights, false);
}

COMPONENT(TowerOfFortuneStageLightController);

}  // namespace game::events::tower
