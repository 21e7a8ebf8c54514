// What a state can change. A kind is a record, its target, and how the one is applied to the other.
#include "framework/ui/widgets/StateKinds.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/runtime/TransformExtensions.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::ui {

// Ties one target to a list of named records of a single Kind. The Kind supplies the Target type,
// Describe and Apply, and the base class hides it, so that callers can treat containers of
// different kinds alike. A new kind needs these three, an instantiation below and a COMPONENT
// line.
template <class Kind> class StateContainer : public StateContainerBase {
public:
    void Describe(Fields& f) { f("m_target", m_target)("m_states", m_states); }

    // The search does not stop at the first match. If a name occurs twice, both records are
    // applied in order and the later one wins. The result is true once at least one record was
    // applied.
    bool ChangeState(const std::string& newStateName) override {
        bool changed = false;
        for (auto& [name, data] : m_states) {
            // Blank names are reported at each change and never match, not even a blank request.
            // Other names are compared as they stand, so \" On\" is not \"On\".
            if (Trim(name).empty()) {
                LogError("StateSwitcher has empty state name, state: " + newStateName);
            } else if (name == newStateName) {
                if (!m_target)
                    LogError("StateSwitcher has missing target reference, state: " + newStateName);
                else if (!data)
                    LogError("StateSwitcher has missing stateData reference, state: " + newStateName);
                else
                    data->Apply(*m_target), changed = true;
            }
        }
        // This also follows a missing target or missing data, so such a state logs two errors. The
        // target's name is then \"null\" if it was the target that was missing.
        if (!changed)
            LogError("StateSwitcher has no state for name: " + newStateName + " gameobject " + GetTargetName());
        return changed;
    }

    // Each name is listed once, in the order of its first appearance.
    std::vector<std::string> GetStateNames() const override {
        std::vector<std::string> names;
        for (auto& state : m_states)
            if (!std::ranges::count(names, state.name)) names.push_back(state.name);
        return names;
    }

    std::string GetTargetName() const override {
        // An entity has a name of its own, while a component goes by the name of its owner.
        if constexpr (std::is_same_v<typename Kind::Target, Entity>)
            return m_target ? m_target->Name() : "null";
        else
            return m_target ? m_target->Owner()->Name() : "null";
    }

    Ref<Object> GetTarget() const override { return m_target; }

private:
    struct State {
        std::string name;
        // A state can have a name and no data yet. ChangeState reports that instead of applying
        // default values.
        std::optional<Kind> data;

        void Describe(Fields& f) { f("m_stateName", name)("m_stateData", data); }
    };

    Ref<typename Kind::Target> m_target;
    std::vector<State> m_states;
};

// The constructor and destructor are defined here because StateContainer is complete only in this
// file, and destroying the containers needs its full definition.
template <class Kind> SpecificStateComponentBase<Kind>::SpecificStateComponentBase() = default;

template <class Kind> SpecificStateComponentBase<Kind>::~SpecificStateComponentBase() = default;

template <class Kind> void SpecificStateComponentBase<Kind>::Describe(Fields& f) {
    f("m_stateContainers", m_stateContainers);
}

template <class Kind> bool SpecificStateComponentBase<Kind>::ChangeState(const std::string& newState) {
    bool all = true;
    // The &= does not stop at a failure as && would, so the other containers still change. An
    // empty list counts as success.
    for (auto& container : m_stateContainers) all &= container.ChangeState(newState);
    return all;
}

// The pointers lead into the component's own list. They hold only while the component lives and
// the list is not changed.
template <class Kind> std::vector<StateContainerBase*> SpecificStateComponentBase<Kind>::StateContainers() {
    std::vector<StateContainerBase*> all;
    for (auto& container : m_stateContainers) all.push_back(&container);
    return all;
}

// --- how it is drawn

struct ColorData {
    using Target = Renderer;  // This covers pictures and texts.
    // Apply below ignores this and sets the tint. Only TextShaderColorData reads it.
    std::string ShaderProperty;
    // The type is qualified because the member bears the same name. The same goes for the sprite
    // and the localisation key below.
    game::Color Color;

    void Describe(Fields& f) { f("ShaderProperty", ShaderProperty)("Color", Color); }

    void Apply(Target& target) { target.SetTint(Color); }
};

struct ImageColorData {
    using Target = Image;
    game::Color Color;

    void Describe(Fields& f) { f("Color", Color); }

    void Apply(Target& target) { target.SetTint(Color); }
};

struct SpriteData {
    using Target = Image;
    Ref<game::Sprite> Sprite;

    void Describe(Fields& f) { f("Sprite", Sprite); }

    void Apply(Target& target) { target.SetSprite(Sprite); }
};

// The member functions of the template are defined in this file alone, so each kind has to be
// instantiated here for other files to link to it.
template class SpecificStateComponentBase<ColorData>;
template class SpecificStateComponentBase<ImageColorData>;
template class SpecificStateComponentBase<SpriteData>;

COMPONENT(ColorStateComponentBase);
COMPONENT(ImageColorStateComponentBase);
COMPONENT(SpriteStateComponentBase);

// --- whether it is there

template <class T> struct EnableData {
    using Target = T;
    // A record that leaves this unset switches its target off.
    bool Enable = false;

    void Describe(Fields& f) { f("Enable", Enable); }

    void Apply(Target& target) {
        // An entity is activated as a whole, while for a component only that one component is
        // switched.
        if constexpr (std::is_same_v<T, Entity>)
            target.SetActive(Enable);
        else
            target.SetEnabled(Enable);
    }
};

template class SpecificStateComponentBase<EnableData<Entity>>;
template class SpecificStateComponentBase<EnableData<Component>>;

