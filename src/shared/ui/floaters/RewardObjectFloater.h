// RewardObjectFloater: the icon of a reward or a goal that flies along a bent path to where it is counted.
//   auto coin = Pool::Take(m_coinTemplate, position)->Find<RewardObjectFloater>();
//   coin->ResetState();
//   coin->Init(counter->Position(), [this] { AddCoin(); });
// The callback runs once: when it arrives, or when its object is destroyed on the way. Only the end of its scene
// silences it.
#pragma once
#include <array>

#include "engine/scene/Entity.h"
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/ui/floaters/Heading.h"

namespace game {
class Random;
}  // namespace game

namespace game::records {
struct RewardForm;
}  // namespace game::records

namespace game::ui {

class RewardObjectFloater : public runtime::SceneBehaviour {
public:
    static constexpr float WaitTimeBetweenFloaters = 0.1f;  // The seconds between those of one reward.
    static constexpr float DefaultSpeedMultiplier = 1, FastSpeedMultiplier = 2, DefaultMaxScale = 4;

    void Describe(Fields& f) override;
    void OnDestroyed() override;

    void OnUpdate() override { UpdateFunction(); }

    virtual void ResetState();  // It is the first call after a pool gives it out.

    // --- what it shows
    void Setup(const records::RewardForm& rewardItem, bool showGoldenFrame, bool showAvatarText);
    void SetupChestImage(const Ref<Sprite>& chest);
    void SetImage(const Ref<Sprite>& sprite);
    void SetItemCountText(const std::string& text);
    void HideItemCountText();

    const Ref<Image>& ItemImage() const { return m_image; }

    // Levels call it, since goals count at the landing, and each try must see the same flights.
    static void RepeatFlights();

    // --- how it flies; before Init
    void SetSpawnAudioEvent(const std::string& name) { m_spawnAudioEvent = name; }

    void SetReachTargetAudioEvent(const std::string& name) { m_reachTargetAudioEvent = name; }

    void OverrideSpeedMultiplier(float multiplier) { m_speedUp = multiplier; }

    void OverrideMaxScale(float maxScale) { m_maxScale = maxScale; }

    // The scale that it has now fades into that of the curve during the flight, so that a large icon does not jump.
    void KeepStartScale() { m_startScale = Owner()->LocalScale().y; }

    void OverrideCurveConfig(const Ref<runtime::FlierCurveConfig>& config) { m_curveConfig = config; }

    void SetPathRandomizationLimits(float lower, float high);

    void SetCallback(Action<> callback) { m_callback = std::move(callback); }

    void SetViewPortPoint(Vec2 point) { m_screenPosition = point; }  // The start. Speeds may depend on it.

    void SetHapticFeedbackEnabled(bool enabled) { m_isHapticFeedbackEnabled = enabled; }

    // From where it is. Of an in-level flyer the arrival is only heard. Delays are in seconds.
    void Init(Vec2 targetPosition, Action<> callback, bool useRealtime = false, bool destroyOnTarget = true,
              bool inLevelFlyer = false, const std::string& itemText = "", float delayToStartFlying = 0);
    void SpawnInAnArea(Vec2 targetPosition, Vec2 areaCenter, float areaRadius, Action<> onComplete,
                       float delayToStartFlying, bool hapticsOnAppear);
    void DoBounceAppearance(float duration, float finalScale);
    void Replay();  // It is for designers.

protected:
    using FlierCurve = Curve runtime::FlierCurveConfig::*;

    struct Path {  // It leads from start to target and is drawn towards the middle.
        Vec2 start, middle, target;
        Vec2 At(float progress) const;
    };

    virtual void CalculatePath();
    virtual void UpdateFunction();
    const Curve& CurveOf(FlierCurve curve) const;
    float Factor(FlierCurve curve, float at) const;  // 1 without a curve
    double Now() const;
    float DrawnSpeed(float lower, float high) const;  // The start's place on the screen also counts.
    bool HasArrived(float time) const;
    void TurnTowards(Vec2 next);
    void TellArrival();
    bool ShowArrival();  // Returns false if there is nothing to show.
    void PlayCollectAudio() const;
    void DisposeOrDestroy();

    Path m_path;
    double m_startTime = 0;
    float m_delay = 0, m_speed = 1, m_speedUp = DefaultSpeedMultiplier, m_maxScale = DefaultMaxScale;
    bool m_useRealtime = false, m_destroyOnTarget = true, m_inLevelFlyer = false;
    bool m_turnTowardsTarget = false;
    std::string m_reachMidPointAudioEvent;  // Some sound once on their way.
    bool m_hasPlayedPointAudioEvent = false;

private:
    struct OlderCurve {
        const char* name;
        FlierCurve curve;
        Ref<runtime::AnimationCurveVariable> RewardObjectFloater::* holder;
    };

    static const std::array<OlderCurve, 6>& OlderCurves();
    static Random& Dice();  // Flights have their own, so that they never change what the level draws.
    void ShowInFlight(const std::string& itemText);
    void Arrive();
    Task<> SpawnInAnAreaAsync(Vec2 targetPosition, Action<> onComplete, float delay);

    Ref<runtime::FlierCurveConfig> m_curveConfig;
    Ref<runtime::AnimationCurveVariable> m_position, m_scaling, m_pathRandomization, m_speedRandomization,
        m_speedMultiplierPerX, m_speedMultiplierPerY;  // They serve templates without a configuration.
    Curve m_fallBackCurve;
    Ref<Entity> m_effectOnReachTarget, m_effectTrail;
    float m_curveDistanceFromStartPoint = 1;  // The path bends here: 0 is the start, 1 halfway, 2 the target.
    bool m_isHapticFeedbackEnabled = true;
    Ref<Image> m_background, m_image;
    Ref<FrameBadgeBase> m_frameBadge;
    Ref<Sprite> m_goldFrameSprite;
    Ref<RichText> m_amountText;
    std::string m_spawnAudioEvent, m_reachTargetAudioEvent;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;

    float m_startScale = 1;
    float m_pathRandomizationLowerLimit = 0, m_pathRandomizationHighLimit = 1;
    Action<> m_callback;
    Vec2 m_screenPosition;
    Heading m_heading;
};

}  // namespace game::ui
