#include "engine/text/RichText.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Frame.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/TextLayout.h"
#include "engine/text/TextMesh.h"
#include "engine/text/Wording.h"

namespace game {
namespace {

constexpr float LINE = 1.2f;        // The distance of two lines in ems.
constexpr float SLANT = 0.2f;       // The slant of italics.
constexpr float BAR = 0.07f;        // The thickness in ems of lines under and through letters.
constexpr float FINGER = 0.3f;      // A link's touch area reaches this far, in ems.
constexpr float MOST_PIXELS = 320;  // The largest em in pixels. Larger letters are stretched.
constexpr float FINE = 80;          // Letters with a smaller em have finer pictures, since they rest between pixels.
constexpr float CLOSE_ENOUGH = 1.0005f;  // A text fits the box that was made for it.

std::vector<RichText*> s_labels;  // Only active ones are listed.
bool s_toldNoFont = false;

STATIC_RESET(ForgetFontTold) { s_toldNoFont = false; }

Ref<Font> UsualFont() {
    auto font = Assets::TryGet<Font>("fonts/Main");
    if (!font && !std::exchange(s_toldNoFont, true)) LogError("there is no font fonts/Main: texts stay empty");
    return font;
}

bool Exceeds(float needed, float limit) { return limit > 0 && needed > limit * CLOSE_ENOUGH; }
}  // namespace

struct RichText::State {
    bool shaped = false, placed = false, isCut = false;
    uint32_t fonts = 0, rect = 0;  // Changes() of the fonts and the rectangle that the layout was made for
    ShapedText text, cut;
    float size = 0;
    int lines = 0;
    std::vector<TextCharacter> characters;
    Color tint;
    TextMesh mesh;

    bool built = false, reachKnown = false;
    uint32_t moves = 0;  // Counts the object's moves until the triangles were made.
    int visible = -1;
    float wanted = 0, drawn = 0;  // Both are an em in pixels.
    Area reach;

