/*
 * Covers the screen with a wall of bubbles and later uncovers it. Init prepares the wall a frame
 * late; Open queues its callback and starts a routine that waits for that setup, moves the wall in
 * and runs the queue. Close moves the wall out and then closes the popup. m_areCloudsMoving and
 * m_areCloudsIn coordinate the two, so that a call during a movement waits for its end. Subclasses
 * can replace the setup and the tweens and keep this sequence.
 */
#include "shared/ui/popups/CloudTransitionPopup.h"

#include "audio/Core.h"
#include "audio/radio/UIRadioSession.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/skins/SeasonalSkin.h"
#include "shared/ui/popups/ClassicCloudTransitionPopup.h"
#include "shared/ui/popups/CloudTransitionPopupTutorialHandler.h"

namespace game::ui {

using records::TransitionSource;

namespace {

constexpr float WIDEST_COVERED_ASPECT = 0.75f;
constexpr float TUTORIAL_SECONDS = 1, FADE_SECONDS = 0.25f;
constexpr float BACKDROP_SHARE = 0.1f;  // The backdrop fades during this share of a move.

bool s_batchMode = false;

STATIC_RESET(LeaveBatchMode) { s_batchMode = false; }

template <class T> const T& Pick(const std::vector<T>& items, Random& random) {
    // The upper bound is exclusive, so the size itself is not drawn. The list must not be empty,
    // or at() throws.
    return items.at(static_cast<std::size_t>(random.Range(0, static_cast<int>(items.size()))));
}

}  // namespace

Ref<CloudTransitionPopup> CloudTransitionPopup::GetOpened(records::LevelTransitionStyle style) {
    // Every style other than Clouds gets the wall of bubbles.
    if (style == records::LevelTransitionStyle::Clouds)
        return PopupHost::GetOpenedPopup<ClassicCloudTransitionPopup>(/*showIfNotOpen=*/true);
    return PopupHost::GetOpenedPopup<CloudTransitionPopup>(/*showIfNotOpen=*/true);
}

void CloudTransitionPopup::SetBatchMode(bool batchMode) { s_batchMode = batchMode; }

void CloudTransitionPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_matchableSprites, m_matchableSpritesForRewardLevels, m_matchableSpritesRandomForRewardLevels,
           m_spriteMinCount, m_spriteMaxCount, m_birdSprites, m_birdSpriteScale, m_birdSpritePivot);
    STORED(m_matchablesRoot, m_matchableCount, m_matchablesInRowCount, m_size, m_superWideHeight, m_gridOffset,
           m_matchableDiameter, m_backdrop, m_tutorialModeController);
    STORED(m_fallDistance, m_maxSlope, m_maxStretchIn, m_maxStretchOut, m_maxSquashIn, m_maxSquashOut, m_fallMaxOffset);
    STORED(m_slowFallRowCount, m_slowFallChance, m_slowFallMaxExtraFall, m_outTweenPowFast, m_outTweenPowSlow,
           m_inOutDuration);
}

void CloudTransitionPopup::Init(const Ref<PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    InitAsync().Forget();
}

// Waits a frame, so that the caller can set the source first.
Task<> CloudTransitionPopup::InitAsync() {
    co_await NextFrame(DestroyToken());
    if (m_source == TransitionSource::Unknown && Scenes::Active()->Name() == "DezeroRava")
        m_source = TransitionSource::Meta;
    m_tutorialMode = SetupTutorialMode(m_source);
    if (!m_tutorialMode) InitTransition();
    // Set last, because OpenWhenInitialized polls it and then relies on m_tutorialMode and the
    // finished wall.
    m_initialized = true;
}

bool CloudTransitionPopup::SetupTutorialMode(TransitionSource source) {
    return m_tutorialModeController && m_tutorialModeController->Setup(source);
}

// Moves the start of the covering forward by the time spent paused. Started at 10 and paused from
// 12 to 20, it becomes 18, so a close at 21 measures 3 seconds. The exchange clears the stamp, so
// a resume without a pause before it changes nothing.
void CloudTransitionPopup::OnApplicationPause(bool paused) {
    if (paused)
        m_applicationPausedTime = Time::Real();
    else if (m_applicationPausedTime > 0)
        m_cloudsClosedStartTime += Time::Real() - std::exchange(m_applicationPausedTime, 0);
}

// --- Opening and closing

void CloudTransitionPopup::Open(Action<> callback) {
    // Callbacks are queued, so that several calls during one movement are all answered at its end.
    if (callback) m_openCallbacks.Add(std::move(callback));
    if (s_batchMode) {
        m_areCloudsIn = true;
        m_areCloudsMoving = false;
        return RunOpenCallbacks();
    }
    StartRoutine(OpenWhenInitialized());
}

