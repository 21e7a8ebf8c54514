/*
 * Drops a chest into place through a list of poses, and shows its rewards in a tooltip or in the
 * popup for a received chest. The intro's Play makes a drop from the chest's present scale and
 * position, and the drop puts its tweens into the intro's sequence. One tween lets the chest
 * appear while the others move it from pose to pose, and they meet in Apply, which combines their
 * values. When the sequence ends, Settle calls everyone who waited. The button works apart from
 * this, and shows nothing until SetRewards has given it rewards.
 */
#include "events/kinds/expert/ExpertModeChest.h"

#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "meta/rewards/RewardManager.h"
#include "shared/events/Event.h"

namespace game::events::expert {

// --- the drop

ExpertModeChestDrop::ExpertModeChestDrop(const Ref<Entity>& chest, Poses poses, float appearDuration, Vec2 restScale,
                                         Vec2 restPosition)
    : m_chest(chest),
      m_poses(std::move(poses)),
      m_appearDuration(appearDuration),
      m_restScale(restScale),
      m_restPosition(restPosition) {}

// The chest falls from 400, is squashed to 0.78 of its height on landing, hops to 70 and lands
// again. The last pose has height 0 and scale 1, so the chest ends exactly at its place of rest.
ExpertModeChestDrop::Poses ExpertModeChestDrop::CreateDefaultPoses() {
    return {{0, 400, 1.18f, 0, 0},
            {0.55f, 0, 0.78f, 0.7f, 0},
            {0.85f, 70, 1.1f, 0, 0.8f},
            {1.15f, 0, 0.92f, 0.7f, 0},
            {1.45f, 0, 1, 0.3f, 0.6f}};
}

// The timing curve runs through (0, 0), (easeIn, 0), (1 - easeOut, 1) and (1, 1).
float ExpertModeChestDrop::EvaluateBezier(float progress, float easeIn, float easeOut) {
    if (easeIn <= 0 && easeOut <= 0) return progress;
    // These are the factors of the curve's time axis, a cubic in t that runs from 0 to 1. An
    // easeIn of 0.7 and an easeOut of 0 give c = 2.1, b = -1.2 and a = 0.1, which add up to 1.
    float c = 3 * easeIn, b = 3 * (1 - easeOut - easeIn) - c, a = 1 - c - b, t = progress;
    // Newton's method looks for the t at which the time axis reaches the progress. It stops where
    // the curve is almost flat, as the division would throw t far away.
    for (int step = 0; step < 8; ++step) {
        float slope = c + t * (2 * b + 3 * a * t);
        if (std::abs(slope) < 0.000001f) break;
        t -= (((a * t + b) * t + c) * t - progress) / slope;
    }
    t = Clamp01(t);
    // The value axis has its control points at 0 and 1, which leaves this short form. A t of 0.25
    // gives about 0.16.
    return t * t * (3 - 2 * t);
}

void ExpertModeChestDrop::Apply(float height, Vec2 scale) {
    m_height = height;
    m_scale = scale;
    auto& rect = m_chest->Rect();
    // Scaling works around the pivot, so the chest is shifted to keep its lower edge in place.
    // With a size of 200, a pivot at 0.5, a rest scale of 1 and a scale of 0.78, the lift is -22.
    // At an appearance of 0 it is -100, so the chest grows out of its lower edge.
    float lift = (scale.y * m_appear - 1) * rect.Size().y * m_restScale.y * rect.Pivot().y;
    m_chest->SetLocalScale({m_appear * scale.x * m_restScale.x, m_appear * scale.y * m_restScale.y});
    rect.SetAnchoredPosition(m_restPosition + Vec2(0, lift + height));
}

void ExpertModeChestDrop::Insert(TweenSequence& sequence, float time) {
    constexpr float SHORTEST = 0.0001f;
    // The callbacks hold the drop, as Play keeps no reference to it.
    auto self = Ref(this);
    auto appear = TweenFloat(0, 1, m_appearDuration, [self](float value) {
        self->m_appear = value;
        self->Apply(self->m_height, self->m_scale);
    });
    appear->SetEase(Ease::OutBack);
    sequence.Insert(time, appear);
    for (std::size_t i = 1; i < m_poses.size(); ++i) {
        auto from = m_poses[i - 1], to = m_poses[i];
        auto move = [self, from, to](float progress) {
            float p = EvaluateBezier(progress, to.EaseIn, to.EaseOut);
            self->Apply(from.Height + p * (to.Height - from.Height), from.Scale() + (to.Scale() - from.Scale()) * p);
        };
        // Two poses with the same time would make a tween without length, so it gets a tiny one.
        sequence.Insert(time + from.Time, TweenFloat(0, 1, std::max(to.Time - from.Time, SHORTEST), move));
    }
    // The sequence does not touch the chest before the given time, so it is hidden and put at its
    // first height now.
    m_appear = 0;
    Apply(m_poses.front().Height, m_poses.front().Scale());
}

// --- the intro

void ExpertModeChestIntro::Describe(Fields& f) {
    STORED(m_chest, m_poses, m_settledFx, m_startDelay, m_appearDuration);
}

void ExpertModeChestIntro::ShowSettledEffects(bool visible) {
    for (auto& effect : m_settledFx)
        if (effect) effect->SetActive(visible);
}

// A chest that cannot drop counts as settled: its effects show and the callback runs at once.
// During a drop the callback joins the others.
void ExpertModeChestIntro::Play(Action<> onDone) {
    bool canDrop = m_chest && ExpertModeChestDrop::IsValid(m_poses);
    if (!canDrop) ShowSettledEffects(/*visible=*/true);
    if (!canDrop || m_hasSettled) return onDone ? onDone() : void();
    if (onDone) m_onDone.Add(std::move(onDone));
    if (m_sequence) return;

    ShowSettledEffects(/*visible=*/false);
    m_chest->SetActive(true);
    m_sequence = TweenSequence::Make(m_chest);
    m_sequence->SetUnscaled();
    // The scale and position are read here before Insert changes them, since they are where the
    // drop has to end.
    New<ExpertModeChestDrop>(m_chest, m_poses, m_appearDuration, m_chest->LocalScale(),
                             m_chest->Rect().AnchoredPosition())
        ->Insert(*m_sequence, m_startDelay);
    m_sequence->OnComplete(this, &ExpertModeChestIntro::Settle);
}

void ExpertModeChestIntro::Settle() {
    // Set before the callbacks run, so a Play called from one of them is answered at once.
    m_hasSettled = true;
    ShowSettledEffects(/*visible=*/true);
    std::exchange(m_onDone, {})();
}

void ExpertModeChestIntro::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    // The sequence was made for the chest's entity and not for this one, so it is stopped by hand.
    if (m_sequence) m_sequence->Kill();
}

