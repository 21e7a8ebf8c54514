/*
 * Shows one event token with its amount, and animates that amount when it is multiplied or grows.
 * EventTokenInteractableControl turns a token record into an EventTokenDetail and hands it to the
 * icon, which fills its widgets, starts a timer for a running multiplier, and begins the doubling
 * at once or when the level-complete sequence ends. Both the doubling and the gain finish in
 * ChangeAmount, and HoldsLevelComplete reports the routine kept in m_amountRoutine. One of the
 * setups has to run first, because the later steps work from the amount, multiplier and outline
 * stored there.
 */
#include "shared/ui/tokens/EventTokenIcon.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/ui/timers/EventTimer.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::ui {

using records::DifficultyLabelType;

COMPONENT(MultiplierIcon);
COMPONENT(EventTokenIcon);
COMPONENT(EventTokenInteractableControl);

// --- MultiplierIcon

void MultiplierIcon::Describe(Fields& f) {
    STORED(m_multiplierText, m_backgroundImage, m_generalMultiplierSprite, m_hardLevelMultiplierSprite);
    STORED(m_extremeLevelMultiplierSprite, m_firstTryDoublerSprite);
}

void MultiplierIcon::Setup(int multiplier) { m_multiplierText->SetText("x" + std::to_string(multiplier)); }

void MultiplierIcon::SetDoublerStyle() { m_backgroundImage->SetSprite(m_firstTryDoublerSprite); }

void MultiplierIcon::SetGeneralMultiplierStyle() { m_backgroundImage->SetSprite(m_generalMultiplierSprite); }

// Only VeryHard and Hard have a picture of their own; other difficulties fall back to the general
// one.
void MultiplierIcon::SetLevelDifficultyBasedMultiplierStyle(DifficultyLabelType difficulty) {
    m_backgroundImage->SetSprite(difficulty == DifficultyLabelType::VeryHard ? m_extremeLevelMultiplierSprite
                                 : difficulty == DifficultyLabelType::Hard   ? m_hardLevelMultiplierSprite
                                                                             : m_generalMultiplierSprite);
}

// --- EventTokenIcon

static void ScaleAndRaise(const Ref<Entity>& object, float scale, float height) {
    // Both steps build on the present transform, so repeated calls add up. A negative height
    // lowers the object.
    object->SetLocalScale(object->LocalScale() * scale);
    object->SetLocalPosition(object->LocalPosition() + Vec2(0, height));
}

void EventTokenIcon::Describe(Fields& f) {
    STORED(m_icon, m_iconDuplicate, m_doublerBg, m_amountText, m_changedAmountText, m_doubleScoreBackground);
    STORED(m_timesTwo, m_multiplierIcon, m_animation, m_audioTrigger, m_seasonPassMultiplierTimer, m_wagerEventTimer);
    STORED(m_doublerInfoPopup, m_doublerTimesTwoIcon, m_extraText, m_raisedOutline);
    f.Operation("OnDoublerClick", this, &EventTokenIcon::OnDoublerClick);
}

// A cue may still be waiting for the sequence to end, so both subscriptions are dropped before the
// icon goes away.
void EventTokenIcon::OnDestroyed() {
    m_doublerCue.Dispose();
    m_gainCue.Dispose();
}