Routine CloudTransitionPopup::OpenWhenInitialized() {
    while (!m_initialized) co_await Frames();
    Action<> covered(this, &CloudTransitionPopup::RunOpenCallbacks);
    // A repeated call does not restart the movement. It waits for the current one, if there is
    // one, and then runs the queue.
    if (m_areCloudsMoving || m_areCloudsIn || IsDissappearing()) {
        co_await CallWhenDoneMoving(covered);
        co_return;
    }
    m_lastCloudClosedTime = 0;
    m_cloudsClosedStartTime = Time::Real();
    if (!m_tutorialMode) {
        co_await MoveCloudsIn(covered);
        co_return;
    }
    audio::Core::PostEvent("ui/ui_popup_open");
    m_areCloudsMoving = true;
    // Tutorial mode has no movement to wait for, so a fixed time takes its place, with the same
    // flag changes as Move.
    co_await Seconds(TUTORIAL_SECONDS);
    m_areCloudsIn = true;
    m_areCloudsMoving = false;
    covered();
}

// The queue is emptied before it runs. Each callback is therefore called once, although several
// paths lead here, and a callback that opens again adds to a fresh queue.
void CloudTransitionPopup::RunOpenCallbacks() { std::exchange(m_openCallbacks, {})(); }

void CloudTransitionPopup::Close(Action<> callback) {
    Action<> finish = [this, callback] {
        if (callback) Guarded("The callback of a transition", callback);
        Popup::Close();
    };
    if (m_tutorialMode) return finish();
    // No movement out is played in this case. The popup closes once the current movement ends, and
    // CoDisappear fades out a wall that is still in.
    if (m_areCloudsMoving || !m_areCloudsIn) {
        StartRoutine(CallWhenDoneMoving(finish));
        return;
    }
    // Taken before the movement out, which is not part of the measured time.
    m_lastCloudClosedTime = static_cast<float>(Time::Real() - m_cloudsClosedStartTime);
    StartRoutine(MoveCloudsOut(finish));
}

void CloudTransitionPopup::DebugOpenAndClose(float waitTime) {
    Open({});
    CallAfter(waitTime, [this] { Close(); }, Owner());
}

// A scene load may be waiting for an open callback, so none is dropped.
void CloudTransitionPopup::OnDisappearing() {
    Popup::OnDisappearing();
    Guarded("The callback of a transition", [this] { RunOpenCallbacks(); });
}

// Whatever still covers the screen fades away.
Routine CloudTransitionPopup::CoDisappear() {
    // Still true when nothing moved out, as in tutorial mode or after a close during the movement
    // in.
    if (m_areCloudsIn) {
        auto group = OwnerPtr()->FindOrAdd<CanvasGroup>();
        co_await TweenFloat(1, 0, FADE_SECONDS, [group](float alpha) { group->SetAlpha(alpha); }, Owner())->Done();
    }
    co_await Popup::CoDisappear();
    // Catches callbacks that were added during the fade.
    Guarded("The callback of a transition", [this] { RunOpenCallbacks(); });
}

Routine CloudTransitionPopup::MoveCloudsIn(Action<> callback) { return Move(/*in=*/true, std::move(callback)); }

Routine CloudTransitionPopup::MoveCloudsOut(Action<> callback) { return Move(/*in=*/false, std::move(callback)); }

Routine CloudTransitionPopup::Move(bool in, Action<> callback) {
    if (auto& sound = in ? OpenRadioPacket() : CloseRadioPacket()) {
        sound->Send();
        if (in)
            audio::RadioChannel<audio::UIRadioSession::OnPopupShown>::Send({this, sound});
        else
            audio::RadioChannel<audio::UIRadioSession::OnPopupHidden>::Send({this, sound});
    }
    auto tween = [this, in](float t) { in ? TweenIn(t) : TweenOut(t); };
    m_areCloudsMoving = true;
    for (float timer = 0; timer < m_inOutDuration;) {
        // The step is capped, so that the long frame of a scene load does not skip the animation.
        timer += std::min(Time::FixedStep(), Time::Delta());
        // The last step can pass the duration, so t may exceed 1 here and the tweens have to clamp
        // it.
        tween(timer / m_inOutDuration);
        co_await Frames();
    }
    // Sets the exact end state, even when a duration of zero skips the loop.
    tween(1);
    co_await EndOfFrame();
    // The flags change before the callback runs, so that a callback that calls Close finds the
    // wall in and at rest and gets the full movement out.
    m_areCloudsIn = in;
    m_areCloudsMoving = false;
    if (callback) callback();
}

