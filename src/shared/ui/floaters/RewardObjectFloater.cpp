#include "shared/ui/floaters/RewardObjectFloater.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::ui {

using runtime::FlierCurveConfig;

static Random s_dice(1);

STATIC_RESET(ForgetDice) { RewardObjectFloater::RepeatFlights(); }

void RewardObjectFloater::RepeatFlights() { s_dice.Seed(1); }

Random& RewardObjectFloater::Dice() { return s_dice; }

void RewardObjectFloater::Describe(Fields& f) {
    f("CurveConfig", m_curveConfig)("FallBackCurve", m_fallBackCurve);
    for (auto& [name, curve, holder] : OlderCurves()) f(name, this->*holder);
    f("EffectOnReachTarget", m_effectOnReachTarget)("EffectTrail", m_effectTrail);
    f("CurveDistanceFromStartPoint", m_curveDistanceFromStartPoint)("TurnTowardsTarget", m_turnTowardsTarget);
    f("IsHapticFeedbackEnabled", m_isHapticFeedbackEnabled)("m_background", m_background)("m_image", m_image);
    f("m_frameBadge", m_frameBadge)("m_goldFrameSprite", m_goldFrameSprite)("m_amountText", m_amountText);
    f("m_spawnAudioEvent", m_spawnAudioEvent)("m_reachTargetAudioEvent", m_reachTargetAudioEvent);
    f("m_reachMidPointAudioEvent", m_reachMidPointAudioEvent);
}

void RewardObjectFloater::ResetState() {
    m_callback = nullptr;
    m_speedUp = DefaultSpeedMultiplier;
    m_maxScale = DefaultMaxScale;
    m_delay = 0;
    m_startScale = 1;
    m_inLevelFlyer = m_useRealtime = false;
    m_destroyOnTarget = true;
    m_heading = {};
    Owner()->SetLocalScale(1);
    Owner()->SetLocalAngle(0);
    if (m_effectTrail) m_effectTrail->SetActive(false);
}

void RewardObjectFloater::SetPathRandomizationLimits(float lower, float high) {
    m_pathRandomizationLowerLimit = lower;
    m_pathRandomizationHighLimit = high;
}

// --- curves

const std::array<RewardObjectFloater::OlderCurve, 6>& RewardObjectFloater::OlderCurves() {
    using F = RewardObjectFloater;
    static const std::array<OlderCurve, 6> all{{
        {"m_position", &FlierCurveConfig::Position, &F::m_position},
        {"m_scaling", &FlierCurveConfig::Scaling, &F::m_scaling},
        {"m_pathRandomization", &FlierCurveConfig::PathRandomization, &F::m_pathRandomization},
        {"m_speedRandomization", &FlierCurveConfig::SpeedRandomization, &F::m_speedRandomization},
        {"m_speedMultiplierPerX", &FlierCurveConfig::SpeedMultiplierPerX, &F::m_speedMultiplierPerX},
        {"m_speedMultiplierPerY", &FlierCurveConfig::SpeedMultiplierPerY, &F::m_speedMultiplierPerY},
    }};
    return all;
}

const Curve& RewardObjectFloater::CurveOf(FlierCurve wanted) const {
    if (m_curveConfig && !((*m_curveConfig).*wanted).Empty()) return (*m_curveConfig).*wanted;
    for (auto& [name, curve, holder] : OlderCurves())
        if (curve == wanted && this->*holder && !(this->*holder)->CurrentValue().Empty())
            return (this->*holder)->CurrentValue();
    return m_fallBackCurve;
}

float RewardObjectFloater::Factor(FlierCurve curve, float at) const {
    auto& factor = CurveOf(curve);
    return factor.Empty() ? 1 : factor.Evaluate(at);
}

float RewardObjectFloater::DrawnSpeed(float lower, float high) const {
    return Factor(&FlierCurveConfig::SpeedRandomization, Dice().Range(lower, high)) *
           Factor(&FlierCurveConfig::SpeedMultiplierPerX, m_screenPosition.x) *
           Factor(&FlierCurveConfig::SpeedMultiplierPerY, m_screenPosition.y) * m_speedUp;
}

// --- the flight

void RewardObjectFloater::Init(Vec2 targetPosition, Action<> callback, bool useRealtime, bool destroyOnTarget,
                               bool inLevelFlyer, const std::string& itemText, float delayToStartFlying) {
    m_path.target = targetPosition;
    m_callback = std::move(callback);
    m_useRealtime = useRealtime;
    m_destroyOnTarget = destroyOnTarget;
    m_inLevelFlyer = inLevelFlyer;
    m_delay = delayToStartFlying;
    ShowInFlight(itemText);
    CalculatePath();
    RegisterUpdate();
    if (!m_spawnAudioEvent.empty()) audio::Core::PostEvent(m_spawnAudioEvent, Owner());
    if (m_effectTrail) m_effectTrail->SetActive(true);
}

void RewardObjectFloater::Replay() {
    Owner()->SetPosition(m_path.start);
    CalculatePath();
    RegisterUpdate();
}