void EventTokenIcon::Setup(const EventTokenDetail& tokenDetail, double duration, int amount,
                           const LevelComplete& levelComplete, bool hideAmount) {
    auto& detail = tokenDetail;
    // Without a picture there is nothing to show. The icon hides and keeps the state of its
    // previous setup.
    if (!detail.TokenIcon) return Owner()->SetActive(false);
    // A multiplier counts while its time is running or when the first try doubles the score.
    // Otherwise m_multiplier becomes 1, whatever the detail says.
    bool isRunning = duration > 0, isMultiplied = isRunning || detail.FirstTryDoubler;
    m_alwaysShowPrefix = detail.AlwaysShowPrefix;
    m_setupAmount = amount;
    m_configuration = detail.Configuration;
    m_multiplier = isMultiplied ? detail.TokenMultiplier : 1;
    SetTokenIcon(detail.TokenIcon);
    SetAmountText(amount, detail.Prefix);
    if (hideAmount) ShowAmount(false);
    // The authored outline is kept before an animation can change it, so that
    // SeasonPassMultiplierEnded can put it back.
    if (m_amountText) {
        m_outline = m_amountText->Outline();
        m_outlineColor = m_amountText->OutlineColor();
    }
    // The mark needs a multiplier above 1. A hidden amount hides the mark as well, except for a
    // first-try doubler.
    if (m_doubleScoreBackground && m_timesTwo)
        SetMultiplierItems(detail, m_multiplier > 1 && (detail.FirstTryDoubler || !hideAmount),
                           m_multiplier > 1 && detail.ShowDoublerBackgroundAndUseDoublerStyleBlip);

    // This is true only for a timed multiplier, not for a first-try doubler alone. It decides the
    // outline colour in ChangeAmount and whether a click opens the info popup.
    m_isDoubler = amount > 0 && isRunning;
    if (auto mark = m_timesTwo ? m_timesTwo->FindInChildren<Image>(Include::Inactive) : nullptr)
        if (m_isDoubler && m_doublerTimesTwoIcon) mark->SetSprite(m_doublerTimesTwoIcon);
    // The label shows the unmultiplied amount until the animation runs. With a level-complete
    // popup the animation waits for the end of its sequence; without one it starts now.
    if (amount > 0 && !hideAmount && isMultiplied) {
        if (levelComplete)
            m_doublerCue = levelComplete->RaiseEndOfSequence().Add(this, &EventTokenIcon::RunScoreDoubler);
        else
            PlayDoublerAnimation(/*levelComplete=*/false);
    }
    if (m_extraText) {
        m_extraText->Owner()->SetActive(!detail.ExtraTextOnTop.empty());
        m_extraText->SetText(detail.ExtraTextOnTop);
    }
    SetTimers(detail, duration);

    // A gain shows the amount even when hideAmount asked to hide it. The number itself grows
    // later, when the cue starts RunScoreChangedAnimation.
    if (levelComplete && detail.ChangedAmount > 0) {
        ShowAmount(true);
        m_changedAmount = detail.ChangedAmount;
        if (m_changedAmountText) m_changedAmountText->SetText("+" + std::to_string(m_changedAmount));
        m_gainCue = levelComplete->RaiseEndOfSequence().Add(this, &EventTokenIcon::RunScoreChangedAnimation);
        audio::Core::PostEvent("ui/ui_reward_claim");
    }
    // This comes last because it replaces the text and size of the label and makes it visible
    // again. An empty override leaves everything as it is.
    OverrideAmount(detail.OverrideAmountText, 45);
}

void EventTokenIcon::SetMultiplierItems(const EventTokenDetail& detail, bool showsMultiplier, bool hasDoublerLook) {
    constexpr float SHRUNK = 0.75f, RESTORED = 1.333f;
    m_doubleScoreBackground->SetActive(hasDoublerLook);
    m_timesTwo->SetActive(showsMultiplier);
    if (m_doublerBg && detail.DoublerIcon) m_doublerBg->SetSprite(detail.DoublerIcon);
    // The whole icon shrinks to 0.75, and the mark and the labels are enlarged by 1.333 to make up
    // for it: 0.75 * 1.333 is about 1, so they keep their apparent size while the picture gets
    // smaller.
    if (hasDoublerLook) {
        Owner()->SetLocalScale(SHRUNK);
        ScaleAndRaise(m_timesTwo, RESTORED, 17.5f);
        if (m_amountText) ScaleAndRaise(m_amountText->Owner(), RESTORED, -35);
        if (m_changedAmountText) ScaleAndRaise(m_changedAmountText->Owner(), RESTORED, 22);
    }
    if (!m_multiplierIcon) return;
    m_multiplierIcon->Setup(m_multiplier);
    // The doubler look wins over the difficulty style, and the general style is the fallback.
    if (hasDoublerLook)
        m_multiplierIcon->SetDoublerStyle();
    else if (detail.UseDifficultyBasedMultiplierStyle)
        m_multiplierIcon->SetLevelDifficultyBasedMultiplierStyle(detail.LevelDifficulty);
    else
        m_multiplierIcon->SetGeneralMultiplierStyle();
}