Routine CloudTransitionPopup::CallWhenDoneMoving(Action<> callback) {
    while (m_areCloudsMoving) co_await Frames();
    if (callback) callback();
}

// --- The wall of bubbles

void CloudTransitionPopup::InitTransition() {
    auto ignored = m_matchableSprites;  // A season dresses the bubbles, but not the coins of a reward level.
    skins::SeasonalSkinHelper::ApplyTransitionSprites(m_birdSprites, m_isRewardLevel ? ignored : m_matchableSprites);
    InitMatchables();
}

void CloudTransitionPopup::SetupRewardLevel() {
    // If this runs before the delayed setup, InitTransition builds the wall again, and the flag
    // then keeps the season from replacing these sprites.
    m_isRewardLevel = true;
    m_matchableSpritesForRewardLevels.at(0) = Pick(m_matchableSpritesRandomForRewardLevels, m_random);
    m_matchableSprites = m_matchableSpritesForRewardLevels;
    // Equal limits make GetRandomMatchableSprites use the whole list.
    m_spriteMinCount = m_spriteMaxCount = static_cast<int>(m_matchableSprites.size());
    InitMatchables();
}

void CloudTransitionPopup::UpdateCoverScale() {
    Vec2 size = OwnerPtr()->Rect().Size();
    // Up to an aspect of 0.75 the scale stays 1. A square rect has an aspect of 1 and is scaled by
    // about 1.33.
    if (size.y > 0) m_matchablesRoot->SetLocalScale(std::max(1.0f, size.x / size.y / WIDEST_COVERED_ASPECT));
}

std::vector<Ref<Sprite>> CloudTransitionPopup::GetRandomMatchableSprites() {
    auto sprites = m_matchableSprites;
    // The + 1 includes the maximum: limits of 2 and 4 give 2, 3 or 4 sprites, capped below at the
    // list's length. Shuffling first makes the cut random.
    auto count = static_cast<std::size_t>(m_random.Range(m_spriteMinCount, m_spriteMaxCount + 1));
    m_random.Shuffle(sprites);
    sprites.resize(std::min(count, sprites.size()));
    return sprites;
}

void CloudTransitionPopup::InitMatchables() {
    // The bird is one of the bubbles, so its size and pivot are restored before the first child is
    // copied and a new bird is picked.
    RestoreBird();
    UpdateCoverScale();
    while (static_cast<int>(m_matchablesRoot->ChildCount()) < m_matchableCount)
        Instantiate(m_matchablesRoot->Child(0), m_matchablesRoot);

    Grid grid{m_matchablesInRowCount, m_size, m_fallDistance, m_random.Range(-m_maxSlope, m_maxSlope)};
    // A tall rect gets a narrower and taller grid from the same bubbles: 63 of them fill 7 rows of
    // 9 columns, or 9 rows of 7.
    if (OwnerPtr()->Rect().Size().y > m_superWideHeight) {
        float twoBubbles = 2 * m_matchableDiameter;
        grid.columns -= 2;
        grid.size += Vec2{-twoBubbles, twoBubbles};
        grid.fallDistance += twoBubbles;
    }

    auto sprites = GetRandomMatchableSprites();
    m_matchables.clear();
    for (int i = 0; i < static_cast<int>(m_matchablesRoot->ChildCount()); ++i) {
        auto image = m_matchables.emplace_back(PlaceMatchable(i, grid)).Transform->Find<Image>();
        image->SetSprite(Pick(sprites, m_random));
        image->SetKeepAspect(false);
    }
    PlaceBird();
}

