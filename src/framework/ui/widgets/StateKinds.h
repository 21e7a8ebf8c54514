// The components that change one kind of property for a CompositeStateSwitcher. Their records are in the source file.
#pragma once
#include "framework/ui/widgets/StateSwitcher.h"

namespace game::ui {

template <class Kind> class StateContainer;

template <class Kind> class SpecificStateComponentBase : public StateBaseSceneComponent {
public:
    SpecificStateComponentBase();
    ~SpecificStateComponentBase() override;
    void Describe(Fields& f) override;
    bool ChangeState(const std::string& newState) override;
    std::vector<StateContainerBase*> StateContainers() override;

private:
    std::vector<StateContainer<Kind>> m_stateContainers;
};

template <class T> struct EnableData;
struct ColorData;
struct ImageColorData;
struct SpriteData;
struct SceneObjectScaleData;
struct UIAnchoredPositionData;
struct UISizeDeltaData;
struct OffsetRectTransformData;
struct GridLayoutData;
struct LocalizationData;
struct FontSharedMaterialData;
struct RichTextData;
struct TextShaderColorData;

class ColorStateComponentBase : public SpecificStateComponentBase<ColorData> {};

class ImageColorStateComponentBase : public SpecificStateComponentBase<ImageColorData> {};

class SpriteStateComponentBase : public SpecificStateComponentBase<SpriteData> {};

class EnableSceneObjectStateComponentBase : public SpecificStateComponentBase<EnableData<Entity>> {};

class EnableComponentStateComponentBase : public SpecificStateComponentBase<EnableData<Component>> {};

class SceneObjectScaleComponentStateComponentBase : public SpecificStateComponentBase<SceneObjectScaleData> {};

class UIAnchoredPositionStateComponentBase : public SpecificStateComponentBase<UIAnchoredPositionData> {};

class UISizeDeltaStateComponentBase : public SpecificStateComponentBase<UISizeDeltaData> {};

class OffsetRectTransformComponentStateComponentBase : public SpecificStateComponentBase<OffsetRectTransformData> {};

class GridLayoutComponentStateComponentBase : public SpecificStateComponentBase<GridLayoutData> {};

class LocalizationStateComponentBase : public SpecificStateComponentBase<LocalizationData> {};

class FontSharedMaterialComponentBase : public SpecificStateComponentBase<FontSharedMaterialData> {};

class RichTextConfigStateComponent : public SpecificStateComponentBase<RichTextData> {};

class TextShaderColorStateComponentBase : public SpecificStateComponentBase<TextShaderColorData> {};

}  // namespace game::ui
