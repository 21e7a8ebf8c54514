// What a view's named values can change: texts, colours, pictures, sizes. Each works on the other components of its own
// object.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/ui/popups/UIView.h"

namespace game::ui {

class LabelTag : public ContentTag {  // It shows any value as its text.
public:
    void SetContent(const AnyValue& value) override { SetText(value.Text()); }

    void SetText(const std::string& text);
};

class AlphaTag : public ContentTag {  // It takes a number.
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void SetContent(const AnyValue& value) override { SetAlpha(value.Get<float>()); }

protected:
    void SetAlpha(float alpha);

private:
    bool m_multiplyWithInitialValue = false;
    float m_initialAlpha = 1;
};

class AlphaToggleTag : public AlphaTag {  // It takes yes or no.
public:
    void Describe(Fields& f) override;

    void SetContent(const AnyValue& value) override { SetAlpha(value.Get<bool>() ? m_trueAlpha : m_falseAlpha); }

private:
    float m_trueAlpha = 1, m_falseAlpha = 1;
};

class CanvasGroupAlphaTag : public ContentTag {  // It takes a number.
public:
    void SetContent(const AnyValue& value) override;
};

class ColorTag : public ContentTag {  // It takes a colour.
public:
    void SetContent(const AnyValue& value) override { SetColor(value.Get<Color>()); }

protected:
    void SetColor(Color color);
};

class ColorToggleTag : public ColorTag {  // It takes yes or no.
public:
    void Describe(Fields& f) override;

    void SetContent(const AnyValue& value) override { SetColor(value.Get<bool>() ? m_trueColor : m_falseColor); }

private:
    Color m_trueColor, m_falseColor;
};

class FillTag : public ContentTag {  // It takes the filled part of the image as a number.
public:
    void SetContent(const AnyValue& value) override;
};

class InteractableTag : public ContentTag {  // It takes yes or no, for the button and the canvas group.
public:
    void SetContent(const AnyValue& value) override;
};

class MaterialTag : public ContentTag {  // It takes a material. Anything else restores the usual one.
public:
    void SetContent(const AnyValue& value) override;
};

class ProgressBarTag : public ContentTag {  // It takes a number, the part of the authored length.
public:
    ENUM_MEMBER(Direction, Horizontal, Vertical)
    void Describe(Fields& f) override;
    void OnAwake() override;
    void SetContent(const AnyValue& value) override;

private:
    Direction m_direction = Direction::Horizontal;
    Vec2 m_fullSize;
};

class ScaleTag : public ContentTag {  // It takes a Vec2.
public:
    void SetContent(const AnyValue& value) override;
};

class SpriteTag : public ContentTag {  // It takes a sprite.
public:
    void Describe(Fields& f) override;
    void SetContent(const AnyValue& value) override;

private:
    bool m_setNativeSize = false;
};

class VisibilityTag : public ContentTag {  // It takes yes or no.
public:
    void Describe(Fields& f) override;
    void SetContent(const AnyValue& value) override;

private:
    bool m_isInverted = false;
};

struct TagObjectList {  // A screen groups objects under a name.
    std::string Tag;
    std::vector<Ref<Entity>> ObjectList;

    void Describe(Fields& f) { f("Tag", Tag)("ObjectList", ObjectList); }
};

}  // namespace game::ui