void EventTokenIcon::SetTimers(const EventTokenDetail& detail, double duration) {
    // At most one timer is shown. With no time left this is null, and the loop below then hides
    // both timers.
    auto shown = duration <= 0 ? nullptr : detail.ShowWagerTimer ? m_wagerEventTimer : m_seasonPassMultiplierTimer;
    for (auto& timer : {m_seasonPassMultiplierTimer, m_wagerEventTimer})
        if (timer) timer->Owner()->SetActive(timer == shown);
    if (!shown) return;
    // Only the season pass timer gets a callback that takes the amount back. The wager timer has
    // an empty action, so its end leaves the amount alone.
    shown->StartSelfUpdate(
        duration, detail.ShowWagerTimer ? Action<>() : Action<>(this, &EventTokenIcon::SeasonPassMultiplierEnded));
}

void EventTokenIcon::SetupLossAversion(const Ref<Sprite>& tokenIcon, int amount, bool isDoublerActive,
                                       bool firstTryDoubler, bool firstTryDoublerBackground, float overrideWidth,
                                       int tokenMultiplier) {
    // With an active doubler the icon starts from half the amount and lets the animation add the
    // rest: an amount of 10 with a multiplier of 2 starts at 5, and 5 * (2 - 1) more makes 10.
    // There is no level-complete popup to wait for, so the animation starts immediately. The hour
    // only has to be above zero to count as running.
    Setup({.TokenIcon = tokenIcon,
           .ShowDoublerBackgroundAndUseDoublerStyleBlip = firstTryDoublerBackground,
           .FirstTryDoubler = firstTryDoubler,
           .TokenMultiplier = tokenMultiplier},
          isDoublerActive ? InSeconds(HOUR) : 0, isDoublerActive ? amount / 2 : amount, nullptr, /*hideAmount=*/false);
    auto& rect = m_icon->Owner()->Rect();
    // Only the width is replaced. Zero or a negative value, such as the -1 of the multi-token
    // setup, keeps the authored size.
    if (overrideWidth > 0) rect.SetSize({overrideWidth, rect.Size().y});
}

void EventTokenIcon::SetupMultiTokenLossAversion(const EventTokenDetail& tokenDetail) {
    // Both doubler flags are off here, so Setup starts no animation and no timer.
    SetupLossAversion(tokenDetail.TokenIcon, tokenDetail.ChangedAmount, /*isDoublerActive=*/false,
                      /*firstTryDoubler=*/false, /*firstTryDoublerBackground=*/false, /*overrideWidth=*/-1,
                      /*tokenMultiplier=*/1);
    // Setup has just reset the multiplier to 1, so the real one is stored afterwards, ready for a
    // later PlayDoublerAnimation.
    m_multiplier = tokenDetail.FirstTryDoubler ? tokenDetail.TokenMultiplier : 1;
    ShowAmount(tokenDetail.ChangedAmount >= 1 || (tokenDetail.AlwaysShowPrefix && !tokenDetail.Prefix.empty()));
    // The detail built in SetupLossAversion carries no override text, so the label is lowered
    // once, here, and not a second time.
    OverrideAmount(tokenDetail.OverrideAmountText, 70);
}

void EventTokenIcon::SetTokenIcon(const Ref<Sprite>& sprite) {
    m_icon->SetSprite(sprite);
    m_icon->Owner()->SetActive(true);
    if (m_iconDuplicate) m_iconDuplicate->SetSprite(sprite);
}

Ref<Sprite> EventTokenIcon::IconSprite() const { return m_icon ? m_icon->GetSprite() : nullptr; }

