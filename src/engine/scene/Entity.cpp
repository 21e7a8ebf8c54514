/*
 * Keeps a tree of objects, their active state, world transforms and components, and copies or
 * destroys whole trees. A parent owns its children through references, while the way up is a plain
 * pointer; both ends change together in Attach, Detach and ClearChildren. Active state flows down
 * through RefreshActive, which first sets the flags and then runs the hooks through Enable and
 * Disable, and these enter components in Frame or take them out. Transform changes only
 * invalidate: Moved drops cached values downwards, and World computes them again when read. Copies
 * are built without a parent, so their components wake only when Attach joins them to an active
 * tree.
 */
#include "engine/scene/Entity.h"

#include "engine/core/Statics.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace game {

static int s_lastId = 0;
static std::vector<Ref<Entity>> s_moved;  // Only followed objects are listed.

STATIC_RESET(ForgetMoved) { s_moved.clear(); }

Entity::Entity(std::string name) : m_name(std::move(name)), m_id(++s_lastId) {}

Entity::~Entity() = default;

// The new object starts with m_activeInTree false, so the RefreshActive in Attach turns it on if
// the parent is active. It has no components yet, so no hook runs here; Add wakes them later.
Ref<Entity> Entity::Make(std::string name, const Ref<Entity>& parent) {
    auto e = New<Entity>(std::move(name));
    SetOwned(e.GetCell());
    Entity* under = parent ? parent.Ptr() : Scenes::Active()->Top().Ptr();
    e->m_layer = parent ? parent->m_layer : 0;
    e->Attach(under, under->m_children.size());
    return e;
}

// --- the tree

std::string Entity::Path() const { return m_parent && !m_parent->m_top ? m_parent->Path() + "/" + m_name : m_name; }

Ref<Entity> Entity::Parent() const { return m_parent && !m_parent->m_top ? m_parent : nullptr; }

std::size_t Entity::SiblingIndex() const {
    if (!m_parent) return 0;
    auto& all = m_parent->m_children;
    return static_cast<std::size_t>(std::find_if(all.begin(), all.end(), [&](auto& c) { return c.Ptr() == this; }) -
                                    all.begin());
}

void Entity::SetSiblingIndex(std::size_t index) {
    if (!m_parent) return;
    auto& all = m_parent->m_children;
    auto from = all.begin() + static_cast<std::ptrdiff_t>(SiblingIndex());
    // The object itself is in the list, so size() - 1 cannot wrap. The clamp is what lets
    // SetLastSibling pass the largest index.
    auto to = all.begin() + static_cast<std::ptrdiff_t>(std::min(index, all.size() - 1));
    // Both cases shift the objects in between by one place. In A B C D, moving A to 2 rotates the
    // first three and gives B C A D; moving D to 1 rotates the last three and gives A D B C.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    m_parent->ChildrenChanged();
    Scenes::TreeChanged();
}

bool Entity::IsChildOf(const Entity* other) const {
    for (auto* e = this; e; e = e->m_parent)
        if (e == other) return true;
    return false;
}

// The object must have no parent, and the index may be at most the parent's child count.
// RefreshActive comes last because it runs hooks, which must find the links, the scene and the
// transform already updated.
void Entity::Attach(Entity* parent, std::size_t index) {
    m_parent = parent;
    parent->m_children.insert(parent->m_children.begin() + static_cast<std::ptrdiff_t>(index), Ref<Entity>(this));
    SetScene(parent->m_scene);
    m_worldKnown = true;  // With this, Moved reaches everything below.
    Moved();
    if (m_rect) m_rect->Changed(true);
    Scenes::TreeChanged();
    RefreshActive();
}

// The erase drops the parent's reference, so SetParent and Remove hold one of their own meanwhile.
// The scene, the active flags and the cached transform stay as they were; the caller has to settle
// them.
void Entity::Detach() {
    if (!m_parent) return;
    auto& all = m_parent->m_children;
    all.erase(all.begin() + static_cast<std::ptrdiff_t>(SiblingIndex()));
    m_parent->ChildrenChanged();
    m_parent = nullptr;
    Scenes::TreeChanged();
}

void Entity::SetScene(Scene* scene) {
    // A tree shares one scene, so an equal scene here means that nothing below needs the change
    // either.
    if (m_scene == scene) return;
    m_scene = scene;
    for (auto& c : m_children) c->SetScene(scene);
}

