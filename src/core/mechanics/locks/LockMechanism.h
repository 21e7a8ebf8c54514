// LockMechanism is the lock of another element, such as a portal. It only calls onDestroyed, and its owner opens.
#pragma once
#include "core/mechanics/locks/IconLock.h"

namespace game::mechanics {

class LockMechanism : public IconLock, public objects::IData<level::LockMechanismData> {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    bool IsActive() override;
    bool IsPortalExit() override;
    std::string Validate() override;

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override { OnLockLoaded(level); }

    void SaveTo(level::LockMechanismData& data) const override { SaveRecord(data); }

    void SetDataFromLock(const LockMechanism& other);

    const Ref<Entity>& VisualBody() const { return m_body; }

    bool Collecting() override { return IsEnabled() && AmountToCollect() > 0; }

    Kind CollectorKind() override { return Kind::LockMechanism; }

protected:
    void Apply(const level::LockMechanismData& data) override { ApplyRecord(data); }

    void MatchablesMatched(contracts::MatchablesMatchedEvent& e) override;
    void MatchablesBlasted(contracts::MatchablesBlastedEvent& e) override;
    void MatchablesRemoved(contracts::MatchablesRemovedByPowerUpEvent& e) override;
    void PlayCollectAnimation() override;
    void PlayNumberUpdateAudio(bool soundEffect) override;
    void DestroySelf() override;

private:
    template <class Event> void Collect(const Event& e);

    Ref<Entity> m_body;
    bool m_leafPile = false;
    float m_maxPitch = 1.5f;  // The counter's sound rises towards this multiple of its frequency.
    int m_currentUpdateCount = 0;
};

}  // namespace game::mechanics