// --- the button

void ExpertModeChestButton::Describe(Fields& f) { STORED(m_button); }

void ExpertModeChestButton::OnAwake() {
    if (m_button) m_button->OnClick().Add([this] { ShowRewardPreview(); });
}

Ref<popups::ChestReceivedPopup> ExpertModeChestButton::ShowReceived(const Ref<Event>& ev) {
    auto popup = m_rewards.empty() ? nullptr : ui::PopupHost::Show<popups::ChestReceivedPopup>();
    if (popup)
        popup->Setup(records::ChestType::BigChest,
                     New<records::Reward>(m_rewardManager->CreateRewardItemList(m_rewards), ""), ev, Owner());
    return popup;
}

Ref<popups::RewardPreviewToolTip> ExpertModeChestButton::ShowRewardPreview() {
    auto tip = m_rewards.empty() ? nullptr : ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(Owner()->Name());
    if (!tip) return nullptr;
    tip->Setup(m_rewards);
    auto corners = Owner()->Rect().WorldCorners();
    // The tip goes to the middle between two neighbouring corners. Corners at (0, 100) and (200,
    // 100) put it at (100, 100).
    tip->Owner()->SetPosition((corners[1] + corners[2]) * 0.5f);
    return tip;
}

void ExpertModeChestButton::ShowcaseRewards(float seconds, const CancelToken& ct) {
    if (auto tip = ShowRewardPreview()) tip->CloseAfterAsync(seconds, ct);
}

COMPONENT(ExpertModeChestIntro);
COMPONENT(ExpertModeChestButton);

}  // namespace game::events::expert