COMPONENT(EnableSceneObjectStateComponentBase);
COMPONENT(EnableComponentStateComponentBase);

// --- where it is, and how large

struct SceneObjectScaleData {
    using Target = Entity;
    // The default is 0, so a record without a value shrinks its target to nothing.
    float Scale = 0;

    void Describe(Fields& f) { f("Scale", Scale); }

    void Apply(Target& target) { target.SetLocalScale(Scale); }
};

struct UIAnchoredPositionData {
    using Target = Entity;
    Vec2 RectTransformAnchoredPosition;

    void Describe(Fields& f) { f("RectTransformAnchoredPosition", RectTransformAnchoredPosition); }

    void Apply(Target& target) { target.Rect().SetAnchoredPosition(RectTransformAnchoredPosition); }
};

struct UISizeDeltaData {
    using Target = Entity;
    Vec2 RectTransformSizeDelta;

    void Describe(Fields& f) { f("RectTransformSizeDelta", RectTransformSizeDelta); }

    void Apply(Target& target) { target.Rect().SetSizeDelta(RectTransformSizeDelta); }
};

struct OffsetRectTransformData {
    using Target = Entity;
    Vec2 LeftBottom, RightTop, Pivot;  // RightTop: how far inside its upper right anchor

    void Describe(Fields& f) { f("LeftBottom", LeftBottom)("RightTop", RightTop)("Pivot", Pivot); }

    void Apply(Target& target) {
        target.Rect().SetPivot(Pivot);  // It comes first, since it would move the edges.
        // RightTop counts inwards, while offsets count to the right and up, so the signs are
        // turned: 10 and 20 become -10 and -20.
        target.Rect().SetOffsets(LeftBottom, {-RightTop.x, -RightTop.y});
    }
};

struct GridLayoutData {
    using Target = GridLayout;
    // Apply casts these to GridLayout::Limit by number, so their order must stay the same as
    // there.
    ENUM_MEMBER(Constraints, Flexible, FixedColumnCount, FixedRowCount)
    Vec2 CellSize, Spacing;
    Area Padding;  // The order is left, bottom, right, top.
    Constraints Constraint = Constraints::Flexible;
    int ConstraintCount = 0;

    void Describe(Fields& f) {
        f("CellSize", CellSize)("Spacing", Spacing)("Padding", Padding)("Constraint", Constraint);
        f("ConstraintCount", ConstraintCount);
    }

    void Apply(Target& target) {
        target.SetPadding(Padding);
        // The present settings are read first and written back whole, so values that this record
        // does not hold are kept.
        auto settings = target.Get();
        settings.cell = CellSize;
        settings.spacing = Spacing;
        settings.limit = static_cast<GridLayout::Limit>(Constraint);
        settings.count = ConstraintCount;
        target.Set(settings);
        // The refresh comes last, so the layout is worked out with the new padding and the new
        // settings together.
        runtime::TransformExtensions::ForceRefreshLayout(target.Owner());
    }
};

template class SpecificStateComponentBase<SceneObjectScaleData>;
template class SpecificStateComponentBase<UIAnchoredPositionData>;
template class SpecificStateComponentBase<UISizeDeltaData>;
template class SpecificStateComponentBase<OffsetRectTransformData>;
template class SpecificStateComponentBase<GridLayoutData>;

COMPONENT(SceneObjectScaleComponentStateComponentBase);
COMPONENT(UIAnchoredPositionStateComponentBase);
COMPONENT(UISizeDeltaStateComponentBase);
COMPONENT(OffsetRectTransformComponentStateComponentBase);
COMPONENT(GridLayoutComponentStateComponentBase);

// --- texts

struct LocalizationData {
    using Target = LocalizedRichText;
    ui::LocalizationKey LocalizationKey;

    void Describe(Fields& f) { f("LocalizationKey", LocalizationKey); }

    void Apply(Target& target) { target.SetText(LocalizationKey.Value); }
};

struct FontSharedMaterialData {
    using Target = RichText;
    Ref<Material> m_material;

    void Describe(Fields& f) { f("m_material", m_material); }

    void Apply(Target& target) { target.SetMaterial(m_material); }
};

// Size and alignment are always applied together. A state meant to change only the alignment must
// repeat the size, or the text gets size 0.
struct RichTextData {
    using Target = RichText;
    TextAlign align = TextAlign::Left;
    float fontSize = 0;

    void Describe(Fields& f) { f("align", align)("fontSize", fontSize); }

    void Apply(Target& target) {
        target.SetSize(fontSize);
        target.SetAlign(align);
    }
};

// Takes the fields and Describe from ColorData. Its own Target and Apply hide the inherited ones,
// which works without virtual methods because StateContainer knows the Kind at compile time.
struct TextShaderColorData : ColorData {
    using Target = RichText;

    void Apply(Target& target) {
        // The colour goes into the overrides of this text and not into its tint. An empty property
        // name changes nothing, though ChangeState still reports success. An override stays until
        // a state writes the same property again, so states that belong together should name the
        // same one.
        if (!ShaderProperty.empty()) target.Overrides().colors[ShaderProperty] = Color;
    }
};

template class SpecificStateComponentBase<LocalizationData>;
template class SpecificStateComponentBase<FontSharedMaterialData>;
template class SpecificStateComponentBase<RichTextData>;
template class SpecificStateComponentBase<TextShaderColorData>;

COMPONENT(LocalizationStateComponentBase);
COMPONENT(FontSharedMaterialComponentBase);
COMPONENT(RichTextConfigStateComponent);
COMPONENT(TextShaderColorStateComponentBase);

}  // namespace game::ui
