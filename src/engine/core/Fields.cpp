/*
 * Moves a record's fields between memory and JSON: the record's Describe calls Visit for its
 * members, and Visit does what the mode asks, through the member's FieldType. A nested record gets
 * its own Fields for its own JSON object but shares the outer Context, which carries the path,
 * resolver, problems and form. The functions in detail convert single values and recurse into
 * lists, maps and records. End must follow Describe, because only then is it known which members
 * were left unread or how the written ones sort.
 */
#include "engine/core/Fields.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Text.h"

namespace game {

// Without problems the first failure throws; with it, messages are collected and reading goes on.
// from is kept by address and must outlive this object.
Fields::Fields(const Json& from, Resolver* resolver, std::vector<std::string>* problems)
    : m_mode(Mode::Read), m_from(&from) {
    m_own.resolver = resolver;
    m_own.problems = problems;
}

Fields::Fields(Writing json) : m_mode(Mode::Write), m_to(&json.to) { json.to.MakeObject(); }

// The context is the outer one's, so outer must outlive this object. The search position and the
// taken marks start afresh, since they count this object's members.
Fields::Fields(const Json& from, Fields& outer)
    : m_mode(Mode::Read), m_strict(outer.m_strict), m_from(&from), m_context(outer.m_context) {}

Fields::Fields(Writing json, Fields& outer) : m_mode(Mode::Write), m_to(&json.to), m_context(outer.m_context) {
    json.to.MakeObject();
}

std::string Fields::Path() const {
    std::string path = m_context->start;
    for (auto& at : m_context->path) {
        // An index step has a null name pointer. Even the literal "" has a non-null one, so the
        // pointer is tested and not the length.
        if (at.name.data())
            path += (path.empty() || path.back() == ' ' ? "" : ".") + std::string(at.name);
        else
            path += '[' + std::to_string(at.index) + ']';
    }
    return path;
}

void Fields::Fail(const std::string& problem) const {
    auto path = Path();
    throw JsonError(path.empty() ? problem : path + ": " + problem);
}

void Fields::Fail(const std::string& expected, const Json& found) const {
    Fail(expected + " is expected, not " + found.Write().substr(0, 60));
}

void Fields::Visit(std::string_view name, void* member, const FieldType& type) {
    switch (m_mode) {
        case Mode::Read: ReadMember(name, member, type); break;
        case Mode::Write:
            // The reference from emplace_back stays valid during the write, because a nested
            // record collects its members in a Fields of its own.
            if (m_context->sorted)
                type.write(*this, m_sorted.emplace_back(Sorted{m_order, std::string(name), {}}).value, member);
            else
                type.write(*this, m_to->Append(name, {}), member);
            break;
        case Mode::List: m_list.emplace_back(member, &type); break;
        case Mode::Assign:
            if (m_next == m_list.size()) break;  // This list is a base class's, and the derived one has more.
            // Both passes must visit the same types in the same order. Comparing addresses is
            // enough, since a type's operations are a single object.
            if (m_list[m_next].second != &type)
                throw Error(std::string(name) + ": what Describe visits depends on the fields' values");
            type.assign(member, m_list[m_next++].first);
            // The assigned member may still refer into the source, so it is redirected at once.
            // Twins must be set before the copy starts.
            [[fallthrough]];
        case Mode::Remap:
            if (type.remap) type.remap(*this, member);
            break;
        case Mode::FindOperation: break;
    }
}

// Names that differ only in their case have the same bit.
static uint64_t BitOf(std::string_view name) {
    // "id" and "ID" both give 2 * 5 + 105 = 115, and 115 % 64 is bit 51. Different names may share
    // a bit, which costs only a search.
    return uint64_t(1) << ((name.size() * 5 + (name.empty() ? 0u : name.front() | 32u)) % 64);
}

std::size_t Fields::FindMember(std::string_view name) {
    auto members = m_from->Members();
    auto find = [&](auto isWanted) {
        for (std::size_t i = m_next; i < members.size(); ++i)
            if (isWanted(members[i].name)) return i;
        for (std::size_t i = 0; i < std::min(m_next, members.size()); ++i)
            if (isWanted(members[i].name)) return i;
        return members.size();
    };
    if (m_next < members.size() && members[m_next].name == name) return m_next;
    // Zero means that the bits are not built yet. Fields that come in order return above and never
    // need them.
    if (m_nameBits == 0)
        for (auto& member : members) m_nameBits |= BitOf(member.name);
    // A clear bit proves that the name is absent in any case, which saves both searches.
    if ((m_nameBits & BitOf(name)) == 0) return members.size();
    auto found = find([name](std::string_view other) { return other == name; });
    return found < members.size()
               ? found
               : find([name](auto& other) { return other.size() == name.size() && EqualsIgnoreCase(other, name); });
}

void Fields::ReadMember(std::string_view name, void* member, const FieldType& type) {
    auto members = m_from->Members();
    std::size_t found = FindMember(name);
    // m_next stays put, so a missing field does not spoil the quick check for the next one.
    if (found == members.size()) return;
    m_next = found + 1;
    if (m_strict) {
        m_taken.resize(members.size());
        m_taken[found] = true;
    }
    Step step(*this, {name});
    if (!m_context->problems) {
        type.read(*this, members[found].value, member);
        return;
    }
    auto depth = m_context->path.size();
    // Nested records catch their own fields' errors here too, so a bad "items[2].amount" costs
    // only that amount. The message keeps its path, because Fail builds it before the steps are
    // unwound.
    try {
        type.read(*this, members[found].value, member);
    } catch (const Error& e) {
        m_context->path.resize(depth);
        m_context->problems->push_back(e.what());
    }
}

static bool ComesBefore(std::string_view a, std::string_view b) {  // Word lists sort like this: "a", "B", "c".
    if (!EqualsIgnoreCase(a, b)) return ToLower(a) < ToLower(b);
    // Lower case has the greater character codes, so "a" comes before "A". Equal names give false,
    // as sorting requires.
    return a > b;
}

void Fields::EndWriting() {
    // UNORDERED is the largest int, so members without an order come last: "z" with 1, "b" with 2
    // and a plain "a" are written as z, b, a.
    std::stable_sort(m_sorted.begin(), m_sorted.end(), [](const Sorted& a, const Sorted& b) {
        return a.order != b.order ? a.order < b.order : ComesBefore(a.name, b.name);
    });
    for (auto& m : m_sorted) m_to->Append(m.name, std::move(m.value));
    m_sorted.clear();
}

void Fields::End() {
    if (m_mode == Mode::Write) EndWriting();
    if (!m_strict) return;
    auto members = m_from->Members();
    // If no field matched, m_taken is still empty; the resize marks the members as not taken.
    m_taken.resize(members.size());
    for (std::size_t i = 0; i < members.size(); ++i) {
        if (m_taken[i]) continue;
        auto problem = Path() + " has no field \"" + members[i].name + "\"";
        if (!m_context->problems) throw JsonError(problem);
        m_context->problems->push_back(problem);
    }
}

namespace detail {

template <class T>
static constexpr FieldType Whole = {
    [](Fields& f, const Json& j, void* p) {
        if (!j) return;
        // Two different fallbacks tell an unreadable value from a real 0 or 1: the results differ
        // only if the fallback was used.
        if (j.GetKind() == Json::Array || j.GetKind() == Json::Object || j.AsInt(0) != j.AsInt(1))
            f.Fail("a number", j);
        int64_t v = j.AsInt();
        // 300 for a uint8_t fails here instead of becoming 44. Eight-byte types skip the check:
        // the largest uint64_t is written as -1, and the cast restores it.
        if constexpr (sizeof(T) < 8)
            if (v < std::numeric_limits<T>::min() || v > std::numeric_limits<T>::max()) f.Fail("a smaller number", j);
        *static_cast<T*>(p) = static_cast<T>(v);
    },
    [](Fields&, Json& j, const void* p) { j = Json(static_cast<int64_t>(*static_cast<const T*>(p))); }, &Assign<T>};
template <class T>
static constexpr FieldType Real = {[](Fields& f, const Json& j, void* p) {
                                       if (!j) return;
                                       constexpr double NONE = -1e300;
                                       double d = j.AsNumber(NONE);
                                       if (d == NONE) f.Fail("a number", j);
                                       *static_cast<T*>(p) = static_cast<T>(d);
                                   },
                                   [](Fields&, Json& j, const void* p) {  // 0.1f is written as 0.1
                                       char b[40];
                                       double d = 0;
                                       // Going through the shortest text avoids the float's
                                       // rounding: 0.1f cast straight to double would be written
                                       // as 0.10000000149011612.
                                       std::from_chars(b, std::to_chars(b, b + sizeof b, *static_cast<const T*>(p)).ptr,
                                                       d);
                                       j = Json(d);
                                   },
                                   &Assign<T>};
// The header's extern declarations give these constants external linkage, so other files can bind
// to them.
constexpr FieldType intType = Whole<int>, int64Type = Whole<int64_t>, uint8Type = Whole<uint8_t>,
                    uint32Type = Whole<uint32_t>, uint64Type = Whole<uint64_t>, floatType = Real<float>,
                    doubleType = Real<double>;
constexpr FieldType boolType = {[](Fields& f, const Json& j, void* p) {
                                    if (!j) return;
                                    // This relies on the order of Json's kinds. An integer is let
                                    // through as well as a bool.
                                    if (j.GetKind() > Json::Int) f.Fail("true or false", j);
                                    *static_cast<bool*>(p) = j.AsBool();
                                },
                                [](Fields&, Json& j, const void* p) { j = Json(*static_cast<const bool*>(p)); },
                                &Assign<bool>};
constexpr FieldType stringType = {
    [](Fields& f, const Json& j, void* p) {
        auto& s = *static_cast<std::string*>(p);
        // Kinds before Text are kept as their JSON text, so the number 12 becomes "12".
        if (j.GetKind() == Json::Text)
            s = j.AsText();
        else if (!j)
            s.clear();
        else if (j.GetKind() < Json::Text)
            s = j.Write();
        else
            f.Fail("a text", j);
    },
    [](Fields&, Json& j, const void* p) { j = Json(*static_cast<const std::string*>(p)); }, &Assign<std::string>};
// Takes any value, null included. Strict reading does not look inside it, as no Fields is made for
// its members.
constexpr FieldType jsonType = {[](Fields&, const Json& j, void* p) { *static_cast<Json*>(p) = j; },
                                [](Fields&, Json& j, const void* p) { j = *static_cast<const Json*>(p); },
                                &Assign<Json>};

void ReadEnum(Fields& f, const Json& j, const EnumInfo& info, void (*set)(void*, int64_t), void* to) {
    int64_t v;
    if (!j) return;
    // A number needs no matching name, so joined flags such as 3 for 1 | 2 can be read.
    if (j.GetKind() == Json::Int)
        v = j.AsInt();
    else if (j.GetKind() != Json::Text || !info.TryParse(j.AsText(), v))
        f.Fail(info.type, j);
    set(to, v);
}

void ReadItems(Fields& f, const Json& j, const FieldType& type, void* (*slot)(void*, std::size_t), void* to) {
    if (j && j.GetKind() != Json::Array) f.Fail("a list", j);
    std::size_t i = 0;
    for (auto& item : j.Items()) {
        // The step lasts for one item, so a failure inside it reports this index. The caller has
        // already sized the list, so slot only returns an address.
        Fields::Step step(f, {{}, i});
        type.read(f, item, slot(to, i++));
    }
}

void ReadMap(Fields& f, const Json& j, const FieldType& type, void* (*slot)(void*, std::string_view), void* to) {
    if (j && j.GetKind() != Json::Object) f.Fail("an object", j);
    for (auto& m : j.Members()) {
        Fields::Step step(f, {m.name});
        type.read(f, m.value, slot(to, m.name));
    }
}

void ReadRecord(Fields& f, const Json& j, void (*describe)(void*, Fields&), void* to) {
    if (!j) return;
    if (j.GetKind() != Json::Object) f.Fail("an object", j);
    Fields inner(j, f);
    describe(to, inner);
    inner.End();
}

void WriteEnum(Fields& f, Json& j, const EnumInfo& info, int64_t value) {
    // A value without a name, such as 9, becomes the text "9", which TryParse reads back as a
    // number.
    j = f.Form() == JsonForm::Plain ? Json(value) : Json(info.Name(value));
}

void WriteRecord(Fields& outer, Json& j, void (*describe)(void*, Fields&), const void* from) {
    constexpr std::size_t DEEPEST = 500;  // A reader gives up not much later.
    Fields::Step step(outer, {});
    // Writing adds steps only in this function, so the depth counts nested records. A cycle ends
    // here with an error before it can exhaust the stack.
    if (outer.Depth() > DEEPEST) throw JsonError("a record refers to itself, or is nested too deeply to be written");
    Fields f(Fields::Writing{j}, outer);
    // Describe is not const because reading uses it too. In write mode the members are only read.
    describe(const_cast<void*>(from), f);
    f.End();
}

void ReadRef(Fields& f, const Json& j, const RefType& type, AnyRef& to) {
    if (!f.GetResolver()) f.Fail("nothing here can resolve a reference to " + TypeName(type.type));
    to = f.GetResolver()->Resolve(f, j, type);
}

void RemapRef(AnyRef& ref) {
    Cell* cell = ref.GetCell();
    if (!cell || !cell->twin) return;
    // A reference may point at a base part inside the object. With the object at 1000, the
    // reference at 1016 and the twin at 2000, the result is 2016. Without a twin the target was
    // not copied, and the reference stays.
    auto offset = static_cast<char*>(ref.Raw()) - static_cast<char*>(cell->object);
    ref = AnyRef(static_cast<char*>(cell->twin->object) + offset, cell->twin);
}

std::string KeyText(int64_t v) { return std::to_string(v); }

int64_t KeyInt(std::string_view s) {
    int64_t v = 0;
    // Only decimal digits with an optional minus sign pass, and they must fill the whole name:
    // "5x" and " 5" fail.
    auto r = std::from_chars(s.data(), s.data() + s.size(), v);
    if (r.ec != std::errc() || r.ptr != s.data() + s.size())
        throw JsonError("a number is expected as a name, not \"" + std::string(s) + "\"");
    return v;
}

}  // namespace detail
}  // namespace game
