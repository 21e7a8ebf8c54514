// Configuration assets: records that ship with the game, and single tunable values that several objects share.
#pragma once
#include "engine/core/Curve.h"
#include "engine/scene/Assets.h"

namespace game::runtime {

class IConfigurable {
public:
    virtual ~IConfigurable() = default;
    virtual void SetID(const std::string& newID) = 0;
};

class IConfigContainer {
public:
    virtual ~IConfigContainer() = default;
    virtual IConfigurable& Configurable() = 0;
};

// Holds the record that the remote configuration replaces when it arrives.
template <class TData> class ConfigContainerBase : public ConfigAsset, public IConfigContainer {
public:
    void Describe(Fields& f) override { f("m_data", m_data); }

    TData& Data() { return m_data; }

    void SetData(TData data) { m_data = std::move(data); }

protected:
    TData m_data;
};

// The current value is never stored: every load starts from the default.
template <class T> class VariableAsset : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("DefaultValue", DefaultValue); }

    void OnEnabled() override { m_currentValue = DefaultValue; }

    const T& CurrentValue() const { return m_currentValue; }

    void SetCurrentValue(T value) { m_currentValue = std::move(value); }

    T DefaultValue{};

private:
    T m_currentValue{};
};

class FloatVariable : public VariableAsset<float> {};

class IntVariable : public VariableAsset<int> {};

class StringVariable : public VariableAsset<std::string> {};

class SceneObjectVariable : public VariableAsset<Ref<Entity>> {};

class AnimationCurveVariable : public VariableAsset<Curve> {};

template <class T, class Variable> struct ValueReference {
    bool useConstant = true;
    T constantValue{};
    Ref<Variable> variable;

    void Describe(Fields& f) { f("useConstant", useConstant)("constantValue", constantValue)("variable", variable); }

    const T& Value() const { return useConstant ? constantValue : variable->CurrentValue(); }
};

using FloatReference = ValueReference<float, FloatVariable>;
using IntReference = ValueReference<int, IntVariable>;
using StringReference = ValueReference<std::string, StringVariable>;

class FlierCurveConfig : public ConfigAsset {  // Its curves define the path and speed of a flying reward.
public:
    ENUM_MEMBER(CurveDirection, Default, Upwards, Downwards)
    void Describe(Fields& f) override;
    Curve Position, Scaling, PathRandomization, SpeedRandomization, SpeedMultiplierPerX, SpeedMultiplierPerY;
    CurveDirection Direction = CurveDirection::Default;
};

}  // namespace game::runtime
