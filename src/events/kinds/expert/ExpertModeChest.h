// The chest at the end of an expert-mode run: how it drops into place, and the button that shows what it holds.
#pragma once
#include "engine/tween/Tween.h"
#include "foundation/records/Items.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::popups {
class ChestReceivedPopup;
class RewardPreviewToolTip;
}  // namespace game::popups

namespace game::rewards {
class RewardManager;
}

namespace game::events::expert {

struct ExpertModeChestPose {                 // A key frame of the drop.
    float Time = 0, Height = 0, ScaleY = 1;  // In seconds and in units above the place of rest. The area stays.
    float EaseIn = 0, EaseOut = 0;           // These shape the movement that ends here. It is even if both are 0.

    void Describe(Fields& f) {
        f("Time", Time)("Height", Height)("ScaleY", ScaleY)("EaseIn", EaseIn)("EaseOut", EaseOut);
    }

    Vec2 Scale() const { return {1 / std::max(ScaleY, 0.01f), ScaleY}; }
};

class ExpertModeChestDrop : public Object {  // Moves a chest by its poses. The lower edge follows their heights.
public:
    using Poses = std::vector<ExpertModeChestPose>;

    ExpertModeChestDrop(const Ref<Entity>& chest, Poses poses, float appearDuration, Vec2 restScale, Vec2 restPosition);

    static bool IsValid(const Poses& poses) { return poses.size() > 1; }

    static float GetDuration(const Poses& poses) { return poses.empty() ? 0 : poses.back().Time; }

    static Poses CreateDefaultPoses();
    static float EvaluateBezier(float progress, float easeIn, float easeOut);

    void Insert(TweenSequence& sequence, float time);  // The chest is invisible until then.

private:
    void Apply(float height, Vec2 scale);

    Ref<Entity> m_chest;
    Poses m_poses;
    float m_appearDuration, m_appear = 0, m_height = 0;
    Vec2 m_restScale, m_restPosition, m_scale{1, 1};
};

class ExpertModeChestIntro : public runtime::SceneBehaviour {  // Drops the chest once.
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

    void Play(Action<> onDone);  // Later calls only wait for its end.

    bool IsDropping() const { return m_sequence && !m_hasSettled; }

    bool HasSettled() const { return m_hasSettled; }

private:
    void Settle();
    void ShowSettledEffects(bool visible);

    Ref<Entity> m_chest;
    ExpertModeChestDrop::Poses m_poses = ExpertModeChestDrop::CreateDefaultPoses();
    std::vector<Ref<Entity>> m_settledFx;
    float m_startDelay = 0.3f, m_appearDuration = 0.2f;
    Ref<TweenSequence> m_sequence;
    Actions<> m_onDone;
    bool m_hasSettled = false;
};

class ExpertModeChestButton : public runtime::SceneBehaviour {
public:
    using Rewards = std::vector<records::InventoryItemStacked>;

    void Describe(Fields& f) override;
    void OnAwake() override;

    void SetRewards(const Rewards& rewards) { m_rewards = rewards; }

    // Both return null if the chest is empty.
    Ref<popups::ChestReceivedPopup> ShowReceived(const Ref<Event>& ev);
    Ref<popups::RewardPreviewToolTip> ShowRewardPreview();
    void ShowcaseRewards(float seconds, const CancelToken& ct);

private:
    Ref<Button> m_button;
    Rewards m_rewards;
    Inject<rewards::RewardManager> m_rewardManager;
};

}  // namespace game::events::expert
