// What elements of a level can do, as the rules of play ask it of any component on an object.
#pragma once
#include "engine/scene/Entity.h"

namespace game {
class ParticleSystem;
class Renderer;
}  // namespace game

namespace game::boosters {
class Booster;
}

namespace game::level {
class TevikLevel;
}

namespace game::rules {
class LevelStabilityTracker;
}

namespace game::objects {

// --- being hit

class IBlastable {
public:
    struct OnBlastData {
        Ref<boosters::Booster> Booster;  // It is null if no booster did it.
        Vec2 TouchPosition;
        bool HitByMagicMatchable = false;
    };

    virtual ~IBlastable() = default;
    virtual void OnBlast(const OnBlastData& data) = 0;

    virtual bool IsBlastedLater() { return false; }  // Paint, nests and ropes come after the others in the same blast.
};

class INeighborMatchListener {
public:
    struct OnMatchInNeighborData {
        int MatchIndex = 0;  // The colour of the group that was removed beside it.
        double TimeKey = 0;  // All that one match reaches have the same key.
        Vec2 TouchPosition;
    };

    virtual ~INeighborMatchListener() = default;
    virtual void OnMatchInNeighbor(const OnMatchInNeighborData& data) = 0;
};

class IHealth {
public:
    virtual ~IHealth() = default;

    virtual void IncrementHealth(int value) { EditorSetHealth(value + GetHealth()); }

    virtual void EditorSetHealth(int health) = 0;
    virtual int GetHealth() = 0;
    virtual int GetMaxHealth() = 0;
};

class IAnchored {  // It can hold itself in place, without a fixed body.
public:
    virtual ~IAnchored() = default;
    virtual bool LetGo() = 0;  // Returns whether it was held until now.
};

class IBirdProof {
public:
    virtual ~IBirdProof() = default;
    virtual bool CanBlockExplosion() = 0;
};

class IShowsBlockedBlast {  // Blasts end at such a barrier.
public:
    virtual ~IShowsBlockedBlast() = default;
    virtual void BlastBlockParticles(Vec2 blastPosition) = 0;
};

// What magic and boosters aim at. Those that aim claim it, so that not all choose the same.
class IBlastTargetable {
public:
    virtual ~IBlastTargetable() = default;

    bool Selected() const { return m_selected; }  // Something will remove it soon.

    void SetSelected(bool selected) { m_selected = selected; }

    bool Targetable() const { return m_targetable; }

    void SetTargetable(bool targetable) { m_targetable = targetable; }

    virtual bool AllowTargeting() = 0;  // Returns true if one more may aim at it.

    const std::vector<Ref<Entity>>& Targeters() const { return m_targeters; }

    void AddTargeter(const Ref<Entity>& targeter);  // Repeated calls do nothing.
    void RemoveTargeter(const Ref<Entity>& targeter);

    void ClearTargeters() { m_targeters.clear(); }

private:
    bool m_selected = false, m_targetable = false;
    std::vector<Ref<Entity>> m_targeters;
};

// --- leaving the play area

class ICleanable {
public:
    virtual ~ICleanable() = default;
    virtual bool HasManualCleanUpRoutine() = 0;  // If true, nobody else cleans it up.
    virtual bool DestroyWhenOutOfView() = 0;
    virtual void CleanUp() = 0;
    // It is then back at a spawn point.
    virtual void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) = 0;
};

class IPortalAccessible {
public:
    virtual ~IPortalAccessible() = default;
    virtual bool CanEnterPortal() = 0;
    virtual void OnExitPortal() = 0;
};

class ICriticalCameraObject {  // The camera keeps it well inside the view.
public:
    virtual ~ICriticalCameraObject() = default;
    virtual bool IsCriticalForCamera() = 0;
};

class IMovementTrackable {
public:
    virtual ~IMovementTrackable() = default;
    virtual bool IsMoving() = 0;
    virtual void RegisterWithTracker(const Ref<rules::LevelStabilityTracker>& tracker) = 0;
    virtual void UnregisterFromTracker() = 0;
};

// --- looks

class IColor {  // It has a bubble's colour.
public:
    virtual ~IColor() = default;
    virtual void SetMatchIndex(int index) = 0;
    virtual int GetMatchIndex() = 0;
};

class ISeparableVisuals {  // These may be shown apart from the object, above a mask.
public:
    virtual ~ISeparableVisuals() = default;
    virtual Ref<Entity> SeparableVisuals() = 0;
};

class IMeshedInteractable {  // Something other than sprites draws it.
public:
    virtual ~IMeshedInteractable() = default;
    virtual Ref<game::Renderer> Renderer() = 0;
    virtual void SetRenderer(const Ref<game::Renderer>& renderer) = 0;
};

class IPreWarmable {  // It names what its pools should hold before it is needed.
public:
    virtual ~IPreWarmable() = default;
    virtual std::vector<Ref<Entity>> GetPrewarmedObjects() = 0;
    // Index: a colour, or negative for its own. extraIndex: as SpawnUnit::AdditionalIndex.
    virtual std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) = 0;
};

class ICollectedElsewhere {  // Its icon flies to the goals from another place than the object's own.
public:
    virtual ~ICollectedElsewhere() = default;
    virtual Vec2 CollectedAt() = 0;
};

// --- the level around it

class ILevelReferencer {
public:
    virtual ~ILevelReferencer() = default;

    const Ref<level::TevikLevel>& Level() const { return m_level; }

    virtual void SetLevel(const Ref<level::TevikLevel>& level) { m_level = level; }

private:
    Ref<level::TevikLevel> m_level;
};

class IWaterSurface {  // A level has at most one.
public:
    virtual ~IWaterSurface() = default;
    virtual float SurfacePosition() = 0;  // Returns its height in the world.
};

class ILevelLoadedListener {
public:
    virtual ~ILevelLoadedListener() = default;
    virtual void OnLevelLoaded(const Ref<level::TevikLevel>& level) = 0;
};

// A component with a record of its own in the level document (level/format). The level root finds the object by the
// record's InstanceId. A class whose base has a record, too, says which one Data means: using IData<JellyData>::Data;
class IDataBase {
public:
    virtual ~IDataBase() = default;

    // All records of the level are applied by then.
    virtual void LevelDataLoaded(const Ref<level::TevikLevel>& /*level*/) {}
};

template <class TData> class IData : public virtual IDataBase {
public:
    TData& Data() { return m_record; }

    const TData& Data() const { return m_record; }

    void SetData(const TData& data) {
        m_record = data;
        Apply(m_record);
    }

    virtual void SaveTo(TData& /*data*/) const {}  // Tools that write documents use it.

protected:
    virtual void Apply(const TData& data) = 0;  // Changes the component and its object.

private:
    TData m_record;
};

}  // namespace game::objects
