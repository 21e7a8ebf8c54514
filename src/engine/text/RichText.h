// RichText: a label, in the UI (its object's rectangle is the box) and in the world (sizes in units).
//   "RichText": { "text": "<b>250</b> <sprite=\"art/icons/coin\">", "size": 60, "outline": 0.1 }     markup: Markup.h
//   m_label->SetText("Level 12");
//   for (auto& c : m_label->Characters()) if (c.visible) m_label->Vertices()[c.firstVertex].at += ...;
// The layout and the triangles are cached until something changes. The signal TextChanged announces a new layout.
#pragma once
#include <span>

#include "engine/Forward.h"
#include "engine/render/Renderer.h"

namespace game {

struct TextLines;
struct TextLook;

ENUM(TextAlign, Left, Center, Right)
ENUM(TextPlace, Top, Middle, Bottom)  // Middle centres the capitals and digits of a line.
ENUM(TextOverflow, Show, Ellipsis)

struct TextChanged {  // This signal means that the letters were laid out again, and changes to their vertices are lost.
    Ref<RichText> label;
};

struct TextVertex {  // A vertex in the label's own space.
    Vec2 at;
    uint32_t color;  // It is 0xAABBGGRR. The label's alpha multiplies it.

    void SetAlpha(float alpha) { color = (color & 0xFFFFFF) | static_cast<uint32_t>(Clamp01(alpha) * 255) << 24; }
};

struct TextCharacter {
    char32_t code = 0;
    bool visible = false;  // False for blanks.
    int line = 0;          // The topmost line is 0.
    float baseline = 0;    // Its height in the label's own space.
    Area box;              // It reaches to the next letter and is as high as the line.
    Area ink;              // The bounds of the drawn letter.
    // Vertices come in fours: lower left, upper left, upper right, lower right. Underlined letters and some scripts
    // have several fours.
    std::size_t firstVertex = 0;
    std::size_t vertices = 0;
};

class RichText : public Renderer {
public:
    RichText();
    ~RichText() override;
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    float OwnAlpha() const override { return m_color.a; }

    bool HasLayers() const override { return m_outline > 0 || m_shadowWidth > 0 || m_shadow != Vec2(); }

    const std::string& Text() const { return m_text; }

    void SetText(std::string text);

    bool ReadsMarkup() const { return m_markup; }

    // Turn it off for typed text. Tags then show as text, and what does not fit the box ends in an ellipsis.
    void SetMarkup(bool markup);

    const Ref<game::Font>& Font() const { return m_font; }  // Null means the game's usual font.

    void SetFont(const Ref<game::Font>& font);
    const std::string& Language() const;
    void SetLanguage(std::string language);  // An empty text means the game's language.

    float Size() const { return m_size; }  // A line is 1.2 times as high.

    void SetSize(float size);
    void SetWrap(bool wrap);

    // The text shrinks from Size down to this to fit its box. With 0 it never shrinks.
    void SetLeastSize(float size);
    float ShownSize() const;  // Returns the size after shrinking.

    TextAlign Align() const { return m_align; }

    void SetAlign(TextAlign align);

    TextPlace Place() const { return m_place; }

    void SetPlace(TextPlace place);
    void SetBox(Vec2 size);                     // It is for labels without a rectangle. A side of 0 has no limit.
    void SetOutline(float width, Color color);  // All widths and offsets are fractions of the size.

    float Outline() const { return m_outline; }

    Color OutlineColor() const { return m_outlineColor; }

    Vec2 PreferredSize(float width = 0) const;  // Returns what the text needs at its largest size.

    // Shows the first n characters, or all for -1.
    void SetVisibleCount(int characters) { m_visibleCount = characters; }

    // These lay the text out first when something has changed, as each frame does before it is drawn.
    void Update() const;
    bool IsStale() const;
    std::span<const TextCharacter> Characters() const;
    int LineCount() const;
    Area TextBounds() const;               // Returns the bounds of all drawn letters, in the label's own space.
    std::span<TextVertex> Vertices();      // They may be moved and coloured. Changes last until the next layout.
    void Refresh();                        // Lays the text out now, even if nothing changed.
    std::string LinkAt(Vec2 world) const;  // Returns the id of the link under a point, or "".

private:
    struct State;  // Caches the layout and its triangles.
    void Changed(bool text) const;
    bool HasNewBox() const;
    void Shape() const;
    void LayOut() const;
    TextLines Fit(Vec2 box) const;
    void CutToFit(TextLines& lines, Vec2 box) const;
    void PlaceLines(const TextLines& lines, const Area& box) const;
    void PlaceCharacter(int i, Vec2 at) const;
    void Bend(Vec2 middle) const;
    void Colour() const;
    float LineHeight() const;  // In ems.
    Area Box() const;
    TextLook Look() const;
    void Sharpen(float pixels) const;

    std::string m_text, m_language;
    Ref<game::Font> m_font;
    float m_size = 40, m_leastSize = 0, m_lineSpacing = 1, m_letterSpacing = 0, m_outline = 0, m_shadowWidth = 0,
          m_arc = 0;
    Vec2 m_box, m_shadow;
    Color m_outlineColor{0, 0, 0, 1}, m_shadowColor{0, 0, 0, 0.4f};
    std::optional<Color> m_lowerColor;
    TextAlign m_align = TextAlign::Center;
    TextPlace m_place = TextPlace::Middle;
    TextOverflow m_overflow = TextOverflow::Show;
    bool m_wrap = true, m_markup = true;
    int m_visibleCount = -1;
    std::unique_ptr<State> m_state;
};

}  // namespace game