void EventTokenIcon::SetAmountText(int amount, const std::string& prefix) {
    if (!m_amountText) return;
    // The number is remembered because ChangeAmount and SetExtraMoves add to it. Without a label
    // it stays unchanged.
    m_amount = amount;
    // Below 1 the number is left out: with the prefix "+", 12 reads "+12" and 0 reads "+". The
    // latter is visible only if the prefix is always to be shown.
    m_amountText->SetText(amount < 1 ? prefix : prefix + std::to_string(amount));
    ShowAmount(amount >= 1 || (m_alwaysShowPrefix && !prefix.empty()));
}

void EventTokenIcon::ShowAmount(bool show) {
    if (m_amountText) m_amountText->Owner()->SetActive(show);
}

void EventTokenIcon::OverrideAmount(const std::string& text, float size) {
    if (text.empty() || !m_amountText) return;
    m_amountText->SetSize(size);
    m_amountText->SetText(text);
    ScaleAndRaise(m_amountText->Owner(), 1, -10);
    ShowAmount(true);
}

void EventTokenIcon::SetExtraMoves(bool active) {
    if (active) SetAmountText(m_amount + 1);
}

void EventTokenIcon::OnDoublerClick() {
    if (m_isDoubler && m_doublerInfoPopup) PopupHost::Show(m_doublerInfoPopup->Find<Popup>());
}

// The addition is fixed when the animation starts: 5 with a multiplier of 3 adds 10 and ends at
// 15. If an extra move raises the amount to 6 during the wait, the result is 16, not 18.
void EventTokenIcon::PlayDoublerAnimation(bool levelComplete) {
    if (m_animation) m_animation->Play("Multiply");
    if (!m_audioTrigger.empty()) audio::Core::PostEvent(m_audioTrigger);
    // Leftover moves that arrive during the animation are not multiplied.
    m_amountRoutine = StartRoutine(ChangeAmount(m_amount * (m_multiplier - 1), levelComplete));
}

void EventTokenIcon::RunScoreDoubler() {
    // Dropping the cue first makes the doubling run once, even if the sequence ends again.
    m_doublerCue.Dispose();
    PlayDoublerAnimation(/*levelComplete=*/true);
}

void EventTokenIcon::RunScoreChangedAnimation() {
    m_gainCue.Dispose();
    // The mark is switched off before the routine starts, so ChangeAmount finds it inactive and
    // skips shrinking it.
    if (m_timesTwo) m_timesTwo->SetActive(false);
    if (m_changedAmountText) m_changedAmountText->Owner()->SetActive(true);
    m_amountRoutine = StartRoutine(ChangeAmount(m_changedAmount, /*levelComplete=*/true));
    StartRoutine(PlayGainSound());
}

Routine EventTokenIcon::ChangeAmount(int added, bool levelComplete) {
    constexpr Color DOUBLED{209 / 255.0f, 0, 149 / 255.0f, 1}, RAISED{179 / 255.0f, 122 / 255.0f, 48 / 255.0f, 1};
    co_await Seconds(1.5f);
    if (!m_amountText) co_return;
    // The amount is read after the wait, so changes made in the meantime are kept.
    SetAmountText(m_amount + added);
    auto label = m_amountText->Owner();
    // Two loops of 0.2 seconds take the label up to 1.35 times its size and back again.
    ScaleTo(label, label->LocalScale() * 1.35f, 0.2f)->SetEase(Ease::InQuad)->SetLoops(2, Loop::BackAndForth);
    // The mark starts to shrink after 0.4 seconds, just as the label is back at its size, and is
    // gone at 0.8, when the last wait below ends.
    if (levelComplete && m_timesTwo && m_timesTwo->IsActiveSelf())
        ScaleTo(m_timesTwo, 0.0f, 0.4f)->SetDelay(0.4f)->SetEase(Ease::InQuad);
    m_amountText->SetOutline(m_raisedOutline, m_isDoubler ? DOUBLED : RAISED);
    co_await Seconds(0.8f);  // The routine lasts as long as its tweens, because the popup waits for it.
}

