// LevelObject: what the level document has placed. It knows its record and stands still while it is far from the view.
#pragma once
#include "core/level/format/PlacementRecords.h"
#include "core/objects/CoreSceneObject.h"
#include "core/objects/LevelElement.h"

namespace game::mechanics {
class Chain;
class Lock;
class LockMechanism;
class ObjectDispenser;
class ObjectLock;
class PufferfishDispenser;
class Rope;
}  // namespace game::mechanics

namespace game::objects {

class LevelCamera;
class OutOfBoundsCooldownHandler;

ENUM(CameraRangeLimit, Bottom, Top, Both)

class LevelObject : public CoreSceneObject, public IData<level::LevelObjectData> {
public:
    enum class LevelObjectFlags { None = 0, InsideLeafPile = 1 };
    static constexpr float RecentlyRevealedFromLeafPileThreshold = 1;  // In seconds.

    void Describe(Fields& f) override;
    void OnEnabled() override;

    void Init(const std::string& templateGuid, int instanceId);  // It is for objects that are made during play.

    void SetInstanceId(int instanceId) { Data().InstanceId = instanceId; }

    void SetLevelCamera(const Ref<LevelCamera>& camera) { m_levelCamera = camera; }

    void SaveTo(level::LevelObjectData& data) const override;

    bool IsChained() const { return m_isChained; }  // A chain holds it.

    void SetIsChained(bool chained) { m_isChained = chained; }

    // This compares the whole value, which equals a bit test as long as InsideLeafPile is the sole
    // flag.
    bool IsInsideLeafPile() const { return m_flags == LevelObjectFlags::InsideLeafPile; }

    void AddFlag(LevelObjectFlags flag);
    void RemoveFlag(LevelObjectFlags flag);
    bool WasJustReleasedFromLeafPile() const;

    bool IsVisibleOnPlayArea() const;
    bool IsWithinCameraRange(float leeway, CameraRangeLimit limit) const;
    void SetRigidbodyFrozenState(bool freeze, bool isWaterLevel);

    // On a water level this turns true once SetRigidbodyFrozenState has run after the preview
    // scroll, and it then holds for the rest of the component's life.
    bool IsFreezingForbidden(bool isWaterLevel) const {
        return isWaterLevel && m_rigidBodyFreezeCheckedOnceAfterPreview;
    }

    void EnsureOutOfBoundsCooldownHandler();

    Ref<Body> Rigidbody2D() const { return GetRigidbody2D(); }

    Ref<SpriteRenderer> RootSpriteRenderer() const { return GetSpriteRenderer(); }

    Ref<BoxCollider> RootBoxCollider() const { return GetBoxCollider2D(); }

    // The mechanics on the same object, or null.
    Ref<mechanics::Lock> AsLock() const { return Part<mechanics::Lock>(ComponentType::Lock); }

    Ref<mechanics::ObjectLock> AsObjectLock() const { return Part<mechanics::ObjectLock>(ComponentType::ObjectLock); }

    Ref<mechanics::LockMechanism> AsLockMechanism() const {
        return Part<mechanics::LockMechanism>(ComponentType::LockMechanism);
    }

    Ref<mechanics::ObjectDispenser> AsDispenser() const {
        return Part<mechanics::ObjectDispenser>(ComponentType::ObjectDispenser);
    }

    Ref<mechanics::PufferfishDispenser> AsPufferfishDispenser() const {
        return Part<mechanics::PufferfishDispenser>(ComponentType::PufferfishDispenser);
    }

    Ref<mechanics::Chain> AsChain() const { return Part<mechanics::Chain>(ComponentType::Chain); }

    Ref<mechanics::Rope> AsRope() const { return Part<mechanics::Rope>(ComponentType::Rope); }

    // These mechanics make themselves known in their own source files:  LEVEL_OBJECT_PART(Lock, ComponentType::Lock);
    using FindPart = AnyRef (*)(const Entity&);
    // Registration must come before RegisterComponentTypes: a kind added later is missing from
    // objects that have already run it.
    static bool RegisterPart(ComponentType kind, FindPart find);

protected:
    void RegisterComponentTypes() override;
    void Apply(const level::LevelObjectData& data) override;

private:
    // The cast is unchecked. It holds because the finder registered for a kind returns the very
    // type that the accessor names, so both places must agree on the pair. The new Ref is built on
    // the same cell as the found one.
    template <class T> Ref<T> Part(ComponentType kind) const {
        auto part = PartOf(kind);
        return Ref<T>(static_cast<T*>(part.Raw()), part.GetCell());
    }

    // The first entry of this kind wins, and an absent kind gives an empty reference.
    AnyRef PartOf(ComponentType kind) const;

    LevelObjectFlags m_flags = LevelObjectFlags::None;
    // With -1, the elapsed time at clock zero is 0 - (-1) = 1, which is not below the threshold of
    // 1, so a new object does not count as just released.
    double m_revealedFromLeafPileTime = -1;
    bool m_isChained = false;
    // This is a snapshot: a mechanic added to the object later stays unseen until
    // RegisterComponentTypes runs again.
    std::vector<std::pair<ComponentType, AnyRef>> m_parts;
    Ref<OutOfBoundsCooldownHandler> m_cooldownHandler;
    Ref<LevelCamera> m_levelCamera;
    // m_isFrozen marks a freeze made by SetRigidbodyFrozenState, and OnEnabled clears it. The
    // other flag survives a disable and enable.
    bool m_rigidBodyFreezeCheckedOnceAfterPreview = false, m_isFrozen = false;
};

// Returns the template from which an object was placed or spawned, or "" for anything else.
std::string TemplateGuidOf(const Ref<Entity>& object);

// Use this in the mechanic's source file, where Type is complete. Type is pasted into the
// variable's name, so it must be a plain name such as Lock, without a namespace before it. The
// lambda captures nothing, which lets it become a FindPart pointer.
#define LEVEL_OBJECT_PART(Type, kind)                                                                        \
    [[maybe_unused]] static const bool s_levelObjectPart##Type = ::game::objects::LevelObject::RegisterPart( \
        kind, [](const ::game::Entity& e) -> ::game::AnyRef { return e.Find<Type>(); })

}  // namespace game::objects
