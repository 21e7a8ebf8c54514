#include "engine/core/Curve.h"

namespace game {

Curve::Curve(std::vector<Key> keys) : m_keys(std::move(keys)) {
    std::stable_sort(m_keys.begin(), m_keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
}

Curve Curve::Linear(float t0, float v0, float t1, float v1) {
    float slope = t1 > t0 ? (v1 - v0) / (t1 - t0) : 0;
    return Curve({{t0, v0, slope, slope}, {t1, v1, slope, slope}});
}

Curve Curve::Smooth(float t0, float v0, float t1, float v1) { return Curve({{t0, v0}, {t1, v1}}); }

float Curve::Evaluate(float time) const {
    if (m_keys.empty()) return 0;
    if (!(time > m_keys.front().time)) return m_keys.front().value;
    if (time >= m_keys.back().time) return m_keys.back().value;
    auto next = std::upper_bound(m_keys.begin(), m_keys.end(), time, [](float t, const Key& k) { return t < k.time; });
    const Key &a = next[-1], &b = *next;
    float span = b.time - a.time, t = (time - a.time) / span, u = 1 - t;
    if (std::isinf(a.out) || std::isinf(b.in)) return a.value;  // The curve has a step here.
    return a.value * (1 + 2 * t) * u * u + b.value * (3 - 2 * t) * t * t + (a.out * u - b.in * t) * t * u * span;
}

namespace detail {
static void ReadCurve(Fields& f, const Json& j, void* p) {
    if (!j) return;
    if (j.GetKind() != Json::Array) f.Fail("a list of keys [time, value]", j);
    std::vector<Curve::Key> keys;
    for (auto& item : j.Items()) {
        Fields::Step step(f, {{}, keys.size()});
        float n[4] = {};
        ReadNumbers(f, item, n, 2, 4);
        keys.push_back({n[0], n[1], n[2], item.Size() == 3 ? n[2] : n[3]});
    }
    // Keys without tangents are joined by straight lines.
    auto slope = [&](std::size_t a, std::size_t b) {
        return keys[b].time > keys[a].time ? (keys[b].value - keys[a].value) / (keys[b].time - keys[a].time) : 0;
    };
    for (std::size_t i = 0; i < keys.size(); ++i) {
        if (j[i].Size() > 2) continue;
        if (i > 0) keys[i].in = slope(i - 1, i);
        if (i + 1 < keys.size()) keys[i].out = slope(i, i + 1);
    }
    *static_cast<Curve*>(p) = Curve(std::move(keys));
}

constexpr FieldType curveType = {&ReadCurve,
                                 [](Fields&, Json& j, const void* p) {
                                     j.MakeArray();
                                     for (auto& k : static_cast<const Curve*>(p)->Keys())
                                         WriteNumbers(j.Add({}), &k.time, 4);
                                 },
                                 &Assign<Curve>};
}  // namespace detail

}  // namespace game