CloudTransitionPopup::Matchable CloudTransitionPopup::PlaceMatchable(int index, const Grid& grid) {
    // An incomplete last row is dropped: 50 bubbles in 9 columns make 5 full rows, and the other 5
    // bubbles are hidden below. There must be at least two columns and two full rows, because one
    // less than each is a divisor.
    int fullRows = static_cast<int>(m_matchablesRoot->ChildCount()) / grid.columns;
    int row = index / grid.columns;
    float across = static_cast<float>(index % grid.columns) / static_cast<float>(grid.columns - 1);
    float down = static_cast<float>(row) / static_cast<float>(fullRows - 1);
    float tilt = std::abs(grid.slope);
    // Lower rows get a larger head start, so the wall fills from the bottom up, and the slope
    // tilts its edge. With a slope of 0.2 the bottom right gets 0.2 + 1 - 0.2 = 1, the bottom left
    // 0.8, and the top left -0.2, clamped to 0.
    float headStart = Clamp01(tilt * (grid.slope < 0 ? 1 - across : across) + down - tilt);

    float drift = m_random.Range(-m_fallMaxOffset.x, m_fallMaxOffset.x);
    bool slow = row < m_slowFallRowCount && m_random.Chance(m_slowFallChance);
    // Slow fallers draw a random extra distance. For the others it depends on the column: the full
    // offset in the middle, where across is 0.5, and none at either edge.
    float extraFall =
        slow ? m_random.Range(0.0f, m_slowFallMaxExtraFall) : (1 - std::abs(2 * across - 1)) * m_fallMaxOffset.y;

    // Odd rows shift by half a diameter, so that their bubbles sit between those of the even rows.
    float shift = m_gridOffset + (row % 2 ? m_matchableDiameter / 2 : 0);
    Vec2 rest{grid.size.x * (across - 0.5f) + shift, grid.size.y * (0.5f - down)};
    auto bubble = m_matchablesRoot->Child(static_cast<std::size_t>(index));
    bubble->SetActive(row < fullRows);
    return {.Transform = bubble,
            .MidPosition = rest,
            .InFallPosition = rest + Vec2{0, 2 * grid.fallDistance},
            .OutFallPosition = rest - Vec2{drift, grid.fallDistance + extraFall},
            .InTimeOffset = headStart * m_inOutDuration,
            .IsSlowFaller = slow};
}

void CloudTransitionPopup::PlaceBird() {
    m_birdRectTransform = Pick(m_matchables, m_random).Transform;
    auto& rect = m_birdRectTransform->Rect();
    // Saved before the changes below, so that RestoreBird can undo them.
    m_birdRectSizeDeltaOld = rect.SizeDelta();
    m_birdRectPivotOld = rect.Pivot();
    rect.SetSizeDelta(rect.Size() * m_birdSpriteScale);
    rect.SetPivot(m_birdSpritePivot);
    auto image = m_birdRectTransform->Find<Image>();
    image->SetSprite(Pick(m_birdSprites, m_random));
    image->SetKeepAspect(true);
    // This changes the order of the children but not the movement, since the tweens use the
    // references in m_matchables.
    m_birdRectTransform->SetLastSibling();
}

void CloudTransitionPopup::RestoreBird() {
    // The first build has no bird yet.
    if (!m_birdRectTransform) return;
    m_birdRectTransform->Rect().SetSizeDelta(m_birdRectSizeDeltaOld);
    m_birdRectTransform->Rect().SetPivot(m_birdRectPivotOld);
}

void CloudTransitionPopup::TweenIn(float t) {
    t = Clamp01(t);
    m_matchablesRoot->SetActive(true);
    for (auto& bubble : m_matchables) {
        // An offset of 0.3 starts a bubble 30% along its fall and has it at rest from t = 0.7.
        float progress = std::min(1.0f, t + bubble.InTimeOffset);
        bubble.Transform->SetLocalPosition(Lerp(bubble.InFallPosition, bubble.MidPosition, progress));
        bubble.Transform->SetLocalScale(progress < 1 ? Vec2{1 - m_maxSquashIn, 1 + m_maxStretchIn} : Vec2{1, 1});
    }
    // The backdrop appears in the last tenth of the move: alpha is 0 up to t = 0.9, 0.5 at 0.95
    // and 1 at the end.
    if (m_backdrop) m_backdrop->SetTint(m_backdrop->Tint().WithAlpha(Clamp01(1 - (1 - t) / BACKDROP_SHARE)));
}

void CloudTransitionPopup::TweenOut(float t) {
    // A larger exponent delays the fall: at t = 0.5, an exponent of 1 gives 0.5 and 2 gives 0.25.
    float fast = Clamp01(std::pow(t, m_outTweenPowFast)), slow = Clamp01(std::pow(t, m_outTweenPowSlow));
    for (auto& bubble : m_matchables) {
        float progress = bubble.IsSlowFaller ? slow : fast;
        bubble.Transform->SetLocalPosition(Lerp(bubble.MidPosition, bubble.OutFallPosition, progress));
        bubble.Transform->SetLocalScale({1 - progress * m_maxSquashOut, 1 + progress * m_maxStretchOut});
    }
    // The reverse of TweenIn: the backdrop is gone after the first tenth, with alpha 0.5 at t =
    // 0.05.
    if (m_backdrop) m_backdrop->SetTint(m_backdrop->Tint().WithAlpha(Clamp01(1 - t / BACKDROP_SHARE)));
}

COMPONENT(CloudTransitionPopup);

}  // namespace game::ui