    const ShapedText& Shown() const { return isCut ? cut : text; }
};

RichText::RichText() : m_state(std::make_unique<State>()) {}

RichText::~RichText() = default;
COMPONENT(RichText);

void RichText::Describe(Fields& f) {
    Renderer::Describe(f);
    f("text", m_text)("markup", m_markup)("font", m_font)("language", m_language);
    f("size", m_size)("leastSize", m_leastSize)("align", m_align)("place", m_place)("box", m_box);
    f("wrap", m_wrap)("overflow", m_overflow)("lineSpacing", m_lineSpacing)("letterSpacing", m_letterSpacing);
    f("outline", m_outline)("outlineColor", m_outlineColor)("lowerColor", m_lowerColor);
    f("shadow", m_shadow)("shadowWidth", m_shadowWidth)("shadowColor", m_shadowColor)("arc", m_arc);
}

void RichText::OnEnabled() {
    Renderer::OnEnabled();
    s_labels.push_back(this);
}

void RichText::OnDisabled() {
    Renderer::OnDisabled();
    std::erase(s_labels, this);
}

// --- what changes the layout

void RichText::Changed(bool text) const {
    if (text) m_state->shaped = false;
    m_state->placed = false;
    if (OwnerPtr() && OwnerPtr()->HasRect()) OwnerPtr()->Rect().ContentChanged();
}

void RichText::SetText(std::string text) {
    if (m_text == text) return;
    m_text = std::move(text);
    Changed(true);
}

void RichText::SetMarkup(bool markup) {
    if (std::exchange(m_markup, markup) != markup) Changed(true);
}

void RichText::SetFont(const Ref<game::Font>& font) {
    m_font = font;
    Changed(true);
}

void RichText::SetLanguage(std::string language) {
    m_language = std::move(language);
    Changed(true);
}

void RichText::SetSize(float size) {
    m_size = size;
    Changed(true);  // Sizes in the markup depend on it.
}

void RichText::SetWrap(bool wrap) {
    m_wrap = wrap;
    Changed(true);
}

void RichText::SetLeastSize(float size) {
    m_leastSize = size;
    Changed(false);
}

void RichText::SetAlign(TextAlign align) {
    m_align = align;
    Changed(false);
}

void RichText::SetPlace(TextPlace place) {
    m_place = place;
    Changed(false);
}

void RichText::SetBox(Vec2 size) {
    m_box = size;
    Changed(false);
}

void RichText::SetOutline(float width, Color color) {
    m_outline = width;
    m_outlineColor = color;
    m_state->built = m_state->reachKnown = false;
}

bool RichText::HasNewBox() const { return OwnerPtr()->HasRect() && OwnerPtr()->Rect().Changes() != m_state->rect; }

bool RichText::IsStale() const {
    auto& s = *m_state;
    return !s.shaped || !s.placed || s.fonts != Font::Changes() || s.tint != m_color.WithAlpha(1) || HasNewBox();
}

void RichText::Update() const {
    Shape();
    if (!m_state->placed || HasNewBox()) {
        LayOut();
        Signals::Send(TextChanged{const_cast<RichText*>(this)});
    } else if (m_state->tint != m_color.WithAlpha(1)) {
        Colour();
    }
}

void RichText::Refresh() {
    Changed(true);
    Update();
}

// Another language or font wants other sizes, before the rectangles get theirs.
static void MarkTexts() {
    static uint32_t known = 0;
    if (std::exchange(known, Font::Changes()) == Font::Changes()) return;
    for (auto* label : s_labels)
        if (label->OwnerPtr()->HasRect()) label->OwnerPtr()->Rect().ContentChanged();
}

FRAME_STEP_ORDERED(Phase::Layout, MarkTexts, -100);

static void UpdateTexts() {
    std::vector<Ref<RichText>> stale;  // A handler may end some of them.
    for (auto* label : s_labels)
        if (label->IsStale()) stale.push_back(label);
    for (auto& label : stale)
        if (label) Guarded("text", [&] { label->Update(); });
}

FRAME_STEP_ORDERED(Phase::Layout, UpdateTexts, 100);  // By then, all rectangles have their size.

// --- the layout

void RichText::Shape() const {
    auto& s = *m_state;
    if (s.shaped && s.fonts == Font::Changes()) return;
    s.shaped = true;
    s.placed = false;
    s.fonts = Font::Changes();
    auto font = m_font ? m_font : UsualFont();
    auto source = m_markup ? MarkedText::Parse(m_text, m_size) : MarkedText::Plain(m_text);
    s.text = font ? ShapedText(std::move(source), *font, Language(), m_letterSpacing) : ShapedText();
}

const std::string& RichText::Language() const { return m_language.empty() ? Font::Language() : m_language; }

Area RichText::Box() const { return OwnerPtr()->HasRect() ? OwnerPtr()->Rect().Local() : Area::Around({}, m_box); }

void RichText::LayOut() const {
    auto& s = *m_state;
    Area box = Box();
    s.placed = true;
    s.rect = OwnerPtr()->HasRect() ? OwnerPtr()->Rect().Changes() : 0;
    s.isCut = s.built = s.reachKnown = false;
    auto lines = Fit(box.Size());
    if (m_overflow == TextOverflow::Ellipsis || !m_markup) CutToFit(lines, box.Size());
    PlaceLines(lines, box);
    if (m_arc != 0) Bend(box.Center());
    Colour();
}

// The largest size at which all lines fit the box and no word is cut in two.
TextLines RichText::Fit(Vec2 box) const {
    auto& s = *m_state;
    auto wrap = [&](float size) { return s.text.Wrap(m_wrap ? box.x / size : 0); };
    auto fits = [&](float size) {
        auto lines = wrap(size);
        return !Exceeds(lines.width * size, box.x) && !Exceeds(lines.height * LineHeight() * size, box.y) &&
               !lines.cutWord;
    };
    s.size = m_size;
    if (m_leastSize > 0 && m_leastSize < m_size && !fits(m_size)) {
        float tooLarge = m_size;
        s.size = m_leastSize;
        while (tooLarge - s.size > m_size * 0.005f) {
            float middle = (s.size + tooLarge) / 2;
            (fits(middle) ? s.size : tooLarge) = middle;
        }
    }
    return wrap(s.size);
}

// Ends the last line that fits with dots.
void RichText::CutToFit(TextLines& lines, Vec2 box) const {
    auto& s = *m_state;
    Vec2 room = box / s.size;
    auto tooHigh = [&](const TextLines& l) { return l.all.size() > 1 && Exceeds(l.height * LineHeight(), room.y); };
    if (!Exceeds(lines.width, room.x) && !tooHigh(lines)) return;
    auto kept = lines;
    while (tooHigh(kept)) {
        kept.height -= kept.all.back().size;
        kept.all.pop_back();
    }
    auto tooWide = [&](const TextLine& line) { return Exceeds(line.width, room.x); };
    auto wide = std::find_if(kept.all.begin(), kept.all.end(), tooWide);
    if (wide != kept.all.end()) kept.all.erase(wide + 1, kept.all.end());
    int end = kept.all.back().first;
    for (float sum = 0; end < kept.all.back().end && !Exceeds(sum, room.x); ++end)
        sum += s.text.Characters()[static_cast<std::size_t>(end)].advance;
    auto font = m_font ? m_font : UsualFont();
    s.isCut = true;
    for (;; --end) {  // Some letters make room for the dots.
        s.cut = ShapedText(s.text.CutAt(end), *font, Language(), m_letterSpacing);
        lines = s.cut.Wrap(m_wrap ? room.x : 0);
        if (end == 0 || (!Exceeds(lines.width, room.x) && !tooHigh(lines))) return;
    }
}

void RichText::PlaceLines(const TextLines& lines, const Area& box) const {
    auto& s = *m_state;
    auto& text = s.Shown();
    s.lines = static_cast<int>(lines.all.size());
    s.characters.assign(text.Characters().size(), {});
    s.mesh.Clear();
    float high = LineHeight() * s.size, all = lines.height * high;
    float top = m_place == TextPlace::Top      ? box.max.y
                : m_place == TextPlace::Bottom ? box.min.y + all
                                               : box.Center().y + all / 2;
    for (int n = 0; n < s.lines; ++n) {
        auto& line = lines.all[static_cast<std::size_t>(n)];
        float width = line.width * s.size, bottom = top - high * line.size;
        float x = m_align == TextAlign::Left    ? box.min.x
                  : m_align == TextAlign::Right ? box.max.x - width
                                                : box.Center().x - width / 2;
        float baseline = (top + bottom - text.CapHeight() * line.size * s.size) / 2;
        for (int i : VisualOrder(text.Directions(), line.first, line.end)) {
            auto& c = s.characters[static_cast<std::size_t>(i)];
            float next = x + text.Characters()[static_cast<std::size_t>(i)].advance * s.size;
            c.line = n;
            c.baseline = baseline;
            c.box = {{x, bottom}, {next, top}};
            PlaceCharacter(i, {x, baseline});
            x = next;
        }
        top = bottom;
    }
}

void RichText::PlaceCharacter(int i, Vec2 at) const {
    auto& s = *m_state;
    auto& text = s.Shown();
    auto index = static_cast<std::size_t>(i);
    auto& shaped = text.Characters()[index];
    auto& style = text.Source().StyleOf(index);
    auto& c = s.characters[index];
    c.code = text.Source().text[index];
    c.firstVertex = s.mesh.vertices.size();
    TextQuad quad;
    quad.character = i;
    quad.em = style.size * s.size;
    quad.tinted = !shaped.sprite || style.tinted;
    quad.sprite = shaped.sprite;
    Vec2 pen = at;
    for (int g = 0; g < shaped.glyphs; ++g) {
        auto& glyph = text.Glyphs()[static_cast<std::size_t>(shaped.firstGlyph + g)];
        quad.kind = shaped.sprite ? TextQuad::Picture : TextQuad::Letter;
        quad.glyph = glyph.id;
        quad.ink = glyph.ink;
        if (!shaped.sprite) {
            quad.face = &text.Face(glyph.face);
            quad.weight = (quad.face->weight + (style.bold ? BOLD : 0)) * quad.em;
        }
        if (glyph.ink.Size() != Vec2())
            s.mesh.Add(quad, pen + glyph.offset * quad.em, style.italic && !shaped.sprite ? SLANT : 0);
        pen.x += glyph.advance * quad.em;
    }
    c.visible = s.mesh.vertices.size() > c.firstVertex;
    quad.kind = TextQuad::Bar;
    quad.ink = {{0, -BAR / 2}, {c.box.Size().x / quad.em, BAR / 2}};
    if (style.underlined) s.mesh.Add(quad, at - Vec2(0, 0.14f * quad.em), 0);
    if (style.struck) s.mesh.Add(quad, at + Vec2(0, text.CapHeight() / 2 * quad.em), 0);
    c.vertices = s.mesh.vertices.size() - c.firstVertex;
    if (!c.visible) return;
    c.ink = {s.mesh.vertices[c.firstVertex].at, s.mesh.vertices[c.firstVertex].at};
    for (std::size_t v = 0; v < c.vertices; ++v) c.ink = c.ink.With(s.mesh.vertices[c.firstVertex + v].at);
}

// Each letter stands upright on a circle whose top touches the middle of the line.
void RichText::Bend(Vec2 middle) const {
    auto& s = *m_state;
    for (auto& c : s.characters) {
        float x = c.box.Center().x - middle.x, angle = -Degrees(x / m_arc);
        Vec2 foot(c.box.Center().x, c.baseline), center(middle.x, c.baseline - m_arc);
        Vec2 place = center + Vec2(0, m_arc).Turned(angle);
        for (std::size_t v = 0; v < c.vertices; ++v) {
            auto& at = s.mesh.vertices[c.firstVertex + v].at;
            at = place + (at - foot).Turned(angle);
        }
    }
}

void RichText::Colour() const {
    auto& s = *m_state;
    s.tint = m_color.WithAlpha(1);
    s.built = false;
    for (std::size_t q = 0; q < s.mesh.quads.size(); ++q) {
        auto& quad = s.mesh.quads[q];
        auto& own = s.Shown().Source().StyleOf(static_cast<std::size_t>(quad.character)).color;
        Color upper = !quad.tinted ? Color() : own ? *own : m_color.WithAlpha(1);
        Color lower = quad.tinted && !own && m_lowerColor ? *m_lowerColor : upper;
        // One slope from the top of a capital to its foot, whatever part of it a letter covers.
        float capital = s.Shown().CapHeight();
        uint32_t top = Lerp(lower, upper, quad.ink.max.y / capital).Packed();
        uint32_t bottom = Lerp(lower, upper, quad.ink.min.y / capital).Packed();
        TextVertex* v = &s.mesh.vertices[q * 4];
        v[0].color = v[3].color = bottom;
        v[1].color = v[2].color = top;
    }
}

// --- what others ask

float RichText::LineHeight() const { return LINE * m_lineSpacing; }

float RichText::ShownSize() const {
    Update();
    return m_state->size;
}

Vec2 RichText::PreferredSize(float width) const {
    constexpr float ANY = std::numeric_limits<float>::max();
    Shape();
    float shown = m_state->size;
    auto lines = Fit({m_wrap && width > 0 ? width : ANY, ANY});
    return Vec2(lines.width, lines.height * LineHeight()) * std::exchange(m_state->size, shown);
}

std::span<const TextCharacter> RichText::Characters() const {
    Update();
    return m_state->characters;
}

int RichText::LineCount() const {
    Update();
    return m_state->lines;
}

std::span<TextVertex> RichText::Vertices() {
    Update();
    m_state->built = m_state->reachKnown = false;
    return m_state->mesh.vertices;
}

Area RichText::TextBounds() const {
    std::optional<Area> all;
    for (auto& c : Characters())
        if (c.visible) all = all ? all->Joined(c.ink) : c.ink;
    return all.value_or(Area());
}

std::string RichText::LinkAt(Vec2 world) const {
    Vec2 at = OwnerPtr()->ToLocal(world);
    float nearest = FINGER * ShownSize();
    int link = -1;
    auto& source = m_state->Shown().Source();
    for (std::size_t i = 0; i < m_state->characters.size(); ++i) {
        auto& box = m_state->characters[i].box;
        float distance = Distance(at, {Clamp(at.x, box.min.x, box.max.x), Clamp(at.y, box.min.y, box.max.y)});
        if (source.StyleOf(i).link < 0 || distance >= nearest) continue;
        nearest = distance;
        link = source.StyleOf(i).link;
    }
    return link < 0 ? "" : source.links[static_cast<std::size_t>(link)];
}

// --- drawing

TextLook RichText::Look() const {
    float em = m_state->size;
    return {m_outline * em, m_shadowWidth * em, m_shadow * em, m_outlineColor, m_shadowColor};
}

Area RichText::Bounds() const {
    Update();
    auto& s = *m_state;
    if (!std::exchange(s.reachKnown, true)) s.reach = s.mesh.Reach(Look());
    return OwnerPtr()->World().Bounds(s.reach);
}

// Letters are drawn at exactly their size on the screen once it rests; while it changes, a near one will do.
void RichText::Sharpen(float pixels) const {
    auto& s = *m_state;
    pixels = Clamp(pixels * Clamp(FINE / pixels, 1.0f, 2.0f), 1.0f, MOST_PIXELS);
    bool rests = std::abs(pixels - s.wanted) < 0.01f || s.drawn == 0;
    s.wanted = pixels;
    float before = s.drawn;
    if (rests)
        s.drawn = pixels;
    else if (pixels > s.drawn * 1.3f || pixels < s.drawn * 0.5f)
        s.drawn = std::exp2(std::ceil(std::log2(pixels) * 2) / 2);
    if (s.drawn != before) s.built = false;
}

void RichText::Draw(Painter& painter) {
    Update();
    auto& s = *m_state;
    if (s.mesh.quads.empty()) return;
    auto& world = OwnerPtr()->World();
    Vec2 scale = OwnerPtr()->WorldScale();
    Sharpen(s.size * std::max(std::abs(scale.x), std::abs(scale.y)) / painter.PixelSize());
    bool same = s.built && s.moves == OwnerPtr()->Moves() && s.visible == m_visibleCount &&
                s.mesh.Pages() == GlyphPages::Changes();
    if (!same) s.mesh.Build(Look(), world, s.drawn / s.size, m_visibleCount);
    s.built = true;
    s.moves = OwnerPtr()->Moves();
    s.visible = m_visibleCount;
    s.mesh.Draw(painter, m_material.Get(), m_overrides.Empty() ? nullptr : &m_overrides);
}

}  // namespace game
