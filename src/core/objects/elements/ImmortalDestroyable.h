// ImmortalDestroyable: gives a goal item with every hit, and stays. It is spent once all who collect from it are full.
#pragma once
#include "core/objects/Destroyable.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::objects {

class ImmortalDestroyable : public Destroyable, public IMeshedInteractable {
public:
    struct Animations {
        SkeletalAnimator::Animation idle{"Idle", true}, hit1{"Hit1"}, spent{"Spent"}, spentIdle{"SpentIdle", true};
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    Ref<Entity> SeparableVisuals() override;
    void TakeDamage(bool blast) override;

    void DestroySelf() override {}

    void CleanUp() override;
    bool AllowTargeting() override;
    rules::CountResult OnCount(const rules::ObjectScope& scope) override;  // A single one counts as endless.
    Ref<game::Renderer> Renderer() override;                               // The default is the animator's.

    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_meshVisuals = renderer; }

private:
    std::string TemplateGuid() const;
    Routine DelayedUpdateVisuals();  // It waits until the animator can play.
    void PlayHit();
    void OnGoalCollectionStart(const contracts::GoalCollectionStart& start);
    void OnGoalCollectionComplete(const contracts::GoalCollectionComplete& complete);

    Ref<SkeletalAnimator> m_animator;
    Animations m_animations;
    std::vector<int> m_goalCollectingLevelObjectInstances;  // They still collect from it.
    bool m_allCollected = false;                            // It has nothing more to give.
    Ref<game::Renderer> m_meshVisuals;
};

}  // namespace game::objects