void Entity::SetParent(const Ref<Entity>& parent, Keep keep) {
    // A template has no scene, so a null parent leaves it where it is. Naming the present parent
    // also does nothing, not even to the sibling order.
    Entity* under = parent ? parent.Ptr() : m_scene ? m_scene->Top().Ptr() : nullptr;
    if (!under || under == m_parent) return;
    if (under->IsChildOf(this)) throw ArgumentError(Path() + " cannot move below itself");
    Ref<Entity> self(this);
    // This must be read before Detach. Afterwards a transform that is not cached would be computed
    // without the old parent.
    Affine world = World();
    Detach();
    if (keep == Keep::World) {
        // World is parent times local, so the new parent's inverse gives the local part. Under an
        // unturned, unscaled parent at (100, 0), an object at (130, 0) gets the local position
        // (30, 0).
        Affine local = under->World().Inverse() * world;
        m_angle = local.Angle();
        m_scale = local.Scale();
        m_position = local.at;
    }
    Attach(under, under->m_children.size());
    // An object with a rectangle does not take its place from m_position, so the world point is
    // set once more through SetPosition, which goes by the rectangle under the new parent.
    if (keep == Keep::World) SetPosition(world.at);
}

Ref<Entity> Entity::FindChild(std::string_view path) const {
    auto slash = path.find('/');
    for (auto& c : m_children) {
        if (c->m_name != path.substr(0, slash)) continue;
        if (slash == path.npos) return c;
        // If the rest of the path is missing here, the search goes on with the next sibling of the
        // same name. With two children "Panel", of which only the second has a "Title",
        // "Panel/Title" is still found.
        if (auto found = c->FindChild(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

// Looks at all direct children first, then finishes the tree of one child before it enters the
// next. With A/B/X and C/X below this object, X is found in A/B.
Ref<Entity> Entity::FindDeep(std::string_view name) const {
    for (auto& c : m_children)
        if (c->m_name == name) return c;
    for (auto& c : m_children)
        if (auto found = c->FindDeep(name)) return found;
    return nullptr;
}

void Entity::ClearChildren() {
    // The list is emptied before any hook runs, so an OnDisabled hook sees no children here, and
    // children that it adds are not destroyed with the old ones.
    auto children = std::exchange(m_children, {});
    ChildrenChanged();
    Scenes::TreeChanged();
    for (auto& c : children) {
        c->m_parent = nullptr;
        // Without a parent the child counts as inactive, so its OnDisabled hooks run now, although
        // its destruction waits for the end of the frame.
        c->RefreshActive();
        Destroy(c);
    }
}

int Entity::DrawOrder() const {
    Scenes::NumberTree();
    return m_drawOrder;
}

void Entity::SetLayer(int layer, bool children) {
    // The object is listed directly, since Moved would also drop the cached transform and raise
    // the move count.
    if (std::exchange(m_layer, layer) != layer && m_followers) s_moved.push_back(this);
    if (children)
        for (auto& c : m_children) c->SetLayer(layer, /*children=*/true);
}

// --- life

void Entity::SetActive(bool active) {
    if (std::exchange(m_activeSelf, active) != active) RefreshActive();
}

// Sets the flags and lists the changed objects, parents before children. It stops where the flag
// is already right, because everything below then is right too: if a parent turns off, a child
// that was off already is left out with its whole tree.
void Entity::CollectChanged(bool active, std::vector<Entity*>& changed) {
    active = active && m_activeSelf;
    if (active == m_activeInTree) return;
    m_activeInTree = active;
    changed.push_back(this);
    for (auto& c : m_children) c->CollectChanged(active, changed);
}

// All flags of the tree are set before the first hook runs, so hooks see the final state of every
// object. The components are gathered beforehand too, since hooks may change the lists.
void Entity::RefreshActive() {
    std::vector<Entity*> changed;
    CollectChanged(m_parent && m_parent->m_activeInTree, changed);
    if (changed.empty()) return;
    if (m_parent) m_parent->ChildrenChanged();
    std::vector<Component*> components;  // Whatever the hooks do, their memory stays until the frame ends.
    bool ordered = false;
    for (auto* e : changed)
        for (auto& c : e->m_components) {
            components.push_back(c.Ptr());
            ordered |= c->m_class->Order() != 0;
        }
    // The sort is stable, so components of equal order keep their tree order, parents first. It is
    // skipped if every class has order 0.
    if (ordered)
        std::stable_sort(components.begin(), components.end(),
                         [](auto* a, auto* b) { return a->m_class->Order() < b->m_class->Order(); });
    // All listed objects share the new state of the first one. If it turns on, a child with
    // m_activeSelf false keeps its old flag and is not in the list.
    bool active = changed.front()->m_activeInTree;
    for (auto* c : components) {
        if (c->m_owner->m_activeInTree != active) continue;  // An earlier hook has turned it back.
        if (active)
            Enable(*c);
        else
            Disable(*c);
    }
    if (active) return;
    // A second pass, so that routines which an OnDisabled hook has just started are stopped as
    // well. Objects that a hook has turned on again keep theirs.
    for (auto* c : components)
        if (!c->m_owner->m_activeInTree) c->StopAllRoutines();
}

static std::string Where(const Component& c, const char* hook) {
    return c.OwnerPtr()->Path() + "/" + c.Class().Name() + "." + hook;
}

// Logs whatever the hook throws, so that one failing component does not keep the others from their
// hooks.
template <class F> static void Hook(const Component& c, const char* name, F&& run) {
    try {
        run();
    } catch (...) { LogException(Where(c, name), std::current_exception()); }
}

void Entity::Enable(Component& c) {
    if (c.m_finished) return;
    // OnAwake runs once in a component's life, and also for a disabled component, as long as its
    // object is active.
    if (!std::exchange(c.m_awake, true)) Hook(c, "OnAwake", [&] { c.OnAwake(); });
    // Everything is checked after OnAwake, because that hook may have disabled or finished the
    // component, turned its object off, or already led to a nested Enable.
    if (!c.m_enabled || c.m_running || c.m_finished || !c.m_owner->m_activeInTree) return;
    // Set before the hook, so that a nested Enable returns at once and a Disable from inside
    // OnEnabled takes effect.
    c.m_running = true;
    Frame::Add(c);
    Hook(c, "OnEnabled", [&] { c.OnEnabled(); });
}

void Entity::Disable(Component& c) {
    // Only a running component gets OnDisabled, so each call follows an OnEnabled, and repeated
    // calls do nothing.
    if (!std::exchange(c.m_running, false)) return;
    Frame::Remove(c);
    Hook(c, "OnDisabled", [&] { c.OnDisabled(); });
}

Ref<Component> Entity::Add(const ComponentClass& type) {
    auto c = type.New(m_scene ? m_scene->Services().Get() : nullptr);
    c->m_owner = this;
    m_components.push_back(c);
    // On an inactive object or in a template the component stays asleep until RefreshActive turns
    // the object on.
    if (m_activeInTree) Enable(*c);
    return c;
}

void Destroy(const Ref<Entity>& entity, float delay) {
    if (!entity) return;
    // An immediate request is queued once. A delayed one does not set the flag, so IsDestroying
    // stays false until the removal, and an immediate request may still come first.
    if (delay <= 0 && std::exchange(entity->m_destroying, true)) return;
    Frame::RemoveLater(entity, delay);
}

void Destroy(const Ref<Component>& component) {
    if (component) Frame::RemoveLater(component);
}

void DestroyNow(const Ref<Entity>& entity) {
    if (entity) entity->Remove();
}

// The hooks that run here may destroy, add or move objects of the same tree.
void Entity::Remove() {
    if (std::exchange(m_removing, true)) return;
    Ref<Entity> self(this);
    m_destroying = true;
    // The object is turned off while it still has its parent, so OnDisabled hooks and logged paths
    // see it in its old place.
    m_activeSelf = false;
    RefreshActive();  // This runs OnDisabled.
    Detach();
    std::vector<Entity*> tree{this};
    // Repeats until a walk finds nothing new, because OnDestroyed may add objects. With two
    // children the first walk makes the list three long and all three are finished; the second
    // adds none and ends the loop. The m_removing flag keeps an object from being listed twice.
    for (std::size_t finished = 0;;) {
        Walk(Include::Inactive, [&](const Entity& e) {
            if (auto* found = const_cast<Entity*>(&e); !std::exchange(found->m_removing, true)) tree.push_back(found);
            return false;
        });
        if (finished == tree.size()) break;
        // Goes by index, since a hook may add components and so move the list in memory.
        for (; finished < tree.size(); ++finished)
            for (std::size_t i = 0; i < tree[finished]->m_components.size(); ++i)
                Frame::Finish(*tree[finished]->m_components[i].Ptr());
    }
    // Objects are marked only now, after the loop above has finished the components of the whole
    // tree.
    for (auto* e : tree) {
        if (e->m_parent && !e->m_parent->m_removing) e->Detach();  // A hook has moved it into a living tree.
        for (auto& c : e->m_components) Frame::Finish(*c.Ptr());   // A later hook has added it.
        MarkDestroyed(e->GetCell());
    }
}

// --- the place

Affine Entity::Local() const {
    Vec2 scale = m_scale;
    // A tilt is drawn as a narrower scale: 60 degrees about the y axis halves the width, as cos 60
    // is 0.5. Beyond 90 degrees the cosine is negative and mirrors the object.
    if (m_tilt != Vec2()) scale = scale * Vec2(std::cos(Radians(m_tilt.y)), std::cos(Radians(m_tilt.x)));
    return Affine::Of(LocalPosition(), m_angle, scale);
}

const Affine& Entity::World() const {
    if (!m_worldKnown) {
        // Reading an object also makes all its parents known. So below an unknown object nothing
        // is known, and Moved may stop there.
        m_world = m_parent ? m_parent->World() * Local() : Local();
        m_worldKnown = true;
    }
    return m_world;
}

void Entity::Moved() {
    if (!m_worldKnown) return;  // Nobody has read it or an object below since the last move.
    m_worldKnown = false;
    // Counts once per read: two moves without a call of World between them raise it by one.
    ++m_moves;
    if (m_followers) s_moved.push_back(this);
    for (auto& c : m_children) c.Ptr()->Moved();
}

void Entity::Follow(bool follow) {
    // This is a count, so several followers can share an object, and each has to end its own
    // following.
    m_followers += follow ? 1 : -1;
    // With the transform known, Moved does not stop at once. It lists a newly followed object, so
    // the next TakeMoved reports it even if it stands still.
    World();
    Moved();
}

void Entity::TakeMoved(std::vector<Ref<Entity>>& moved) {
    moved.clear();
    moved.swap(s_moved);
    for (auto& e : moved)
        if (e) e->World();  // An object that nobody reads after a move is not listed again.
}

uint32_t Entity::Moves() const {
    // Makes the transform known, so that the next move is counted and the caller sees a different
    // number.
    World();
    return m_moves;
}

Vec2 Entity::LocalPosition() const { return m_rect ? m_rect->LocalPosition() : m_position; }

void Entity::SetLocalPosition(Vec2 p) {
    if (m_rect) {
        m_rect->SetAnchoredPosition(p - m_rect->Reference());
    } else if (p != m_position) {
        m_position = p;
        Moved();
    }
}

void Entity::SetLocalPosition3(Vec3 p) {
    m_depth = p.z;
    SetLocalPosition(p.XY());
}

void Entity::SetLocalAngle(float degrees) {
    if (std::exchange(m_angle, degrees) != degrees) Moved();
}

void Entity::SetTilt(Vec2 degrees) {
    if (std::exchange(m_tilt, degrees) != degrees) Moved();
}

void Entity::SetLocalScale(Vec2 scale) {
    if (std::exchange(m_scale, scale) != scale) Moved();
}

void Entity::SetPosition(Vec2 world) { SetLocalPosition(m_parent ? m_parent->ToLocal(world) : world); }

static bool IsMirrored(const Entity* e) {
    // The cross product of the two axes is negative after an odd number of flips. A scale of (-1,
    // 1) gives -1; (-1, -1) gives 1 and is no mirroring.
    return e && Cross({e->World().a, e->World().b}, {e->World().c, e->World().d}) < 0;
}

float Entity::Angle() const {  // Only turns count. Mirroring by the scale is no turn.
    float parent = m_parent ? m_parent->Angle() : 0;
    // A mirrored parent reverses the sense of turning: 30 degrees under a parent at 90 give 60,
    // not 120. The remainder keeps the result within -180 to 180, so 220 becomes -140.
    return std::remainder(IsMirrored(m_parent) ? parent - m_angle : parent + m_angle, 360.0f);
}

void Entity::SetAngle(float world) {
    float parent = m_parent ? m_parent->Angle() : 0;
    // Solves the sum in Angle for the local part: under a mirrored parent at 90, a world angle of
    // 60 needs 90 - 60 = 30.
    SetLocalAngle(IsMirrored(m_parent) ? parent - world : world - parent);
}

void Entity::SetPositionAndAngle(Vec2 world, float angle) {
    SetPosition(world);
    SetAngle(angle);
}

RectTransform& Entity::Rect() {
    if (!m_rect) {
        Vec2 position = m_position;
        m_rect = std::make_unique<RectTransform>(*this);
        m_rect->SetAnchoredPosition(position);
    }
    return *m_rect;
}

// --- copies

// Copies a tree in three passes: every object and component, then their fields (which may refer to each other).
class TreeCopy {
public:
    explicit TreeCopy(Container* services) : m_services(services) {}

    ~TreeCopy() {
        // The twins are valid for one copy only. Left in place, they would lead a later copy of
        // the same source to this one's objects.
        for (auto* cell : m_copied) cell->twin = nullptr;
    }

    Ref<Entity> Copy(const Entity& from) {
        auto to = Make(from);
        // Waits until Make has built the whole tree, because a field may refer to a component
        // further on, which has no twin before that.
        for (auto& [source, copy] : m_components) Fields::Copy(*copy, *source);
        return to;
    }

    // Gives a component's place, its fields and all references to it in the tree to one of a derived class.
    Ref<Component> Supersede(Entity& e, std::size_t at, const ComponentClass& type) {
        auto old = e.m_components[at], made = type.New(m_services);
        made->m_owner = &e;
        made->m_enabled = old->m_enabled;
        Fields::Copy(*made, *old);
        e.m_components[at] = made;
        // The pair must exist before Remap runs below, which needs it to lead references from the
        // old component to the new one.
        Pair(*old, *made);
        // Starts from the topmost object, since components anywhere in the tree may refer to the
        // old one.
        auto* top = &e;
        while (top->m_parent) top = top->m_parent;
        top->Walk(Include::Inactive, [](const Entity& each) {
            for (auto& c : each.m_components) Fields::Remap(*c);
            return false;
        });
        MarkDestroyed(old->GetCell());  // It was never awake.
        return made;
    }

private:
    Ref<Entity> Make(const Entity& from) {
        auto to = New<Entity>(from.m_name);
        SetOwned(to.GetCell());
        Pair(from, *to);
        to->m_tag = from.m_tag;
        to->m_layer = from.m_layer;
        to->m_position = from.m_position;
        to->m_scale = from.m_scale;
        to->m_tilt = from.m_tilt;
        to->m_angle = from.m_angle;
        to->m_depth = from.m_depth;
        to->m_activeSelf = from.m_activeSelf;
        if (from.m_rect) to->Rect() = *from.m_rect;
        to->m_components.reserve(from.m_components.size());
        for (auto& source : from.m_components) {
            auto copy = source->m_class->New(m_services);
            Pair(*source, *copy);
            copy->m_owner = to.Ptr();
            copy->m_enabled = source->m_enabled;
            to->m_components.push_back(copy);
            m_components.emplace_back(source.Ptr(), copy.Ptr());
        }
        to->m_children.reserve(from.m_children.size());
        for (auto& child : from.m_children) {
            // A child that is already waiting for its destruction is not copied.
            if (child->m_destroying) continue;
            auto copy = Make(*child);
            // Links the child directly instead of through Attach, so no hook runs while the tree
            // is half built. The copy stays without a scene and inactive.
            copy->m_parent = to.Ptr();
            to->m_children.push_back(copy);
        }
        return to;
    }

    void Pair(const Object& from, const Object& to) {
        from.GetCell()->twin = to.GetCell();
        m_copied.push_back(from.GetCell());
    }

    Container* m_services;
    std::vector<Cell*> m_copied;
    std::vector<std::pair<Component*, Component*>> m_components;
};

// The result has no parent and its components are not awake. The original must not be null.
Ref<Entity> CopyTemplate(const Ref<Entity>& original, const Scene* scene) {
    return TreeCopy(scene ? scene->Services().Get() : nullptr).Copy(*original);
}

Ref<Component> Supersede(Entity& entity, std::size_t component, const ComponentClass& type) {
    auto* scene = entity.GetScene();
    return TreeCopy(scene ? scene->Services().Get() : nullptr).Supersede(entity, component, type);
}

Ref<Entity> Instantiate(const Ref<Entity>& original, const Ref<Entity>& parent, const Ref<Container>& services) {
    if (!original) throw ArgumentError("Instantiate needs a template");
    auto under = parent ? parent : Scenes::Active()->Top();
    auto* scene = under->GetScene();
    auto copy = TreeCopy(services ? services.Get() : scene ? scene->Services().Get() : nullptr).Copy(*original);
    // OnAwake and OnEnabled run inside this call if the parent is active, so the caller gets a
    // copy that is already awake.
    copy->Attach(under.Ptr(), under->ChildCount());
    return copy;
}

}  // namespace game