Routine EventTokenIcon::PlayGainSound() {
    constexpr std::pair<const char*, const char*> SOUNDS[] = {
        {"ZodidozUvovo", "event/2024/zodidozuvovo/sfx_levelcomplete_score_gain"},
        {"ReverOzuz", "event/2024/reverozuz/sfx_levelcomplete_score_gain"},
        {"NimbraCastle", "event/2023/nimbracastle/levelwin_scoreadd"}};
    // ChangeAmount waits 1.5 seconds, so the sound begins half a second before the number changes.
    co_await Seconds(1);
    // The configuration is a std::string, so the names are compared by their characters. An event
    // that is not in the table stays silent.
    auto found = std::ranges::find(SOUNDS, m_configuration, &std::pair<const char*, const char*>::first);
    if (found != std::end(SOUNDS)) audio::Core::PostEvent(found->second);
}

void EventTokenIcon::SeasonPassMultiplierEnded() {
    // The amount goes back to the one given to Setup, which drops both the multiplied part and any
    // later additions.
    SetAmountText(m_setupAmount);
    if (m_timesTwo) m_timesTwo->SetActive(false);
    if (m_amountText) m_amountText->SetOutline(m_outline, m_outlineColor);
}

// --- EventTokenInteractableControl

void EventTokenInteractableControl::Describe(Fields& f) { STORED(m_tooltipButton, m_tooltipControl, m_eventTokenIcon); }

void EventTokenInteractableControl::OnAwake() {
    m_tooltipButton->OnClick().Add(this, &EventTokenInteractableControl::OnButtonClicked);
}

void EventTokenInteractableControl::Setup(const records::TokenInfo& collectable,
                                          const Ref<contracts::ILevelComplete>& levelComplete, int levelDifficulty,
                                          bool multiTokenLossAversion) {
    auto& token = collectable;
    // Only a timed multiplier counts for HasDoubler; a first-try doubler does not.
    m_hasDoubler = token.Duration > 0;
    m_infoPopup = token.EventInfoPopup;
    m_hasTooltip = !token.EventName.Value.empty();
    m_tooltipControl->SetData({token.EventName});
    m_tooltipButton->SetInteractable(true);

    ui::EventTokenIcon::EventTokenDetail detail{
        .TokenIcon = token.Sprite,
        .DoublerIcon = token.DoublerIcon,
        .ShowDoublerBackgroundAndUseDoublerStyleBlip = token.ShowDoublerBackgroundAndUseDoublerStyleBlip,
        .UseDifficultyBasedMultiplierStyle = token.UseDifficultyBasedMultiplierStyle,
        .FirstTryDoubler = token.HasScoreDoubler,
        .ShowWagerTimer = bool(token.EventInfoPopup),
        .AlwaysShowPrefix = token.AlwaysShowPrefix,
        .ChangedAmount = token.ChangedAmount(),
        .TokenMultiplier = token.ScoreMultiplier,
        .Prefix = token.Prefix,
        .ExtraTextOnTop = token.ExtraTextOnTop,
        .OverrideAmountText = token.OverrideAmountText,
        .Configuration = token.RawEventName,
        .LevelDifficulty = static_cast<DifficultyLabelType>(levelDifficulty)};
    // This path passes on neither the duration, the visible amount, the popup nor HideAmount. It
    // takes its amount from ChangedAmount.
    if (multiTokenLossAversion)
        m_eventTokenIcon->SetupMultiTokenLossAversion(detail);
    else
        m_eventTokenIcon->Setup(detail, token.Duration, token.VisibleAmount(), levelComplete, token.HideAmount);
}

// The info popup takes precedence over the tooltip. With neither of them a click does nothing.
void EventTokenInteractableControl::OnButtonClicked() {
    if (m_infoPopup) {
        Signals::Send<contracts::Pressed>();
        m_popupService->ShowFromBundle<Popup>(m_infoPopup);
    } else if (m_hasTooltip) {
        m_tooltipControl->ShowTooltip();
    }
}

}  // namespace game::ui
