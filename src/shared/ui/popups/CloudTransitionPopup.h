// CloudTransitionPopup: a wall of bubbles that covers the screen while one scene replaces another.
//   CloudTransitionPopup::GetOpened(style)->Open([] { Scenes::Load("DezeroRava"); });     The next scene closes it.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/ui/Layout.h"
#include "foundation/records/GameModes.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::ui {

class CloudTransitionPopupTutorialHandler;

class CloudTransitionPopup : public Popup, public contracts::ILevelTransitionPopup, public IResized {
public:
    // Returns the open transition of that style, or shows a new one.
    static Ref<CloudTransitionPopup> GetOpened(records::LevelTransitionStyle style);
    // In batch mode nobody looks at the screen, so `Open` calls back at once.
    static void SetBatchMode(bool batchMode);

    void Describe(Fields& f) override;
    void Init(const Ref<PopupHost>& host, const Content& content) override;
    void OnApplicationPause(bool paused) override;

    void OnResized() override { UpdateCoverScale(); }

    void BackButtonPress() override {}

    // The source is read once, in the frame after the popup was shown.
    void SetSource(records::TransitionSource source) override { m_source = source; }

    void SetupRewardLevel() override;
    void Open(Action<> callback) override;

    void Close() override { Close({}); }

    void Close(Action<> callback) override;
    void DebugOpenAndClose(float waitTime);

    bool AreCloudsIn() const { return m_areCloudsIn; }

    bool AreCloudsMoving() const { return m_areCloudsMoving; }

    bool Initialized() const { return m_initialized; }

    // Real seconds from the start of the covering to its end, without the time in the background.
    float LastCloudClosedTime() const { return m_lastCloudClosedTime; }

protected:
    virtual bool SetupTutorialMode(records::TransitionSource source);
    virtual void InitTransition();
    virtual void TweenIn(float t);
    virtual void TweenOut(float t);

    Routine CoDisappear() override;
    void OnDisappearing() override;
    Routine MoveCloudsIn(Action<> callback);
    Routine MoveCloudsOut(Action<> callback);
    Routine CallWhenDoneMoving(Action<> callback);

    bool m_areCloudsIn = false, m_areCloudsMoving = false;
    float m_lastCloudClosedTime = 0;
    double m_cloudsClosedStartTime = 0;

private:
    struct Matchable {  // One bubble of the wall.
        Ref<Entity> Transform;
        Vec2 MidPosition, InFallPosition, OutFallPosition;
        float InTimeOffset = 0;
        bool IsSlowFaller = false;
    };

    struct Grid {
        int columns;
        Vec2 size;
        float fallDistance, slope;
    };

    Task<> InitAsync();
    Routine OpenWhenInitialized();
    Routine Move(bool in, Action<> callback);
    void RunOpenCallbacks();
    void UpdateCoverScale();
    std::vector<Ref<Sprite>> GetRandomMatchableSprites();
    void InitMatchables();
    Matchable PlaceMatchable(int index, const Grid& grid);
    void PlaceBird();
    void RestoreBird();

    std::vector<Ref<Sprite>> m_matchableSprites, m_birdSprites;
    std::vector<Ref<Sprite>> m_matchableSpritesForRewardLevels, m_matchableSpritesRandomForRewardLevels;
    int m_spriteMinCount = 1, m_spriteMaxCount = 1;
    float m_birdSpriteScale = 1;
    Vec2 m_birdSpritePivot{0.5f, 0.5f};
    Ref<Entity> m_matchablesRoot;
    int m_matchableCount = 0;  // The root's first child is copied until there are this many.
    int m_matchablesInRowCount = 9, m_slowFallRowCount = 0;
    Vec2 m_size, m_fallMaxOffset;
    float m_superWideHeight = 0, m_gridOffset = 0, m_matchableDiameter = 0, m_fallDistance = 0, m_maxSlope = 0;
    float m_maxStretchIn = 0, m_maxStretchOut = 0, m_maxSquashIn = 0, m_maxSquashOut = 0;
    float m_slowFallChance = 0, m_slowFallMaxExtraFall = 0, m_outTweenPowFast = 1, m_outTweenPowSlow = 1;
    float m_inOutDuration = 0.5f;
    Ref<Graphic> m_backdrop;  // Closes the gaps around the bird while the wall is complete.
    Ref<CloudTransitionPopupTutorialHandler> m_tutorialModeController;

    // The wall has its own random numbers, so that it does not change what a level spawns.
    Random m_random{static_cast<uint64_t>(Time::Frame())};
    std::vector<Matchable> m_matchables;
    Ref<Entity> m_birdRectTransform;
    Vec2 m_birdRectSizeDeltaOld, m_birdRectPivotOld;
    Actions<> m_openCallbacks;
    records::TransitionSource m_source = records::TransitionSource::Unknown;
    double m_applicationPausedTime = 0;
    bool m_initialized = false, m_tutorialMode = false, m_isRewardLevel = false;
};

}  // namespace game::ui
