// Lock opens after a number of bubbles of its colour. A rainbow lock takes every colour, and a key lock only a Key.
#pragma once
#include "core/level/analytics/RemainingWork.h"
#include "core/mechanics/locks/LockBase.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/physics/Contact.h"

namespace game::mechanics {

// Declares a lock that gathers bubbles through the three bubble signals and leaves counting,
// flights and opening to LockBase. LockBase connects those signals only once it has a level, so
// the level must be loaded before bubbles can count. The wanted colour is kept in m_goal of the
// base, where the spawn cap and the supply check read it too.
class Lock : public LockBase,
             public objects::IData<level::LockData>,
             public level::IProgressObstacle,
             public ITriggerListener {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SaveTo(level::LockData& data) const override;
    void AddRemainingWork(level::ProgressCount& count) override;
    std::string Validate() override;

    int MatchIndex() const { return m_goal.TargetId; }

    // Writes straight into the goal that LockBase counts for, and does nothing else: neither the
    // skin nor a spawn cap that was already set follows the new index.
    void SetMatchIndex(int index) { m_goal.TargetId = index; }

    bool Rainbow() const { return m_rainbow; }

    bool RequiresKey() override { return m_requiresKey; }

    Kind CollectorKind() override { return Kind::Lock; }

protected:
    void Apply(const level::LockData& data) override;
    void MatchablesMatched(contracts::MatchablesMatchedEvent& e) override;
    void MatchablesBlasted(contracts::MatchablesBlastedEvent& e) override;
    void MatchablesRemoved(contracts::MatchablesRemovedByPowerUpEvent& e) override;
    void UpdateVisuals() override;
    void OnLockActiveStateChange(bool state) override;
    void PlayCollectAnimation() override;
    void PlayDestroyAnimation() override;
    void PlayNumberUpdateAudio(bool soundEffect) override;
    void PlayLockOpenAudio() override;

private:
    // One template serves the three bubble events, so that they can share the same way of
    // collecting.
    template <class Event> void Collect(const Event& e);
    void ChooseVisuals(const level::TevikLevel& level);
    void SetSkins();

    std::vector<std::string> m_matchIndexSkinNames;
    std::vector<Color> m_matchIndexTextColors;
    Ref<Entity> m_keyTrigger;
    // These plain visuals have no symbol of the colour. They are shown unless the colour-blind mode is on.
    Ref<objects::SkeletalAnimator> m_oldAnimator;
    Ref<RichText> m_oldNumber;
    // The colour in m_goal.TargetId says nothing about these two special kinds, so they need flags
    // of their own beside it.
    bool m_applyTextColor = true, m_rainbow = false, m_requiresKey = false;
    objects::SkeletalAnimator::Animation m_idle{"Idle",
                                                /*loop=*/true,
                                                1,
                                                {{"IdleActivity1", false, 0.1f},
                                                 {"IdleActivity2", false, 0.1f},
                                                 {"IdleActivity3", false, 0.1f},
                                                 {"IdleActivity4", false, 0.1f}}};
};

}  // namespace game::mechanics