double RewardObjectFloater::Now() const { return m_useRealtime ? Time::Unscaled() : Time::Now(); }

void RewardObjectFloater::CalculatePath() {
    float lower = m_pathRandomizationLowerLimit, high = m_pathRandomizationHighLimit;
    m_path.start = Owner()->Position();
    Vec2 way = m_path.target - m_path.start;
    float bend = CurveOf(&FlierCurveConfig::PathRandomization).Evaluate(Dice().Range(lower, high));
    m_speed = DrawnSpeed(lower, high);

    using Direction = FlierCurveConfig::CurveDirection;
    auto direction = m_curveConfig ? m_curveConfig->Direction : Direction::Default;
    Vec2 aside = Vec2(-way.y, way.x) * bend;
    if (direction != Direction::Default)
        aside = {0, (direction == Direction::Upwards ? 1 : -1) * std::abs(bend) * way.Length()};
    m_path.middle = m_path.start + way * (0.5f * m_curveDistanceFromStartPoint) + aside;
    m_startTime = Now();
}

Vec2 RewardObjectFloater::Path::At(float progress) const {
    float t = Clamp01(progress), s = 1 - t;
    return start * (s * s * s) + middle * (3 * s * t) + target * (t * t * t);
}

// One that has no way to go, or no speed, would never get there.
bool RewardObjectFloater::HasArrived(float time) const {
    auto& position = CurveOf(&FlierCurveConfig::Position);
    return position.Empty() || m_speed <= 0 || time > position.Length();
}

void RewardObjectFloater::UpdateFunction() {
    auto since = static_cast<float>(Now() - m_startTime);
    float time = (since - m_delay) * m_speed;
    if (HasArrived(time)) return Arrive();
    float progress = CurveOf(&FlierCurveConfig::Position).Evaluate(time);
    Vec2 next = m_path.At(progress);
    // It grows while it still waits to fly.
    float scale = std::min(Factor(&FlierCurveConfig::Scaling, since * m_speed), m_maxScale);
    scale *= Lerp(m_startScale, 1.0f, Clamp01(progress));
    if (m_turnTowardsTarget) TurnTowards(next);
    Owner()->SetLocalScale({m_heading.mirrored ? -scale : scale, scale});
    Owner()->SetPosition(next);
}

void RewardObjectFloater::TurnTowards(Vec2 next) {
    if (Vec2 way = next - Owner()->Position(); way != Vec2()) m_heading = Heading::Of(way);
    Owner()->SetLocalAngle(m_heading.angle);
}

void RewardObjectFloater::Arrive() {
    Signals::Send(contracts::HapticsSignals::FloaterReachedTargetEvent{m_isHapticFeedbackEnabled});
    TellArrival();
    if (m_effectOnReachTarget) {
        if (!m_inLevelFlyer) ShowArrival();
        PlayCollectAudio();
    }
    if (m_destroyOnTarget) DisposeOrDestroy();
    UnregisterUpdate();
}

void RewardObjectFloater::TellArrival() {
    if (auto callback = std::exchange(m_callback, {})) callback();
}

bool RewardObjectFloater::ShowArrival() {
    if (!m_effectOnReachTarget) return false;
    constexpr float EFFECT_SECONDS = 2;
    auto effect = Instantiate(m_effectOnReachTarget, Owner()->Parent());
    effect->SetPosition(m_path.target);
    Destroy(effect, EFFECT_SECONDS);
    return true;
}

void RewardObjectFloater::PlayCollectAudio() const {
    if (!m_reachTargetAudioEvent.empty()) audio::Core::PostEvent(m_reachTargetAudioEvent);
}

void RewardObjectFloater::DisposeOrDestroy() { Pool::Return(Owner()); }

void RewardObjectFloater::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    auto* scene = OwnerPtr()->GetScene();
    if (m_destroyOnTarget && scene && !scene->Top()->IsDestroying()) TellArrival();
}

// --- other ways to appear

void RewardObjectFloater::SpawnInAnArea(Vec2 targetPosition, Vec2 areaCenter, float areaRadius, Action<> onComplete,
                                        float delayToStartFlying, bool hapticsOnAppear) {
    Owner()->SetPosition(areaCenter +
                         Vec2(Dice().Range(-areaRadius, areaRadius), Dice().Range(-areaRadius, areaRadius)));
    Signals::Send(contracts::HapticsSignals::FloaterInstantiatedEvent{hapticsOnAppear});
    SpawnInAnAreaAsync(targetPosition, std::move(onComplete), delayToStartFlying).Forget();
}

Task<> RewardObjectFloater::SpawnInAnAreaAsync(Vec2 targetPosition, Action<> onComplete, float delay) {
    if (delay > 0) co_await Delay(delay, DestroyToken());
    Init(targetPosition, std::move(onComplete));
}

void RewardObjectFloater::DoBounceAppearance(float duration, float finalScale) {
    Owner()->SetLocalScale(0);
    ScaleTo(Owner(), finalScale, duration)->SetEase(Ease::OutBack);
}

COMPONENT(RewardObjectFloater);

}  // namespace game::ui
