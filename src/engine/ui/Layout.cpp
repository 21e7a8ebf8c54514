/*
 * Gives sizes and places to objects in layout groups, once a frame or on demand. Changed objects
 * are marked; each mark is traced up to its outermost group, and each such root is laid out once,
 * widths before heights. Within an axis, children are measured before their parents, and parents
 * are placed before their children. Update repeats this in passes, because listeners that hear of
 * a new size may change others, until nothing is changed or marked or the passes run out.
 */
#include "engine/ui/Layout.h"

#include "engine/core/Game.h"
#include "engine/scene/Frame.h"
#include "engine/text/RichText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutGroup.h"

namespace game {
namespace {

constexpr int MOST_PASSES = 10;  // A listener that changes sizes each time must not stop the frame.
std::vector<Ref<Entity>> s_marked;

STATIC_RESET(ForgetMarked) { s_marked.clear(); }

// A disabled group counts as none, so the climb to the root and the descent from it both stop
// there.
Ref<LayoutGroup> GroupOf(const Entity& e) {
    auto group = e.Find<LayoutGroup>();
    return group && group->IsActiveAndEnabled() ? group : nullptr;
}

Ref<FitToContent> FitterOf(const Entity& e) {
    auto fitter = e.Find<FitToContent>();
    return fitter && fitter->IsActiveAndEnabled() ? fitter : nullptr;
}

// The outermost object whose groups hand their sizes on to this one.
Ref<Entity> OutermostGroup(Ref<Entity> e) {
    for (auto parent = e->Parent(); parent && GroupOf(*parent); parent = e->Parent()) e = parent;
    return e;
}

void Measure(const Entity& e, Axis axis) {
    auto group = GroupOf(e);
    if (!group) return;
    for (auto& child : e.Children())
        if (child->IsActive()) Measure(*child, axis);
    // The group comes after its children, because its wanted size is made up of theirs.
    group->Measure(axis);
}

void Place(const Entity& e, Axis axis) {
    // The fitter goes first, as the group shares out the size that the object has by then.
    if (auto fitter = FitterOf(e)) fitter->Apply(axis);
    auto group = GroupOf(e);
    if (!group) return;
    group->Arrange(axis);
    for (auto& child : e.Children())
        if (child->IsActive()) Place(*child, axis);
}

// Whole units, so that rounding does not break the line.
float TextSize(const RichText& text, Axis axis) {
    // The height is that of the text wrapped at its present width, so the width must have been
    // placed before.
    return axis == Axis::X ? std::ceil(text.PreferredSize().x)
                           : std::ceil(text.PreferredSize(text.OwnerPtr()->Rect().Size().x).y);
}

void LayOut(const Entity& e) {
    for (auto axis : {Axis::X, Axis::Y}) {  // Heights may depend on widths.
        Measure(e, axis);
        Place(e, axis);
    }
}

void LayOutMarked() {
    std::vector<Ref<Entity>> roots;
    // The list is emptied before the work starts, so marks made during it wait for the next pass
    // and do not disturb this loop.
    for (auto& e : std::exchange(s_marked, {})) {
        if (!e || !e->IsActive()) continue;
        auto root = OutermostGroup(e);
        // Two marked children of one group lead to the same root, which is laid out once.
        if (std::find(roots.begin(), roots.end(), root) == roots.end()) roots.push_back(root);
    }
    for (auto& root : roots) LayOut(*root);
}

using Changes = std::vector<RectTransform::Change>;

void MarkChanged(const Changes& changes) {
    for (auto& c : changes) {
        if (GroupOf(*c.object) || FitterOf(*c.object)) Layout::Mark(c.object);
        // A parent group cares about a child's new size or content, but not about a mere move.
        auto parent = c.resized || c.content ? c.object->Parent() : nullptr;
        if (parent && GroupOf(*parent)) Layout::Mark(parent);
    }
}

// Objects that layout itself gave another size are right already, unless the change went through one without a group.
void MarkMissed(const Changes& changes) {
    // Place does not descend past an object without a group. A group below one can thus get a new
    // size without being arranged for it, and is marked here for the next pass.
    for (auto& c : changes)
        if (auto group = GroupOf(*c.object); group && !group->IsArrangedFor(c.object->Rect().Size()))
            Layout::Mark(c.object);
}

void TellResized(const Changes& changes) {
    for (auto& c : changes) {
        if (!c.resized || !c.object) continue;
        for (auto& listener : c.object->FindAll<IResized>()) {
            if (!listener.As<Component>()->IsActiveAndEnabled()) continue;
            // An exception from one listener is logged, and the others still hear of the change.
            try {
                listener->OnResized();
            } catch (...) { LogException(c.object->Path() + ".OnResized", std::current_exception()); }
        }
    }
}
}  // namespace

void Layout::Mark(const Ref<Entity>& object) {
    // Comparing with the last mark cheaply drops runs of the same object. Other duplicates may
    // stay, as LayOutMarked merges them by root.
    if (object && (s_marked.empty() || !s_marked.back().SameAs(object))) s_marked.push_back(object);
}

void Layout::Rebuild(const Ref<Entity>& object) {
    // This works at once and tells no listener of new sizes.
    if (object) LayOut(*OutermostGroup(object));
}

void Layout::Update() {
    Canvas::FitAll();
    for (int pass = 0; pass < MOST_PASSES; ++pass) {
        auto changes = RectTransform::TakeChanges();
        if (changes.empty() && s_marked.empty()) return;
        MarkChanged(changes);
        LayOutMarked();
        // Changes made by layout itself are taken apart from the others. If they went through
        // MarkChanged, the groups just arranged would be marked again in every pass. Listeners are
        // told last, when the sizes of this pass stand.
        auto laidOut = RectTransform::TakeChanges();
        MarkMissed(laidOut);
        TellResized(changes);
        TellResized(laidOut);
    }
}

static void StepLayout() { Layout::Update(); }

FRAME_STEP(Phase::Layout, StepLayout);

LayoutSize Layout::WantedSize(const Entity& e, Axis axis) {
    LayoutSize size;
    // The first source found decides: a group, then text, then another element such as an Image. A
    // LayoutElement can overrule each of the three values afterwards.
    if (auto group = GroupOf(e))
        size = group->WantedSize(axis);
    else if (auto text = e.Find<RichText>())
        size.preferred = TextSize(*text, axis);
    else if (auto element = e.Find<ILayoutElement>())
        size = element->WantedSize(axis);
    if (auto element = e.Find<LayoutElement>(); element && element->IsActiveAndEnabled()) element->Overrule(size, axis);
    // A least size of 50 and a preferred one of 30 give 50 for both.
    size.preferred = std::max(size.preferred, size.least);
    return size;
}

void LayoutElement::Describe(Fields& f) {
    f("ignored", m_ignored)("least", m_least)("preferred", m_preferred)("flexible", m_flexible);
}

void LayoutElement::SetIgnored(bool ignored) {
    if (std::exchange(m_ignored, ignored) != ignored) Layout::Mark(Owner());
}

void LayoutElement::Set(Vec2& field, Vec2 value) {
    if (std::exchange(field, value) != value) Layout::Mark(Owner());
}

void LayoutElement::Overrule(LayoutSize& size, Axis axis) const {
    auto overrule = [&](float& to, Vec2 by) {
        // A negative value leaves the size as it was, while 0 does overrule it: (-1, 40) keeps the
        // width and sets the height to 40.
        if (float value = axis == Axis::X ? by.x : by.y; value >= 0) to = value;
    };
    overrule(size.least, m_least);
    overrule(size.preferred, m_preferred);
    overrule(size.flexible, m_flexible);
}

COMPONENT(LayoutElement);

void FitToContent::SetFit(Fit horizontal, Fit vertical) {
    m_horizontal = horizontal;
    m_vertical = vertical;
    Layout::Mark(Owner());
}

void FitToContent::Apply(Axis axis) {
    auto fit = axis == Axis::X ? m_horizontal : m_vertical;
    if (fit == Fit::None) return;
    // For an object with a group this relies on Measure having run for the same axis, as LayOut
    // sees to.
    auto wanted = Layout::WantedSize(*OwnerPtr(), axis);
    auto& rect = OwnerPtr()->Rect();
    // The other axis keeps its present size, since Apply is called for each axis in turn.
    Vec2 size = rect.Size();
    (axis == Axis::X ? size.x : size.y) = fit == Fit::Least ? wanted.least : wanted.preferred;
    rect.SetSize(size);
}

COMPONENT(FitToContent);

}  // namespace game
